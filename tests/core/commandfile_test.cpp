/*
 * Feeds small scripts to the interpreter and to CCommandText, and checks what comes out. The first
 * test flattens a script into one line and compares it with a table, in which a result starting
 * with "error" means that the program must stop. The second test reads one text under stricter
 * rules; its calls depend on their order, as each goes on where the last one stopped.
 */
#include "core/commandfile.h"

#include <gtest/gtest.h>

#include <string>

// GetNextTAG returns an index into this table, so Read finds the keyword by it. A signature has
// one letter per value: KEY takes two integers and a real, END nothing.
static constexpr TAG_PARAM kCommands[] = {{"MODEL", "s"}, {"KEY", "iif"}, {"END", ""}};

// Conditions of an if call these. The string argument of "both" arrives with its quotation marks
// still on, unlike the value of MODEL.
static constexpr SPI_FUNC_PARAM kFunctions[] = {
    {"test", "i", [](const CommandArgument* arguments) { return arguments[0].integer != 0; }},
    {"both", "ws", [](const CommandArgument* a) { return std::string(a[0].text) + a[1].text == "x\"y\""; }},
};

// All commands as one line: the keyword, then its values.
static std::string Read(std::string_view script) {
    CScriptInterpreter interpreter;
    interpreter.SetScript(script);
    interpreter.SetTAG(kCommands);
    interpreter.SetFunction(kFunctions);
    std::string result;
    for (int command; (command = interpreter.GetNextTAG()) >= 0;) {
        const TAG_PARAM& tag = kCommands[command];
        result += tag.keyword;
        for (size_t i = 0; tag.signature[i] != '\0'; i++) {
            const CommandArgument& argument = interpreter.Arguments()[i];
            char value[300];
            // The sum prints whichever field was read, as long as the other one is zero.
            std::snprintf(value, sizeof value, "%g", argument.integer + static_cast<double>(argument.real));
            result += std::string(" ") + (tag.signature[i] == 's' ? argument.text : value);
        }
        result += ";";
    }
    return result;
}

TEST(CommandFile, ReadsCommands) {
    const std::string longWord(300, 'A');
    const struct {
        std::string text;
        // A word or value that touches the end of the text isn't complete: "END END" gives one
        // END, and "KEY 1 2 3" without a newline gives nothing.
        const char* commands;
    } cases[] = {
        {"MODEL \"body.mds\"\r\nEND\n", "MODEL body.mds;END;"},
        {"KEY 1, 2 ,3.5\n", "KEY 1 2 3.5;"},
        {"KEY -4\n -5 -.5,END ", "KEY -4 -5 -0.5;END;"},
        {"lower { MODE END } Model (MODEL \"a\" ) MODEL \"b\" ", "END;MODEL b;"},
        {"END END", "END;"},
        {"KEY 1 2 3", ""},
        {"KEY 1 2", ""},
        {"", ""},
        {"END // END\nEND/*END*/END /* END", "END;END;END;"},
        {"MODEL \"a//b\"\n\" END ", "error at MODEL"},
        {longWord + " END ", "END;"},
        {"if (test(0)) { END KEY 1 2 3 }\nMODEL \"a\" ", "MODEL a;"},
        {"if ( test ( 1 ) ) { END } if(both(x, \"y\")){ END } ", "END;END;"},
        {"if (other(1)) { END } if (test(1, 2)) { END } if (test) { END } if (test(x)) { END } END ", "END;"},
        {"END if (test(0)) { END", "END;"},
        {"END if (test(1", "END;"},
        {"KEY 1 x 2\n", "error at KEY"},
        {"MODEL body.mds\n", "error at MODEL"},
        {"MODEL \"two words\"\n", "error at MODEL"},
        {"MODEL \"" + longWord + "\"\n", "error at MODEL"},
        {"KEY 99999999999 1 1\n", "error at KEY"},
    };
    for (const auto& c : cases) {
        if (std::string_view(c.commands).starts_with("error")) {
            // A death test runs Read in a child process, so the loop goes on afterwards. The
            // expected text is matched against what the child writes to stderr.
            EXPECT_DEATH(Read(c.text), c.commands) << c.text;
        } else {
            EXPECT_EQ(Read(c.text), c.commands) << c.text;
        }
    }
}

// Cloth and character files have the same words, but other rules and reactions.
TEST(CommandText, FollowsTheRulesOfItsReader) {
    CommandArgument arguments[2];
    const CommandTextRules cloth{.comments = false, .negativeIntegers = false, .commaAfterSpace = false};
    CCommandText text("SIZE 8,9\n//\n-1 7 ,5 3", cloth);
    std::string_view word;
    ASSERT_TRUE(text.ReadWord(&word));
    EXPECT_EQ(word, "SIZE");
    EXPECT_EQ(text.ReadArguments("ii", arguments), ArgumentResult::Read);
    EXPECT_EQ(arguments[0].integer * 10 + arguments[1].integer, 89);
    ASSERT_TRUE(text.ReadWord(&word));
    EXPECT_EQ(word, "//");
    // Without negative integers -1 is malformed. It is used up all the same, since the next call
    // starts at 7.
    EXPECT_EQ(text.ReadArguments("ii", arguments), ArgumentResult::Malformed);
    EXPECT_EQ(text.ReadArguments("ii", arguments), ArgumentResult::Read);
    // 70 stands for 7 and 0: a comma that follows a space leaves the second value at 0.
    EXPECT_EQ(arguments[0].integer * 10 + arguments[1].integer, 70);
    EXPECT_EQ(text.ReadArguments("ii", arguments), ArgumentResult::EndOfText);
}
