// Loading of motion sets: files are checked against the model here, so that posing needn't.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <memory>

#include "actors/motion.h"
#include "core/numbers.h"
#include "graphics/mesh_view.h"
#include "graphics/shadow_visual.h"
#include "graphics/vecmath.h"

namespace {

// Raw data in an arena.
template <typename T>
std::span<T> TakeRoom(CDataAlloc2& arena, size_t count) {
    // Alloc() counts in units of kUnitSize bytes, so the size is rounded up; rounding down would
    // leave the last elements outside the block.
    std::byte* room = arena.Alloc(static_cast<int>((count * sizeof(T) + kUnitSize - 1) / kUnitSize));
    auto* first = reinterpret_cast<T*>(room);
    // Starts the lifetime of the elements in raw memory and gives each its default values.
    std::uninitialized_value_construct_n(first, count);
    return {first, count};
}

// What isn't a number is 0.
Vector ReadVector(const Reader& file, size_t offset) {
    Vector v;
    for (int i = 0; i < 4; i++) {
        const float value = file.F32(offset + static_cast<size_t>(i) * 4);
        // Each lane is tested on its own, so one bad float doesn't cost the other three. A NaN let
        // through here would spread into every product it enters.
        v[i] = std::isfinite(value) ? value : 0;
    }
    return v;
}

// The header of a record and also the cursor of a walk: `keys` and `next` are byte offsets, and
// NextRecord() goes on from what the struct holds. A copy can be walked further without moving the
// original.
struct TrackRecord {
    int frame = 0;
    int sub = 0;
    int kind = 0;
    int count = 0;    // keys
    size_t keys = 0;  // where they start
    size_t next = 0;  // where the next record starts; 0: there is none
};

// Reads records that consist of a header and the keys right behind it. It holds no position
// itself, so a file can be walked repeatedly: the callers count in one pass and fill in the next.
class TrackFile {
public:
    explicit TrackFile(ConstBytes data) : file(data) {}

    // Starts with a fresh record. False: there is no other.
    bool NextRecord(TrackRecord& record) const {
        const size_t start = record.next;
        // Both a fresh record and the last one have `next` 0. What tells them apart is `keys`,
        // which is 0 only before the first read.
        if ((start == 0 && record.keys > 0) || !file.Has(start, MotionFile::kHeaderSize)) return false;
        record.frame = file.S32(start + MotionFile::kFrame);
        record.sub = file.S32(start + MotionFile::kSub);
        record.kind = file.S32(start + MotionFile::kKind);
        record.keys = start + MotionFile::kHeaderSize;
        // A key count that the rest of the file can't hold is cut down: with room for 10 keys, a
        // stated 5000 becomes 10. Has() has shown that the header fits, so the subtraction can't
        // wrap.
        const size_t room = (file.Size() - record.keys) / MotionFile::kKeySize;
        record.count = static_cast<int>(std::min<size_t>(file.U32(start + MotionFile::kKeyCount), room));
        const bool hasMore = file.U32(start + MotionFile::kMore) != 0;
        // Built from the cut count. It lies at least a header further on, so a walk ends whatever
        // the file says.
        record.next = hasMore ? record.keys + static_cast<size_t>(record.count) * MotionFile::kKeySize : 0;
        return true;
    }

    // The whole number at the start of a key: a frame of the timeline in pose tracks, a vertex in
    // weight tracks. The index must be below record.count.
    int KeyFrame(const TrackRecord& record, int index) const { return file.S32(Key(record, index)); }
    Vector KeyValue(const TrackRecord& record, int index) const {
        return ReadVector(file, Key(record, index) + MotionFile::kKeyValue);
    }

private:
    static size_t Key(const TrackRecord& record, int index) {
        return record.keys + static_cast<size_t>(index) * MotionFile::kKeySize;
    }
    Reader file;
};

// Null for a number outside the model, so numbers can come straight from a file.
CFrameVu1* FindFrame(const ModelFrames& model, int index) {
    return Within(index, static_cast<int>(model.frames.size())) ? model.frames[static_cast<size_t>(index)] : nullptr;
}

// -1: the frame isn't part of the model.
int FrameIndex(const ModelFrames& model, const CFrame* frame) {
    // Searched by address, not computed, because the frames of a copy needn't lie in one array.
    const auto found = std::ranges::find(model.frames, frame);
    return found == model.frames.end() ? -1 : static_cast<int>(found - model.frames.begin());
}

// Null: the frame has no mesh, or one that can't change.
MeshEditor* ChangingMesh(const CFrameVu1* frame) {
    return frame && frame->visual ? frame->visual->GetMDTDataAddress() : nullptr;
}

// Pose tracks.

bool IsUsable(const TrackRecord& record, const ModelFrames& model) {
    // ReadTracks() asks this in both of its passes, and the array is sized by the first. The
    // answer must therefore depend only on the record and the model.
    const CFrameVu1* frame = FindFrame(model, record.frame);
    const MeshEditor* mesh = ChangingMesh(frame);
    if (record.count == 0) return false;
    switch (record.kind) {
        case kMotionRotation:
        case kMotionScale:
        case kMotionPosition:
        case kMotionMeshOrChildren:
        case kMotionVisible: return frame != nullptr;
        // Vertices count from 1 in the file: for a mesh of 8, 1 to 8 are valid, and ReadTracks()
        // stores them as 0 to 7. Materials count from 0.
        case kMotionVertex: return mesh && record.sub >= 1 && record.sub <= mesh->VertexCount();
        case kMotionTransparency:
        case kMotionMaterialColor: return mesh && Within(record.sub, mesh->MaterialCount());
        case kMotionCameraPosition:
        case kMotionCameraTarget:
        case kMotionCameraRoll:
        // Camera tracks need no frame of the model. Their frame number is stored untested and
        // mustn't be used as an index.
        case kMotionCameraAngle: return true;
        default: return false;
    }
}

std::span<const MotionKey> ReadKeys(const TrackFile& file, const TrackRecord& record, CDataAlloc2& arena) {
    const auto keys = TakeRoom<MotionKey>(arena, static_cast<size_t>(record.count));
    for (int i = 0; i < record.count; i++) {
        MotionKey& key = keys[static_cast<size_t>(i)];
        key = {static_cast<float>(file.KeyFrame(record, i)), file.KeyValue(record, i)};
        // x is the quaternion's scalar. Flipping it alone reverses the turn, unlike flipping all
        // four lanes, which changes nothing.
        if (record.kind == kMotionRotation) key.value.x = -key.value.x;  // stored negated
    }
    return keys;
}

std::span<const Mot_List> ReadTracks(const TrackFile& file, const ModelFrames& model, CDataAlloc2& arena) {
    // The first pass only counts, because the array is taken from the arena in one piece; the
    // second fills it in the order of the file.
    size_t count = 0;
    for (TrackRecord record; file.NextRecord(record);) count += IsUsable(record, model);
    auto* tracks = arena.Make<Mot_List>(static_cast<int>(count));
    Mot_List* track = tracks;
    for (TrackRecord record; file.NextRecord(record);) {
        if (!IsUsable(record, model)) continue;
        const int sub = record.kind == kMotionVertex ? record.sub - 1 : record.sub;
        *track++ = {record.frame, sub, record.kind, ReadKeys(file, record, arena)};
    }
    return {tracks, count};
}

// Weight tracks.

class SkinReader {
public:
    // In the weight file a record is one bone's pull on one mesh: `frame` is the mesh, `sub` the
    // bone, and each key pairs a vertex with a weight.
    SkinReader(const MOTION_FILE_INFO& files, const ModelFrames& model, CDataAlloc2& arena)
        : file(files.weights), matrices(files.matrices), model(model), arena(arena) {}

    std::span<const MotionSkin> Read() const {
        // A mesh gets a skin even if none of its bones is usable. ReadSkin() then leaves it
        // without bones, and AnimeDataInit() passes over it.
        size_t count = 0;
        ForEachMesh([&](const TrackRecord&) { count++; });
        auto* skins = arena.Make<MotionSkin>(static_cast<int>(count));
        MotionSkin* skin = skins;
        ForEachMesh([&](const TrackRecord& first) { ReadSkin(*skin++, first); });
        return {skins, count};
    }

private:
    // The tracks of a mesh stand side by side; `act` gets the first one.
    template <typename Act>
    void ForEachMesh(Act act) const {
        // A change of frame number starts a new mesh, so records with frames 3, 3, 5, 3 would give
        // three skins.
        int mesh = -1;
        for (TrackRecord record; file.NextRecord(record); mesh = record.frame) {
            if (record.frame != mesh) act(record);
        }
    }
    // The record is taken by value because the walk moves it: the caller's one stays at the start
    // of the run, and ReadSkin() can go through the run twice. It is already read, hence the test
    // at the end of the loop.
    template <typename Act>
    void ForEachBone(TrackRecord record, Act act) const {
        const int mesh = record.frame;
        do {
            if (IsUsable(record)) act(record);
        } while (file.NextRecord(record) && record.frame == mesh);
    }

    bool IsUsable(const TrackRecord& record) const {
        Matrix toBone;
        // The order matters: ToBone() uses the mesh's frame without a test, and ChangingMesh() has
        // shown by then that it exists. The matrix is dropped; only whether it can be made counts
        // here.
        return record.kind != kMotionNoWeight && ChangingMesh(FindFrame(model, record.frame)) && ToBone(record, toBone);
    }

    // False: the bone doesn't hang below the mesh's parent, or a matrix on the way isn't there.
    bool ToBone(const TrackRecord& record, Matrix& out) const {
        const CFrame* top = FindFrame(model, record.frame)->parent;
        const CFrame* bone = FindFrame(model, record.sub);
        if (!top || !bone) return false;
        // Goes up from the bone to the mesh's parent, which is left out, and gathers the file's
        // matrices into one that leads from the bone to that parent. Its inverse is the result. If
        // the bone is the parent itself, the loop doesn't run and the matrix stays the unit
        // matrix.
        Matrix fromBone = kUnitMatrix;
        for (; bone != top; bone = bone->parent) {
            const int index = FrameIndex(model, bone);
            const size_t offset = static_cast<size_t>(index) * sizeof(Matrix);
            // A bone that hangs elsewhere ends here: the walk runs past the root to null, which
            // isn't among the frames. The index is tested first, since an offset made from -1
            // means nothing.
            if (index < 0 || !matrices.Has(offset, sizeof(Matrix))) return false;
            Matrix base;
            for (int i = 0; i < 4; i++) {
                base[i] = ReadVector(matrices, offset + static_cast<size_t>(i) * sizeof(Vector));
                // The file's fourth lane is replaced by 0, 0, 0, 1 down the rows, so that the
                // matrix only turns, scales and moves.
                base[i].w = kUnitMatrix[i].w;
            }
            MulMatrix(fromBone, base, fromBone);
        }
        sceVu0InversMatrix(out, fromBone);
        return true;
    }

    void ReadSkin(MotionSkin& skin, const TrackRecord& first) const {
        // weightCount is an upper limit: the second pass drops keys whose vertex the mesh doesn't
        // have.
        size_t boneCount = 0, weightCount = 0;
        ForEachBone(first, [&](const TrackRecord& record) {
            boneCount++;
            weightCount += static_cast<size_t>(record.count);
        });
        if (boneCount == 0) return;
        skin.mesh = first.frame;
        skin.bones = {arena.Make<MotionSkin::Bone>(static_cast<int>(boneCount)), boneCount};
        const auto weights = TakeRoom<MotionSkin::Weight>(arena, weightCount);

        // With at least one usable bone the mesh is known to exist and to be able to change, so
        // nothing is tested again.
        const int vertices = ChangingMesh(FindFrame(model, skin.mesh))->VertexCount();
        auto weight = weights.begin();
        int number = 0;
        ForEachBone(first, [&](const TrackRecord& record) {
            MotionSkin::Bone& bone = skin.bones[static_cast<size_t>(number)];
            bone.frame = record.sub;
            // Can't fail: IsUsable() has just made the same matrix from the same record.
            ToBone(record, bone.toBone);
            for (int i = 0; i < record.count; i++) {
                const int vertex = file.KeyFrame(record, i);
                // Weights are percentages in the file: 25 becomes a share of 0.25. A bone that
                // loses all its keys here still keeps its number.
                if (!Within(vertex, vertices)) continue;
                *weight++ = {vertex, number, file.KeyValue(record, i).x * 0.01f};
            }
            number++;
        });
        // The file goes bone by bone, while a skin wants the weights of a vertex together. As
        // vertex and bone, (5, 0), (2, 0), (5, 1) becomes (2, 0), (5, 0), (5, 1).
        std::sort(weights.begin(), weight, [](const MotionSkin::Weight& a, const MotionSkin::Weight& b) {
            return a.vertex != b.vertex ? a.vertex < b.vertex : a.bone < b.bone;
        });
        skin.weights = {weights.begin(), weight};
    }

    const TrackFile file;
    const Reader matrices;
    const ModelFrames& model;
    CDataAlloc2& arena;
};

}  // namespace

void CreateAnimeDataEX(tagMOTION_TYPE& motion, const ModelFrames& model, CDataAlloc2& arena,
                       const MOTION_FILE_INFO& files) {
    // A missing file yields no record, and so no tracks or no skins. Tracks, keys and skins lie in
    // the arena, which must outlast the set.
    motion.tracks = ReadTracks(TrackFile(files.tracks), model, arena);
    motion.skins = SkinReader(files, model, arena).Read();
}

void AnimeDataInit(ModelFrames& model, const tagMOTION_TYPE& motion, CDataAlloc2& arena) {
    constexpr int kMaxVertices = 3000;  // more cost more than a field has time for
    auto* info = arena.Make<tagFRAME_INF>(static_cast<int>(model.frames.size()));
    for (const MotionSkin& skin : motion.skins) {
        if (skin.bones.empty()) continue;
        const auto index = static_cast<size_t>(skin.mesh);
        // Not tested for null: the set must have been loaded for this model or for one with the
        // same frames and meshes.
        const MeshEditor& mesh = *ChangingMesh(model.frames[index]);
        const int count = mesh.VertexCount();
        // Only a message; a larger mesh is still kept whole.
        if (count > kMaxVertices) std::printf("###### MAX_VERTX OVER %d/%d######\n", count, kMaxVertices);
        const auto vertices = TakeRoom<Vector>(arena, static_cast<size_t>(count));
        for (int i = 0; i < count; i++) vertices[static_cast<size_t>(i)] = mesh.Vertex(i);
        info[index].restVertices = vertices;
    }
    // Replaces the whole table, so a second call would drop the vertices that the first one kept.
    model.info = {info, model.frames.size()};
}

// Models and their copies.

ModelFrames MakeModelFrames(CFrameVu1* model, int count, CDataAlloc2& arena) {
    if (!model) return {};
    auto** frames = arena.Make<CFrameVu1*>(count);
    // The place in the array becomes the frame's number, by which tracks and bones refer to it.
    for (int i = 0; i < count; i++) frames[i] = &model[i];
    return {.frames = {frames, static_cast<size_t>(count)}, .info = {}};
}

// Two trees of the same shape.
static void PairFrames(const ModelFrames& source, const CFrame* from, CFrame* to, CFrameVu1** copies) {
    // A frame that isn't in the source's list is skipped, but its children are still visited. The
    // index is taken first because the loop reuses `from` and `to` for the children.
    const int index = FrameIndex(source, from);
    if (index >= 0) copies[index] = static_cast<CFrameVu1*>(to);
    for (from = from->child, to = to->child; from && to; from = from->brother, to = to->brother) {
        PairFrames(source, from, to, copies);
    }
}

// A mesh that can change shows the pose of one model.
static CVisualVu1* OwnVisual(CVisualVu1* visual, CDataAlloc2& arena) {
    const MeshEditor* mesh = visual ? visual->GetMDTDataAddress() : nullptr;
    // Nothing poses such a visual's vertices, so the copies can share it.
    if (!mesh) return visual;
    const bool isShadow = dynamic_cast<CVisualShadow*>(visual);
    return CreateVisual(*mesh, arena, isShadow ? kVisualOwnCopy | kVisualShadow : kVisualOwnCopy);
}

ModelFrames CopyModelFrames(const ModelFrames& source, CFrameVu1* copy, CDataAlloc2& arena) {
    if (source.frames.empty() || !copy) return {};
    auto** frames = arena.Make<CFrameVu1*>(static_cast<int>(source.frames.size()));
    PairFrames(source, source.frames[0], copy, frames);
    for (size_t i = 0; i < source.frames.size(); i++) {
        // PairFrames() has left null where frame 0's tree doesn't reach. A single copy fills the
        // gap, so that every frame number of the motion set stays valid.
        if (!frames[i]) *(frames[i] = arena.Make<CFrameVu1>()) = *source.frames[i];  // it wasn't part of the tree
        frames[i]->visual = OwnVisual(frames[i]->visual, arena);
    }
    // The kept vertices are only read, so both models share them. The source must have been
    // through AnimeDataInit() before, or the copy's info stays empty.
    return {.frames = {frames, source.frames.size()}, .info = source.info};
}
