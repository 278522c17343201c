// Talking to a villager: a list to choose from, and pages of text.

#include <gtest/gtest.h>

#include "core/gamepad.h"
#include "event/event_mode.h"
#include "event/talk.h"
#include "party/journey.h"
#include "party/save_data.h"
#include "platform/clock.h"
#include "script/run_script.h"
#include "support/event_place.h"

namespace {

class VillagerTalk : public testing::Test {
protected:
    // The script is never run here: it is loaded for its texts, which the window reads. The
    // villager's infoIndex of 3 is the number under which the save data notes what was asked.
    void SetUp() override {
        GamePad.Init();
        SaveData->Initialize();
        MapNo = 0;
        // Texts 1 to 4 are what the script says first.
        place.Load(
            "entry 1 { MES_MAKE(1, \"one\")  MES_MAKE(1, \"two\")  MES_MAKE(1, \"three\")  MES_MAKE(1, \"* a\" \"* "
            "b\") }");
        talk.SetBuff(ScriptMessages(place.program));
        EdEventInfo.mes[0] = &talk;
        place.actors[1].infoIndex = 3;
        place.actors[1].SetPosition(0, 0, 20);
        ASSERT_EQ(EdTalkModeInit(&place.actors[1], -1), 1);
    }

    // Places that aren't filled are -1, which ends the list. Text 4, with the entries marked by
    // stars, is the one to choose from.
    void Speak(int kind, std::initializer_list<int> messages) {
        TalkTopics = {.kind = kind, .select_mes = 4};
        std::ranges::fill(TalkTopics.mes, -1);
        std::ranges::copy(messages, TalkTopics.mes);
    }

    // Presses the button, and lets the window catch up.
    int Press(int buttons) {
        // The button is down in the second of four frames, after one without it, so it counts as a
        // new press. A result ends the loop at once.
        int result = 0;
        for (int i = 0; i < 4 && result == 0; i++) {
            SetPadInput(0, {.buttons = static_cast<uint16_t>(i == 1 ? buttons : 0)});
            WaitVBlank();
            GamePad.UpDate();
            result = EdTalkMode(&place.player, &place.camera, 0, &event);
            // Opens the window and reveals the whole text. Otherwise the next Cross would be spent
            // on showing the rest.
            talk.scale = 1;
            talk.revealedCount = talk.entryTotal;
        }
        return result;
    }

    EventPlace place;
    ClsMes talk;
    int event = -1;
};

TEST_F(VillagerTalk, ShowsWhatIsChosen) {
    Speak(kTalkMessages, {1, 2, 3});
    EXPECT_EQ(Press(0), kTalkGoesOn);
    Press(kPadUp);
    EXPECT_EQ(talk.selectedLine, 2);  // from the first entry to the last
    Press(kPadDown);
    EXPECT_EQ(talk.selectedLine, 0);
    Press(kPadCross);
    EXPECT_EQ(talk.openMessage, 1);
    EXPECT_EQ(place.actors[1].motionNo, 3);
    EXPECT_EQ(Press(kPadCross), kTalkOver);
    EXPECT_EQ(talk.State(), kMesClosed);
}

TEST_F(VillagerTalk, HandsOnToShopsAndEvents) {
    // For an event the first number is the event and not a text, which is why 15 comes back though
    // there are four texts.
    Speak(kTalkEvent, {15, 2});
    Press(0);
    EXPECT_EQ(Press(kPadCross), kTalkStartsEvent);
    EXPECT_EQ(event, 15);

    // The first talk is over, so it has to be begun again before another list is tried.
    ASSERT_EQ(EdTalkModeInit(&place.actors[1], -1), 1);
    Speak(kTalkShops, {1, 7, 8});
    Press(0);
    Press(kPadDown);
    Press(kPadDown);
    EXPECT_EQ(Press(kPadCross), kTalkOpensShopOther);
}

TEST_F(VillagerTalk, TheFourthQuestionIsNoted) {
    Speak(kTalkMessages, {1, 2, 3, 1});
    Press(0);
    // From the first entry, Up goes round to the last, here the fourth.
    Press(kPadUp);
    EXPECT_EQ(SaveData->GetGrdNPCData(0, 3)->flags, 0);
    Press(kPadCross);
    // Marking the entry changed nothing; choosing it sets the flag.
    EXPECT_EQ(SaveData->GetGrdNPCData(0, 3)->flags, 2);
}

TEST_F(VillagerTalk, PlainTalksHaveNoList) {
    // Without a kind, the text opens at once and a single button ends the talk.
    Speak(-1, {3});
    Press(0);
    EXPECT_EQ(talk.openMessage, 3);
    EXPECT_EQ(Press(kPadCircle), kTalkOver);
    // Whoever has no number has nothing to say, and the talk doesn't begin.
    place.actors[2].infoIndex = -1;
    EXPECT_EQ(EdTalkModeInit(&place.actors[2], -1), 0);
}

}  // namespace
