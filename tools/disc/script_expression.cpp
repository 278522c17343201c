/*
 * Compiles what gives a value, reading tokens from `next` onwards and emitting instructions for a
 * stack machine at once, with no tree in between. Expression, Unary and Primary call each other by
 * how tightly things bind, and each leaves one value on the stack and returns its type, by which
 * the caller checks or converts it. Calls go through Call, Argument and, for the functions of the
 * game, CallGame. On the way, texts and numbers that name files, messages or parts of a model are
 * handed to NoteUse. The helpers at the end also serve the statements.
 */
#include <algorithm>
#include <utility>

#include "disc/notes.h"
#include "disc/script_compiler.h"
#include "disc/source.h"

using namespace ScriptFile;

static std::string Describe(Type type) {
    switch (type) {
        case Type::kInt: return "an int";
        case Type::kFloat: return "a float";
        case Type::kText: return "a text";
        case Type::kNone: return "no value";
        default: return "a number";
    }
}

// --- expressions

namespace {

struct Operator {
    std::string_view sign;
    int level;  // the higher, the tighter it binds
    Code code;
    int relation = 0;
};
constexpr int kAnd = 2;  // the levels up to here leave out their right side when the left one settles the result
// Unlike in C, "|" binds like "+" and "&" like "*", both tighter than comparisons: `a & 4 == 4`
// compares the result of `a & 4`.
constexpr Operator kOperators[] = {
    {"||", 1, _JT},
    {"&&", kAnd, _JF},
    {"==", 3, _CMP, kEqual},
    {"!=", 3, _CMP, kNotEqual},
    {"<", 3, _CMP, kLess},
    {"<=", 3, _CMP, kLessEqual},
    {">", 3, _CMP, kGreater},
    {">=", 3, _CMP, kGreaterEqual},
    {"+", 4, _ADD},
    {"-", 4, _SUB},
    {"|", 4, _OR},
    {"*", 5, _MUL},
    {"/", 5, _DIV},
    {"%", 5, _MOD},
    {"&", 5, _AND},
};

const Operator* FindOperator(const Token& token) {
    if (token.kind != Token::kSign) return nullptr;
    for (const Operator& candidate : kOperators) {
        if (candidate.sign == token.text) return &candidate;
    }
    return nullptr;
}

bool IsNumber(Type type) { return type == Type::kInt || type == Type::kFloat; }

}  // namespace

// Operators of the level and tighter ones.
Type ScriptCompiler::Expression(int level) {
    // Takes one operand, then operators as long as they bind tightly enough. The right side is
    // read one level higher, so operators of the same level come back to this loop and group from
    // the left: 10 - 4 - 3 is 6 - 3. In 2 + 3 * 4 the right side of "+" starts at level 5 and
    // takes the whole product.
    Type left = Unary();
    for (;;) {
        const Operator* const found = FindOperator(Peek());
        if (!found || found->level < level) return left;
        const Token at = tokens[next++];
        const bool wantsInts = found->level <= kAnd || found->code == _OR || found->code == _MOD || found->code == _AND;
        // The jump must stand between both sides, before its target is known. JumpHere fills that
        // in below, behind the two NOTs, which therefore work on the right side only.
        const size_t skip = found->level <= kAnd ? Emit(found->code, 0, 1) : 0;
        const Type right = Expression(found->level + 1);
        for (Type side : {left, right}) {
            if (side == Type::kInt || (!wantsInts && side == Type::kFloat)) continue;
            FailAt(at, "\"" + at.text + "\" takes " + (wantsInts ? "ints" : "numbers") + ", not " + Describe(side));
        }
        if (found->level <= kAnd) {
            Emit(_NOT);  // twice: 1 for all that is true
            Emit(_NOT);
            JumpHere(skip);
        } else {
            Emit(found->code, found->relation);
        }
        // A comparison of floats is an int too and can be a condition. An int and a float together
        // count as a float.
        if (wantsInts || found->code == _CMP || (left == Type::kInt && right == Type::kInt)) {
            left = Type::kInt;
        } else {
            left = Type::kFloat;
        }
    }
}

void ScriptCompiler::Expression(Type wanted) {
    const Token at = Peek();
    Convert(at, Expression(), wanted);
}

void ScriptCompiler::Convert(const Token& at, Type from, Type to) {
    if (from == to || (to == Type::kNumber && IsNumber(from))) return;
    // Works on the value on top of the stack, so Convert must come right after what emitted it.
    if (from == Type::kInt && to == Type::kFloat) {
        Emit(_ITOF);
        return;
    }
    const bool isCut = from == Type::kFloat && to == Type::kInt;
    FailAt(at, Describe(to) + " is expected here, not " + Describe(from) + (isCut ? ": int(...) cuts it off" : ""));
}

// The machine takes every float as true, even 0.0.
void ScriptCompiler::Condition() {
    const Token at = Peek();
    const Type type = Expression();
    if (type != Type::kInt) FailAt(at, "a condition is a comparison or an int, not " + Describe(type));
}

Type ScriptCompiler::Unary() {
    const Token at = Peek();
    if (Accept("!")) {
        Convert(at, Unary(), Type::kInt);
        Emit(_NOT);
        return Type::kInt;
    }
    if (!IsNext("-")) return Primary();
    if (tokens[next + 1].kind == Token::kInt || tokens[next + 1].kind == Token::kFloat) return EmitConstant(Constant());
    next++;
    const Type type = Unary();
    Convert(at, type, Type::kNumber);
    Emit(_INVT);
    return type;
}

Type ScriptCompiler::Primary() {
    if (Accept("(")) {
        const Type type = Expression();
        Expect(")");
        return type;
    }
    if (Accept("int")) return Conversion(_FTOI, Type::kInt);
    if (Accept("float")) return Conversion(_ITOF, Type::kFloat);
    if (Accept("sin")) return Conversion(_SIN, Type::kFloat);
    if (Accept("cos")) return Conversion(_COS, Type::kFloat);

    const Token at = Peek();
    // Variables come first, so one hides a constant or function of the same name. The words above
    // can't be read as variables at all.
    if (const Variable* variable = at.kind == Token::kName ? FindVariable(at.text) : nullptr) {
        next++;
        EmitVariable(_LOAD, *variable);
        return variable->type;
    }
    if (at.kind != Token::kName || constants.contains(at.text)) return EmitConstant(Constant());
    next++;
    const auto called = functions.find(at.text);
    if (called == functions.end()) FailAt(at, "there is no variable or function " + at.text);
    const Type type = Call(called->second);
    if (type == Type::kNone) FailAt(at, at.text + " gives no value");
    return type;
}

Type ScriptCompiler::Conversion(Code code, Type result) {
    Expect("(");
    Expression(Type::kNumber);
    Expect(")");
    Emit(code);
    return result;
}

// --- calls

// Leaves the result on the stack, if there is one.
Type ScriptCompiler::Call(const Function& called) {
    const Token at = tokens[next - 1];
    // Lies under the arguments and counts as one of the values, hence the `count + 1` for
    // CallGame.
    if (called.gameNumber >= 0) EmitInt(called.gameNumber);
    Expect("(");
    const std::vector<Parameter>& parameters = called.parameters;
    // `wanted` is the parameter whose turn it is, `count` the arguments so far. A repeated
    // parameter keeps its turn, so both drift apart: with (a, b...) four arguments leave `wanted`
    // at 1.
    size_t wanted = 0;
    int count = 0;
    const auto canBeLeftOut = [&] { return parameters[wanted].isOptional || parameters[wanted].isRepeated; };
    while (!Accept(")")) {
        if (count > 0) Expect(",");
        // A result says by its "&" that it isn't one of the numbers that can stand before it.
        while (IsNext("&") && wanted < parameters.size() && !parameters[wanted].isResult && canBeLeftOut()) wanted++;
        if (wanted == parameters.size()) Fail(called.name + " takes no more arguments");
        Argument(parameters[wanted]);
        if (!parameters[wanted].isRepeated) wanted++;
        count++;
    }
    for (; wanted < parameters.size(); wanted++) {
        if (!canBeLeftOut()) FailAt(at, called.name + " needs another argument: " + parameters[wanted].name);
    }
    if (called.gameNumber >= 0) return CallGame(called, count + 1);
    Emit(_CALL, 0, called.index);
    // A function without a result still leaves a 0, which CompileBody and Return see to.
    if (called.result == Type::kNone) Emit(_POP);
    return called.result;
}

// A game function writes its result into a variable that it gets as its last argument.
Type ScriptCompiler::CallGame(const Function& called, int values) {
    if (called.result == Type::kNone) {
        Emit(_EXT, values);
        return Type::kNone;
    }
    // One slot serves all calls in a function: the arguments are done by now, and the result is
    // loaded right after the call, before another one can overwrite it.
    const int slot = HiddenSlot(resultSlot);
    Emit(_LOADREF, slot, kVariable);
    EmitZero(called.result);  // in case that the game refuses
    EmitStore();
    Emit(_LOADREF, slot, kVariable);
    Emit(_EXT, values + 1);
    Emit(_LOAD, slot, kVariable);
    return called.result;
}

void ScriptCompiler::Argument(const Parameter& parameter) {
    if (parameter.isResult) return Reference(parameter);
    if (parameter.type == Type::kMessage && Peek().kind == Token::kText) {
        const Token& text = tokens[next++];
        const int number = static_cast<int>(messages.size()) + 1;
        messages.push_back({number, text.text, text.file, text.line});
        return EmitInt(number);
    }
    const Token& token = Peek();
    // The names of parameters count here: "frame", and "person" in NoteFile, choose what a text is
    // taken for, so renaming one in a declaration changes that.
    if (parameter.type == Type::kText && token.kind == Token::kText)
        parameter.name == "frame" ? NoteFrame(token) : NoteFile(parameter, token);
    // Among answers to a talk, a number can be that of an event.
    if (parameter.type == Type::kMessage && !parameter.isRepeated) NoteMessage(token, tokens[next + 1]);
    Expression(parameter.type == Type::kMessage ? Type::kInt : parameter.type);
}

// A number that stands there by itself, or by its name.
void ScriptCompiler::NoteMessage(const Token& token, const Token& behind) {
    // With anything else behind it, as in `5 + n`, the number is only a part of the argument.
    if (owner.texts.empty() || (behind.text != "," && behind.text != ")")) return;
    const auto constant = constants.find(token.text);
    const Token& value = constant == constants.end() || token.kind != Token::kName ? token : constant->second;
    if (value.kind != Token::kInt) return;
    const std::string number = std::to_string(value.number);
    NoteUse(Made::Message, MessageName(owner.texts, value.number), token.file,
            "no text of " + owner.texts.filename().string() + " has the number " + number, token.line,
            MessageName(owner.otherTexts, value.number));
}

// A text can name a file, and somebody's is that of a character.
void ScriptCompiler::NoteFile(const Parameter& parameter, const Token& text) {
    const std::filesystem::path file = text.text + (parameter.name == "person" ? ".chr" : "");
    if (!file.has_extension() || file.has_root_name() || text.text.find(' ') != text.text.npos) return;
    const std::string name = file.filename().string();
    NoteUse(Made::File, name, text.file, "there is no " + name, text.line);
}

void ScriptCompiler::NoteFrame(const Token& text) {
    if (owner.model.empty()) return;
    NoteUse(Made::Part, owner.model + ':' + text.text, text.file, owner.model + " has no part " + text.text, text.line);
}

void ScriptCompiler::Reference(const Parameter& parameter) {
    if (!Accept("&")) Fail(parameter.name + " is a result: a variable with \"&\" before it is expected here");
    const Token at = Peek();
    const Variable* variable = FindVariable(ExpectName("a variable"));
    if (!variable) FailAt(at, "there is no variable " + at.text);
    // The type has to match exactly, since nothing can convert what the called function writes. A
    // result of no stated type goes into an int.
    const Type type = parameter.type == Type::kNumber ? Type::kInt : parameter.type;
    if (variable->type != type) FailAt(at, at.text + " must be " + Describe(type));
    EmitVariable(_LOADREF, *variable);
}

// --- instructions

Type ScriptCompiler::EmitConstant(const Token& token) {
    switch (token.kind) {
        case Token::kFloat: Emit(_PUSH, kFloatConstant, token.number); return Type::kFloat;
        case Token::kText: Emit(_PUSH, kStringConstant, AddString(token.text)); return Type::kText;
        default: EmitInt(token.number); return Type::kInt;
    }
}

void ScriptCompiler::EmitZero(Type type) {
    if (type == Type::kText) {
        Emit(_PUSH, kStringConstant, AddString(""));
    } else {
        Emit(_PUSH, type == Type::kFloat ? kFloatConstant : kIntConstant, 0);
    }
}

int ScriptCompiler::AddString(const std::string& text) {
    // Texts lie one behind the other, each with a 0 at its end, and are known by where they begin:
    // "ab" at 0, the next at 3. The same text is stored once.
    const auto [known, isNew] = strings.emplace(text, static_cast<int>(program.strings.size()));
    if (isNew) program.strings += text + '\0';
    return known->second;
}

// The variable's name has been taken; an index can follow.
void ScriptCompiler::EmitVariable(Code code, const Variable& variable) {
    const Token& name = tokens[next - 1];
    int access = kVariable;
    if (Accept("[")) {
        // An array that came by reference has no count here, so its index passes without one.
        if (variable.count == 0 && !variable.isReference) FailAt(name, name.text + " isn't an array");
        Expression(Type::kInt);
        Expect("]");
        access = variable.isReference ? kReferred : kElement;
    } else if (variable.isReference) {
        // Access through a reference expects an index, so a single variable is element 0.
        EmitInt(0);
        access = kReferred;
    } else if (variable.count > 0 && code == _LOAD) {
        // Only _LOAD is refused: _LOADREF without an index refers to the first slot, which is how
        // a whole array is passed by reference.
        FailAt(name, name.text + " needs an index");
    }
    if (code == _LOAD && variable.type == Type::kFloat) access *= kFloatVariable;
    Emit(code, variable.slot, access);
}

// Behind a reference and a value.
void ScriptCompiler::EmitStore() {
    // _STORE leaves its value on the stack, which Wait makes use of; here nobody wants it.
    Emit(_STORE);
    Emit(_POP);
}

const Variable* ScriptCompiler::FindVariable(const std::string& name) const {
    for (const Variable& variable : variables) {
        if (variable.name == name) return &variable;
    }
    return nullptr;
}

// Gives the first of the new slots: with 3 in use, NewSlots(4) returns 3 and leaves 7. None is
// given back when a block ends.
int ScriptCompiler::NewSlots(int count) { return std::exchange(slots, slots + count); }
