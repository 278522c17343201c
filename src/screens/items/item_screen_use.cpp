// Things are used on members and tools.

#include <algorithm>

#include "actors/character.h"
#include "actors/dungeon_hero.h"
#include "core/gamepad.h"
#include "menu/menu_draw.h"
#include "party/item_tables.h"
#include "party/item_use.h"
#include "party/possessions.h"
#include "party/thing_rows.h"
#include "party/weapon_growth.h"
#include "party/weapon_values.h"
#include "screens/items/item_screen_local.h"
#include "screens/weapons/weapon_models.h"
#include "screens/weapons/weapon_scenes.h"

static constexpr int kSoundHarms = 107, kSoundStrengthens = 111;
static constexpr int kFirstCureMessage = 418;  // what was cured

// x and y are in the units of the scene, not in pixels. Except for kSceneMended the phase changes
// to kEffect, so a caller that sets a phase of its own has to do so before this.
static void StartCure(int x, int y, int kind, int message = -1, int amount = 0) {
    if (kind != kSceneMended) ItemScreen.phase = ITEM_SCREEN::kEffect;  // nobody waits for a tool
    ItemScreen.effect = kind;
    ItemScreen.effectMessage = message;
    MenuWepLevelUp.CureEffect(x, y, MenuCharaFreeBuffer(), InGameMenu.block.extra, kind, message, amount);
}

// Over the weapon in the member's hand.
static void StartWeaponCure() { StartCure(-16, 1, kSceneMended); }

// -1: nothing is said.
static int MessageOfCure(uint32_t cures) {
    static constexpr uint32_t kTold[] = {kCuresPoison, kCuresCurse, kCuresGlue, kCuresAll};
    // The whole mask has to match: a thing that cures two ailments but not all finds no entry and
    // gets -1. The table's order is that of the messages, so glue, third in the row, gives 420.
    const auto told = std::ranges::find(kTold, cures);
    return told == std::end(kTold) ? -1 : kFirstCureMessage + static_cast<int>(told - kTold);
}

// Where and how a member's cure shows. Later conditions win.
static void ShowMemberCure(int item) {
    // Each match replaces the whole cure, so food that restores both water and life shows only
    // kSceneFed. Sounds are played on the way and are not taken back by a later match.
    ITEM_SCREEN& screen = ItemScreen;
    const ITEM_LIST* data = GetItemData(item);
    if (!data) return;
    const uint32_t effects = data->effects;
    struct {
        int kind = -1, x = 0, y = 0, message = -1, amount = 0;
    } cure;
    const int amount = GetMenuItemUseVolume();
    if ((effects & kRestoresWater) && (data->uses & kEaten)) cure = {kSceneDrank, -5, -3};
    if ((effects & kRestoresLife) && (data->uses & kEaten)) {
        cure = {kSceneFed, -5, -6};
        ComMenuSePlay(kSoundHeals);
    }
    // From here on some kinds pass the member's number in the place of the message.
    if ((effects & kForGood) && (data->uses & kFromHome)) cure = {kSceneHome, -5, -6, screen.member, amount};
    if ((data->uses & kUsed) && (effects & kCuresAll)) {
        cure = {kSceneCured, -6, -2, MessageOfCure(effects & kCuresAll)};
        ComMenuSePlay(kSoundHeals);
    }
    if ((data->uses & kUsed) && (effects & kStrengthens)) {
        cure = {kSceneCured, -6, -2};
        if (InGameMenu.host == kMenuInDungeon) ComMenuSePlay(kSoundStrengthens);
    }
    switch (GetThingRow(item).role) {
        case ThingRole::larger_bag: cure = {kSceneLargerBag, 19, 9, screen.member, amount}; break;
        case ThingRole::more_life: cure = {kSceneMoreLife, -5, -6, screen.member, amount}; break;
        case ThingRole::more_water: cure = {kSceneMoreWater, -5, -6, screen.member, amount}; break;
        case ThingRole::revives: cure = {kSceneRevived, -5, -2, screen.member, amount}; break;
        default: break;
    }
    // If nothing matched, kind is still -1: no scene starts and the phase stays as it is.
    if (cure.kind >= 0) StartCure(cure.x, cure.y, cure.kind, cure.message, cure.amount);
}

bool UseOnMember() {
    IHAVEITEM& hand = ItemScreen.board.hand;
    if (WhatIsKindofItem(hand.number) != kOrdinaryItem) return false;
    // On a refusal the hand keeps the thing, and neither sound nor scene follows from here.
    if (!ItemUseFunc(InGameMenu.status, hand.number, ItemScreen.member, kUseOnMember, nullptr)) return false;
    if (MenuItemUseHarmed()) ComMenuSePlay(kSoundHarms);
    // Has to come before the hand is emptied, since it looks the item up by the number held there.
    ShowMemberCure(hand.number);
    InitHaveData(&hand);
    return true;
}

void ShowOnHero(int member, int oldNumber, const WEAPON_HAVE& weapon) {
    if (InGameMenu.host != kMenuInDungeon) return;
    // The weapon is equipped anew only if its number changed and the member is the current one.
    // The call below also runs with the number unchanged, as the blade alone may differ.
    if (weapon.number != oldNumber && member == InGameMenu.status->member) {
        EquipWeaponFrame(&DefaultWeapon, member, CharaMainHandViewFlag);
    }
    MenuWeaponSpSet(MainWeapon.model, &weapon);
}

// Only the pointer is kept, so the weapon must stay where it is until AnswerQuestion has run. The
// answer starts at 1, no, so pressing cross at once changes nothing.
void AskForLevel(WEAPON_HAVE* weapon, bool onCell) {
    ItemScreen.target = weapon;
    ItemScreen.effectOnCell = onCell;
    ItemScreen.answer = 1;
    ItemScreen.phase = ITEM_SCREEN::kQuestion;
}

int UseOnWeaponInHand() {
    ITEM_SCREEN& screen = ItemScreen;
    IHAVEITEM& hand = screen.board.hand;
    WEAPON_HAVE* weapon = EquippedWeapon(screen.member);
    if (!weapon) return kSoundCancel;
    // Nothing is used up yet: the thing stays in the hand, and AnswerQuestion uses it if the
    // player agrees.
    if (HasRole(hand.number, ThingRole::raises_level) && CanRaiseLevel(*weapon, screen.member)) {
        AskForLevel(weapon, false);
        return kSoundDecide;
    }
    if (!HasRole(hand.number, ThingRole::mends)) return kSoundCancel;
    // Using the thing may turn the weapon into another one, so its number is noted first for
    // ShowOnHero to compare.
    const int oldNumber = weapon->number;
    if (!ItemUseFunc(InGameMenu.status, hand.number, screen.member, kUseOnWeaponInItsMenu, weapon)) return kSoundCancel;
    StartWeaponCure();
    ShowOnHero(screen.member, oldNumber, *weapon);
    InitHaveData(&hand);
    return kSoundMends;
}

void StartCellCure() {
    const PERSONAL_BOARD& board = ItemScreen.board;
    const float column = static_cast<float>(board.cursor % PERSONAL_BOARD::kColumns);
    const float row = static_cast<float>(board.cursor / PERSONAL_BOARD::kColumns - board.top);
    // From cell to scene: 3.2 units per cell, with y growing upwards. Column 2 in visible row 1
    // gives 10.7 and 3.5, cut to 10 and 3.
    StartCure(static_cast<int>(4.3f + 3.2f * column), static_cast<int>(6.7f - 3.2f * row), kSceneMended);
}

void AnswerQuestion() {
    ITEM_SCREEN& screen = ItemScreen;
    if (GamePad.Down(kPadUp | kPadDown)) {
        // With just two answers, up and down do the same.
        screen.answer = !screen.answer;
        ComMenuSePlay(kSoundCursor);
    }
    if (!GamePad.Down(kPadCross | kPadCircle)) return;
    // The question ends with either button. StartCure leaves the phase alone for a mended tool, so
    // the screen runs on while the scene plays.
    screen.phase = ITEM_SCREEN::kRunning;
    // Stays the sound for circle, for no, and for a use that ItemUseFunc refuses; in these cases
    // the hand keeps its thing.
    int sound = kSoundCancel;
    if (GamePad.Down(kPadCross) && screen.answer == 0) {
        IHAVEITEM& hand = screen.board.hand;
        if (ItemUseFunc(InGameMenu.status, hand.number, screen.member, kUseOnWeapon, screen.target)) {
            // The scene plays where the weapon is seen: over its cell on the board or over the one
            // in the member's hand.
            screen.effectOnCell ? StartCellCure() : StartWeaponCure();
            InitHaveData(&hand);
            ComMenuSePlay(kSoundDecide);
            sound = kSoundMends;
        }
    }
    ComMenuSePlay(sound);
}
