// Reading "info.cfg", which puts a character together from the files of its pack:
//
//     MODEL "body.mds"                                  // starts the character afresh
//     MOTION 0, "body.mot", "body.bbp", "body.wgt"      // poses, bones, weights of a set
//     KEY_START 0                                       // the number of its first clip
//     KEY 0, 60, 0.5                                    // a clip: first and last frame, speed
//     MOTION_END
//
// Files that the pack doesn't have are left out, and so is what needs them.

#include <algorithm>
#include <cstdio>

#include "actors/character.h"
#include "actors/formats.h"
#include "core/command_text.h"
#include "core/numbers.h"
#include "core/pack.h"
#include "graphics/mds_file.h"
#include "graphics/visual.h"

namespace {

struct PackTarget {
    CDataAlloc2& models;
    CDataAlloc2& motions;
    CDataAlloc2* images = nullptr;  // null: the character keeps the images it has
    int textureBlock = 0;
    int keepBlock = 0;
    int modelFlags = 0;
};

// Names of meshes, as LoadMDSFile takes them.
class NameList {
public:
    // The name is kept as a copy and the pointer taken from that, since ReadInfo overwrites the
    // argument with the next line. Names beyond the room are dropped.
    void Add(const CommandArgument& name) {
        if (count == kRoom) return;
        arguments[count] = name;
        names[count] = arguments[count].text;
        count++;
    }
    NodeNames Names() const { return {names, count}; }

private:
    static constexpr size_t kRoom = 16;  // eight of either kind
    CommandArgument arguments[kRoom];
    const char* names[kRoom];
    size_t count = 0;
};

}  // namespace

// One reading of an info text. ReadInfo runs the handler of a line as it comes, and handlers leave
// what later lines need in the fields: flags and mesh names for MODEL, the current set and its
// clips up to MOTION_END, images up to IMG_END. So the order of lines in the text matters.
class CharacterPack {
public:
    CharacterPack(CCharacter& character, Bytes pack, const PackTarget& target)
        : character(character), pack(pack), target(target) {}
    void ReadInfo(const char* name);

private:
    struct Keyword {
        const char* name;
        const char* signature;
        void (CharacterPack::*handler)(const CommandArgument* arguments);
    };
    static const Keyword kKeywords[];

    Bytes FindFile(const CommandArgument& name) const { return name.text[0] ? GetPackFile(pack, name.text) : Bytes(); }
    // With a message when there is no such file.
    Bytes NeedFile(const char* name) const;
    MOTION_FILE_INFO FindMotion(const CommandArgument* names) const;
    CCharacter::MotionSet* Set() const {
        return Within(set, CCharacter::kMotionSets) ? &character.motionSets[set] : nullptr;
    }

    // Counts for a MODEL line further down, not for one already read.
    void VertexAnime(const CommandArgument* arguments) { vertexAnime = arguments[0].integer; }
    void ShadowVertexAnime(const CommandArgument* arguments) { shadowVertexAnime = arguments[0].integer; }
    void AllocMdt(const CommandArgument* arguments) { copiedMeshes.Add(arguments[0]); }
    void Nothing(const CommandArgument*) {}
    void Model(const CommandArgument* arguments);
    void ShadowModel(const CommandArgument* arguments);
    void BodySize(const CommandArgument* arguments);
    void Cloth(const CommandArgument* arguments);
    void Motion(const CommandArgument* arguments);
    void ShadowMotion(const CommandArgument* arguments);
    void KeyStart(const CommandArgument* arguments);
    void Key(const CommandArgument* arguments);
    void MotionEnd(const CommandArgument* arguments);
    void Foot(const CommandArgument* arguments);
    void Event(const CommandArgument* arguments);
    void Image(const CommandArgument* arguments);
    void ImageEnd(const CommandArgument* arguments);

    CCharacter& character;
    const Bytes pack;
    // Refers to a temporary of the caller, which lives until the end of the full expression, so
    // ReadInfo has to be called within that same expression.
    const PackTarget& target;

    std::string_view info;
    int vertexAnime = 0;
    int shadowVertexAnime = 0;
    NameList copiedMeshes;
    int clothCount = 0;
    bool hasModel = false;
    int set = 0;
    int keyStart = 0;  // goes for later sets too
    MOTION_INFO clips[CCharacter::kClips];
    size_t clipCount = 0;
    ConstBytes images[4];
};

const CharacterPack::Keyword CharacterPack::kKeywords[] = {
    {"VERTEX_ANIME", "i", &CharacterPack::VertexAnime},
    {"SHADOW_VERTEX_ANIME", "i", &CharacterPack::ShadowVertexAnime},
    {"MODEL", "s", &CharacterPack::Model},
    {"SHADOW_MODEL", "s", &CharacterPack::ShadowModel},
    {"MOTION", "isss", &CharacterPack::Motion},
    {"SHADOW_MOTION", "sss", &CharacterPack::ShadowMotion},
    {"KEY", "iif", &CharacterPack::Key},
    {"KEY_START", "i", &CharacterPack::KeyStart},
    {"MOTION_END", "", &CharacterPack::MotionEnd},
    {"CLOTH", "s", &CharacterPack::Cloth},
    {"BODY_SIZE", "fff", &CharacterPack::BodySize},
    {"ALLOC_MDT", "s", &CharacterPack::AllocMdt},
    {"ALLOC_DBUFF", "s", &CharacterPack::AllocMdt},
    {"ALLOC_SHADOW_MDT", "s", &CharacterPack::Nothing},
    {"ALLOC_SHADOW_DBUFF", "s", &CharacterPack::Nothing},
    {"IMG", "is", &CharacterPack::Image},
    {"IMG_END", "", &CharacterPack::ImageEnd},
    {"FOOT", "ff", &CharacterPack::Foot},
    {"EVENT", "fii", &CharacterPack::Event},
};

void CharacterPack::ReadInfo(const char* name) {
    info = AsText(NeedFile(name));

    CCommandText text(info, kCharacterTextRules);
    CommandArgument arguments[4];
    for (std::string_view word; text.ReadWord(&word);) {
        const auto* keyword = std::ranges::find(kKeywords, word, &Keyword::name);
        if (keyword == std::end(kKeywords)) continue;
        const ArgumentResult result = text.ReadArguments(keyword->signature, arguments);
        // A last line that is cut short is not carried out; a malformed one is reported and then
        // carried out.
        if (result == ArgumentResult::EndOfText) return;
        if (result == ArgumentResult::Malformed) std::printf("error!! at %s\n", keyword->name);
        (this->*keyword->handler)(arguments);
    }
}

Bytes CharacterPack::NeedFile(const char* name) const {
    const Bytes file = GetPackFile(pack, name);
    if (file.empty()) std::printf("not found %s\n", name);
    return file;
}

// Models.

void CharacterPack::Model(const CommandArgument* arguments) {
    // Initialize wipes what earlier lines gave the character, such as BODY_SIZE, CLOTH or FOOT, so
    // MODEL has to stand before them. This happens even when the file is missing, and the
    // character is then left without a model.
    hasModel = true;
    character.Initialize();
    character.texAnime.Clear();  // its steps were for the pictures of the model before
    // Later rules win. VERTEX_ANIME replaces the caller's flags; kVisualCopyEachDraw from the
    // caller replaces that with both kinds of copy; mesh names from ALLOC_MDT clear all flags.
    int flags = target.modelFlags;
    if (vertexAnime) flags = kVisualOwnCopy;
    if (target.modelFlags & kVisualCopyEachDraw) flags = kVisualCopyEachDraw | kVisualOwnCopy;
    if (!copiedMeshes.Names().empty()) flags = 0;  // then only those have a copy

    const Bytes file = NeedFile(arguments[0].text);
    if (file.empty()) return;
    character.model = LoadMDSFile(file, target.models, flags, {}, copiedMeshes.Names());
    character.modelFrames = MakeModelFrames(character.model, GetMDSFrameNum(file), target.models);

    // DeleteExtendTexture reads this text after loading is over, so it gets a copy in the model's
    // arena. Alloc counts in units and the division rounds down, hence one more: if a unit were 16
    // bytes, 100 bytes would take 6 + 1.
    char* copy = reinterpret_cast<char*>(target.models.Alloc(static_cast<int>(info.size() / kUnitSize) + 1));
    character.infoText = {copy, info.copy(copy, info.size())};
}

// Belongs below MODEL, whose Initialize would drop the shadow again.
void CharacterPack::ShadowModel(const CommandArgument* arguments) {
    const Bytes file = NeedFile(arguments[0].text);
    if (file.empty()) return;
    const int flags = shadowVertexAnime ? kVisualShadow | kVisualOwnCopy : kVisualShadow;
    character.shadowModel = LoadMDSFile(file, target.models, flags);
    character.shadowFrames = MakeModelFrames(character.shadowModel, GetMDSFrameNum(file), target.models);
}

void CharacterPack::BodySize(const CommandArgument* arguments) {
    character.bodyHeight = arguments[0].real;
    character.bodyRadius = arguments[1].real;
    character.bodySpare = arguments[2].real;
}

void CharacterPack::Cloth(const CommandArgument* arguments) {
    const Bytes section = FindFile(arguments[0]);
    // The count starts at 0 with each reading, so the cloth of an added pack takes the places from
    // the first on. Beyond four it is left out. It is made for the model, so MODEL comes first.
    if (section.empty() || clothCount == CCharacter::kCloths) return;
    character.cloths[clothCount++] = InitCloth(character.model, AsText(section), target.motions);
}

// Motions.

MOTION_FILE_INFO CharacterPack::FindMotion(const CommandArgument* names) const {
    // The text names the poses first and the bones second, so the first two change places here.
    return {.matrices = FindFile(names[1]), .tracks = FindFile(names[0]), .weights = FindFile(names[2])};
}

static void LoadMotion(tagMOTION_TYPE& motion, ModelFrames& model, const MOTION_FILE_INFO& files,
                       const PackTarget& target) {
    motion = {};
    CreateAnimeDataEX(motion, model, target.motions, files);
    if (model.info.empty()) AnimeDataInit(model, motion, target.models);
}

void CharacterPack::Motion(const CommandArgument* arguments) {
    if (!character.model) return;
    set = arguments[0].integer;
    character.ClearEvent(set);
    if (set > 0) character.ClearFootSound(set);  // those of set 0 may stand before its motion
    clipCount = 0;
    CCharacter::MotionSet* current = Set();
    if (!current) return;
    // Without clips the set can't be played until MOTION_END fills them in, even if its numbers
    // are still those of an earlier load.
    current->motion = {};
    current->shadowMotion = {};
    // DeleteExtendMotion keeps the sets of a text with MODEL; those of a text without it, other
    // than set 0, it removes.
    current->isLasting = hasModel;
    LoadMotion(current->motion.type, character.modelFrames, FindMotion(arguments + 1), target);
}

// Has to follow the MOTION line of its set, which clears shadowMotion, and SHADOW_MODEL, without
// which it does nothing.
void CharacterPack::ShadowMotion(const CommandArgument* arguments) {
    CCharacter::MotionSet* current = Set();
    if (!current || !character.shadowModel) return;
    LoadMotion(current->shadowMotion, character.shadowFrames, FindMotion(arguments), target);
}

void CharacterPack::KeyStart(const CommandArgument* arguments) {
    keyStart = arguments[0].integer;
    // With KEY_START 100 and three KEY lines the set has the motions 100 to 102, and MOTION_END
    // puts its end at 103.
    if (CCharacter::MotionSet* current = Set()) current->firstMotion = keyStart;
}

void CharacterPack::Key(const CommandArgument* arguments) {
    if (clipCount < std::size(clips))
        clips[clipCount++] = {arguments[0].integer, arguments[1].integer, arguments[2].real};
}

void CharacterPack::MotionEnd(const CommandArgument*) {
    CCharacter::MotionSet* current = Set();
    if (!current || clipCount == 0) return;
    MotionParam& motion = current->motion;
    // The reader's own list is reused by the next set and gone after loading, so the clips move to
    // the motions' arena, where HasMotionsIn finds them by address.
    motion.clips = {target.motions.Make<MOTION_INFO>(static_cast<int>(clipCount)), clipCount};
    std::copy_n(clips, clipCount, motion.clips.begin());
    // This drops the camera too, so SetMotionCamera has to be called after loading.
    motion.state = {};
    motion.state.time = static_cast<float>(clips[0].first);
    current->endMotion = keyStart + static_cast<int>(clipCount);
    if (set > 0) {
        // No clip is -1, so the first step in this set counts as a change of clip.
        motion.state.previousClip = -1;
        return;
    }
    // The character stands there at once: its first step may be a change to another clip.
    MOTION_STATE arrived{.nextFrame = clips[0].first, .blend = 1, .blendShare = 1};
    PoseModel(character.modelFrames, motion.type, arrived);
    PoseModel(character.shadowFrames, current->shadowMotion, arrived);
}

void CharacterPack::Foot(const CommandArgument* arguments) {
    character.SetFootSound(arguments[0].real, arguments[1].real, set);
}

// MOTION clears the events of its set, set 0 included, so events have to come after it, unlike the
// foot marks of set 0.
void CharacterPack::Event(const CommandArgument* arguments) {
    character.SetEvent(arguments[0].real, arguments[1].integer, arguments[2].integer, set);
}

// Images.

void CharacterPack::Image(const CommandArgument* arguments) {
    // A negative number becomes a huge one here, so the one comparison below rejects both ends.
    const auto slot = static_cast<size_t>(arguments[0].integer);
    const Bytes file = FindFile(arguments[1]);
    if (!target.images || slot >= std::size(images) || file.empty()) return;
    // DeleteExtendTexture loads the base image again later, so images are kept apart from the
    // pack. The size noted is that of the file, not the rounded one.
    std::byte* copy = target.images->Alloc(static_cast<int>(file.size() / kUnitSize) + 1);
    std::ranges::copy(file, copy);
    images[slot] = {copy, file.size()};
}

void CharacterPack::ImageEnd(const CommandArgument*) {
    if (target.images) {
        // The block is emptied below unless keepBlock is set, so a pack that adds images has to
        // load the base image again. All four slots are then replaced: with only IMG 2, slot 0 is
        // the old base and slots 1 and 3 become empty, whatever they held.
        if (images[0].empty()) images[0] = character.images[0];
        std::ranges::copy(images, character.images);

        LOADTEXTURE_INFO2 list[std::size(images)];
        size_t count = 0;
        for (const ConstBytes image : images) {
            if (!image.empty()) list[count++] = {image, target.textureBlock};
        }
        if (count > 0) {
            if (!target.keepBlock) TexManager.DeleteTextureBlock(target.textureBlock);
            TexManager.LoadTextureBlockEX(target.textureBlock, {list, count});
        }
    }
    // Animations are read even without an arena for images. Nothing is cleared here: only MODEL
    // does that.
    character.texAnime.LoadCFGFile(info);
}

// What owners call.

void CCharacter::LoadPackData(Bytes pack, const char* info, CDataAlloc2& models, CDataAlloc2& motions) {
    // Without an arena for images, IMG lines leave the character's images and the texture blocks
    // alone.
    CharacterPack(*this, pack, {.models = models, .motions = motions}).ReadInfo(info);
}

void CCharacter::LoadPackData2(Bytes pack, const char* info, CDataAlloc2& arena, int block, CDataAlloc2* images,
                               int flags) {
    LoadPackData3(pack, info, arena, block, images, 0, flags);
}

void CCharacter::LoadPackData3(Bytes pack, const char* info, CDataAlloc2& arena, int block, CDataAlloc2* images,
                               int keepBlock, int flags) {
    CharacterPack(*this, pack,
                  {.models = arena,
                   .motions = arena,
                   .images = images,
                   .textureBlock = block,
                   .keepBlock = keepBlock,
                   .modelFlags = flags})
        .ReadInfo(info);
}
