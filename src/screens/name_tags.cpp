/*
 * Runs two separate things, each with its own static state. For names, MonsterNameInit sets up the
 * window, MonsterNameMake picks the message, MonsterNamePosSet places it, and MonsterNameDraw
 * shows it if the flag, the option and the place allow. For the question, DngEscapeMsgInit loads a
 * picture and lays out two windows, and DngEscapeMsgLoop then reads the pad and draws until it
 * returns something other than 0. Only pointers to the windows are kept, so they have to outlive
 * their use here.
 */
#include "screens/name_tags.h"

#include <algorithm>
#include <cstdio>

#include "core/archive.h"
#include "core/dataset.h"
#include "core/gamepad.h"
#include "graphics/screen_fade.h"
#include "graphics/sprite.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "menu/menu_draw.h"
#include "menu/menu_files.h"
#include "menu/menu_messages.h"
#include "party/melting_items.h"
#include "party/options.h"
#include "party/party_status.h"
#include "script/system_notices.h"

// --- names

namespace {

constexpr int kFirstName = 3000;

struct NameTag {
    ClsMes* window = nullptr;
    int drawn = 0;
};
constinit NameTag tag;

bool NamesHidden() { return Config(kMonsterNamesHidden) != 0; }

}  // namespace

void MonsterNameInit(ClsMes* window, ConstBytes messages) {
    // The flag starts on unless the option hides names. A null window turns making, placing and
    // drawing into calls that do nothing.
    tag = {window, !NamesHidden()};
    if (!window) return;
    window->Reset();
    window->alpha = 128;
    window->selectedLine = -1;
    window->Preset(4);
    window->lines = 1;  // or a tag hangs too low
    window->textureBlock = kMessageBlock;
    window->SetBuff(messages);
    window->SetBuff_system(SystemMes);
}

void MonsterNameMake(int number) {
    // A message that is already open isn't made again, so the same number may be asked for in
    // every frame.
    if (!tag.window || tag.window->openMessage == kFirstName + number) return;
    tag.window->MakeMesWin(kFirstName + number);
    tag.window->frameOn = number != 0;
}

void MonsterNamePosSet(int x, int y) {
    // y is rounded up to an even number: 101 becomes 102, 100 stays.
    if (tag.window) tag.window->text = {x - 7 * tag.window->charWidth, (y + 1) & ~1};
}

void SetMonsterNameDrawFlag(int on) { tag.drawn = on; }
int GetMonsterNameDrawFlag() { return tag.drawn; }

void MonsterNameDraw() {
    ClsMes* window = tag.window;
    if (!window || !tag.drawn || NamesHidden() || window->openMessage < 0) return;
    const int width = window->neededColumns * window->charWidth + 32;
    const MesPoint& at = window->text;
    // A tag out of bounds isn't just skipped: the flag goes off and stays off until it is set
    // again. width includes 32 of margin, so text wider than 218 is refused too.
    if (at.x < 34 || at.x > 620 || at.y < 30 || at.y > 408 || width < 10 || width > 250) {
        tag.drawn = 0;
        return;
    }
    window->selectedLine = -1;
    setbilinear(0);
    window->Step();
    window->DrawMesWin();
}

// --- leaving the dungeon

namespace {

struct EscapeQuestion {
    ClsMes* question = nullptr;
    ClsMes* help = nullptr;
    char picture[8] = {};
    int answer = 1;
    bool answered = false;
    int black = 128;
};
constinit EscapeQuestion escape;

}  // namespace

void DngEscapeMsgInit(ClsMes* question, ClsMes* help, int number) {
    constexpr int kFirstQuestion = 20, kButtons = 12;
    escape = EscapeQuestion();
    // question stays null on this way out, and DngEscapeMsgLoop then answers 2 at once.
    if (!question || !help || !UserStatus) return;
    escape.question = question;
    escape.help = help;

    // Pictures count from 1, and a negative dungeon is taken as 0. Dungeon 0 gives the path
    // commenu/d01o.img and the picture d01o.
    const int dungeon = std::max<int>(UserStatus->dungeon, 0) + 1;
    char path[32];
    std::snprintf(path, sizeof path, "commenu/d0%do.img", dungeon);
    std::snprintf(escape.picture, sizeof escape.picture, "d0%do", dungeon);
    int size = 0;
    LoadFile(path, read_buffer, &size);
    EnterMenuTextures(DungeonBlock::kQuestion, {read_buffer.first(static_cast<size_t>(size))});
    MenuPadOn();

    question->text = {GetMenuLangFlag() == kJapanese ? 180 : 160, 140};
    question->MakeMesWin(number + kFirstQuestion);
    question->frameOn = true;
    question->lineHighlight = true;
    help->MakeMesWin(kButtons);
    int needed[4];
    help->NeedMesWinWH(kButtons, needed);
    // Keeps the right edge 38 pixels from 640 whatever the text needs: a width of 200 starts at
    // 402.
    help->text = {640 - needed[2] - 38, 320};
}

static void DrawEscapeQuestion() {
    CoverScreen(0, 0, 0, 128);
    MenuTextureReload(DungeonBlock::kQuestion);
    DrawFullSizePicture(TexManager.GetTexture(escape.picture, DungeonBlock::kQuestion), 0, 0, 128);
    for (ClsMes* window : {escape.question, escape.help}) {
        window->Step();
        window->DrawMesWin();
    }
    // At 3 a frame the way from 128 to 0 takes 43 frames, and as many back after the answer. Cross
    // waits for the one end, the return of the answer for the other.
    escape.black = std::clamp(escape.black + (escape.answered ? 3 : -3), 0, 128);
    CoverScreen(0, 0, 0, escape.black);
}

int DngEscapeMsgLoop() {
    if (!escape.question) return 2;
    if (!escape.answered) {
        if (GamePad.Down(kPadUp | kPadDown)) {
            escape.answer = 3 - escape.answer;
            ComMenuSePlay(kSoundCursor);
        }
        escape.question->selectedLine = escape.answer - 1;
        if (GamePad.Down(kPadCross) && escape.black == 0) {  // whoever is still fighting hasn't read it
            escape.answered = true;
            ComMenuSePlay(kSoundDecide);
        } else if (GamePad.Down(kPadCircle)) {
            // Circle has only a sound here; the question stays open until cross answers it.
            ComMenuSePlay(kSoundCancel);
        }
    } else if (escape.black >= 128) {
        MenuPadOff();
        ItemVolumeStep.CheckItemVolume();
        escape.question->selectedLine = -1;
        return escape.answer;
    }
    ItemVolumeStep.LoopStep(60);
    DrawEscapeQuestion();
    return 0;
}
