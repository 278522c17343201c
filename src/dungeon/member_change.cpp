#include "dungeon/member_change.h"

#include <cstdio>

#include "battle/battle_models.h"
#include "battle/dungeon_services.h"
#include "battle/weapon_wear.h"
#include "core/archive.h"
#include "core/numbers.h"
#include "core/read_queue.h"
#include "graphics/now_loading.h"
#include "menu/menu_files.h"
#include "party/item_tables.h"
#include "party/weapon_values.h"
#include "screens/items/active_items.h"
#include "sound/voices.h"

static constexpr const char* charaNameTbl[kMembers] = {"c01d", "c04b", "c06b", "c05a", "c10b", "c18a"};

// Reads files one behind the other.
namespace {
class FileRow {
public:
    explicit FileRow(Bytes memory) : rest(memory) {}
    // Empty: there is no such file.
    Bytes Load(const char* path) {
        int size = 0;
        if (!LoadFile2(path, rest, &size)) return {};
        wait_now_loading_vsync();
        const Bytes file = rest.first(static_cast<size_t>(size));
        rest = AlignReadBuffer(rest.subspan(file.size()));
        return file;
    }

private:
    Bytes rest;
};
}  // namespace

struct WeaponPacks {
    Bytes start, second, equipped;
};

static WeaponPacks LoadWeaponPacks(FileRow& files, int member) {
    const auto load = [&files](int weapon) {
        char path[64];
        std::snprintf(path, sizeof path, "commenu/weapon/%s", BtGetWeaponNamePath3(weapon).pack);
        return files.Load(path);
    };
    const int start = GetDefaultWeaponNo(member);
    const WEAPON_HAVE* equipped = EquippedWeapon();
    return {load(start), load(start + 1), load(equipped ? equipped->number : start)};
}

// What the weapon in hand does, and what it shoots.
static void PrepareWeapon(FileRow& files, int member) {
    SetWeaponAttachStatus(&NowWeaponHave);
    BT_SHOT_EFFECT* effect = Get_Main_EffectPtr(member, NowWeaponHave.mainElement);
    if (effect->name[0]) {
        char path[64];
        std::snprintf(path, sizeof path, "dun/mainchara/wep_eff/%s.chr", effect->name);
        MainChara_Effect(effect, files.Load(path), 0);
    }
    SetWeaponColor();
}

void selectChrUnit(int member, int force) {
    std::printf("%d -> %d\n", UserStatus->member, member);
    if (!Within(member, kMembers) || (member == UserStatus->member && !force)) return;
    UserStatus->member = static_cast<int8_t>(member);
    FileRow files(read_buffer);
    char path[64];
    std::snprintf(path, sizeof path, "dun/mainchara/%s.chr", charaNameTbl[member]);
    const Bytes pack = files.Load(path);
    const WeaponPacks weapons = LoadWeaponPacks(files, member);
    LoadChara2(member, 0, pack, weapons.start, weapons.second, weapons.equipped);
    PrepareWeapon(files, member);
    SndVoiceLoad(member);
    LoadActiveItemIcon();
    Session.nowUnitNow = member;
    if (!UserStatus->CheckLife()) UserStatus->SetNextLife(member, 1, 0);
}

void ReloadWeapons() {
    const int member = UserStatus->member;
    FileRow files(read_buffer);
    const WeaponPacks weapons = LoadWeaponPacks(files, member);
    LoadWeapon2(weapons.start, weapons.second, weapons.equipped, member, 1);
    PrepareWeapon(files, member);
}

void LoadActiveItemIcon() {
    static constexpr int kIconBlock = 40;
    const int size = LoadFileMenuData("itemlst.img", read_buffer);
    SetTempTexture(kIconBlock, read_buffer.first(static_cast<size_t>(size)));
    Session.BtItemListCashFlag = 1;
}

void BtSetActiveItemModel() {
    if (!DngActItemModelReadStart(read_buffer)) DngActItemModelBuild(1);
}
