/*
 * Holds an event's program, its memory and its hold on the characters, from start to end. A place
 * is entered and its program bound first; then EdEventInit() resets the shared records, hands the
 * arena over and runs the entry up to its first wait. EdEventFinish() takes the event's traces off
 * the player and the actors. What an event loads lies in two arenas, the second behind the first,
 * and Forget() has to cut the pointers into an arena before its storage is used again.
 */
#include <algorithm>
#include <cmath>
#include <cstdio>

#include "actors/character.h"
#include "actors/dungeon_hero.h"
#include "core/gamepad.h"
#include "core/numbers.h"
#include "event/event_local.h"
#include "event/event_picture.h"
#include "event/timed_buttons.h"
#include "graphics/camera.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "script/message_window.h"
#include "script/run_script.h"

constinit ED_EVENT_INFO EdEventInfo;
constinit EVENT_CAST EventCast;
constinit EVENT_AFTER EventAfter;
constinit EVENT_STATE EventState;
constinit CCharacter SceneData;

// The bound program stays as it is: only EdSetEventScript() changes it.
void EdEnterPlace(const ED_EVENT_INFO& place) {
    EdEventInfo = place;
    EventCast = {};
    EventPicture = {};
    EventAfter = {};
    EventState = {};
    ForgetTalk();
}

static constinit CRunScript EdEventScript;
static ConstBytes boundProgram;  // empty: there are no events
static ConstBytes boundMessages;

static constinit CActionSeq ActSeq[10];
// One table for all ten sequences, so it is emptied as a whole before they are initialized with
// it.
static constinit ACT_SEQ asq_table[266];
static constinit OBJ_ANIME_SEQ obj_anime[16];
// Shared as well: by the actors, and by a player who has no steps of his own.
static constinit CTexAnimeData anime_data[320];

CActionSeq* GetActSeq(int sequence) { return Within(sequence, std::size(ActSeq)) ? &ActSeq[sequence] : nullptr; }
OBJ_ANIME_SEQ* GetObjAnime(int anime) { return Within(anime, std::size(obj_anime)) ? &obj_anime[anime] : nullptr; }

void PlayActionSequences() {
    for (CActionSeq& sequence : ActSeq) sequence.Play();
    for (OBJ_ANIME_SEQ& anime : obj_anime) ObjAnimePlay(&anime);
}

// Memory. People lie in an arena of the place. All else that an event loads goes behind what its own arena holds; the
// second part of it can be emptied by itself.

static constinit CDataAlloc2* BaseBuffer = nullptr;
static constinit CDataAlloc2 EdEventBuffer;
static constinit CDataAlloc2 EdEventExBuffer;

// In a place without a buffer for people, they lie in the event's first part and go when that is
// emptied.
CDataAlloc2& GetVillagerBuffer() { return EdEventInfo.villager_buffer ? *EdEventInfo.villager_buffer : EdEventBuffer; }

static void RemoveActor(CNPCharacter& actor) {
    // Blocks below that of actor 0 aren't the actors' own, so they stay.
    if (actor.textureBlock >= EdEventInfo.npc_tex_block) TexManager.DeleteTextureBlock(actor.textureBlock);
    actor.Initialize();
    actor.texAnime.Clear();  // whoever takes the place can blink, too
}

static void RemoveGuests() {
    // GetNPC() gives null past the last actor, which ends this loop and the others like it.
    for (int i = 0; CNPCharacter* actor = GetNPC(i); i++) {
        if (actor->guest) RemoveActor(*actor);
    }
}

// Four cases. The second part, still empty: it is laid anew behind what the first holds now. The
// second, with something in it: it goes on filling. The first, while the second is empty: nothing
// to do. The first, while the second holds something: that is thrown away, or the first would grow
// into it.
CDataAlloc2& GetEventBuffer() {
    const bool isSecond = EventState.actv_buffer == 1, isEmpty = EdEventExBuffer.Used() == 0;
    // The second part begins where the first one ends, and has nothing in it while that grows.
    if (isSecond == isEmpty) ClearEventExBuffer();
    return isSecond ? EdEventExBuffer : EdEventBuffer;
}

// Of what has been added to a character, nothing stays.
static void DeleteExtensions(CCharacter& chara, int textureBlock) {
    chara.DeleteExtendTexture(textureBlock);
    chara.DeleteExtendMotion();
    ResetMotion(chara);
}

static void RestorePlayer(CCharacter& player) {
    player.ClearTexAnime();
    // A player without steps of his own gets none here. EdInitEventParam() is what gives him the
    // shared ones.
    if (!EdEventInfo.main_tex_anime.empty()) {
        for (CTexAnimeData& step : EdEventInfo.main_tex_anime) step.Initialize();
        player.InitializeTexAnime(EdEventInfo.main_tex_anime);
    }
    DeleteExtensions(player, EdEventInfo.main_tex_block);
    player.SetMotionCamera(EdEventInfo.camera);
}

// An arena is about to be emptied. Whoever lies in it goes, and nothing else refers to it any more.
static void Forget(const CDataAlloc2& arena) {
    // For a frame that lies elsewhere but hangs on a parent in the arena: it is taken off and
    // lives on. A frame inside the arena goes with it and needs nothing.
    const auto letGo = [&arena](CFrame* frame) {
        if (frame && !arena.Holds(frame) && frame->isReference && arena.Holds(frame->parent)) frame->DeleteReference();
    };
    if (CCharacter* const player = EdEventInfo.main_chara) {
        if (arena.Holds(player->model)) EdEventInfo.host->LoadPlayer();
        // The host may have no player to load, as the base class does nothing. Then his model
        // still lies in the arena, and he is emptied rather than left pointing there.
        if (arena.Holds(player->model)) player->Initialize();
        letGo(player->model);
        letGo(player->shadowModel);
        if (player->HasMotionsIn(arena)) RestorePlayer(*player);
    }
    for (int i = 0; CNPCharacter* actor = GetNPC(i); i++) {
        letGo(actor->model);
        letGo(actor->shadowModel);
        // An actor whose model goes is removed. One who has only motions there stays, without what
        // was added to him.
        if (arena.Holds(actor->model)) {
            RemoveActor(*actor);
        } else if (actor->HasMotionsIn(arena)) {
            DeleteExtensions(*actor, actor->textureBlock);
        }
    }
    letGo(EventState.item_frame);
    if (arena.Holds(EventState.item_frame)) EventState.item_frame = nullptr;
    if (arena.Holds(SceneData.model)) SceneData.Initialize();
    for (int i = 0; OBJ_HANDLE* handle = GetObjHandle(i); i++) {
        // Frame by frame: those of the handle that lie elsewhere can still be used.
        for (CFrame*& frame : handle->frame) frame = arena.Holds(frame) ? nullptr : frame;
    }
    for (OBJ_ANIME_SEQ& anime : obj_anime) {
        // One lost frame is enough to end the whole animation.
        if (std::ranges::any_of(anime.frames, [&](const CFrame* frame) { return arena.Holds(frame); }))
            anime.Initialize();
    }
}

void ClearVillagerBuffer() {
    // The people are in the event's buffer then, so that is the one to empty.
    if (!EdEventInfo.villager_buffer) return ClearEventBuffer();
    Forget(*EdEventInfo.villager_buffer);
    for (int i = 0; CNPCharacter* actor = GetNPC(i); i++) {
        // Guests came with an event and stay, unless Forget() has just removed them because their
        // models lay here.
        if (!actor->guest) RemoveActor(*actor);
    }
    EdEventInfo.villager_buffer->Clear();
}

// The order matters: actors and pointers go first, while the arenas still know what they hold, and
// only then is the storage laid anew. The second part gets none until GetEventBuffer() is asked
// for it.
void ClearEventBuffer() {
    RemoveGuests();
    Forget(EdEventBuffer);
    Forget(EdEventExBuffer);
    EdEventBuffer.SetStorage(BaseBuffer ? BaseBuffer->Rest() : Bytes());
    EdEventExBuffer.SetStorage({});
}

void ClearEventExBuffer() {
    Forget(EdEventExBuffer);
    // Takes the rest as it is at this moment. The first part mustn't grow while this one is in
    // use; GetEventBuffer() sees to that.
    EdEventExBuffer.SetStorage(EdEventBuffer.Rest());
}

void PrintMemory() {
    std::printf("Event Buffer = %d\n", EdEventBuffer.Free());
    std::printf("Event EX Buffer = %d\n", EdEventExBuffer.Free());
}

// Programs.

int EdSetEventScript(ConstBytes program, ConstBytes messages, CDataAlloc2& arena) {
    // Kept even if it is empty: that unbinds the program before it, and EdEventInit() then gives
    // 0.
    boundProgram = program;
    if (program.empty()) return 0;
    EdEventScript.load(program, arena);
    // Outside dungeons a script gets only the functions that come before kFirstOfDungeons, so
    // DungeonModule has to be right before a program is bound.
    EdEventScript.ext_func(DungeonModule ? EventExtFuncs() : EventExtFuncs().first(kFirstOfDungeons));
    boundMessages = messages.empty() ? ScriptMessages(program) : messages;
    if (ClsMes* window = EdEventInfo.mes[1]) window->SetBuff(boundMessages);
    return 1;
}

int EdHasEvent(int event_no) { return ScriptHasEntry(boundProgram, event_no); }

// Events.

static void DeleteTextures(int first, int count) {
    for (int block = first; block < first + count; block++) TexManager.DeleteTextureBlock(block);
}

static void EdInitEventParamSimple() {
    EventCast = {};
    EventState = {};
    std::ranges::fill(asq_table, ACT_SEQ());
    for (CActionSeq& sequence : ActSeq) sequence.Initialize(asq_table);
    InitEventSprites();
    EBInitialize();
    DeleteTextures(EventBlock::kSprites, EventBlock::kSpritesEnd - EventBlock::kSprites);
    ClearObjHandles();
    SceneData.Initialize();
    for (OBJ_ANIME_SEQ& anime : obj_anime) anime.Initialize();
}

void EdInitEventParam() {
    EdInitEventParamSimple();
    for (CTexAnimeData& step : anime_data) step.Initialize();
    if (EdEventInfo.main_chara) {
        // A player with his own steps keeps them.
        if (EdEventInfo.main_tex_anime.empty()) EdEventInfo.main_chara->InitializeTexAnime(anime_data);
        ResetMotion(*EdEventInfo.main_chara);
    }
    for (int i = 0; CNPCharacter* actor = GetNPC(i); i++) {
        actor->Initialize();
        actor->InitializeTexAnime(anime_data);
        // Reckoned from the actor's number, as he has been initialized by now: actor 3 has the
        // third block after that of actor 0.
        TexManager.DeleteTextureBlock(EdEventInfo.npc_tex_block + i);
    }
}

// Closed, and with the tail and the place that scripts expect: they say only what differs.
static void PrepareWindows() {
    for (ClsMes* window : EdEventInfo.mes) {
        if (!window) continue;
        window->Reset();
        window->anchor = 0;
        window->tailOn = true;
        window->tailLength = 64;
        window->tailHalfWidth = 8;
    }
    if (ClsMes* window = EdEventInfo.mes[1]) window->SetMesFukidashi(0);
}

// A program that isn't the place's own, like the one that all places share, may bring its texts.
static void SetMessages(ConstBytes program) {
    ClsMes* window = EdEventInfo.mes[1];
    if (!window) return;
    const ConstBytes own = ScriptMessages(program);
    // A program is the place's own if it starts at the same address; the contents aren't compared.
    // If a foreign one's messages begin with a 16-bit 0, the window keeps the bound messages.
    const bool isForeign = program.data() != boundProgram.data() && Reader(own).U16(0) > 0;
    window->SetBuff(isForeign ? own : boundMessages);
}

int EdEventInit(int event_no, CDataAlloc2& arena, ConstBytes program) {
    if (program.empty()) return 0;
    PrepareWindows();

    // Before the bound program is checked, so that no request of the last event is left even if
    // nothing starts.
    EventAfter = {.event_no = event_no};
    EventPicture = {.lights = GetLights()};
    if (boundProgram.empty()) return 0;

    SetMessages(program);
    EdEventScript.reload(program);
    EdInitEventParamSimple();
    // Has to be set before ClearEventBuffer(), which lays the first part into the rest of this
    // arena.
    BaseBuffer = &arena;
    ClearEventBuffer();
    ResetWorldCoord();
    if (EdEventScript.run(event_no) > 0) return 1;
    // The script was over within its first run. EventAfter isn't touched by this, so the caller
    // still finds what it asked for.
    EdEventFinish();
    return 0;
}

void EdResumeEvent() { EdEventScript.resume(); }
void EdEventSkip() { EdEventScript.skip(); }
bool IsEventScriptFinished() { return EdEventScript.finished != 0; }

// The event's memory belongs to the next one. Nothing of it stays on those who do.
static void LetGoOfEventBuffer() {
    RemoveGuests();
    Forget(EdEventBuffer);
    Forget(EdEventExBuffer);
    CCharacter* const player = EdEventInfo.main_chara;
    // Forget() has only dealt with what lay in the two arenas. This takes away additions that lie
    // elsewhere.
    if (player && player->IsExtended()) RestorePlayer(*player);
    for (int i = 0; CNPCharacter* actor = GetNPC(i); i++) {
        if (actor->IsExtended()) DeleteExtensions(*actor, actor->textureBlock);
    }
}

// Whatever the script left open, the player can go on.
void EdEventFinish() {
    EventPicture = {};
    if (EdEventInfo.main_chara) ReleaseModels(*EdEventInfo.main_chara);
    if (ClsMes* window = EdEventInfo.mes[1]) window->MakeMesWin(-1);
    // It points at a variable of the script that has just ended.
    EventState.menu_answer = nullptr;
    LetGoOfEventBuffer();
    GamePad.AutoRepeatOff();
    GamePad.MenuModeOff();
}

void EdEventClearScene() {
    LetGoOfEventBuffer();
    // Here even if nothing was added to him: his texture animation and motion start afresh.
    if (EdEventInfo.main_chara) RestorePlayer(*EdEventInfo.main_chara);
    DeleteItemFrame(0);
    SceneData.Initialize();
    InitEventSprites();
    DeleteTextures(EventBlock::kSprites, EventBlock::kSpritesEnd - EventBlock::kSprites);
    for (CActionSeq& sequence : ActSeq) sequence.ClearSeq();
}

void EdEventAllClear() {
    EdEventClearScene();
    for (int i = 0; CNPCharacter* actor = GetNPC(i); i++) RemoveActor(*actor);
}

// Who stands where something is held up to the camera isn't seen: a back would fill the picture.
static bool HidesFind(const CNPCharacter& actor) {
    static constexpr float kAtTheEye = 25;
    const Vector& eye = EventPicture.findEye;
    // Only while the camera is exactly at that point; as soon as it moves off, the actors are seen
    // again.
    if (!EdEventInfo.camera || DistVector(eye, EdEventInfo.camera->pos) > 0) return false;
    const Vector& at = actor.GetPosition();
    // Height doesn't count. With the eye at 0, 0, an actor at x 15, z 20 is 25 away and is drawn;
    // at x 15, z 19 it is about 24.2, and he is hidden.
    return std::hypot(at.x - eye.x, at.z - eye.z) < kAtTheEye;
}

// All motions and shadows come before any cloth, which blows against them.
void EdEventNPCStep() {
    CCharacter* player = EdEventInfo.main_chara;
    const bool playerMoves = player && !EventCast.main_switches.stop;
    const CWind* wind = player ? player->wind : nullptr;
    if (playerMoves) {
        // No speed left from before the event carries him on.
        player->velocity = {};
        player->Step();
        player->ShadowStep();
    }
    for (int i = 0; CNPCharacter* actor = GetNPC(i); i++) {
        // Before the check for stop, so that actors who stand still have the player's wind, too.
        actor->wind = wind;
        if (EventCast.npc_switches[i].stop) continue;
        actor->seqOn = 0;
        actor->Step();
        if (HidesFind(*actor)) actor->alpha = 0;
        actor->ShadowStep();
    }
    if (playerMoves) player->ClothStep(0);
    for (int i = 0; CNPCharacter* actor = GetNPC(i); i++) {
        if (!EventCast.npc_switches[i].stop) actor->ClothStep(0);
    }
}
