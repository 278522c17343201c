// How scripts bring characters, pictures and scenes of their own, and hang them on each other.
//
// LOAD_CHR_FILE reads packs in the background. When LOAD_SYNC gives 0 they are there, and the others take from the one
// that is active. Everything lies in the event's memory, which is emptied as a whole.

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <string>

#include "actors/npc.h"
#include "core/archive.h"
#include "core/missing.h"
#include "core/numbers.h"
#include "core/pack.h"
#include "core/read_queue.h"
#include "event/event_local.h"
#include "graphics/camera.h"
#include "graphics/mds_file.h"
#include "graphics/texture.h"
#include "graphics/texture_blocks.h"
#include "party/item_tables.h"
#include "script/event_functions.h"

static constinit Bytes chr_file[16];
static constinit CCamera DmmyCamera(4);  // moved by scenes that the player doesn't look at

static Bytes get_pack_file() { return chr_file[EventState.actv_file]; }

// A name that starts with a stroke counts from the disc's root.
static void GetFileName(char (&path)[128], const char* name) {
    if (*name == '/') {
        std::snprintf(path, sizeof path, "%s", name + 1);
    } else {
        std::snprintf(path, sizeof path, "%s%s", EventState.CurrentDir, name);
    }
}

// Reads a file in the background, to the start of the room; the next one goes behind it. Empty: there is none.
static Bytes QueueFile(const char* path, Bytes& room) {
    int size = 0;
    room = AlignReadBuffer(room);
    if (!LoadFileBG(path, room, &size)) {
        if (!SearchFile(path)) ReportMissing("File", path);
        return {};
    }
    const Bytes file = room.first(static_cast<size_t>(size));
    room = room.subspan(file.size());
    return file;
}

// The read buffer is soon used again.
static ConstBytes Keep(Bytes file, CDataAlloc2& arena) {
    std::byte* copy = arena.Alloc(static_cast<int>(file.size() / kUnitSize) + 1);
    std::ranges::copy(file, copy);
    return {copy, file.size()};
}

// 32 SET_CURRENT_DIR(text folder)
int EventFunctions::_SET_CURRENT_DIR(const CScriptArgs& args) {
    if (!args.Text(0)) return 0;
    std::snprintf(EventState.CurrentDir, sizeof EventState.CurrentDir, "%s", args.Text(0));
    return 1;
}

// 44 ACTIVE_FILE_BUFFER(pack, buffer)
int EventFunctions::_ACTIVE_FILE_BUFFER(const CScriptArgs& args) {
    EventState.actv_file = Within(args.Int(0), std::size(chr_file)) ? args.Int(0) : 0;
    EventState.actv_buffer = args.Int(1);
    return 1;
}

// 33 LOAD_CHR_FILE(text packs...)
int EventFunctions::_LOAD_CHR_FILE(const CScriptArgs& args) {
    StartReadBG();
    std::ranges::fill(chr_file, Bytes());
    Bytes room = read_buffer;
    int allThere = 1;
    for (int i = 0; i < std::min(args.Count(), static_cast<int>(std::size(chr_file))); i++) {
        if (!args.Text(i)) continue;
        char path[128];
        GetFileName(path, args.Text(i));
        std::printf("%s\n", path);
        chr_file[i] = QueueFile(path, room);
        if (chr_file[i].empty()) allThere = 0;
    }
    return allThere;
}

// 34 LOAD_SYNC() -> int
int EventFunctions::_LOAD_SYNC(const CScriptArgs& args) {
    args.Return(0, ReadBGSync());
    return args.Has(0);
}

// --- Characters

// 35 LOAD_CHARA(who, text name)
int EventFunctions::_LOAD_CHARA(const CScriptArgs& args) {
    const int who = args.Int(0);
    CCharacter* chara = GetChara(who);
    const char* name = args.Text(1);
    const Bytes pack = get_pack_file();
    if (!chara || !name || pack.empty()) return 0;
    CDataAlloc2& arena = GetEventBuffer();
    const int block = who < 0 ? EdEventInfo.main_tex_block : EdEventInfo.npc_tex_block + who;
    const CFrameVu1* const before = chara->model;
    chara->LoadPackData2(pack, name, arena, block, &arena, 0);
    chara->SetMotionCamera(EdEventInfo.camera);
    PrintMemory();

    CNPCharacter* actor = GetNPC(who);
    if (!actor) return 1;
    if (actor->model != before) actor->guest = 1;  // else somebody of the place has learned something
    actor->active = actor->appears = actor->shown = 1;
    actor->alpha = 128;
    actor->textureBlock = block;
    EventCast.npc_switches[who].draw = EventCast.npc_switches[who].shadow = 1;
    return 1;
}

// 47 DELETE_CHARA(actor)
int EventFunctions::_DELETE_CHARA(const CScriptArgs& args) {
    CNPCharacter* actor = GetNPC(args.Int(0, -1));
    if (!actor) return 0;
    TexManager.DeleteTextureBlock(EdEventInfo.npc_tex_block + args.Int(0));
    actor->Initialize();
    EVENT_SWITCHES& switches = EventCast.npc_switches[args.Int(0)];
    switches.draw = switches.shadow = 0;
    return 1;
}

// 48 INIT_CHARA(actors...)
int EventFunctions::_INIT_CHARA(const CScriptArgs& args) {
    for (int i = 0; i < args.Count(); i++) {
        if (CNPCharacter* actor = GetNPC(args.Int(i, -1))) actor->Initialize();
    }
    return 1;
}

// --- Pictures

// The named pictures of the active pack, into an empty block.
static int LoadTextures(const CScriptArgs& args, int firstName, int block, CDataAlloc2& arena) {
    const Bytes pack = get_pack_file();
    if (pack.empty()) return 0;
    LOADTEXTURE_INFO2 list[16];
    size_t count = 0;
    int allThere = 1;
    for (int i = firstName; i < args.Count() && count < std::size(list); i++) {
        const Bytes file = args.Text(i) ? GetPackFile(pack, args.Text(i)) : Bytes();
        if (file.empty()) {
            allThere = 0;
            continue;
        }
        list[count++] = {Keep(file, arena), block};
    }
    TexManager.DeleteTextureBlock(block);
    TexManager.CleanUpBuffer();
    TexManager.LoadTextureBlockEX(block, {list, count});
    return allThere;
}

// 56 LOAD_SPRITE_TEXTURE(text names...)
int EventFunctions::_LOAD_SPRITE_TEXTURE(const CScriptArgs& args) {
    return LoadTextures(args, 0, EventBlock::kSprites, GetEventBuffer());
}

// 72 LOAD_BG_SPRITE_TEXTURE(text names...)
int EventFunctions::_LOAD_BG_SPRITE_TEXTURE(const CScriptArgs& args) {
    return LoadTextures(args, 0, EventBlock::kBackSprites, GetEventBuffer());
}

// 74 LOAD_TEXTURE(block, text names...)
int EventFunctions::_LOAD_TEXTURE(const CScriptArgs& args) {
    if (!Within(args.Int(0, -1), EventBlock::kSpritesEnd - EventBlock::kSprites)) return 0;
    return LoadTextures(args, 1, EventBlock::kSprites + args.Int(0), GetEventBuffer());
}

// 36 LOAD_CHARA_TEXTURE(actor, text names...)
int EventFunctions::_LOAD_CHARA_TEXTURE(const CScriptArgs& args) {
    CNPCharacter* actor = GetNPC(args.Int(0, -1));
    if (!actor || get_pack_file().empty()) return 0;
    if (actor->HasImages()) return 1;
    actor->textureBlock = EdEventInfo.npc_tex_block + args.Int(0);
    // They stay as long as the actor does.
    return LoadTextures(args, 1, actor->textureBlock, actor->guest ? GetEventBuffer() : GetVillagerBuffer());
}

// --- Memory

// 57 LOAD_VILLAGER()
int EventFunctions::_LOAD_VILLAGER(const CScriptArgs&) { return EdEventInfo.host->LoadPeople(); }

// 38 CLEAR_VILLAGER_BUFF()
int EventFunctions::_CLEAR_VILLAGER_BUFF(const CScriptArgs&) {
    ClearVillagerBuffer();
    return 1;
}

// 39 CLEAR_EVENT_BUFF()
int EventFunctions::_CLEAR_EVENT_BUFF(const CScriptArgs&) {
    ClearEventBuffer();
    return 1;
}

// 40 CLEAR_EVENT_EXBUFF()
int EventFunctions::_CLEAR_EVENT_EXBUFF(const CScriptArgs&) {
    ClearEventExBuffer();
    return 1;
}

// --- Hanging things on each other

static int Attach(CFrame* parent, CCharacter* child) {
    if (!parent || !child || !child->model) return 0;
    child->model->SetReference(parent);
    if (child->shadowModel) child->shadowModel->SetReference(parent);
    return 1;
}

static int Release(CCharacter* chara) {
    if (!chara) return 0;
    ReleaseModels(*chara);
    return 1;
}

static CFrame* FindFrame(CFrame* model, const char* name) {
    return model && name && *name ? model->SearchFrame(name) : model;
}

// 54 SYNC_CHARA_CHARA(parent, text frame, child)
int EventFunctions::_SYNC_CHARA_CHARA(const CScriptArgs& args) {
    const CCharacter* parent = GetChara(args.Int(0));
    CCharacter* child = GetChara(args.Int(2));
    return parent && parent != child ? Attach(FindFrame(parent->model, args.Text(1)), child) : 0;
}

// 55 RELEASE_CHARA_CHARA(who)
int EventFunctions::_RELEASE_CHARA_CHARA(const CScriptArgs& args) { return Release(GetChara(args.Int(0))); }

// 51 SYNC_CHARA_ITEM(who, text frame, slot)
int EventFunctions::_SYNC_CHARA_ITEM(const CScriptArgs& args) {
    const CCharacter* chara = GetChara(args.Int(0));
    CFrameVu1* item = GetItemFrame(args.Int(2));
    if (!chara || !chara->model || !item) return 0;
    CFrame* frame = FindFrame(chara->model, args.Text(1));
    item->SetReference(frame ? frame : chara->model);
    return 1;
}

// 52 RELEASE_CHARA_ITEM(slot)
int EventFunctions::_RELEASE_CHARA_ITEM(const CScriptArgs& args) {
    CFrameVu1* item = GetItemFrame(args.Int(0));
    if (item && item->isReference) item->DeleteReference();
    return 1;
}

// 53 DELETE_ITEM(slot)
int EventFunctions::_DELETE_ITEM(const CScriptArgs& args) {
    DeleteItemFrame(args.Int(0));
    TexManager.DeleteTextureBlock(EventBlock::kItem);
    return 1;
}

// --- Scenes: frames that move as one, and a camera with them. There is one scene, whatever number a script gives it

// 41 LOAD_SCENE(scene, text name, speed?)
int EventFunctions::_LOAD_SCENE(const CScriptArgs& args) {
    const char* name = args.Text(1);
    const Bytes pack = get_pack_file();
    if (!name || pack.empty()) return 0;
    SceneData.LoadPackData(pack, name, GetEventBuffer(), GetEventBuffer());
    SceneData.SetMotionCamera(&DmmyCamera);
    if (args.Has(2)) SceneData.motionSpeed = args.Float(2);
    return 1;
}

// 42 SYNC_SCENE_CHARA(scene, text frame, who)
int EventFunctions::_SYNC_SCENE_CHARA(const CScriptArgs& args) {
    if (!SceneData.model || !args.Text(1)) return 0;
    return Attach(SceneData.model->SearchFrame(args.Text(1)), GetChara(args.Int(2)));
}

// 45 RELEASE_SCENE_CHARA(who)
int EventFunctions::_RELEASE_SCENE_CHARA(const CScriptArgs& args) { return Release(GetChara(args.Int(0))); }

// 43 SYNC_SCENE_CAMERA(scene)
int EventFunctions::_SYNC_SCENE_CAMERA(const CScriptArgs&) {
    if (!EdEventInfo.camera) return 1;
    EdEventInfo.camera->FollowOff();
    SceneData.SetMotionCamera(EdEventInfo.camera);
    return 1;
}

// 46 RELEASE_SCENE_CAMERA(scene)
int EventFunctions::_RELEASE_SCENE_CAMERA(const CScriptArgs&) {
    SceneData.SetMotionCamera(&DmmyCamera);
    return 1;
}

// 73 SET_SCENE_POS(scene, x, y, z)
int EventFunctions::_SET_SCENE_POS(const CScriptArgs& args) {
    SceneData.SetPosition(GetPosition(args, 1));
    return 1;
}

// 75 SET_SCENE_ROT(scene, x, y, z)
int EventFunctions::_SET_SCENE_ROT(const CScriptArgs& args) {
    SceneData.SetRotation(GetWorldRot(args.Xyz(1, 0)));
    return 1;
}

// --- The one item that an event can show

static constinit Bytes itemPicture, itemModel;

// 49 LOAD_ITEM_FILE(item)
int EventFunctions::_LOAD_ITEM_FILE(const CScriptArgs& args) {
    StartReadBG();
    std::ranges::fill(chr_file, Bytes());
    itemPicture = itemModel = {};
    const std::string path = GetItemModelPath(args.Int(0));
    Bytes room = read_buffer;
    itemPicture = QueueFile((path + ".img").c_str(), room);
    itemModel = QueueFile((path + ".mds").c_str(), room);
    return !itemPicture.empty() && !itemModel.empty();
}

CFrameVu1* BuildItem(CDataAlloc2& arena, int textureBlock) {
    if (itemPicture.empty() || itemModel.empty() || ReadBGSync()) return nullptr;
    const LOADTEXTURE_INFO2 picture[] = {{Keep(itemPicture, arena), textureBlock}};
    TexManager.DeleteTextureBlock(textureBlock);
    TexManager.LoadTextureBlockEX(textureBlock, picture);
    return LoadMDSFile(itemModel, arena);
}

// 50 LOAD_ITEM(slot)
int EventFunctions::_LOAD_ITEM(const CScriptArgs& args) {
    if (args.Int(0) != 0) return 0;
    DeleteItemFrame(0);
    EventState.item_frame = BuildItem(GetEventBuffer(), EventBlock::kItem);
    return EventState.item_frame != nullptr;
}
