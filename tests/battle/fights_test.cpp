// Fights as a player sees them: pictures for people, and what a blow does.

#include <gtest/gtest.h>

#include "battle/damage_numbers.h"
#include "battle/hero_control.h"
#include "battle/hero_status.h"
#include "battle/hit_volumes.h"
#include "battle/item_models.h"
#include "battle/monster_record.h"
#include "battle/shot_effect.h"
#include "dungeon/member_change.h"
#include "graphics/texture_blocks.h"
#include "monster/monster_frame.h"
#include "monster/monster_unit.h"
#include "party/item_tables.h"
#include "party/new_items.h"
#include "party/things.h"
#include "platform/gs.h"
#include "support/dungeon_run.h"
#include "support/picture_strip.h"

namespace {

// A floor with nobody on it but the hero and a clock before him, which is in no hurry.
class Fight : public DungeonRun {
public:
    static constexpr float kReach = 13;

    // Empties the floor before the buffer for the models is cleared and filled with the clock's.
    // The heading counts from +Z toward +X, so the sine goes with x and the cosine with z; the
    // same formula places monsters in the tests below.
    Fight() {
        Frames(40);
        static constexpr int kClock = 4;
        ClearMonsters();
        MonstorModelBuffer.Clear();
        SetupBaseModel(0, kClock, DungeonBlock::kMonsterShots, MonstorModelBuffer);
        const Vector& hero = CharaMain.GetPosition();
        const float heading = CharaMain.GetRotation().y;
        SetupViewMonstor(0, {hero.x + kReach * std::sin(heading), hero.y, hero.z + kReach * std::cos(heading), 1}, -1);
        Frames(2);
    }

    // Bound to slot 0, which each test fills again when it wants another monster, so the reference
    // stays good.
    MONSTOR_STATUS& monster = MainMonstorUnit.slot[0];

    // The release is only set here and takes effect with the next frame. Two presses of the same
    // button need a frame between them, or they are one long press.
    void Press(int button, int frames = 2) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(button)});
        Frames(frames);
        SetPadInput(0, {});
    }
};

TEST(Fights, CutsHurtWhoStandsBeforeTheHero) {
    Fight fight;
    PictureStrip pictures(640, 448, 4);
    const int life = fight.monster.life;
    ASSERT_GT(life, 0);
    // Each round is ten frames, two with the button down and eight without.
    for (int i = 0; i < 12; i++) {
        fight.Press(kPadCross);
        fight.Frames(8);
        pictures.Add();
    }
    pictures.Save("fight_pell");
    EXPECT_LT(fight.monster.life, life);
}

// In whichever frame of a cut it comes.
TEST(Fights, EachPressAsksForTheNextCut) {
    static constexpr int kFirstCut = 36, kLastCut = 40;
    Fight fight;
    ClearMonsters();
    Session.BtAllDrawFlag = 0;
    // Tries each delay from 0 to 11 frames after a cut's beginning. In the loop, cut is the state
    // now running and frames counts how long it has been running.
    for (int late = 0; late < 12; late++) {
        StopHero();
        int cut = 0, frames = 0;
        for (int i = 0; i < 200 && cut != kLastCut; i++) {
            const int press = cut == kFirstCut ? late + 2 : late;  // the first press has to end before
            SetPadInput(0, {.buttons = static_cast<uint16_t>(frames == press ? kPadCross : 0)});
            GamePad.UpDate();  // it counts in this frame
            // Filled up in each frame, so that only the moment of the press decides whether a cut
            // follows.
            BtActStatus.attackGauge = 100;
            fight.Frame();
            const int now = BtActStatus.attacking ? BtActStatus.attackState : 0;
            // A new state starts the count at 0 again, which makes the next press fall as late in
            // that cut as in the one before.
            frames = now == cut ? frames + 1 : 0;
            cut = now;
            // No cut has begun, or the chain has broken off. Going on would start a new chain,
            // which might then reach the last cut and hide that.
            if (cut == 0 && i > late + 2) break;
        }
        EXPECT_EQ(cut, kLastCut) << late << " frames after each cut began";
        SetPadInput(0, {});
        // Lets the last cut run out before the next delay is tried.
        fight.Frames(60);
    }
}

// His arm has a long way from the end of the cut.
TEST(Fights, AHeldCutGoesOverIntoTheCharge) {
    static constexpr int kCharge = 14;
    Fight fight;
    ClearMonsters();
    Session.BtAllDrawFlag = 0;
    SetPadInput(0, {.buttons = kPadCross});
    Vector before{};
    for (int i = 0; i < 60; i++) {
        fight.Frame();
        Vector hand;
        CharaMain.model->SearchFrame("weapon")->GetWorldPosition(hand, {0, 0, 0, 1});
        // Compared with the frame before, so the first frame of the charge is measured against the
        // last one of the cut. A pose that jumps instead of blending would move the hand much
        // further than 3.
        if (BtActStatus.attackState == kCharge) {
            EXPECT_LT(DistVector(hand, before), 3) << "frame " << i;
        }
        before = hand;
    }
    EXPECT_EQ(BtActStatus.attackState, kCharge);
    SetPadInput(0, {});
}

// Low ones, too, and however fast he strikes.
TEST(Fights, CutsHitWhoeverTouchesTheHero) {
    static constexpr int kPail = 1, kHatbox = 30;
    Fight fight;
    GsWatch(false);  // that would take three times as long
    const Vector place = CharaMain.GetPosition();
    const float heading = CharaMain.GetRotation().y;
    for (const int row : {kPail, kHatbox}) {
        ClearMonsters();
        MonstorModelBuffer.Clear();
        ASSERT_EQ(SetupBaseModel(0, row, DungeonBlock::kMonsterShots, MonstorModelBuffer), 1);
        // Both radii and 1 more, so that the two all but touch.
        const float near = MainMonstorUnit.kindData[0].radius + CharaMain.bodyRadius + 1;
        // Within the 66 frames that makes two, three or eleven presses.
        for (const int rhythm : {60, 24, 6}) {
            MainMonstorUnit.CleanViewMonstor(0);
            fight.Frames(60);
            // Put back each time, so that each rhythm starts at the same distance and heading.
            CharaMain.SetPosition(place);
            CharaMain.SetRotation(0, heading, 0);
            SetupViewMonstor(0, {place.x + near * std::sin(heading), 0, place.z + near * std::cos(heading), 1}, -1);
            // Present at once, without waiting for it to appear.
            fight.monster.appear = MONSTOR_STATUS::kPresent;
            // Longer than the slowest rhythm takes, which is two times 60 frames.
            fight.monster.stopTimer = 300;  // it holds still
            fight.Frames(2);
            const int life = fight.monster.life;
            for (int frame = 0; frame < 66; frame += rhythm) {
                fight.Press(kPadCross);
                fight.Frames(rhythm - 2);
            }
            EXPECT_LT(fight.monster.life, life) << "row " << row << ", a press in " << rhythm << " frames";
        }
    }
}

TEST(Fights, WhoKeepsAMonsterInViewGoesRoundIt) {
    Fight fight;
    // A copy, since the position itself changes as he walks, while hero below is a reference and
    // sees that.
    const Vector start = CharaMain.GetPosition();
    fight.Press(kPadCircle);
    // The stick is fully to the right, which with a monster in view leads around it and not away.
    SetPadInput(0, {.lx = 255});
    fight.Frames(40);
    const Vector& hero = CharaMain.GetPosition();
    const Vector& monster = MainMonstorUnit.slotModel[0][0].GetPosition();
    EXPECT_GT(DistVector(start, hero), 10);
    const float toMonster = std::atan2(monster.x - hero.x, monster.z - hero.z);
    // Half a radian is about 29 degrees. AngleLimit brings the difference back to the short way:
    // without it, headings of 3.1 and -3.1 would seem 6.2 apart.
    EXPECT_LT(std::abs(AngleLimit(CharaMain.GetRotation().y - toMonster)), 0.5f);
}

// A pail is half as high as the bellows that shoot at it.
TEST(Fights, NailsFindWhoStandsLow) {
    Fight fight;
    // The member's life and tool go into the record first, and then selectChrUnit brings him out
    // with them.
    UserStatus->partySize = 2;
    UserStatus->maxLife[1] = UserStatus->life[1] = 60;
    WepDataListToHaveCopy(GetDefaultWeaponNo(1) + 1, &UserStatus->weapon[1][0]);
    UserStatus->equipped[1] = 0;
    selectChrUnit(1, 1);
    ClearMonsters();
    ASSERT_EQ(SetupBaseModel(0, 1, DungeonBlock::kMonsterShots, MonstorModelBuffer), 1);
    // From 14 away the shot has to go down much more steeply than from 70.
    for (const float distance : {70.0f, 14.0f}) {
        MainMonstorUnit.CleanViewMonstor(0);
        const Vector& hero = CharaMain.GetPosition();
        const float heading = CharaMain.GetRotation().y;
        SetupViewMonstor(0, {hero.x + distance * std::sin(heading), hero.y, hero.z + distance * std::cos(heading), 1},
                         -1);
        fight.Frames(2);
        const int life = fight.monster.life;
        fight.Press(kPadCross);
        // Leaves the nail time to cover the longer distance.
        fight.Frames(50);
        EXPECT_LT(fight.monster.life, life) << distance << " away";
    }
}

// What one gathers strength for reaches further than a tap, or strikes harder; and it finds those who stand low.
TEST(Fights, HeldBlowsHit) {
    static constexpr int kPail = 1;
    // For those marked far any damage will do, as a tap need not reach there. The others have to
    // do more than a tap from the same place.
    static constexpr struct {
        int tool;
        float distance;
        int held;  // frames
        bool isFar;
    } kBlows[] = {{Item::Pruner, 12, 65, false},      {Item::TentMallet, 25, 80, false},
                  {Item::SchoolBell, 20, 110, false}, {Item::EelHook, 40, 80, true},
                  {Item::EelHook, 75, 80, true},      {Item::TackBellows, 60, 100, true},
                  {Item::SmallStove, 60, 100, true},  {Item::BreadOven, 30, 100, true}};
    Fight fight;
    GsWatch(false);
    ClearMonsters();
    MonstorModelBuffer.Clear();
    ASSERT_EQ(SetupBaseModel(0, kPail, DungeonBlock::kMonsterShots, MonstorModelBuffer), 1);
    const Vector place = CharaMain.GetPosition();
    const float heading = CharaMain.GetRotation().y;
    UserStatus->partySize = kMembers;
    // Sets up the same scene for each blow and returns the life lost, so that a tap and a held
    // blow can be compared.
    const auto strike = [&](const auto& blow, int held) {
        MainMonstorUnit.CleanViewMonstor(0);
        CharaMain.SetPosition(place);
        CharaMain.SetRotation(0, heading, 0);
        SetupViewMonstor(
            0, {place.x + blow.distance * std::sin(heading), 0, place.z + blow.distance * std::cos(heading), 1}, -1);
        fight.monster.appear = MONSTOR_STATUS::kPresent;
        // So much that no blow uses it up; otherwise the difference would be cut off at what was
        // left.
        const int life = fight.monster.life = fight.monster.maxLife = 10000;
        BtActStatus.attackGauge = 100;
        // A hundred frames after the release are for the blow itself and for what flies.
        for (int frame = 0; frame < held + 100; frame++) {
            SetPadInput(0, {.buttons = static_cast<uint16_t>(frame < held ? kPadCross : 0)});
            // Renewed in each frame, so it can't run out however long the button is held.
            fight.monster.stopTimer = 300;  // it holds still
            fight.Frame();
        }
        return life - fight.monster.life;
    };
    for (const auto& blow : kBlows) {
        // The tool decides who fights, since each belongs to one member.
        const int member = GetWeaponData(blow.tool)->owner;
        UserStatus->maxLife[member] = UserStatus->life[member] = 80;
        WepDataListToHaveCopy(blow.tool, &UserStatus->weapon[member][0]);
        UserStatus->equipped[member] = 0;
        selectChrUnit(member, 1);
        const int tapped = strike(blow, 2);
        EXPECT_GT(strike(blow, blow.held), blow.isFar ? 0 : tapped) << blow.tool << ", " << blow.distance << " away";
    }
}

TEST(Fights, BellsSpeakInAllElements) {
    Fight fight;
    GsWatch(false);
    UserStatus->partySize = kMembers;
    UserStatus->maxLife[kOsane] = UserStatus->life[kOsane] = 80;
    UserStatus->equipped[kOsane] = 0;
    // Goes up to and including kNoElement, so a bell without an element is tried as well.
    for (int element = 0; element <= kNoElement; element++) {
        WepDataListToHaveCopy(Item::SchoolBell, &UserStatus->weapon[kOsane][0]);
        UserStatus->weapon[kOsane][0].mainElement = static_cast<int8_t>(element);
        selectChrUnit(kOsane, 1);
        EXPECT_GE(CharaMainEffect.Set({0, 8, 0, 1}, {0, 8, 1, 1}, kOsane, element, 0, nullptr, -1), 0) << element;
    }
}

TEST(Fights, WhatIsThrownHitsAndIsUsedUp) {
    Fight fight;
    ITEM_PACK& pack = UserStatus->pack;
    pack.active[0] = Item::JarOfEmbers;
    pack.activeCount[0] = 2;
    activeItem.model[0] = mainItemModel.SetCashModel(Item::JarOfEmbers, {}, {});
    // Counts from 1, so this is the thing in active[0].
    activeItem.selected = 1;
    PictureStrip pictures(640, 448, 4);
    const int life = fight.monster.life;
    fight.Press(kPadCircle);
    // The target is given as a slot, and 0 is the clock's.
    EXPECT_EQ(BtActStatus.lockTarget, 0);
    fight.Press(kPadSquare);
    for (int i = 0; i < 12; i++) {
        fight.Frames(6);
        pictures.Add();
    }
    pictures.Save("fight_jar");
    // Two were at hand and one is gone.
    EXPECT_EQ(pack.activeCount[0], 1);
    EXPECT_LT(fight.monster.life, life);
}

// Each with the second tool, for people to look at.
TEST(Fights, AllSixFight) {
    Fight fight;
    MainMonstorUnit.CleanViewMonstor(0);
    PictureStrip pictures(300, 320, 8);
    for (int member = 0; member < kMembers; member++) {
        UserStatus->partySize = kMembers;
        UserStatus->maxLife[member] = UserStatus->life[member] = 80;
        WepDataListToHaveCopy(GetDefaultWeaponNo(member) + 1, &UserStatus->weapon[member][0]);
        UserStatus->equipped[member] = 0;
        selectChrUnit(member, 1);
        ASSERT_NE(CharaMain.model, nullptr);
        BtActStatus.attackGauge = 100;
        fight.Press(kPadCross);
        // Each member adds eight pictures: four during a tap and four after a held button is let
        // go.
        for (int i = 0; i < 4; i++) {
            fight.Frames(5);
            pictures.Add();
        }
        // Leaves out the drawing for frames that nobody looks at, and has to switch it on again
        // before the next picture is taken.
        const auto unseen = [&fight](int frames) {
            Session.BtAllDrawFlag = 0;  // it takes long
            fight.Frames(frames);
            Session.BtAllDrawFlag = 1;
        };
        unseen(60);
        BtActStatus.attackGauge = 100;
        SetPadInput(0, {.buttons = kPadCross});
        unseen(100);
        SetPadInput(0, {});
        for (int i = 0; i < 4; i++) {
            fight.Frames(12);
            pictures.Add();
        }
        // The next member comes out only when this one's blow has run its course, which the line
        // after it checks.
        unseen(80);
        EXPECT_EQ(BtActStatus.attacking, 0) << member;
    }
    pictures.Save("fight_heroes");
}

TEST(Fights, AnotherMemberTakesOver) {
    Fight fight;
    UserStatus->partySize = 2;
    UserStatus->maxLife[1] = UserStatus->life[1] = 60;
    PictureStrip pictures(640, 448, 2);
    fight.Press(kPadSelect);
    fight.Frames(60);
    EXPECT_EQ(Session.BtGameModeFlag, DungeonSession::kMemberChooser);
    pictures.Add();
    fight.Press(kPadRight);
    fight.Frames(40);
    fight.Press(kPadCross);
    // The limit of 300 frames lets the test end even if the chooser doesn't close.
    for (int i = 0; i < 300 && Session.BtGameModeFlag == DungeonSession::kMemberChooser; i++) fight.Frame();
    fight.Frames(20);
    pictures.Add();
    pictures.Save("fight_members");
    EXPECT_EQ(UserStatus->member, 1);
}

// The next one in line follows for nothing.
TEST(Fights, DewPowderChoosesWhoFollowsTheFallen) {
    Fight fight;
    PictureStrip pictures(640, 448, 3);
    UserStatus->partySize = 3;
    UserStatus->GetItem(Item::DewPowder, 0);
    const auto chooses = [] { return Session.BtGameModeFlag == DungeonSession::kMemberChooser; };
    // Fills everyone up first, so that all the others could follow, and then takes the life of
    // whoever is out now.
    const auto fall = [&] {
        for (int member = 0; member < 3; member++) UserStatus->maxLife[member] = UserStatus->life[member] = 60;
        UserStatus->life[UserStatus->member] = 0;
        fight.Frames(40);
    };
    fall();
    EXPECT_TRUE(chooses());
    pictures.Add();
    for (const int button : {kPadDown, kPadCross}) {  // no
        fight.Press(button);
        fight.Frames(30);
    }
    EXPECT_FALSE(chooses());
    EXPECT_EQ(UserStatus->member, 1);
    // Saying no costs nothing, so the powder is there for the second fall.
    EXPECT_GE(UserStatus->SearchItemIndexNo(Item::DewPowder), 0);

    selectChrUnit(0, 0);
    fall();
    // Yes, one further on, and take that one: it passes over member 1, who would have come without
    // a choice.
    for (const int button : {kPadCross, kPadRight, kPadCross}) {
        fight.Press(button);
        fight.Frames(30);
        pictures.Add();
    }
    for (int i = 0; i < 300 && chooses(); i++) fight.Frame();
    EXPECT_EQ(UserStatus->member, 2);
    EXPECT_LT(UserStatus->SearchItemIndexNo(Item::DewPowder), 0);
    fall();
    // After the last in line comes the first again.
    EXPECT_EQ(UserStatus->member, 0) << "nothing to choose with";
    pictures.Add();
    pictures.Save("fight_follower");
}

// Whoever changes the record, it counts from the next blow on.
TEST(Fights, ToolsStrikeAsTheyAre) {
    Fight fight;
    Session.BtAllDrawFlag = 0;
    WEAPON_HAVE& tool = UserStatus->weapon[0][0];
    // Steps one frame before reading, because NowWeaponHave takes over the changed record only
    // then.
    const auto power = [&fight] {
        fight.Frame();
        return int{NowWeaponHave.value[kPower]};
    };
    WepDataListToHaveCopy(Item::Rustback, &tool);
    const int whole = power();
    EXPECT_EQ(NowWeaponHave.number, Item::Rustback);
    EXPECT_GT(whole, 0);
    tool.durability = 0.1f * static_cast<float>(tool.maxDurability);
    const int worn = power();
    // At a tenth of its durability this tool strikes half as hard again, with the fraction
    // dropped: 15 would become 22.
    EXPECT_EQ(worn, whole * 3 / 2);
    UserStatus->statusError[0] = kErrorStrong;
    UserStatus->statusErrorTime[0] = 100;
    // The doubling comes after that rounding, so 22 becomes 44 and not 45.
    EXPECT_EQ(power(), 2 * worn);
}

TEST(Fights, GuardsStopBlowsFromTheFrontOnly) {
    Fight fight;
    MainMonstorUnit.CleanViewMonstor(0);
    const Vector hero = CharaMain.GetPosition();
    const float heading = CharaMain.GetRotation().y;
    // A side of 1 is in front of him and -1 behind. The volume's middle is 4 away and its radius
    // 5, so it reaches him from both.
    const auto strike = [&](float side) {
        const Vector from = {hero.x + 4 * side * std::sin(heading), hero.y + 8, hero.z + 4 * side * std::cos(heading),
                             1};
        CColData.Set({.pos = from, .damage = 10, .radius = 5, .time = 2, .mask = kHitsHero});
        SetPadInput(0, {.buttons = kPadR1});
        fight.Frames(30);
    };
    const int life = UserStatus->life[0];
    SetPadInput(0, {.buttons = kPadR1});
    // The guard needs to be up before the first blow comes.
    fight.Frames(5);
    strike(1);
    EXPECT_EQ(UserStatus->life[0], life);
    strike(-1);
    EXPECT_EQ(UserStatus->life[0], life - 10);
    UserStatus->memberValue[0] = 99;
    // Being hit protects him for a while, and without this the next blow might do nothing.
    BtActStatus.unhurtable = 0;
    strike(-1);
    // Of 10 only 6 get through, on top of the 10 lost before.
    EXPECT_EQ(UserStatus->life[0], life - 16) << "the number beside the shield softens it";
}

// Whichever way he looks, and while it bursts, too.
TEST(Fights, GuardsStopWhatIsThrownFromTheFront) {
    static constexpr int kPail = 1;
    Fight fight;
    ClearMonsters();
    MonstorModelBuffer.Clear();
    ASSERT_EQ(SetupBaseModel(0, kPail, DungeonBlock::kMonsterShots, MonstorModelBuffer), 1);
    GsWatch(false);
    const Vector hero = CharaMain.GetPosition();
    const int life = UserStatus->life[0];
    // Both angles are directions in the world, so from the front means that they are equal. Life,
    // place and protection are set back each time, which makes the calls independent of each
    // other.
    const auto isHurtBy = [&](float heading, float from) {
        UserStatus->life[0] = static_cast<int16_t>(life);
        BtActStatus.unhurtable = 0;
        CharaMain.SetPosition(hero);
        CharaMain.SetRotation(0, heading, 0);
        SetPadInput(0, {.buttons = kPadR1});
        fight.Frames(5);
        const Vector thrower = {hero.x + 30 * std::sin(from), 8, hero.z + 30 * std::cos(from), 1};
        ShotEffect.effect[0].Set(thrower, {hero.x, 8, hero.z, 1}, 200, -1, 0, nullptr, -1);
        // Long enough for the flight over 30 and for the burst after it.
        fight.Frames(70);
        return UserStatus->life[0] < life;
    };
    // Two opposite headings show that the guard goes by the angle between him and the thrower, not
    // by a fixed direction.
    for (const float heading : {0.0f, kPi}) EXPECT_FALSE(isHurtBy(heading, heading)) << heading;
    EXPECT_TRUE(isHurtBy(0, kPi));
}

// What is thrown after him while he lies goes over him.
TEST(Fights, WhoIsThrownDownMayGetUp) {
    Fight fight;
    MainMonstorUnit.CleanViewMonstor(0);
    GsWatch(false);
    const int life = UserStatus->life[0];
    // A new blow every two frames until he is up. The check comes last because he isn't busy
    // before the first one.
    do {
        const Vector& hero = CharaMain.GetPosition();
        CColData.Set({.pos = {hero.x, 8, hero.z + 4, 1},
                      .damage = 1,
                      .radius = 9,
                      .time = 2,
                      .mask = kHitsHero,
                      .reaction = kThrowsDown});
        fight.Frames(2);
    } while (IsHeroBusy());
    // Only the blow that threw him down counted.
    EXPECT_EQ(UserStatus->life[0], life - 1);
}

TEST(Fights, CharmsKeepOffWhatTheyAreFor) {
    Fight fight;
    const int slot = UserStatus->GetItem(Item::SorrelCharm, 0);
    BtSetStatusErr(kErrorCurse);
    EXPECT_TRUE(StatusErrCheck(kErrorCurse)) << "that is another charm's";
    // The charm's value is the number of times it helps. It is read once at the start, as each
    // poisoning kept off uses one up.
    for (int left = UserStatus->pack.value[slot]; left > 0; left--) {
        EXPECT_EQ(UserStatus->SearchItemIndexNo(Item::SorrelCharm), slot);
        BtSetStatusErr(kErrorPoison);
        EXPECT_FALSE(StatusErrCheck(kErrorPoison));
    }
    // With its last use the charm leaves the pack, and the next poisoning takes hold.
    EXPECT_LT(UserStatus->SearchItemIndexNo(Item::SorrelCharm), 0);
    BtSetStatusErr(kErrorPoison);
    EXPECT_TRUE(StatusErrCheck(kErrorPoison));
}

TEST(Fights, NoticesNameTheThingThatOneHasInMindNow) {
    Fight fight;
    PutAtHand(0, Item::MendingWax, 0);
    PutAtHand(1, Item::BallOfString, 0);
    activeItem.selected = 1;
    for (const int item : {Item::MendingWax, Item::BallOfString}) {
        fight.Press(kPadSquare, 4);
        EXPECT_EQ(DngMesStb.systemSlot[0], GetCommonItemDataSystemMsg(item));
        // Moves on to the second thing, whose own message has to replace the first one's.
        fight.Press(kPadRight, 4);
    }
}

TEST(Fights, AFeatherCarriesAsLongAsItLasts) {
    Fight fight;
    Session.BtAllDrawFlag = 0;
    // The 20 is the time it lasts, counted in frames.
    PutAtHand(0, Item::SwiftFeather, 20);
    activeItem.selected = 1;
    fight.Press(kPadSquare);
    EXPECT_TRUE(Session.BtBySpeedFlag);
    // It stays at hand while it works and goes only when its time is up.
    EXPECT_EQ(UserStatus->pack.active[0], Item::SwiftFeather);
    fight.Frames(20);
    EXPECT_FALSE(Session.BtBySpeedFlag);
    // A number below kFirstItem means that the place is empty.
    EXPECT_LT(UserStatus->pack.active[0], kFirstItem);
}

}  // namespace
