/*
 * Sets up and runs the four message windows that the menus share. Binding puts all of them into
 * one common state, then lets the chosen layout change what it needs. Afterwards the show
 * functions open a message only when it or its inserted values have changed, and the draw
 * functions place, advance and draw the window, so both can be called every frame.
 */
#include "menu/menu_messages.h"

#include <algorithm>

#include "core/language.h"
#include "menu/menu_draw.h"
#include "script/system_notices.h"

constinit ClsMes CommonMenuMes1;
constinit ClsMes CommonMenuMes3;
constinit ClsMes AtoraNameMes;

int GetMenuCommonFontW(int language) { return language == kJapanese ? 16 : 11; }

// How the windows of a layout differ from the common state.
static void ApplyLayout(int layout) {
    // Runs on top of the common state, so what a case leaves out keeps its common value, and an
    // unknown layout changes nothing. Presets come before single fields, which thus have the last
    // word.
    ClsMes &first = CommonMenuMes1, &help = CommonMenuMes2, &longText = CommonMenuMes3, &name = AtoraNameMes;
    switch (layout) {
        case kMesMainMenu:
            first.Preset(1);
            help.Preset(1);
            longText.Preset(4);
            name.Preset(4);
            first.showZero = help.showZero = longText.showZero = false;
            name.showZero = true;
            break;
        case kMesItemChoice:
            first.Preset(1);
            help.Preset(1);
            help.columns = 25;
            help.lines = 4;
            break;
        case kMesShop:
            first.Preset(1);
            first.columns = 15;
            first.lines = 2;  // questions
            help.Preset(1);
            help.signOn = true;
            help.showZero = false;
            longText.Preset(0);
            longText.columns = 30;
            longText.lines = 3;
            longText.cursorAlways = true;
            // Both speeds are taken from a fresh MesSetup, whatever this window had before.
            longText.revealSpeed = longText.baseRevealSpeed = MesSetup().baseRevealSpeed;  // somebody speaks
            longText.openStep = 0.1f;
            // Replaces the small font, 11 wide, that the common state gave these languages.
            if (LanguageCode != kJapanese) {
                longText.fontMode = kFontByWidth;
                longText.charWidth = 12;
            }
            name.Preset(1);
            name.frameOn = true;
            name.lines = 2;
            break;
        case kMesNameEntry:
            for (ClsMes* window : {&help, &longText, &name}) {
                window->Preset(1);
                window->outlineStyle = kOutlineDeep;
            }
            help.lines = 3;
            longText.lines = 2;
            name.lines = 1;
            break;
        case kMesWorldMap:
            help.Preset(1);
            longText.Preset(4);
            longText.lines = 1;
            break;
        case kMesDungeonEntrance:
            help.Preset(1);
            help.charWidth = 12;
            help.columns = 15;
            help.lines = 2;
            break;
    }
}

// The order matters: reset and binding first, then the common state, then what differs from window
// to window, and the layout last. Calling it again starts all four windows anew.
void InitMenuMesSet(int layout, ConstBytes messages) {
    const bool wide = LanguageCode == kJapanese;
    for (ClsMes* window : {&CommonMenuMes1, &CommonMenuMes2, &CommonMenuMes3, &AtoraNameMes}) {
        window->Reset();
        window->SetBuff(messages);
        window->SetBuff_system(SystemMes);
        window->textureBlock = kMessageBlock;
        window->columns = 70;
        window->lines = 10;
        window->colour = window->defaultColour;
        window->value = 0;
        window->signOn = false;
        window->showZero = true;
        window->alpha = 128;
        window->charWidth = GetMenuCommonFontW(LanguageCode);
        window->linePitch = wide ? 22 : 20;
        window->fontMode = wide ? kFontByWidth : kFontSmall;
        window->anchor = -1;
        window->frameOn = false;
        window->animated = false;
        window->cursorAlways = false;
    }
    CommonMenuMes2.plainSlots = true;  // levels have a sign, what a tool is worth has none
    CommonMenuMes1.lines = 3;
    CommonMenuMes2.lines = wide ? 3 : 4;
    CommonMenuMes3.columns = 29;
    CommonMenuMes3.lines = 4;
    // Other languages keep the 70 columns set above.
    if (wide) CommonMenuMes1.columns = CommonMenuMes2.columns = 15;
    // Last, so that it can override the lines and columns above: the item choice raises the help's
    // 3 lines in Japanese to 4.
    ApplyLayout(layout);
}

void ShowMenuMes(ClsMes& window, int message) {
    // Without this test a call in every frame would build the window again each time.
    if (window.openMessage != message) window.MakeMesWin(message);
}

// Compares before it stores, slot by slot, since afterwards the old values are gone. Slots beyond
// the names given keep their content and aren't compared.
void ShowMenuMes(ClsMes& window, int message, std::initializer_list<int> names, int value, int number) {
    bool changed = window.openMessage != message || window.value != value || window.valueSlot[0] != number;
    int slot = 0;
    for (const int name : names) {
        // Names that don't fit into the slots are dropped.
        if (slot == static_cast<int>(std::size(window.systemSlot))) break;
        changed |= window.systemSlot[slot] != name;
        window.systemSlot[slot++] = name;
    }
    window.value = value;
    window.valueSlot[0] = number;
    if (!changed) return;
    // The message may be the one already open, with only its inserts changed; marking the window
    // as showing none makes it count as new.
    window.openMessage = -1;
    window.MakeMesWin(message);
}

void DrawMenuClsMes(ClsMes* window, int x, int y) {
    if (!window) return;
    window->text = {x, y};
    // Each call advances the window by one step, so drawing it twice in a frame would make its
    // text run faster.
    window->Step();
    window->DrawMesWin();
}

void DrawMenuHelp(int alpha) {
    static constexpr struct {
        int x, y;
        float width, height;
        int textX, textY;
    } kWideLetters{320, 325, 14.6f, 2.2f, 18, 16}, kOthers{318, 320, 15.6f, 2.7f, 20, 12};
    const auto& place = LanguageCode == kJapanese ? kWideLetters : kOthers;
    MenuHelpWinDraw(place.x, place.y, place.width, place.height, alpha);
    CommonMenuMes2.alpha = alpha;
    // The frame is drawn separately just above, so the window's own stays off.
    CommonMenuMes2.frameOn = false;
    // The offsets put the text at 338, 341 for Japanese and at 338, 332 for the others.
    DrawMenuClsMes(&CommonMenuMes2, place.x + place.textX, place.y + place.textY);
}

// Measures the open message, so it must be opened first: x = 320 and a width of 100 put the text
// at 270. DrawMenuClsMes() overwrites this position with its own arguments.
void GetMenuCommonPutXY(ClsMes* window, int x) {
    if (!window) return;
    int needed[4];
    window->NeedMesWinWH(window->openMessage, needed);
    window->text.x = x - needed[2] / 2;
}
