// What the scripts of a running event take hold of: characters, objects, animations, and the coordinates they count in.
//
// For the functions that scripts call (script/event_functions.h), wherever they are written. Numbers come from scripts:
// where there is nothing, the result is null, and the function refuses.

#pragma once

#include "actors/action_seq.h"
#include "actors/object_anime.h"
#include "event/event_info.h"
#include "script/ext_func.h"

class CMapObject;

// --- Characters

CCharacter* GetChara(int who);  // -1: the player, else an actor
CNPCharacter* GetNPC(int actor);
VILLAGER_INFO* GetVillagerInfo(int villager);
// It hangs on a frame, and its places count from there.
bool IsAttached(const CCharacter* chara);
// It stands, at its own speed.
void ResetMotion(CCharacter& chara);
// One step nearer to looking at a point.
void turn_chara(CCharacter& chara, const Vector& target, float step);
// Lets go of the frame on which its models hang.
void ReleaseModels(CCharacter& chara);
// All that the event has loaded goes, and whoever came with it. Its memory begins behind what its place holds now.
void ClearEventBuffer();
// The same with the people of the place.
void ClearVillagerBuffer();

// --- Coordinates. A script counts from a place and a heading that it can set: by default those of the map

void SetWorldCoord(const Vector& pos, const Vector& rot);
void ResetWorldCoord();
Vector GetWorldPos(const Vector& local);
Vector GetLocalPos(const Vector& world);
float GetWorldRotY(float yaw);
float GetLocalRotY(float yaw);
Vector GetWorldRot(const Vector& local);
Vector GetLocalRot(const Vector& world);
// Three arguments as a point of the world.
inline Vector GetPosition(const CScriptArgs& args, int first) { return GetWorldPos(args.Xyz(first)); }
// The angles that end a call, as the script counts them: one is a heading, three are all. Any other count: false.
bool GetRotation(const CScriptArgs& args, int first, Vector& rot);

// --- Object handles: a thing as a whole, or frames of its models

struct OBJ_HANDLE {
    static constexpr int kFrames = 12;

    CMapObject* parts = nullptr;
    CCharacter* chara = nullptr;
    CFrame* frame[kFrames] = {};

    CFrame* FirstFrame() const;
};
inline constexpr int kObjHandles = 32;
OBJ_HANDLE* GetObjHandle(int handle);

// With a frame's name: that frame of all the models. `model`: one more that the part has. 0: there is no such handle.
int SetObjHandle(int handle, CMapObject* part, CFrame* model, const char* name);
int SetObjHandle(int handle, CCharacter* chara, const char* name);
int SetObjHandle(int handle, CFrame* frame);

void obj_draw(OBJ_HANDLE& handle, int on);
void set_obj_pos(OBJ_HANDLE& handle, const Vector& pos);
void set_obj_rot(OBJ_HANDLE& handle, const Vector& rot);
void set_obj_scale(OBJ_HANDLE& handle, const Vector& scale);
Vector get_obj_pos(const OBJ_HANDLE& handle);
Vector get_obj_world_pos(const OBJ_HANDLE& handle);
Vector get_obj_rot(const OBJ_HANDLE& handle);
Vector get_obj_scale(const OBJ_HANDLE& handle);

// --- What else an event has

CFrameVu1* GetItemFrame(int slot);  // 0 only
void DeleteItemFrame(int slot);
// The item whose files the script has loaded last, for what outlives the event. Null: they aren't there.
CFrameVu1* BuildItem(CDataAlloc2& arena, int textureBlock);
CActionSeq* GetActSeq(int sequence);    // 0 to 9
OBJ_ANIME_SEQ* GetObjAnime(int anime);  // 0 to 15
int SetWorkFlag(int flag, int value);   // 0 to 31. 0: there is no such flag
int GetWorkFlag(int flag);

// --- Memory. What an event loads lies behind the people of the place

CDataAlloc2& GetVillagerBuffer();
CDataAlloc2& GetEventBuffer();  // the one that the script has chosen
