/*
 * Switches drawing on or off as each test starts, judging by the folder of its source file.
 */
#include "support/eyes.h"

#include <gtest/gtest.h>

#include <string_view>

namespace {

class Eyes : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo& test) override {
        const std::string_view file = test.file();
        bool isDrawing = false;
        for (const char* folder : {"/tests/platform/", "/tests/graphics/", "/tests/actors/"}) {
            isDrawing |= file.find(folder) != std::string_view::npos;
        }
        GsWatch(isDrawing);
    }
};

// Initialising this constant registers the listener before any test runs; the test framework then
// owns and deletes it.
const bool areThere = (testing::UnitTest::GetInstance()->listeners().Append(new Eyes), true);

}  // namespace
