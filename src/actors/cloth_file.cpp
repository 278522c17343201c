// The cloth sections of character packs.

#include <algorithm>
#include <cstdio>

#include "actors/cloth.h"
#include "actors/formats.h"
#include "core/command_text.h"

namespace {

// Reads one section, handing each command to a handler that writes straight into the cloth. SIZE
// and FRAME may come in either order, as both try to take the mesh and the last try decides.
// POLYDIV has to follow them, because a successful Initialize clears it. The cloth is made in the
// arena at once, even if Read then returns null.
class ClothReader {
public:
    ClothReader(CFrameVu1* model, CDataAlloc2& arena) : model(model), arena(arena), cloth(*arena.Make<CCloth>()) {}
    CCloth* Read(std::string_view section);

private:
    // The signature has one letter an argument: i for integer, f for real, s for text. It has to
    // agree with the members that the handler reads.
    struct Keyword {
        const char* name;
        const char* signature;
        void (ClothReader::*handler)(const CommandArgument* arguments);
    };
    static const Keyword kKeywords[];

    void TakeMesh();
    void Size(const CommandArgument* arguments);
    void Frame(const CommandArgument* arguments);
    void PolyDiv(const CommandArgument* arguments);
    void Bound(const CommandArgument* arguments);
    void Normal(const CommandArgument* arguments) { cloth.normalScale = arguments[0].real; }
    void Follow(const CommandArgument* arguments) { cloth.follow = ReadVector(arguments); }
    void K(const CommandArgument* arguments) { cloth.k = ReadVector(arguments); }
    void WindEffect(const CommandArgument* arguments) { cloth.windEffect = arguments[0].real; }
    void Gravity(const CommandArgument* arguments) { cloth.gravity = ReadVector(arguments); }

    static Vector ReadVector(const CommandArgument* arguments) {
        return {arguments[0].real, arguments[1].real, arguments[2].real, 0};
    }

    CFrameVu1* const model;
    CDataAlloc2& arena;
    CCloth& cloth;
    // The link that the next bound goes into: first the cloth's, then that of the last bound,
    // which keeps the order of the text.
    CBound** nextBound = &cloth.firstBound;
    bool isCloth = false;  // it has a mesh
};

const ClothReader::Keyword ClothReader::kKeywords[] = {
    {"SIZE", "ii", &ClothReader::Size},
    {"FRAME", "s", &ClothReader::Frame},
    {"NORMAL", "f", &ClothReader::Normal},
    {"FOLLOW", "fff", &ClothReader::Follow},
    {"K", "fff", &ClothReader::K},
    {"WINDEFFECT", "f", &ClothReader::WindEffect},
    {"GRAVITY", "fff", &ClothReader::Gravity},
    {"POLYDIV", "s", &ClothReader::PolyDiv},
    {"BOUND", "sfffffffffffff", &ClothReader::Bound},
};

CCloth* ClothReader::Read(std::string_view section) {
    CCommandText text(section, kClothTextRules);
    // As many as BOUND takes, the longest signature.
    CommandArgument arguments[14];
    for (std::string_view word; text.ReadWord(&word);) {
        const auto* keyword = std::ranges::find(kKeywords, word, &Keyword::name);
        if (keyword == std::end(kKeywords)) {
            std::printf("unknown command!!\n");
            // The words after it are looked up as commands in turn until a known one comes.
            continue;
        }
        const ArgumentResult result = text.ReadArguments(keyword->signature, arguments);
        if (result == ArgumentResult::EndOfText) break;
        // Only reported: the handler still runs.
        if (result == ArgumentResult::Malformed) std::printf("error!!\n");
        (this->*keyword->handler)(arguments);
    }
    return isCloth ? &cloth : nullptr;
}

// The frame's own mesh is drawn only where no cloth takes its place.
void ClothReader::TakeMesh() {
    CFrameVu1* frame = static_cast<CFrameVu1*>(cloth.frame);
    MeshEditor* mesh = frame && frame->visual ? frame->visual->GetMDTDataAddress() : nullptr;
    // Fails while SIZE has come without FRAME, since the cloth has no frame yet.
    isCloth = mesh && cloth.Initialize(*mesh, arena);
    if (isCloth) frame->attr.drawState = kFrameNoChildren;
}

void ClothReader::Size(const CommandArgument* arguments) {
    // The upper limit is the size of the grids; the lower one keeps Initialize from dividing by 0.
    cloth.rows = std::clamp(arguments[0].integer, 1, CCloth::kMaxSide);
    cloth.columns = std::clamp(arguments[1].integer, 1, CCloth::kMaxSide);
    TakeMesh();
}

void ClothReader::Frame(const CommandArgument* arguments) {
    cloth.frame = model->SearchFrame(arguments[0].text);
    TakeMesh();
}

void ClothReader::PolyDiv(const CommandArgument* arguments) {
    const char* digit = arguments[0].text;
    // "0110" turns the diagonals of rows 1 and 2. Rows beyond the text keep what they have.
    for (int row = 0; row < CCloth::kMaxSide && digit[row]; row++) cloth.polyDiv[row] = digit[row] != '0';
}

void ClothReader::Bound(const CommandArgument* arguments) {
    CFrame* frame = model->SearchFrame(arguments[0].text);
    // A bound without a frame would stand in the world instead of following the body.
    if (!frame) return;
    auto* bound = arena.Make<CBound>();
    // In the text the up vector comes before the two points: 1 to 3 up, 4 to 9 the points, 10 to
    // 12 the radii.
    bound->SetDir(frame, ReadVector(arguments + 4), ReadVector(arguments + 7), ReadVector(arguments + 1));
    bound->SetRadius(ReadVector(arguments + 10));
    bound->contact = arguments[13].real;
    *nextBound = bound;
    nextBound = &bound->next;
}

}  // namespace

CCloth* InitCloth(CFrameVu1* model, std::string_view text, CDataAlloc2& arena) {
    return model ? ClothReader(model, arena).Read(text) : nullptr;
}

// The assignment takes over settings, shape and present points, but also pointers into the
// source's model, bounds and buffer, which are then replaced. Frames are found by name, so the
// source and its bounds must have frames, as those from InitCloth do.
CCloth* CopyCloth(const CCloth& source, CFrameVu1* model, CDataAlloc2& arena) {
    const auto sameFrame = [&](const CFrame* frame) { return model->SearchFrame(frame->name); };
    auto* cloth = arena.Make<CCloth>();
    *cloth = source;
    cloth->frame = sameFrame(source.frame);
    // Beside the objects: when an event places a monster, the rest of the arena is the event's.
    const size_t vectors = source.vuData.size() / sizeof(Vector);
    // Each cloth needs a buffer of its own, or drawing one would overwrite the other's stream.
    cloth->vuData = std::as_writable_bytes(std::span(arena.Make<Vector>(static_cast<int>(vectors)), vectors));
    CBound** next = &cloth->firstBound;
    for (const CBound* bound = source.firstBound; bound; bound = bound->next) {
        *next = arena.Make<CBound>();
        **next = *bound;
        (*next)->frame = sameFrame(bound->frame);
        // The copied link still leads to the source's next bound. The next round replaces it, and
        // the last one is already null.
        next = &(*next)->next;
    }
    return cloth;
}
