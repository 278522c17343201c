/*
 * Runs the save menu as a mode of its own. InitSave() sets up buffers, textures and the message
 * window before it opens the menu, and LoopSave() then handles keys and draws once per call.
 */
#include "core/save_screen.h"

#include "core/dataset.h"
#include "core/mode_machine.h"
#include "core/system_files.h"
#include "core/texture.h"
#include "save/save_menu.h"
#include "screens/menu_files.h"
#include "script/message_window.h"

static constexpr int kMenuBlock = 1;

static bool isOpen = false;

void InitSave() {
    static constexpr LOADTEXTURE_INFO kTextures[] = {
        {"#frame_buff#640#448#4", kMenuBlock, 0},       {"#mes_frame_buff#640#448#4", kMessageBlock, 0},
        {"#fukidashibase#640#224#4", kMessageBlock, 0}, {"#fontbase#512#256#1", kMessageBlock, 0},
        {"#fuki256#128#128#1", kMessageBlock, 0},       {"meswin/gaiji.img", kMessageBlock, 0},
    };
    SetMenuDataBuffer();
    TexManager.Initialize();
    // `read_buffer` serves the textures, the frame image and finally the menu in turn, so each
    // step must be finished with it before the next.
    TexManager.LoadTextureBlock(-1, kTextures, read_buffer);

    const int size = LoadFileMenuData("stayframe.img", read_buffer);
    TexManager.EnterFixTextureZ(read_buffer.first(static_cast<size_t>(size)));
    CommonMenuMes2.SetBuff_system(SystemMes);
    isOpen = InitMenuSave(mc_mode, kMenuBlock, read_buffer) != 0;
}

int LoopSave() {
    // When InitMenuSave() returned 0 there is no menu to run, so the screen reports itself left at
    // once.
    if (!isOpen) return kSaveMenuLeft;
    const int result = MenuSaveKey();
    DrawMenuSave();
    return result;
}
