// What scripts can do to characters: places and turns, motions, and what is drawn and heard of them.
//
// Places and angles count in the script's coordinates. A character that hangs on a frame counts from there, but not in
// the functions that are for the player only.

#include <algorithm>

#include "actors/character.h"
#include "core/numbers.h"
#include "event/event_local.h"
#include "party/save_data.h"
#include "party/town_menu.h"
#include "script/event_functions.h"
#include "script/message_window.h"

namespace {

int ReturnTalkPoint(const CCharacter* chara, const CScriptArgs& args, int first) {
    if (!chara || !args.Has(first + 1)) return 0;
    const MesPoint point = GetScrPosFromChar(*chara);
    args.Return(first, point.x);
    args.Return(first + 1, point.y);
    return 1;
}

int ReturnPosition(const CCharacter* chara, bool raw, const CScriptArgs& args, int first) {
    if (!chara || !args.Has(first + 2)) return 0;
    args.Return(first, raw ? chara->GetPosition() : GetLocalPos(chara->GetPosition()));
    return 1;
}

int ReturnRotation(const CCharacter* chara, bool raw, const CScriptArgs& args, int first) {
    if (!chara || !args.Has(first + 2)) return 0;
    args.Return(first, raw ? chara->GetRotation() : GetLocalRot(chara->GetRotation()));
    return 1;
}

int Turn(CCharacter* chara, const CScriptArgs& args, int first) {
    if (!chara) return 0;
    turn_chara(*chara, GetPosition(args, first), args.Float(first + 3));
    return 1;
}

int SetPosition(CCharacter* chara, bool raw, const CScriptArgs& args, int first) {
    if (!chara || !args.Has(first + 2)) return 0;
    chara->SetPosition(raw ? args.Xyz(first) : GetPosition(args, first));
    return 1;
}

int SetRotation(CCharacter* chara, bool raw, const CScriptArgs& args, int first) {
    Vector rot;
    if (!chara || !GetRotation(args, first, rot)) return 0;
    chara->SetRotation(raw ? rot : GetWorldRot(rot));
    return 1;
}

// The first argument is the value, the others say whose.
template <typename Change>
void ForEachListed(const CScriptArgs& args, int first, Change change) {
    for (int i = first; i < args.Count(); i++) {
        const int who = args.Int(i, kSwitchedActors);
        if (who == -1 || Within(who, kSwitchedActors)) change(who);
    }
}

int Switch(const CScriptArgs& args, int EVENT_SWITCHES::*field) {
    ForEachListed(args, 1, [&](int who) { EventCast.Switches(who).*field = args.Int(0); });
    return 1;
}

}  // namespace

// --- The player

// 64 GET_CHARA_POS(&float x, &float y, &float z)
int EventFunctions::_GET_CHARA_POS(const CScriptArgs& args) { return ReturnPosition(GetChara(-1), false, args, 0); }

// 65 GET_CHARA_TALK_POS(&int x, &int y)
int EventFunctions::_GET_CHARA_TALK_POS(const CScriptArgs& args) { return ReturnTalkPoint(GetChara(-1), args, 0); }

// 66 TURN_CHARA(x, y, z, step)
int EventFunctions::_TURN_CHARA(const CScriptArgs& args) { return Turn(GetChara(-1), args, 0); }

// 67 SET_CHARA_POS(x, y, z)
int EventFunctions::_SET_CHARA_POS(const CScriptArgs& args) { return SetPosition(GetChara(-1), false, args, 0); }

// 68 SET_CHARA_ROT(yawOrX, y?, z?)
int EventFunctions::_SET_CHARA_ROT(const CScriptArgs& args) { return SetRotation(GetChara(-1), false, args, 0); }

// 69 GET_CHARA_ROT(&float x, &float y, &float z)
int EventFunctions::_GET_CHARA_ROT(const CScriptArgs& args) { return ReturnRotation(GetChara(-1), false, args, 0); }

// --- Places and turns

// 130 GET_NPC_TALK_POS(who, &int x, &int y)
int EventFunctions::_GET_NPC_TALK_POS(const CScriptArgs& args) {
    return ReturnTalkPoint(GetChara(args.Int(0)), args, 1);
}

// 131 GET_NPC_POS(who, &float x, &float y, &float z)
int EventFunctions::_GET_NPC_POS(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    return ReturnPosition(chara, IsAttached(chara), args, 1);
}

// 136 TURN_NPC(who, x, y, z, step)
int EventFunctions::_TURN_NPC(const CScriptArgs& args) { return Turn(GetChara(args.Int(0)), args, 1); }

// 137 SET_NPC_POS(who, x, y, z)
int EventFunctions::_SET_NPC_POS(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    return SetPosition(chara, IsAttached(chara), args, 1);
}

// 138 SET_NPC_ROT(who, yawOrX, y?, z?)
int EventFunctions::_SET_NPC_ROT(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    return SetRotation(chara, IsAttached(chara), args, 1);
}

// 139 GET_NPC_ROT(who, &float x, &float y, &float z)
int EventFunctions::_GET_NPC_ROT(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    return ReturnRotation(chara, IsAttached(chara), args, 1);
}

// 147 SET_NPC_SCALE(who, x, y?, z?)
int EventFunctions::_SET_NPC_SCALE(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    const float x = args.Float(1);
    chara->SetScale(x, args.Float(2, x), args.Float(3, x));
    return 1;
}

// 148 GET_NPC_SCALE(who, &float x, &float y, &float z)
int EventFunctions::_GET_NPC_SCALE(const CScriptArgs& args) {
    const CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    args.Return(1, chara->GetScale());
    return 1;
}

// 153 NPC_POS_INIT(who...)
int EventFunctions::_NPC_POS_INIT(const CScriptArgs& args) {
    ForEachListed(args, 0, [](int who) {
        CCharacter* chara = GetChara(who);
        if (!chara) return;
        chara->SetPosition(0, 0, 0);
        chara->SetRotation(0, 0, 0);
    });
    return 1;
}

// 154 SET_NPC_BODY_SIZE(who, radius?, height?, tall?)
int EventFunctions::_SET_NPC_BODY_SIZE(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    chara->bodyRadius = args.Float(1, chara->bodyRadius);
    chara->bodyHeight = args.Float(2, chara->bodyHeight);
    chara->bodySpare = args.Float(3, chara->bodySpare);
    return 1;
}

// 155 GET_NPC_BODY_SIZE(who, &float radius, &float height?, &float tall?)
int EventFunctions::_GET_NPC_BODY_SIZE(const CScriptArgs& args) {
    const CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    args.Return(1, chara->bodyRadius);
    args.Return(2, chara->bodyHeight);
    args.Return(3, chara->bodySpare);
    return 1;
}

// --- Motions

// 133 SET_NPC_MOTION(who, motion, speed?, flags?)
int EventFunctions::_SET_NPC_MOTION(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    chara->motionNo = args.Int(1);
    chara->motionSpeed = args.Float(2) > 0 ? args.Float(2) : -1;
    chara->motionFlags = args.Int(3);
    return 1;
}

// 141 NPC_STEP()
int EventFunctions::_NPC_STEP(const CScriptArgs&) { return 1; }  // they step by themselves

// 145 SET_NPC_ANIME(who, animation, on?)
int EventFunctions::_SET_NPC_ANIME(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    const int anime = args.Int(1);
    const int on = args.Int(2, 1);
    if (anime == -1 && !on) chara->ClearTexAnime();
    on ? chara->TexAnimeOn(anime) : chara->TexAnimeOff(anime);
    return 1;
}

// 143 INIT_NPC_CLOTH(who)
int EventFunctions::_INIT_NPC_CLOTH(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    chara->ClothStep(-1);
    return 1;
}

// 160 NPC_CLOTH_STEP(who, steps?)
int EventFunctions::_NPC_CLOTH_STEP(const CScriptArgs& args) {
    constexpr int kMost = 1000;  // long enough for any cloth to hang still
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    for (int i = 0; i < std::min(args.Int(1, 1), kMost); i++) chara->ClothStep(0);
    return 1;
}

// 156 NPC_CLOTH_FLOOR(who, floor)
int EventFunctions::_NPC_CLOTH_FLOOR(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    chara->ClothFloor(args.Int(1));
    return 1;
}

// --- Whether they take part

// 140 NPC_DRAW(on, who...)
int EventFunctions::_NPC_DRAW(const CScriptArgs& args) { return Switch(args, &EVENT_SWITCHES::draw); }

// 144 NPC_DRAW_SHADOW(on, who...)
int EventFunctions::_NPC_DRAW_SHADOW(const CScriptArgs& args) { return Switch(args, &EVENT_SWITCHES::shadow); }

// 142 NPC_COL(on, who...)
int EventFunctions::_NPC_COL(const CScriptArgs& args) { return Switch(args, &EVENT_SWITCHES::collision); }

// 150 NPC_STOP(on, who...)
int EventFunctions::_NPC_STOP(const CScriptArgs& args) { return Switch(args, &EVENT_SWITCHES::stop); }

// 151 NPC_DRAW_BEFORE(on, actors...)
int EventFunctions::_NPC_DRAW_BEFORE(const CScriptArgs& args) { return Switch(args, &EVENT_SWITCHES::draw_before); }

// 149 SET_NPC_FOOT_SOUND(on, who...)
int EventFunctions::_SET_NPC_FOOT_SOUND(const CScriptArgs& args) {
    ForEachListed(args, 1, [&](int who) {
        CCharacter* chara = GetChara(who);
        if (chara && args.Int(0) == kOwnFootSound) chara->FootSoundEnable(1);
    });
    return Switch(args, &EVENT_SWITCHES::foot_sound);
}

// 152 SET_NPC_FLOOR_ID(who, sound)
int EventFunctions::_SET_NPC_FLOOR_ID(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    chara->SetFootSoundID(args.Int(1));
    return 1;
}

// --- Light

// 146 SET_NPC_AMBIENT(who, red?, green?, blue?, alpha?)
int EventFunctions::_SET_NPC_AMBIENT(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    const bool isGrey = args.Count() < 4;
    const auto component = [&](int i) { return static_cast<float>(args.Int(isGrey ? 1 : i)); };
    chara->ambientAdd = {component(1), component(2), component(3), chara->ambientAdd.w};
    if (args.Count() == 1) chara->alpha = 128;
    if (args.Has(4)) chara->alpha = static_cast<float>(args.Int(4));
    return 1;
}

// 158 NPC_PLIGHT_INIT(who)
int EventFunctions::_NPC_PLIGHT_INIT(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    chara->ClearPointLight();
    return 1;
}

// 159 SET_NPC_PLIGHT(who, x, y, z, near, far, red, green, blue)
int EventFunctions::_SET_NPC_PLIGHT(const CScriptArgs& args) {
    CCharacter* chara = GetChara(args.Int(0));
    if (!chara) return 0;
    return chara->SetPointLight(GetPosition(args, 1), args.Float(4), args.Float(5), args.Xyz(6, 128));
}

// --- Villagers. Below a town, its own

// 132 GET_NPC_PARTS_NO(villager) -> int
int EventFunctions::_GET_NPC_PARTS_NO(const CScriptArgs& args) {
    const VILLAGER_INFO* info = GetVillagerInfo(args.Int(0));
    if (!info || !args.Has(1)) return 0;
    args.Return(1, info->home);
    return 1;
}

// 134 SGET_NPC_TALK_MES(villager) -> int
int EventFunctions::_SGET_NPC_TALK_MES(const CScriptArgs& args) {
    const SV_VILLAGER* villager = SaveData->GetGrdNPCData(NowEditMap, args.Int(0));
    if (!villager || !args.Has(1)) return 0;
    args.Return(1, villager->talk);
    return 1;
}

// 135 SSET_NPC_TALK_MES(villager, message text)
int EventFunctions::_SSET_NPC_TALK_MES(const CScriptArgs& args) {
    SV_VILLAGER* villager = SaveData->GetGrdNPCData(NowEditMap, args.Int(0));
    if (!villager) return 0;
    villager->talk = args.Int(1);
    return 1;
}
