/*
 * Compiles a script: its declarations, its statements and the order of the whole. Compile reads
 * all declarations first and only notes where each body begins and ends, then finds out which
 * functions contain marks, and after that goes back to the bodies one by one and emits their
 * instructions. Everything works on the same tokens, position and growing list of instructions;
 * what belongs to a single function is reset before its body. Jumps are emitted with an open
 * target, remembered by index and filled in once the place is reached. The first mistake throws
 * and ends the work.
 */
#include "disc/script_source.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "core/map_numbers.h"
#include "disc/gift_check.h"
#include "disc/notes.h"
#include "disc/script_compiler.h"
#include "disc/source.h"

using namespace ScriptFile;

static constexpr int kMaxSlots = 127;  // of the 128 values that a script has in the game

// A place's scenes and talks have their texts beside its script, and people say in rooms what they say outside. Who has
// none of one kind says what others say.
static ScriptOwner OwnerOf(const std::filesystem::path& script) {
    // For a room's script at place/in/room the folder is the room and the other texts are those of
    // the place.
    const std::filesystem::path folder = script.parent_path(), above = folder.parent_path();
    if (above.filename() == "in") return {folder, above.parent_path(), ""};
    // Both files have to be there, or the owner stays empty and message numbers go unchecked.
    const std::filesystem::path scenes = FindInFolder(folder, folder.filename().string() + "_1.mes");
    const std::filesystem::path talks = FindInFolder(folder, "fconv.bin.mes");
    return scenes.empty() || talks.empty() ? ScriptOwner() : ScriptOwner{folder, folder, ""};
}

ByteVector ConvertScript(const std::filesystem::path& source) {
    const std::vector<Token> tokens = ReadTokens(source);
    ByteVector script = ScriptCompiler(tokens, OwnerOf(source)).Compile();
    NoteScript(source, tokens);  // it has no mistakes
    return script;
}

ByteVector ConvertScript(const std::filesystem::path& source, const std::string& text, const std::string& model) {
    // No folders of texts: message numbers go unchecked, while the parts of the model are noted.
    return ScriptCompiler(ReadTokens(source, text), {{}, {}, model}).Compile();
}

ByteVector ScriptCompiler::Compile() {
    while (Peek().kind != Token::kEnd) Declare();
    if (const auto town = constants.find("Town"); town != constants.end()) NoteTown(town->second);
    // Must come before the bodies: If, While and Return ask which functions have marks.
    FindMarks();
    // Their order is also the order of program.functions, which calls and entries refer to by
    // index. `function` points into `bodies`, so nothing may be added to it from here on.
    for (const Function& body : bodies) CompileBody(body);
    program.messages = MakeMessageFile(messages);
    return MakeScript(program);
}

// What has happened in a place is remembered by its number, and a copy begins with that of the other one.
void ScriptCompiler::NoteTown(const Token& town) const {
    const std::string place = owner.texts.filename().string();
    int number = 0;
    // One character and two digits, both of which have to be read: "e05" gives 5, which below
    // becomes 4.
    if (place.size() != 3 || std::from_chars(&place[1], &place[3], number).ptr != &place[3]) return;
    // Who shares the people of another place shares its memories.
    if (std::filesystem::canonical(town.file).parent_path().filename() != place) return;
    number += place[0] == 'e' ? -1 : kFirstPlace - 1;
    if (town.number != number)
        Note(town.file, town.line, "Town is another place's number: " + place + " has " + std::to_string(number));
}

// --- words

void ScriptCompiler::FailAt(const Token& token, const std::string& what) {
    throw SourceError(token.file, token.line, what);
}

void ScriptCompiler::Expect(std::string_view word) {
    if (Accept(word)) return;
    // What is missing at the end of a line is missed there, not where the next word stands.
    const bool isLineOver = next > 0 && Peek().line != tokens[next - 1].line;
    std::string what(1, '"');
    what.append(word).append("\" is expected here");
    if (!isLineOver) what += ", not \"" + Peek().text + "\"";
    FailAt(isLineOver ? tokens[next - 1] : Peek(), what);
}

std::string ScriptCompiler::ExpectName(const char* what) {
    if (Peek().kind != Token::kName) Fail(std::string(what) + " is expected here, not \"" + Peek().text + "\"");
    return tokens[next++].text;
}

// --- declarations

void ScriptCompiler::Declare() {
    if (Accept("const")) return DeclareConstant();
    if (Accept("game")) return DeclareGameFunctions();
    if (Accept("function")) return DeclareFunction();
    if (Accept("entry")) return DeclareEntry();
    if (Accept("default")) return DeclareDefault();
    Fail("const, game, function or entry is expected here, not \"" + Peek().text + "\"");
}

// What scripts share can be said again by one of them, before or after it: then only that counts.
void ScriptCompiler::DeclareDefault() {
    const size_t first = next;
    // Compares two tokens, the kind of declaration and its name, as in `const Town`. One behind
    // another `default` doesn't count, nor does this one itself, so two defaults of one name still
    // collide.
    const auto isSameWithout = [&](size_t i) {
        return tokens[i].text == tokens[first].text && tokens[i + 1].text == tokens[first + 1].text &&
               tokens[i].kind == Token::kName && (i == 0 || tokens[i - 1].text != "default");
    };
    bool isSaidAgain = false;
    for (size_t i = 0; i + 1 < tokens.size() && !isSaidAgain; i++) isSaidAgain = isSameWithout(i);
    if (!isSaidAgain) return Declare();
    if (Accept("const")) {
        next += 2;
        Constant();
        return;
    }
    while (!IsNext("{")) next++;
    SkipBody("what stands after default");
}

void ScriptCompiler::DeclareConstant() {
    const Token at = Peek();
    const std::string name = ExpectName("a name");
    Expect("=");
    // Constant knows only what has been declared so far, so a constant can use another one only if
    // that stands before it.
    if (!constants.emplace(name, Constant()).second) FailAt(at, name + " is there already");
}

// A number, a text or the name of another constant.
Token ScriptCompiler::Constant() {
    const bool isNegative = Accept("-");
    Token token = tokens[next++];
    if (token.kind == Token::kName && constants.contains(token.text)) token = constants[token.text];
    // In 64 bits, because the lowest int has no positive counterpart and negating it would
    // overflow.
    if (token.kind == Token::kInt && isNegative) token.number = static_cast<int>(-int64_t{token.number});
    // 1.5 is 3FC00000 and becomes BFC00000; `number` holds a float's bits.
    if (token.kind == Token::kFloat && isNegative) token.number ^= INT32_MIN;  // the sign
    if (token.kind == Token::kInt || token.kind == Token::kFloat || (token.kind == Token::kText && !isNegative)) {
        return token;
    }
    FailAt(tokens[next - 1], "a number is expected here, not \"" + tokens[next - 1].text + "\"");
}

// game { 192 MES_MAKE(window, message, number?, inserted...) }
void ScriptCompiler::DeclareGameFunctions() {
    Expect("{");
    while (!Accept("}")) {
        Function function;
        const Token number = Constant();
        if (number.kind != Token::kInt) FailAt(number, "the number of a function is expected here");
        function.gameNumber = number.number;
        function.name = ExpectName("the name of a function");
        function.parameters = ReadParameters();
        function.result = ReadResult();
        AddFunction(function);
    }
}

void ScriptCompiler::DeclareFunction() {
    Function function;
    const Token at = Peek();
    function.name = ExpectName("the name of a function");
    function.parameters = ReadParameters();
    for (const Parameter& parameter : function.parameters) {
        // Without a written type a parameter takes any number, which a game function may do; here
        // it becomes a variable and needs one type.
        if (parameter.type == Type::kNumber) {
            FailAt(at, parameter.name + " must be an int, a float, a text or a message");
        }
        // The instruction for a call gets only the function's index, so the number of arguments
        // has to be the same each time.
        if (parameter.isOptional || parameter.isRepeated) FailAt(at, parameter.name + " can't be left out or repeated");
    }
    function.result = ReadResult();
    AddFunction(function);
}

void ScriptCompiler::DeclareEntry() {
    const Token number = Constant();
    if (number.kind != Token::kInt) FailAt(number, "the number of the entry is expected here");
    for (const ScriptEntry& entry : program.entries) {
        if (entry.number == number.number) FailAt(tokens[next - 1], "entry " + number.text + " is there already");
    }
    // The entry refers to the body that AddFunction is about to append, so this has to come first.
    program.entries.push_back({number.number, static_cast<int>(bodies.size())});
    AddFunction({.name = "entry " + std::to_string(number.number), .parameters = {}});
}

// Functions of the script have a body, which is left for later.
void ScriptCompiler::AddFunction(Function function) {
    const Token& at = tokens[next - 1];
    if (function.gameNumber < 0) {
        function.index = static_cast<int>(bodies.size());
        // From the "{" up to behind its "}", the range that CompileBody and HasMark go through
        // later.
        function.body = next;
        SkipBody(function.name);
        function.end = next;
        // Copied into both lists. FindMarks sets hasMark only in `functions`, so that is where it
        // has to be read.
        bodies.push_back(function);
    }
    if (!functions.emplace(function.name, function).second) FailAt(at, function.name + " is there already");
}

void ScriptCompiler::SkipBody(const std::string& name) {
    const Token& at = tokens[next - 1];
    Expect("{");
    for (int depth = 1; depth > 0; next++) {
        if (Peek().kind == Token::kEnd) FailAt(at, "the \"}\" of " + name + " is missing");
        if (Peek().kind != Token::kSign) continue;
        if (Peek().text == "{") depth++;
        if (Peek().text == "}") depth--;
    }
}

Type ScriptCompiler::AcceptType() {
    if (Accept("int")) return Type::kInt;
    if (Accept("float")) return Type::kFloat;
    if (Accept("text")) return Type::kText;
    if (Accept("message")) return Type::kMessage;
    return Type::kNone;
}

std::vector<Parameter> ScriptCompiler::ReadParameters() {
    std::vector<Parameter> parameters;
    Expect("(");
    if (Accept(")")) return parameters;
    do {
        Parameter parameter;
        parameter.isResult = Accept("&");
        const Type type = AcceptType();
        if (type != Type::kNone) parameter.type = type;
        parameter.name = ExpectName("the name of an argument");
        parameter.isOptional = Accept("?");
        parameter.isRepeated = Accept("...");
        parameters.push_back(parameter);
    } while (Accept(","));
    Expect(")");
    return parameters;
}

Type ScriptCompiler::ReadResult() {
    if (!Accept("->")) return Type::kNone;
    const Type type = AcceptType();
    if (type == Type::kNone || type == Type::kMessage) Fail("int, float or text is expected here");
    return type;
}

// --- statements

void ScriptCompiler::CompileBody(const Function& body) {
    function = &body;
    next = body.body;
    variables.clear();
    returns.clear();
    slots = 0;
    resultSlot = counterSlot = -1;
    for (const Parameter& parameter : body.parameters) {
        const Type type = parameter.type == Type::kMessage ? Type::kInt : parameter.type;  // its number
        variables.push_back({parameter.name, type, NewSlots(1), 0, parameter.isResult});
    }
    const int first = Here();

    Expect("{");
    bool endsWithReturn = false;
    while (!Accept("}")) {
        endsWithReturn = IsNext("return");
        Statement();
    }
    if (endsWithReturn) {
        // A last return would jump to the very next instruction. Its jump goes away, while the
        // value it gives stays for _RET.
        returns.pop_back();
        program.instructions.pop_back();  // its jump
    } else {
        // Who runs off the end needs a value too: every way to _RET leaves exactly one, a 0 where
        // there is no result.
        EmitZero(body.result);
    }
    for (size_t jump : returns) JumpHere(jump);
    Emit(_RET);

    // Only known now, as hidden slots for waits and game functions can be added anywhere in the
    // body.
    if (slots > kMaxSlots) FailAt(tokens[body.body], body.name + " has too many variables");
    program.functions.push_back({body.name, first, slots, static_cast<int>(body.parameters.size())});
}

void ScriptCompiler::Block() {
    Expect("{");
    const size_t outer = variables.size();
    while (!Accept("}")) Statement();
    // Names end with their block and can be used again, but their slots stay taken.
    variables.erase(variables.begin() + static_cast<ptrdiff_t>(outer), variables.end());
}

void ScriptCompiler::Statement() {
    static constexpr struct {
        std::string_view word;
        void (ScriptCompiler::*compile)();
    } kStatements[] = {
        {"if", &ScriptCompiler::If},         {"while", &ScriptCompiler::While},
        {"break", &ScriptCompiler::Break},   {"continue", &ScriptCompiler::Continue},
        {"return", &ScriptCompiler::Return}, {"wait", &ScriptCompiler::Wait},
        {"print", &ScriptCompiler::Print},   {"code", &ScriptCompiler::PlainInstructions},
        {"end", &ScriptCompiler::End},       {"skipend", &ScriptCompiler::SkipEnd},
    };
    for (const auto& statement : kStatements) {
        if (Accept(statement.word)) return (this->*statement.compile)();
    }
    const Type type = AcceptType();
    if (type != Type::kNone) {
        do DeclareVariable(type);
        while (Accept(","));
        return;
    }
    const auto called = functions.find(Peek().text);
    // A variable hides a function of the same name. Whatever can't be a call goes to Assign, which
    // has the message for unknown words.
    if (called == functions.end() || Peek().kind != Token::kName || FindVariable(Peek().text)) return Assign();
    next++;
    if (Call(called->second) != Type::kNone) Emit(_POP);
}

void ScriptCompiler::DeclareVariable(Type type) {
    const Token at = Peek();
    if (type == Type::kMessage) Fail("only functions take messages: a variable is an int, a float or a text");
    Variable variable{.name = ExpectName("the name of a variable"), .type = type, .slot = slots};
    if (FindVariable(variable.name)) FailAt(at, variable.name + " is there already");
    if (Accept("[")) {
        variable.count = Constant().number;
        Expect("]");
        if (variable.count < 1 || variable.count > kMaxSlots) FailAt(at, "an array has 1 to 127 elements");
    }
    // Taken before the first value is compiled, because a game function in it can ask for a hidden
    // slot, which would otherwise get the same number.
    NewSlots(std::max(variable.count, 1));
    if (variable.count == 0 && Accept("=")) {
        Emit(_LOADREF, variable.slot, kVariable);
        Expression(type);
        EmitStore();
    } else if (type == Type::kText) {
        FailAt(at, "a text needs a first value");
    } else if (!loops.empty()) {
        // Variables are 0 when the function starts; later rounds of a loop find what the last one left.
        for (int slot = variable.slot; slot < slots; slot++) {
            Emit(_LOADREF, slot, kVariable);
            EmitZero(type);
            EmitStore();
        }
    }
    // Only now, so that a variable can't be used in its own first value.
    variables.push_back(variable);
}

void ScriptCompiler::Assign() {
    static constexpr struct {
        std::string_view sign;
        Code code;
    } kChanges[] = {{"+=", _ADD}, {"-=", _SUB}, {"*=", _MUL}, {"/=", _DIV}};

    const Token at = Peek();
    const std::string name = ExpectName("a statement");
    const Variable* variable = FindVariable(name);
    if (!variable) FailAt(at, "there is no variable or function " + name);
    const size_t index = next;
    EmitVariable(_LOADREF, *variable);
    for (const auto& change : kChanges) {
        if (!Accept(change.sign)) continue;
        // Goes back to read the index a second time, for the old value: `a[i] += 2` becomes a
        // reference to a[i], then its value, 2, _ADD and the store.
        const size_t value = std::exchange(next, index);
        const auto isCall = [](const Token& token) { return token.kind == Token::kSign && token.text == "("; };
        // Any "(" is refused, even one that only groups, since a call is recognised by nothing
        // else here.
        if (std::any_of(&tokens[index], &tokens[value], isCall)) {
            FailAt(at, "write \"=\": the index would be worked out twice");
        }
        EmitVariable(_LOAD, *variable);
        next = value;
        Expression(variable->type);
        Emit(change.code);
        return EmitStore();
    }
    Expect("=");
    Expression(variable->type);
    EmitStore();
}

// --- Skipping
//
// A script that is skipped runs on without jumps up to the next mark, a skipend, through whatever stands before it. A
// mark in a branch could so be reached by who doesn't belong there. So branches with marks have another one in front of
// them: there the script goes on as usual, and looks which way to take.

void ScriptCompiler::FindMarks() {
    // Repeats until a round finds nothing new, since functions are gone through by name and not by
    // who calls whom. If a calls b, b calls c and c has a mark, the rounds find c, then b, then a,
    // and the fourth ends it. Game functions have an empty range and never get one.
    for (bool isNew = true; isNew;) {
        isNew = false;
        for (auto& [name, each] : functions) {
            if (each.hasMark || !HasMark(each.body, each.end)) continue;
            each.hasMark = isNew = true;
        }
    }
}

bool ScriptCompiler::HasMark(size_t first, size_t end) const {
    for (size_t i = first; i < end; i++) {
        if (tokens[i].kind != Token::kName) continue;
        if (tokens[i].text == "skipend" || tokens[i].text == "SKIPEND") return true;
        const auto called = functions.find(tokens[i].text);
        if (called != functions.end() && called->second.hasMark) return true;
    }
    return false;
}

// Behind the block that follows, and all that begin with else.
size_t ScriptCompiler::EndOfBranches() const {
    // Goes over the condition to the first "{", then to its "}", and on as long as `else` follows,
    // so `else if` chains count as one. Nothing is taken: `next` stays.
    size_t i = next;
    do {
        while (tokens[i].text != "{" && tokens[i].kind != Token::kEnd) i++;
        int depth = 0;
        do {
            if (tokens[i].kind == Token::kSign) depth += (tokens[i].text == "{") - (tokens[i].text == "}");
        } while (tokens[i++].kind != Token::kEnd && depth > 0);
    } while (i < tokens.size() && tokens[i].text == "else");
    return std::min(i, tokens.size() - 1);
}

void ScriptCompiler::If() {
    // Needed before anything is emitted, as the marks in front depend on what the branches
    // contain.
    const size_t behind = EndOfBranches();
    const auto isReturn = [](const Token& token) { return token.kind == Token::kName && token.text == "return"; };
    // A return counts as well if a mark follows later in the function: a skipped script ignores
    // the jump and would run into that mark.
    const bool returns = loops.empty() && std::any_of(&tokens[next], &tokens[behind], isReturn);
    const bool hasMark = HasMark(next, behind) || (returns && HasMark(behind, function->end));
    if (hasMark) SkipEnd();
    Condition();
    if (hasMark) SkipEnd();  // it can have waited
    const size_t otherwise = Emit(_JF);
    Block();
    if (!Accept("else")) return JumpHere(otherwise);
    // Ends the first branch with a mark, because a skipped script ignores the jump below and would
    // run on into a mark of the other branches.
    if (HasMark(next, behind)) SkipEnd();
    const size_t end = Emit(_JMP);
    JumpHere(otherwise);
    if (Accept("if")) {
        If();
    } else {
        Block();
    }
    JumpHere(end);
}

void ScriptCompiler::While() {
    // In front of the start, so that it is passed once and not in each round.
    if (HasMark(next, EndOfBranches())) SkipEnd();
    loops.push_back({Here(), {}});
    Condition();
    // The way out of the condition is kept with those of `break`: all lead behind the jump back.
    // `loops.back()` is asked for anew each time, as inner loops can move the list.
    loops.back().exits.push_back(Emit(_JF));
    Block();
    Emit(_JMP, loops.back().start);
    for (size_t jump : loops.back().exits) JumpHere(jump);
    loops.pop_back();
}

void ScriptCompiler::Break() {
    if (loops.empty()) FailAt(tokens[next - 1], "there is no loop around this");
    loops.back().exits.push_back(Emit(_JMP));
}

void ScriptCompiler::Continue() {
    if (loops.empty()) FailAt(tokens[next - 1], "there is no loop around this");
    Emit(_JMP, loops.back().start);
}

// A jump to the function's end, which a script that is skipped ignores.
void ScriptCompiler::Return() {
    if (function->result == Type::kNone) {
        if (!IsLineOver()) Fail(function->name + " gives no value");
        // So that _RET finds a value here too; Call drops it again.
        EmitZero(Type::kNone);
    } else {
        Expression(function->result);
    }
    // Here a skipped script stops before it can pass the return and reach a later mark.
    if (loops.empty() && HasMark(next, function->end)) SkipEnd();
    returns.push_back(Emit(_JMP));
}

void ScriptCompiler::Wait() {
    if (IsLineOver()) {
        Emit(_YIELD);
    } else if (Accept("until")) {
        // The condition comes first: if it is true at once, no frame passes.
        const int start = Here();
        Condition();
        const size_t end = Emit(_JT);
        Emit(_YIELD);
        Emit(_JMP, start);
        JumpHere(end);
    } else {
        // One counter is enough for a function, since one wait ends before the next begins.
        const int counter = HiddenSlot(counterSlot);
        Emit(_LOADREF, counter, kVariable);
        Expression(Type::kInt);
        EmitStore();
        const int start = Here();
        // Each round takes 1 off and goes on while the result isn't below 0. `wait 2` yields at 1
        // and at 0 and ends at -1, so for two frames; `wait 0` doesn't yield at all.
        Emit(_LOADREF, counter, kVariable);
        Emit(_LOAD, counter, kVariable);
        EmitInt(1);
        Emit(_SUB);
        Emit(_STORE);
        EmitInt(0);
        Emit(_CMP, kGreaterEqual);
        const size_t end = Emit(_JF);
        Emit(_YIELD);
        Emit(_JMP, start);
        JumpHere(end);
    }
}

void ScriptCompiler::Print() {
    Expect("(");
    int count = 0;
    do {
        Expression();
        count++;
    } while (Accept(","));
    Expect(")");
    Emit(_PRINT, count);
}

// code { again: PUSH 1 5 ... JMP again }, an instruction a line.
void ScriptCompiler::PlainInstructions() {
    // In the order of Code, as the position becomes the code. The check below sees only the count,
    // so a new code has to be put in the same place in both.
    static constexpr std::string_view kNames[] = {"NOP", "LOAD", "LOADREF", "PUSH", "POP",     "STORE", "ADD",  "SUB",
                                                  "MUL", "DIV",  "MOD",     "INVT", "ITOF",    "FTOI",  "CMP",  "RET",
                                                  "JMP", "JF",   "JT",      "CALL", "PRINT",   "EXT",   "NOP2", "YIELD",
                                                  "AND", "OR",   "NOT",     "END",  "SKIPEND", "SIN",   "COS"};
    static_assert(std::size(kNames) == kCodeCount);

    std::map<std::string, int> labels;
    std::vector<std::pair<size_t, Token>> jumps;
    Expect("{");
    while (!Accept("}")) {
        const Token at = Peek();
        const std::string name = ExpectName("an instruction");
        if (Accept(":")) {
            // A label emits nothing: it is the index of the next instruction.
            labels[name] = Here();
            continue;
        }
        const auto code = std::ranges::find(kNames, name);
        if (code == std::end(kNames)) FailAt(at, "there is no instruction " + name);
        const size_t instruction = Emit(static_cast<Code>(code - kNames));
        // These stay valid because nothing is emitted while the operands are read.
        int* const operands[] = {&program.instructions.back().a, &program.instructions.back().b};
        for (int* operand : operands) {
            if (IsLineOver()) break;
            const Variable* variable = FindVariable(Peek().text);
            const auto called = functions.find(Peek().text);
            if (name.starts_with('J') && operand == operands[0]) {
                // Jumps are filled in at the end of the block, so labels can stand behind them.
                jumps.emplace_back(instruction, tokens[next++]);
            } else if (variable || called != functions.end()) {
                *operand = variable ? variable->slot : called->second.index;
                next++;
            } else {
                const Token constant = Constant();
                *operand = constant.kind == Token::kText ? AddString(constant.text) : constant.number;
            }
        }
    }
    for (const auto& [jump, label] : jumps) {
        if (!labels.contains(label.text)) FailAt(label, "there is no label " + label.text);
        program.instructions[jump].a = labels[label.text];
    }
}
