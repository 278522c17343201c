/*
 * Compares the gifts that rows promise with those that a script's calls really give, and expects a
 * note for each difference. The script must be noted before CheckGifts runs.
 */
#include "disc/gift_check.h"

#include <algorithm>

#include "support/source_file.h"

TEST(GiftCheck, RowsAndScriptsGiveTheSame) {
    WriteSource("things.rows", "food 132 Pear\nfood 133 Bread\npaper 134 Rod\npaper 135 Map\n");
    const auto rows =
        WriteSource("gifts.rows", "gift \"e01\" \"Odda\" thing Pear thing Map by scene 10\nagain \"e01\" Rod\n");
    // Gifts are followed through functions: giftOf(1) takes the branch with 132, Pear, and the
    // plain function wins over the default one, so 135, Map, is never given. Rod is given by
    // number and Bread by a constant.
    const auto script = WriteSource("gedit/e01/event.script",
                                    "const Bread = 133\n"
                                    "function hand(int who, int item) { SITEM_GET(item) }\n"
                                    "function giftOf(int who) -> int { if who { return 132 } return 0 }\n"
                                    "default function giftOf(int who) -> int { return 135 }\n"
                                    "entry 1 { hand(max(1, 2), giftOf(1)) hand(0, 134) }\n"
                                    "entry 2 { hand(0, Bread) }\n");
    NoteScript(script, ReadTokens(script));
    testing::internal::CaptureStderr();
    CheckGifts(rows.parent_path());
    const std::string notes = testing::internal::GetCapturedStderr();
    EXPECT_NE(notes.find("gifts.rows:1: no script of e01 gives Map"), notes.npos) << notes;
    EXPECT_NE(notes.find("event.script:6: gifts.rows doesn't know that e01 gives Bread"), notes.npos) << notes;
    // Pear and Rod are in both and must not be noted.
    EXPECT_EQ(std::ranges::count(notes, '\n'), 2) << notes;
}
