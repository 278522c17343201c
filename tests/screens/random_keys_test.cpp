// Somebody presses whatever comes to hand, in every screen. Whatever happens, nothing may get lost or doubled, and
// every screen can be left again. Nothing is drawn, so that a minute of play takes a moment; for an hour of it:
// SCREEN_MINUTES=60 build/dev/game_tests --gtest_filter='*RandomKeys*'

#include <algorithm>
#include <cstdlib>
#include <map>
#include <random>

#include "menu/menu_icons.h"
#include "menu/menu_rules.h"
#include "party/journey.h"
#include "party/new_items.h"
#include "party/parts_catalogue.h"
#include "party/possessions.h"
#include "party/rare_fish.h"
#include "party/town_tables.h"
#include "screens/dungeon_entrance.h"
#include "screens/in_game_menu.h"
#include "screens/items/item_choice.h"
#include "screens/items/item_screen_local.h"
#include "screens/members/quick_member.h"
#include "screens/menu_scene.h"
#include "screens/name_entry.h"
#include "screens/options.h"
#include "screens/shops/fishing_counter.h"
#include "screens/shops/shop.h"
#include "screens/shops/shop_local.h"
#include "screens/stories.h"
#include "screens/things.h"
#include "screens/towns/town_menu.h"
#include "screens/towns/town_pieces_local.h"
#include "screens/weapons/weapon_scenes.h"
#include "screens/weapons/weapon_screen_local.h"

namespace {

// One generator serves the bag, the openings and the buttons. It has the default seed, so the same
// selection of tests plays the same way again, but a test run alone gets other numbers than after
// its neighbours.
std::mt19937 dice;
// Gives 0 to sides - 1, and sides must be above 0. The division is unsigned so that the result
// can't be negative.
int Roll(int sides) { return static_cast<int>(dice() % static_cast<unsigned>(sides)); }

// --- What there is

// What belongs into the pieces of all towns: lying in a list, put into a piece, or in the player's hand.
Things CountChips() {
    // Keys are 100 * town + id, so chip 7 of town 2 counts under 207 and is not mixed up with chip
    // 7 of another town.
    Things count;
    for (int town = 0; town < kTowns; town++) {
        const int16_t* list = SaveData->GetElemData(town);
        for (int i = 0; i < CSaveData::kChips; i++) count[100 * town + list[i]] += list[i] >= 0;
        const bool shown = TownPieces.parts && TownPieces.town == town;
        // A town's pieces may be open in the building screen or in EditPartsInfo, and those copies
        // can be ahead of the record. Only for the other towns is the record itself loaded;
        // reading it for an open town could miss a chip that was just placed.
        const CEditPartsInfo* parts = shown ? TownPieces.parts : town == MapNo ? &EditPartsInfo : nullptr;
        CEditPartsInfo saved;
        if (!parts) {
            saved.Load(town, SaveData, 1);
            parts = &saved;
        }
        for (const EDITPARTS_INFO& info : parts->parts) {
            for (const EDITPARTS_INFO::Element& hole : info.elem)
                count[100 * town + hole.id] += hole.id >= 0 && hole.done;
        }
    }
    // A chip in the hand is in neither the list nor a hole, and would seem lost while it is
    // carried.
    if (TownPieces.Holds()) count[100 * TownPieces.town + TownPieces.list.hand.number]++;
    // Empty places and open holes have left entries with a count of 0. They must go, because two
    // maps with the same chips would otherwise differ.
    std::erase_if(count, [](const auto& entry) { return entry.second == 0; });
    return count;
}

int Total(const Things& things) {
    int total = 0;
    for (const auto& [number, count] : things) total += count;
    return total;
}

// --- Screens

constexpr const int (&kBlocks)[5] = kMenuBlocks;
constexpr int kOneBlock[] = {17};

// Makes a new random state for the record, the bag and the towns. It must leave nothing beyond the
// bag's limits and no screen's pieces open, since the counting and the opening of the menus rely
// on both.
void FillBag() {
    CDngStatusData& party = *PackForAJourney();
    party.partySize = 6;
    party.zone = -1;
    party.worldMap = 1;
    party.miniMapMode = 1;
    for (int member = 0; member < kMembers; member++) {
        party.maxLife[member] = 80;
        party.life[member] = static_cast<int16_t>(10 + Roll(70));
        party.maxWater[member] = party.water[member] = 60;
        if (member > 1) party.GetItem(GetDefaultWeaponNo(member) + 1, 0);
        EquipDefaultWeapon(member);
    }
    // Leaves out what would upset the count without a button: the numbers from IceBlock to IceChip
    // change by themselves. FrostFlower and numbers without a message are skipped too.
    const auto get = [&party](int number) {
        const bool changesByItself = number >= Item::IceBlock && number <= Item::IceChip;
        if (!changesByItself && number != Item::FrostFlower && GetCommonItemDataSystemMsg(number) > 0)
            party.GetItem(number, 2);
    };
    get(Item::GardenersNotes);
    for (int i = 0; i < 30; i++) get(kFirstItem + Roll(123));
    for (int i = 0; i < 20; i++) get(kFirstAttachment + Roll(50));
    for (int i = 0; i < 12; i++) get(kFirstWeapon + Roll(119));
    // What is too much has a test of its own (item_screen_test.cpp).
    std::fill_n(party.pack.number + party.pack.capacity, ITEM_PACK::kBeyond, int16_t{-1});
    // Attachments and belts have places beyond their limits as well. Anything left there would
    // open the menu in kMenuThrowAway.
    std::fill(party.attach + PersonalRetMax(PERSONAL_BOARD::kAttachments), std::end(party.attach), ATTACH_LIST{});
    for (auto& belt : party.weapon) {
        belt[WEP_MENU::kSlots] = {};
        for (WEAPON_HAVE& weapon : belt) {
            if (!IsWeaponNumber(weapon.number)) continue;
            weapon.level = static_cast<int16_t>(Roll(12));
            weapon.experience = static_cast<int16_t>(Roll(200));
            // From 1 up to the maximum, so no weapon starts out broken.
            weapon.durability = static_cast<float>(1 + Roll(weapon.maxDurability));
        }
    }
    // All towns are open, with half of what belongs there; some pieces are whole and tell their story.
    SaveData->QuestDungeon(kTowns - 1, 1);
    for (int town = 0; town < kTowns; town++) {
        int16_t* list = SaveData->GetElemData(town);
        std::fill_n(list, CSaveData::kChips, int16_t{-1});
        CEditPartsInfo parts;
        parts.Load(town, SaveData, 1);
        for (EDITPARTS_INFO& info : parts.parts) {
            info.enabled = Roll(3) > 0;
            // About a third of the pieces are whole, with their holes filled. For the others each
            // chip has an even chance of lying in the list, so that there is something to place.
            const bool whole = Roll(3) == 0;
            for (EDITPARTS_INFO::Element& hole : info.elem) {
                // A hole with a negative id takes no chip and is never marked as done.
                hole.done = whole && hole.id >= 0;
                if (hole.id >= 0 && !whole && Roll(2))
                    *std::find(list, list + CSaveData::kChips, -1) = static_cast<int16_t>(hole.id);
            }
        }
        parts.Save(town, SaveData);
    }
    MapNo = NowEditMap = 0;
    // EditPartsInfo is loaded after the towns are saved, so that it agrees with the record for
    // town 0, where CountChips reads it in place of the record.
    EditPartsInfo.Load(0, SaveData, 1);
    TownPieces.parts = nullptr;
    EditMenuStatus = {};
}

// Sets what tells a town from a dungeon before the menu opens: below there is a UserStatus,
// dungeon 0 and up to two monsters; in a town a null status and dungeon -1.
void OpenMenu(MenuHost host) {
    MenuPlace.monsters = host == kMenuInDungeon ? Roll(3) : 0;
    UserStatus = host == kMenuInDungeon ? SaveData->GetDngStatus() : nullptr;
    SaveData->dngStatus.dungeon = host == kMenuInDungeon ? 0 : -1;
    BattleMenuInit(kBlocks, host);
}
int RunMenu() {
    const int closed = BattleMenuCursor();
    if (!closed) BattleMenuDraw();
    return !closed;
}

// What may happen to the party's things at the moment. Used up, thrown away and made into others: one of them, with all
// that it is fitted with.
enum Change { kNothingChanges, kOneGoes, kThingsAreTraded };

// Tells from the state of the open screen whether a button could use something up now. It needn't
// be exact, only never too strict: kOneGoes allows a loss but doesn't demand one.
Change InMenu() {
    // An effect or a moving icon can change the count some frames after its button, whatever the
    // cursor has reached by then.
    if (MenuWepLevelUp.IsPlaying() || IconAutoGet.IsMoveIcon()) return kOneGoes;
    const auto oneGoesIf = [](bool goes) { return goes ? kOneGoes : kNothingChanges; };
    switch (InGameMenu.command) {
        case kCommandItems: {
            // The same places in which PressWhatever in item_screen_test.cpp holds back the cross;
            // here it is pressed and the loss allowed for.
            const PERSONAL_BOARD& board = ItemScreen.board;
            const bool onWeapon = board.page == PERSONAL_BOARD::kWeapons && IsItemNumber(board.hand.number);
            return oneGoesIf(ItemScreen.place == ITEM_SCREEN::kMember || ItemScreen.place == ITEM_SCREEN::kWeapon ||
                             ItemScreen.phase == ITEM_SCREEN::kQuestion || board.zone == PERSONAL_BOARD::kBin ||
                             onWeapon);
        }
        case kCommandWeapons:
            // Letting go, the weapon commands up to the question about becoming another, and the
            // bin can each take a weapon away.
            return oneGoesIf(WepMenu.phase == WEP_MENU::kAsksLetGo ||
                             (WepMenu.page >= WEP_MENU::kCommands && WepMenu.page <= WEP_MENU::kAsksBecome) ||
                             (WepMenu.page == WEP_MENU::kBoard && WepMenu.board.zone == PERSONAL_BOARD::kBin));
        case kCommandMove: return oneGoesIf(InGameMenu.host == kMenuInDungeon);  // a string shows the way out
        default: return kNothingChanges;
    }
}

Change InShop() {
    if (ShopMenu.sells) return kThingsAreTraded;  // shop_test.cpp counts what is paid for
    return ShopMenu.board.zone == PERSONAL_BOARD::kBin ? kOneGoes : kNothingChanges;
}

// The answer is a template argument, so that Always<kOneGoes> is a plain function and fits the
// pointer in Screen.
template <Change change>
Change Always() {
    return change;
}

constexpr int kBaits[] = {Item::Bread, Item::Pebble, Item::WellWater};
int chosen;

// A screen as the test sees it: open starts it, run plays one frame, change says what may happen
// to the things, and leaves holds the buttons that lead out from wherever one is.
struct Screen {
    const char* name;
    void (*open)();
    int (*run)();  // 0: it has closed
    Change (*change)();
    int leaves[2] = {kPadCircle, kPadCircle};  // pressed by turns

    // Lets the test library print the name instead of the bytes of the struct.
    friend void PrintTo(const Screen& screen, std::ostream* out) { *out << screen.name; }
};
// Loops that return 0 while they go on are turned round here, because run has to return 0 for
// closed. The lambdas capture nothing and so convert to the function pointers; what they share,
// such as chosen, is global.
const Screen kScreens[] = {
    {"MenuInTown", [] { OpenMenu(kMenuInTown); }, RunMenu, InMenu},
    {"MenuBelow", [] { OpenMenu(kMenuInDungeon); }, RunMenu, InMenu},
    {"BuildingMenu", [] { EditMenuInit(kBlocks, EditMenuStatus.cursor == EDIT_MENU_STATUS::kPlace); },
     [] { return EditMenuLoop() == 0 ? 1 : 0; }, Always<kNothingChanges>},
    {"Shop", [] { ShopNoInput(kBlocks, Roll(18), kMenuInTown); }, [] { return CommonShopLoop() == 0 ? 1 : 0; }, InShop},
    {"Storage", [] { ShopNoInput(kBlocks, 100 + Roll(6), kMenuInTown); }, [] { return CommonShopLoop() == 0 ? 1 : 0; },
     InShop},
    {"FishingCounter",
     [] {
         // Up to 2999 points, so that visits differ in what can be afforded.
         SaveData->SetFishingPoint(Roll(3000));
         CatchRareFish();
         InitFishingExchange(kBlocks);
     },
     [] { return FishingExchangeLoop() == 0 ? 1 : 0; }, Always<kThingsAreTraded>},
    {"FishRecords", [] { InitFishRecordView(kBlocks); }, [] { return FishRecordViewLoop() == 0 ? 1 : 0; },
     Always<kNothingChanges>},
    {"ItemChoice", [] { InitEventItemSelect(16, kBaits, &SaveData->GetDngStatus()->pack, 158, 210, Roll(2), Roll(2)); },
     [] { return EventItemSelectLoop(&chosen) == 0 ? 1 : 0; }, Always<kOneGoes>},
    {"Name",
     [] { InitNameRegist(Roll(kMembers), 16, {}); },
     []() -> int {
         const int closed = NameEnterKey();
         if (!closed) NameEnterDraw();
         return !closed;
     },
     Always<kNothingChanges>,
     {kPadStart, kPadCross}},
    {"Options", [] { InitMenuOption(kOptionsOfTitle, 16, EdMenuBuffer.Rest()); },
     []() -> int {
         const int closed = MenuOptionKey();
         if (!closed) DrawMenuOption();
         return !closed;
     },
     Always<kNothingChanges>},
    {"Story", [] { InitDawnLordEvent(Roll(12), kOneBlock, EdMenuBuffer.Rest()); },
     []() -> int {
         const int over = DawnLordEventKey();
         if (!over) DawnLordEventDraw();
         return !over;
     },
     Always<kNothingChanges>},
    {"DungeonEntrance",
     [] {
         // Set here because the screen opened before may have left UserStatus null.
         UserStatus = SaveData->GetDngStatus();
         SaveData->dngStatus.deepestFloor[0] = static_cast<int8_t>(Roll(12));
         InitDunEnterMenu(16, 0, -1);
     },
     [] { return DunEnterMenuLoop(&chosen) == 0 ? 1 : 0; },
     Always<kNothingChanges>,
     {kPadCross, kPadCross}},
    {"QuickMember",
     [] {
         UserStatus = SaveData->GetDngStatus();
         StartQuickChange(read_buffer, 16, {320, 210}, 0);
     },
     [] { return CharaChangeLoop() == 0 ? 1 : 0; }, Always<kNothingChanges>},
};

}  // namespace

class RandomKeys : public MenuScene, public testing::WithParamInterface<Screen> {
protected:
    void SetUp() override {
        MenuScene::SetUp();
        // As much as a dungeon has.
        alignas(64) static std::byte memory[400000 * kUnitSize];
        // Replaced only after MenuScene::SetUp, whose loads still went into the earlier buffer.
        // The memory is static and serves one test after another.
        read_buffer = memory;
        FillBag();
    }
    // The frame's list is made and thrown away.
    static int Step(int buttons) {
        SetPadInput(0, {.buttons = static_cast<uint16_t>(buttons)});
        GamePad.UpDate();
        MGBeginFrame();
        const int open = GetParam().run();
        WaitVBlank();
        return open;
    }
    // At 60 frames a second, ten seconds of play and five of leaving make a round of 900 frames.
    static constexpr int kPlays = 600, kLeaves = 300;  // frames
    // For ten seconds this and that; then they'd like to leave.
    static int Something(int frame) {
        // Buttons fall on every third frame, so frame / 3 numbers them: 600 gives 200 and the
        // first way out, 603 gives 201 and the second.
        if (frame % (kPlays + kLeaves) >= kPlays) return GetParam().leaves[frame / 3 % 2];
        // Cross stands for four of the twenty entries and each direction for two, to get deeper
        // into the screens than even chances would.
        static constexpr int kButtons[] = {kPadUp,    kPadDown,  kPadLeft,   kPadRight,  kPadUp,
                                           kPadDown,  kPadLeft,  kPadRight,  kPadCross,  kPadCross,
                                           kPadCross, kPadCross, kPadCircle, kPadSquare, kPadTriangle,
                                           kPadL1,    kPadR1,    kPadL2,     kPadR2,     kPadStart};
        return kButtons[Roll(std::size(kButtons))];
    }
};

// Opens the screen again whenever it has closed and compares the things after each frame with
// those before it, as strictly as change allows. Three failures are told apart: things that don't
// add up, town chips that don't, and a screen that can't be left.
TEST_P(RandomKeys, LoseNothingAndAlwaysComeOutAgain) {
    // The most that one frame may cost is a weapon together with what is fitted in each of its
    // slots.
    constexpr int kMinute = 3600, kMostUsedUp = 1 + kAttachSlots;
    const char* minutes = std::getenv("SCREEN_MINUTES");
    const int frames = (minutes ? std::atoi(minutes) : 1) * kMinute;
    const Screen& screen = GetParam();
    int opened = 0, since = 0;
    Things things, chips;
    bool open = false;
    // An open screen is played on beyond the last frame until it closes, so the test doesn't end
    // in the middle of one.
    for (int frame = 0; frame < frames || open; frame++) {
        if (!open) {
            // New things come at openings 0, 8, 16 and so on. In between, each visit finds what
            // the last one left, which also tries emptier bags.
            if (opened++ % 8 == 0) FillBag();
            screen.open();
            // Counted after open, so that what opening itself changes is not held against the
            // buttons.
            things = CountThings();
            chips = CountChips();
            open = true;
            since = frame;
        }
        const int button = frame % 3 == 0 ? Something(frame) : 0;
        // Asked before the step and again after it: a cross over the bin may throw away and move
        // on in one frame, while an effect may begin only within the step.
        const Change before = screen.change();
        open = Step(button);
        // True only in the last frame of a round, and if the screen was there for the whole time
        // of leaving. At frame 899, one opened at 598 must have closed, but one opened at 599 has
        // been open just 300 frames and is let off.
        const bool leftLongAgo = frame % (kPlays + kLeaves) == kPlays + kLeaves - 1 && frame - since > kLeaves;
        ASSERT_FALSE(open && leftLongAgo) << "there is no way out any more";

        Things now = CountThings();
        // The larger value is the more lenient one, so the order within Change matters.
        const Change change = std::max(before, screen.change());
        if (change == kNothingChanges) {
            ASSERT_EQ(now, things) << "frame " << frame << ", button " << button;
        } else if (change == kOneGoes) {
            // One more is allowed because a thing can be made into others.
            ASSERT_LE(Total(now), Total(things) + 1) << "frame " << frame;
            ASSERT_GE(Total(now), Total(things) - kMostUsedUp) << "frame " << frame;
        }
        // Things are compared from frame to frame, so that permitted losses don't add up. The
        // chips keep their count from the opening, as no screen may change it.
        things = std::move(now);
        if (button == 0) continue;
        ASSERT_EQ(CountChips(), chips) << "frame " << frame << ", button " << button;
    }
    std::printf("%s was opened %d times\n", screen.name, opened);
}
// The names become part of the test names, so they must be unique and consist of letters, digits
// or underscores.
INSTANTIATE_TEST_SUITE_P(Screens, RandomKeys, testing::ValuesIn(kScreens),
                         [](const auto& screen) { return std::string(screen.param.name); });
