/*
 * Picks the files a member needs, and builds his models from them once they are in memory. A
 * change in the background goes through four calls in a fixed order: CharaChangeInitToGL asks for
 * the files, BtMenuLoadChara builds from them, CharaChangeInitToGL2 asks for the voice and
 * BtMenuLoad2 ends the change. Between the calls, the member, the buffer and the files are kept in
 * one shared record, so only one change can be under way.
 */
#include "screens/members/member_models.h"

#include <algorithm>
#include <cstdio>

#include "actors/dungeon_hero.h"
#include "menu/menu_files.h"
#include "party/item_tables.h"
#include "party/party_status.h"
#include "sound/voices.h"

static BT_SHOT_EFFECT* ShotsInHand(int member) {
    const WEAPON_HAVE* weapon = UserStatus->EquippedWeapon(member);
    return Get_Main_EffectPtr(member, weapon ? weapon->mainElement : int{kNoElement});
}

static std::string WeaponPath(int weapon) { return "commenu/weapon/" + GetWeaponModelName(weapon) + ".chr"; }

std::string MemberFilePath(int member, int file) {
    const int first = GetDefaultWeaponNo(member);
    switch (file) {
        case kMemberBody:
            return std::string("dun/mainchara/c") + kMemberRows[member].number + kMemberRows[member].body + ".chr";
        case kFirstWeaponFile: return WeaponPath(first);
        case kSecondWeaponFile: return WeaponPath(first + 1);
        case kFileInHand: {
            const WEAPON_HAVE* weapon = UserStatus->EquippedWeapon(member);
            // With nothing in hand, or something that is no weapon, the member's first default
            // weapon fills the place, so this path never stays empty.
            return WeaponPath(weapon && IsWeaponNumber(weapon->number) ? weapon->number : first);
        }
        default: {
            const char* name = ShotsInHand(member)->name;
            return name[0] ? std::string("dun/mainchara/wep_eff/") + name + ".chr" : std::string();
        }
    }
}

static void BuildShots(int member, const MemberFiles& files) {
    MainChara_Effect(ShotsInHand(member), files[kShotsFile], 0);
    SetWeaponColor();
}

void BuildMember(int member, const MemberFiles& files) {
    UserStatus->member = static_cast<int8_t>(member);
    LoadChara2(member, 0, files[kMemberBody], files[kFirstWeaponFile], files[kSecondWeaponFile], files[kFileInHand]);
    BuildShots(member, files);
}

void BuildWeapons(int member, const MemberFiles& files) {
    LoadWeapon2(files[kFirstWeaponFile], files[kSecondWeaponFile], files[kFileInHand], member, 1);
    BuildShots(member, files);
}

// --- in the background

namespace {

struct MemberChange {
    int member = 0;
    Bytes buffer;
    CMenuPack files;
};
constinit MemberChange change;

}  // namespace

int CharaChangeInitToGL(Bytes buffer, int member) {
    change.member = member;
    change.buffer = buffer;
    change.files.Start(buffer);
    if (!UserStatus) {
        std::printf("USerStatus is NULL\n");
        return -1;
    }
    for (int file = 0; file < kMemberFiles; file++) {
        const std::string path = MemberFilePath(member, file);
        // Only the shots can have an empty path. They are the last of the files, so leaving them
        // out doesn't shift the numbers by which BtMenuLoadChara fetches the others.
        if (!path.empty()) change.files.AddPath(path.c_str());
    }
    return 1;
}

void BtMenuLoadChara() {
    change.files.Arrived();
    if (!UserStatus) return;
    MemberFiles files;
    for (int file = 0; file < kMemberFiles; file++) files[static_cast<size_t>(file)] = change.files.Whole(file);
    BuildMember(change.member, files);
}

void CharaChangeInitToGL2() {
    // The voice is handed the same buffer as the model files, so BtMenuLoadChara must be through
    // with those first.
    if (!SndVoiceLoadBG(change.member, MenuCalcBufAlignment(change.buffer))) std::printf("*** voice read err \n");
}

void BtMenuLoad2() {
    SndVoiceSyncBG();
    BtActStatus.active = 1;
    std::ranges::fill(BtActStatus.changeMarks, 0);
}
