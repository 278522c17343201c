/*
 * Lays out a program as one block: header, entries, instructions, function records, strings,
 * messages. The sizes of all parts before the strings follow from their counts, so their offsets
 * are known before anything is written and the instructions can be changed from counts to offsets
 * on the way out. The place of the messages is set last, once the strings are out and aligned.
 */
#include "disc/script_writer.h"

using namespace ScriptFile;

ByteVector MakeScript(const ScriptProgram& program) {
    // Function names go behind the program's own texts, so the places that string constants hold
    // stay valid.
    std::string strings = program.strings;
    std::vector<size_t> names;
    for (const ScriptFunction& function : program.functions) {
        names.push_back(strings.size());
        strings += function.name + '\0';
    }

    const size_t codeStart = kHeaderSize + program.entries.size() * kEntrySize;
    const size_t functionsStart = program.instructions.size() * kInstructionSize;  // from here on in the code area
    const size_t stringsStart = functionsStart + program.functions.size() * kFunctionSize;
    const auto functionRecord = [&](int function) {
        return static_cast<int32_t>(functionsStart + static_cast<size_t>(function) * kFunctionSize);
    };
    // Entries count from the start of the block, calls from the start of the code area, hence the
    // added codeStart.
    const auto entryRecord = [&](const ScriptEntry& entry) {
        return static_cast<int32_t>(codeStart) + functionRecord(entry.function);
    };

    Writer out;
    out.Zeros(kHeaderSize);
    out.Set(kDefaultEntry, program.entries.empty() ? 0 : entryRecord(program.entries[0]));
    out.Set(kCode, static_cast<int32_t>(codeStart));
    out.Set(kEntries, static_cast<int32_t>(kHeaderSize));
    out.Set(kEntryCount, static_cast<int32_t>(program.entries.size()));
    for (const ScriptEntry& entry : program.entries) {
        out.Put(int32_t{entry.number});
        out.Put(entryRecord(entry));
    }
    // A copy, so the operands can be changed while the program stays as it was.
    for (ScriptInstruction instruction : program.instructions) {
        auto& [code, a, b] = instruction;
        if (code == _JMP || code == _JF || code == _JT) a *= static_cast<int>(kInstructionSize);
        if (code == _CALL) b = functionRecord(b);
        if (code == _PUSH && a == kStringConstant) b += static_cast<int>(stringsStart);
        out.Put(instruction);
    }
    for (size_t i = 0; i < program.functions.size(); i++) {
        const ScriptFunction& function = program.functions[i];
        out.Put(static_cast<int32_t>(static_cast<size_t>(function.first) * kInstructionSize));
        out.Put(static_cast<int32_t>(stringsStart + names[i]));
        out.Put(int32_t{function.slots});
        out.Put(int32_t{function.arguments});
    }
    out.PutBytes(std::as_bytes(std::span(strings)));
    out.Align(4);
    out.Set(kMessages, static_cast<int32_t>(out.Size()));
    out.PutBytes(program.messages);
    return out.Take();
}
