/*
 * Runs the save menu as a mode. InitSave() prepares textures, sounds and message window and opens
 * the menu in the way mc_mode asks for; LoopSave() then handles keys, draws and steps the sound
 * once a frame, and its result ends the mode when it isn't 0.
 */
#include "game/save_screen.h"

#include "core/dataset.h"
#include "core/development.h"
#include "game/mode_machine.h"
#include "graphics/memory_layout.h"
#include "graphics/render_state.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "menu/menu_files.h"
#include "save/save_menu.h"
#include "script/message_window.h"
#include "script/system_notices.h"
#include "sound/effects.h"
#include "sound/sound.h"

static bool isOpen = false;

// Those of the place from which one comes; whoever comes from the first menu has none yet.
static void LoadSounds() {
    if (SndGetNowSetNo() >= 0) return;
    SndSetReadBuffer(read_buffer);
    SndSoundLoad(0);
}

void InitSave() {
    static constexpr LOADTEXTURE_INFO kTextures[] = {
        {"#frame_buff#640#448#4", TitleBlock::kMenu, 0}, {"#mes_frame_buff#640#448#4", kMessageBlock, 0},
        {"#fukidashibase#640#224#4", kMessageBlock, 0},  {"#fontbase#512#256#1", kMessageBlock, 0},
        {"#fuki256#128#128#1", kMessageBlock, 0},        {"meswin/gaiji.img", kMessageBlock, 0},
    };
    SetMenuDataBuffer();
    MGSetBGColor(18, 14, 34, 128);
    TexManager.Initialize();
    TexManager.LoadTextureBlock(-1, kTextures, read_buffer);

    LoadSounds();
    LoadStayFrame(read_buffer);
    CommonMenuMes2.SetBuff_system(SystemMes);
    isOpen = InitMenuSave(mc_mode, TitleBlock::kMenu, read_buffer) != 0;
    // The development menu shows this on its next visit, and its own hints don't replace a notice
    // that is already set.
    if (!isOpen) ModeNotice = "Memory cards can't be used";
}

int LoopSave() {
    // The menu's functions below are called only if InitMenuSave() succeeded; otherwise the mode
    // reports at once that it was left.
    if (!isOpen) return kSaveMenuLeft;
    const int result = MenuSaveKey();
    DrawMenuSave();
    SndStep();  // or all its sounds would wait for the next mode
    return result;
}
