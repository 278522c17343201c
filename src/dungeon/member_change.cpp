/*
 * Reads a member's files from disc and hands them to the builders before it returns. The files are
 * only views into the shared read buffer, so they have to be built before anything else is read
 * there. That is why selectChrUnit calls BuildMember ahead of LoadActiveItemIcon, which reads into
 * the same buffer from its start.
 */
#include "dungeon/member_change.h"

#include <cstdio>
#include <string>

#include "battle/dungeon_services.h"
#include "core/archive.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "graphics/now_loading.h"
#include "graphics/texture_blocks.h"
#include "menu/menu_files.h"
#include "screens/items/active_items.h"
#include "screens/members/member_models.h"
#include "sound/voices.h"

// One behind the other, at once. Without a body only what he fights with.
static MemberFiles LoadMember(int member, MemberFile first) {
    MemberFiles files;
    Bytes rest = read_buffer;
    for (int file = first; file < kMemberFiles; file++) {
        const std::string path = MemberFilePath(member, file);
        int size = 0;
        // A file without a path, or one that fails to load, leaves its entry empty and takes no
        // room; the next one is still tried.
        if (path.empty() || !LoadFile2(path.c_str(), rest, &size)) continue;
        wait_now_loading_vsync();
        if (file == kShotsFile) std::printf("[%d] %s\nfsize = %d\n", member, path.c_str(), size);
        files[static_cast<size_t>(file)] = rest.first(static_cast<size_t>(size));
        // The next file starts behind this one, at an aligned place, so that all of them stay
        // readable together.
        rest = AlignReadBuffer(rest.subspan(static_cast<size_t>(size)));
    }
    return files;
}

void selectChrUnit(int member, int force) {
    std::printf("%d -> %d\n", UserStatus->member, member);
    if (!Within(member, kMembers) || (member == UserStatus->member && !force)) return;
    BuildMember(member, LoadMember(member, kMemberBody));
    SndVoiceLoad(member);
    LoadActiveItemIcon();
    if (!UserStatus->CheckLife()) UserStatus->SetNextLife(member, 1, 0);
}

void ReloadWeapons() {
    const int member = UserStatus->member;
    BuildWeapons(member, LoadMember(member, kFirstWeaponFile));
}

void LoadActiveItemIcon() {
    const int size = LoadFileMenuData("itemlst.img", read_buffer);
    SetTempTexture(DungeonBlock::kIcons, read_buffer.first(static_cast<size_t>(size)));
}

void BtSetActiveItemModel() {
    if (!DngActItemModelReadStart(read_buffer)) DngActItemModelBuild(1);
}
