// Compiles the words of a script. Private to the two files of the compiler: script_source.cpp has declarations and
// statements, script_expression.cpp what gives a value.
//
// One pass over the declarations notes what there is, so that functions can call each other in any order; a second one
// compiles the bodies, straight into instructions.

#pragma once

#include <map>

#include "disc/message_writer.h"
#include "disc/script_tokens.h"
#include "disc/script_writer.h"

enum class Type {
    kNone,
    kInt,
    kFloat,
    kText,
    kNumber,   // an int or a float
    kMessage,  // only for arguments
};

struct Parameter {
    Type type = Type::kNumber;
    bool isResult = false;    // a variable, passed by reference
    bool isOptional = false;  // can be left out
    bool isRepeated = false;  // as often as one likes
    std::string name;
};

struct Function {
    std::string name;
    std::vector<Parameter> parameters;
    Type result = Type::kNone;
    int gameNumber = -1;   // of an extension function
    int index = -1;        // of a function of the script
    size_t body = 0;       // its first token
    size_t end = 0;        // behind its last one
    bool hasMark = false;  // whoever skips an event may stop in it
};

struct Variable {
    std::string name;
    Type type;
    int slot;
    int count = 0;             // of an array
    bool isReference = false;  // to a variable of the caller
};

// What numbers and names in a script stand for, as far as that is known: its own folder of messages and another one,
// and a monster's model, whose parts it names.
struct ScriptOwner {
    std::filesystem::path texts, otherTexts;
    std::string model;
};

class ScriptCompiler {
public:
    explicit ScriptCompiler(std::vector<Token> tokens, ScriptOwner owner = {})
        : tokens(std::move(tokens)), owner(std::move(owner)) {}
    ByteVector Compile();

private:
    // Words.
    const Token& Peek() const { return tokens[next]; }
    bool IsNext(std::string_view word) const {
        return Peek().text == word && (Peek().kind == Token::kSign || Peek().kind == Token::kName);
    }
    bool Accept(std::string_view word) { return IsNext(word) ? ++next > 0 : false; }
    void Expect(std::string_view word);
    std::string ExpectName(const char* what);
    // Whether something follows that belongs to the word just taken: `wait` and `wait 3`.
    bool IsLineOver() const { return Peek().line != tokens[next - 1].line || IsNext("}"); }
    [[noreturn]] void Fail(const std::string& what) const { FailAt(Peek(), what); }
    [[noreturn]] static void FailAt(const Token& token, const std::string& what);

    // Declarations.
    void Declare();
    void DeclareDefault();
    void DeclareConstant();
    void DeclareGameFunctions();
    void DeclareFunction();
    void DeclareEntry();
    std::vector<Parameter> ReadParameters();
    Type AcceptType();
    Type ReadResult();
    Token Constant();
    void AddFunction(Function function);
    void SkipBody(const std::string& name);
    void CompileBody(const Function& function);
    void FindMarks();
    bool HasMark(size_t first, size_t end) const;
    size_t EndOfBranches() const;

    // Statements.
    void Block();
    void Statement();
    void DeclareVariable(Type type);
    void If();
    void While();
    void Return();
    void Wait();
    void Print();
    void Break();
    void Continue();
    void End() { Emit(ScriptFile::_END); }
    void SkipEnd() { Emit(ScriptFile::_SKIPEND); }
    void Assign();
    void PlainInstructions();

    // Expressions leave one value on the stack.
    Type Expression(int level = 0);
    void Expression(Type wanted);
    void Convert(const Token& at, Type from, Type to);
    Type Unary();
    Type Primary();
    Type Conversion(ScriptFile::Code code, Type result);
    void Condition();
    Type Call(const Function& called);
    Type CallGame(const Function& called, int values);
    void Argument(const Parameter& parameter);
    void NoteMessage(const Token& token, const Token& behind);
    void NoteTown(const Token& town) const;
    void NoteFile(const Parameter& parameter, const Token& text);
    void NoteFrame(const Token& text);
    void Reference(const Parameter& parameter);

    // Instructions.
    size_t Emit(ScriptFile::Code code, int a = 0, int b = 0) {
        program.instructions.push_back({code, a, b});
        return program.instructions.size() - 1;
    }
    int Here() const { return static_cast<int>(program.instructions.size()); }
    void JumpHere(size_t jump) { program.instructions[jump].a = Here(); }
    void EmitInt(int value) { Emit(ScriptFile::_PUSH, ScriptFile::kIntConstant, value); }
    Type EmitConstant(const Token& token);
    void EmitZero(Type type);
    int AddString(const std::string& text);
    void EmitVariable(ScriptFile::Code code, const Variable& variable);
    void EmitStore();

    int NewSlots(int count);
    const Variable* FindVariable(const std::string& name) const;
    int HiddenSlot(int& slot) { return slot < 0 ? slot = NewSlots(1) : slot; }

    std::vector<Token> tokens;
    ScriptOwner owner;
    size_t next = 0;
    ScriptProgram program;
    std::vector<SourceMessage> messages;
    std::map<std::string, int> strings;  // where they lie
    std::map<std::string, Token> constants;
    std::map<std::string, Function> functions;
    std::vector<Function> bodies;

    // Of the function that is being compiled.
    const Function* function = nullptr;
    std::vector<Variable> variables;
    int slots = 0;
    int resultSlot = -1;   // receives the result of a game function
    int counterSlot = -1;  // counts frames
    std::vector<size_t> returns;
    struct Loop {
        int start;
        std::vector<size_t> exits;
    };
    std::vector<Loop> loops;
};
