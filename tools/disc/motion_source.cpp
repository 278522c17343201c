/*
 * Turns a text of clips and poses into the files of a motion: the matrices of the model's nodes,
 * tracks and, where there is a skin, weights. MotionParser picks a method by the first word of a
 * line; most of these put keys into the last clip at the current frame. EndClip mirrors and
 * repeats a clip, so it has to run before the next one begins and after the last line. Build then
 * has MakeTracks pose the model with a Poser at every frame of every clip, and the shadow takes
 * its tracks from the same poses.
 */
#include "disc/motion_source.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "disc/geometry.h"
#include "disc/model_source.h"
#include "disc/motion_curve.h"
#include "disc/motion_writer.h"
#include "disc/skin_weights.h"
#include "disc/source_text.h"

namespace fs = std::filesystem;

namespace {

// A turn is in degrees about x, y and z, a move is an offset from the place in the model. A step
// says where a foot goes, seen from its place in the model, and a tilt how its sole is turned; a
// tilt counts only for a foot that has a step.
enum Act { kTurn, kMove, kStep, kTilt };

// A stretch of the timeline, and what the parts do there.
struct Clip {
    int first = 0;
    int last = 0;
    bool isLoop = false;
    std::map<std::pair<size_t, Act>, MotionCurve> curves;  // by part

    const MotionCurve* Find(size_t part, Act act) const {
        const auto found = curves.find({part, act});
        return found == curves.end() ? nullptr : &found->second;
    }
};

struct Part {
    Rotation rotation;  // in its parent
    Vector offset{};    // from where the model has it
};
using Pose = std::vector<Part>;

// Gives nodes.size() if no part has that name, which callers must check before they use it as an
// index.
size_t FindPart(const SourceModel& model, const std::string& name) {
    return static_cast<size_t>(std::ranges::find(model.nodes, name, &SourceNode::name) - model.nodes.begin());
}

// Poses a model at a frame of a clip.
class Poser {
public:
    Poser(const SourceModel& model, const Clip& clip, int frame)
        : pose(model.nodes.size()), model(model), clip(clip), frame(frame), placed(model.nodes.size()) {
        for (size_t part = 0; part < pose.size(); part++) {
            if (const MotionCurve* curve = clip.Find(part, kMove)) pose[part].offset = At(*curve);
            if (const MotionCurve* curve = clip.Find(part, kTurn)) {
                const Vector angles = At(*curve);
                pose[part].rotation = Rotation::Angles(angles.x, angles.y, angles.z);
            }
        }
        // Parents have to precede their children in the model, as Place reads the parent's entry
        // in `placed`. A leg is bent when the loop is at its thigh, before that is placed, so that
        // shin and foot are placed later with their final turns. This overwrites turns that the
        // clip has for the three.
        for (size_t part = 0; part < pose.size(); part++) {
            for (size_t foot = part; foot < pose.size(); foot++) {
                if (clip.Find(foot, kStep) && Above(Above(foot)) == part) Reach(part, Above(foot), foot);
            }
            placed[part] = Place(part);
        }
    }

    Pose pose;

private:
    struct Placed {
        Rotation rotation;
        Vector position{};
    };

    Vector At(const MotionCurve& curve) const {
        const MotionCurve::Value value = curve.At(frame);
        return {value[0], value[1], value[2], 1};
    }
    size_t Above(size_t part) const { return static_cast<size_t>(model.nodes[part].parent); }
    const Vector& Pivot(size_t part) const { return model.nodes[part].pivot; }

    Placed Place(size_t part) const {
        if (model.nodes[part].parent < 0) return {pose[part].rotation, Pivot(part) + pose[part].offset};
        const Placed& parent = placed[Above(part)];
        return {parent.rotation * pose[part].rotation,
                parent.position + parent.rotation * (Pivot(part) - Pivot(Above(part)) + pose[part].offset)};
    }

    // The point over which a foot rolls: ball or heel, seen from its pivot.
    Vector Edge(size_t foot, float tilt) const {
        // The ball is at 0.6 of the way to the foremost corner. If a foot reaches from z -4 to 10,
        // a tilt above 0 rolls over z 6, any other over the heel at -4.
        static constexpr float kBall = 0.6f;
        Vector edge{};
        for (const SourceFace& face : model.nodes[foot].faces) {
            for (const SourceCorner& corner : face.corners) {
                const Vector from = corner.position - Pivot(foot);
                edge.y = std::min(edge.y, from.y);
                edge.z = tilt > 0 ? std::max(edge.z, from.z * kBall) : std::min(edge.z, from.z);
            }
        }
        return edge;
    }

    // Bends a leg so that its foot gets where it should be.
    void Reach(size_t thigh, size_t shin, size_t foot) {
        const MotionCurve* tiltCurve = clip.Find(foot, kTilt);
        const float tilt = tiltCurve ? At(*tiltCurve).x : 0;
        const Rotation sole = Rotation::Angles(tilt, 0, 0);
        const Vector edge = Edge(foot, tilt);
        // The edge stays where a flat sole would have it, and the pivot moves around it. Without a
        // tilt, `edge` and `sole * edge` cancel out and only the step remains.
        const Vector target = Pivot(foot) + At(*clip.Find(foot, kStep)) + edge - sole * edge;

        const Placed hip = Place(thigh);
        // Taking off the thigh's own turn leaves the rotation of its parent. The new turn applies
        // in that space, so the way from hip to target is brought there, too.
        const Rotation above = hip.rotation * pose[thigh].rotation.Inverse();
        Vector way = above.Inverse() * (target - hip.position);
        const Vector upper = Pivot(shin) - Pivot(thigh), lower = Pivot(foot) - Pivot(shin);

        // Halves the range until the leg is as long as the way; a leg that is too long has to bend
        // more. 24 rounds narrow 170 degrees to about 0.00001. A target out of reach ends near 0,
        // with a straight leg, and one too close stays at 170.
        float straighter = 0, more = 170;  // degrees of the knee
        for (int i = 0; i < 24; i++) {
            const float middle = (straighter + more) / 2;
            const bool isTooLong = Length(upper + Rotation::Angles(middle, 0, 0) * lower) > Length(way);
            (isTooLong ? straighter : more) = middle;
        }
        pose[shin].rotation = Rotation::Angles(more, 0, 0);
        const Vector leg = upper + pose[shin].rotation * lower;
        // Gives the way the length of the leg, so that a leg that can't reach its target still
        // points towards it. The 0.001 avoids a division by 0 for a target right at the hip.
        const float scale = Length(leg) / std::max(Length(way), 0.001f);
        way = {way.x * scale, way.y * scale, way.z * scale, 1};

        // Forward, then sideways.
        const float length = std::hypot(leg.y, leg.z);
        // The turn about x has to bring z to way.z, since the turn about z that follows can't
        // change it any more. That one then sets x and y.
        const float swing = std::asin(std::clamp(way.z / length, -1.0f, 1.0f));
        const float pitch = std::atan2(leg.z, -leg.y) - swing;
        const float roll = std::atan2(way.y, way.x) - std::atan2(-length * std::cos(swing), leg.x);
        pose[thigh].rotation = Rotation::Angles(pitch / kDegree, 0, roll / kDegree);
        // Undoes the turns above the foot, so that its sole is tilted relative to the model,
        // however the leg is bent.
        pose[foot].rotation = (above * pose[thigh].rotation * pose[shin].rotation).Inverse() * sole;
    }

    const SourceModel& model;
    const Clip& clip;
    const int frame;
    std::vector<Placed> placed;  // in the model's space
};

class MotionParser {
public:
    explicit MotionParser(const fs::path& source) : text(source) {}
    MotionParser(const fs::path& source, const SourceModel& model, const SourceModel& shadow, float size)
        : text(source), size(size), model(model), shadow(shadow) {}
    void Read();
    std::vector<NamedFile> Build(const std::string& name, const std::string& shadowName) const;
    const std::string& ShadowName() const { return shadowName; }

private:
    struct Command {
        const char* word;
        void (MotionParser::*act)();
    };
    static const Command kCommands[];

    size_t PartWord();
    Clip& CurrentClip();
    void ReadModelName();
    void ReadShadowName();
    void ReadSkin();
    void ReadClip() { BeginClip(false); }
    void ReadLoop() { BeginClip(true); }
    void BeginClip(bool isLoop);
    // Only noted here, for the keys to mirror are still to come. CurrentClip is called because it
    // fails outside a clip.
    void ReadMirror() { CurrentClip(), isMirrored = true; }
    void ReadTime();
    void ReadPose();
    void ReadTurn() { ReadKey(kTurn); }
    void ReadMove() { ReadKey(kMove); }
    void ReadStep();
    void ReadTilt();
    void ReadKey(Act act);
    void AddKey(size_t part, Act act, const MotionCurve::Value& value);
    void EndClip();
    void Mirror(Clip& clip) const;
    size_t OtherSide(size_t part) const;

    std::vector<Track> MakeTracks(const SourceModel& target) const;

    SourceText text;
    const float size = 1;
    SourceModel model;
    SourceModel shadow;
    std::string shadowName;
    std::vector<Track> weights;
    std::vector<Clip> clips;
    int frame = 0;
    bool isMirrored = false;
};

const MotionParser::Command MotionParser::kCommands[] = {
    {"model", &MotionParser::ReadModelName}, {"shadow", &MotionParser::ReadShadowName},
    {"skin", &MotionParser::ReadSkin},       {"clip", &MotionParser::ReadClip},
    {"loop", &MotionParser::ReadLoop},       {"mirror", &MotionParser::ReadMirror},
    {"at", &MotionParser::ReadTime},         {"as", &MotionParser::ReadPose},
    {"turn", &MotionParser::ReadTurn},       {"move", &MotionParser::ReadMove},
    {"step", &MotionParser::ReadStep},       {"tilt", &MotionParser::ReadTilt},
};

void MotionParser::Read() {
    while (text.NextLine()) {
        const std::string word = text.Word();
        const auto command = std::ranges::find(kCommands, word, [](const Command& c) { return std::string(c.word); });
        if (command == std::end(kCommands)) text.Fail("unknown word \"" + word + "\"");
        (this->*command->act)();
    }
    EndClip();
}

size_t MotionParser::PartWord() {
    const std::string name = text.Word();
    const size_t part = FindPart(model, name);
    if (part == model.nodes.size()) text.Fail("the model has no part " + name);
    return part;
}

void MotionParser::ReadModelName() {
    const std::string name = text.Word();
    if (model.nodes.empty()) model = ReadModel(text.Beside(name));
}

void MotionParser::ReadShadowName() {
    const std::string name = text.Word();
    // Kept even if the caller has given a shadow, since ConvertMotion sees by this name whether to
    // make a motion for it.
    shadowName = fs::path(name).stem().string();
    if (shadow.nodes.empty()) shadow = ReadModel(text.Beside(name));
}

void MotionParser::ReadSkin() {
    const size_t mesh = PartWord();
    std::vector<size_t> bones;
    while (text.HasMore()) bones.push_back(PartWord());
    try {
        const std::vector<Track> tracks = MakeSkinWeights(model, mesh, bones);
        weights.insert(weights.end(), tracks.begin(), tracks.end());
    } catch (const std::runtime_error& error) {
        text.Fail(error.what());
    }
}

// Clips.

void MotionParser::BeginClip(bool isLoop) {
    EndClip();
    const int first = text.Whole(0);
    const int last = text.Whole(0);
    // No frame belongs to two clips: after one that ends at 20, the next can begin at 21 at the
    // earliest.
    if (last <= first || (!clips.empty() && first <= clips.back().last)) text.Fail("clips follow one another");
    clips.push_back({first, last, isLoop, {}});
    frame = first;
}

Clip& MotionParser::CurrentClip() {
    if (clips.empty()) text.Fail("this belongs into a clip or loop");
    return clips.back();
}

void MotionParser::ReadTime() {
    const Clip& clip = CurrentClip();
    frame = text.Whole(-1);
    if (frame < clip.first || frame > clip.last) text.Fail("the clip has no such frame");
}

// That of another frame; what differs follows.
void MotionParser::ReadPose() {
    CurrentClip();
    const int other = text.Whole(-1);
    bool isThere = false;
    for (const Clip& clip : std::vector(clips)) {  // it can be the one that gets the keys
        if (other < clip.first || other > clip.last) continue;
        for (const auto& [what, curve] : clip.curves) {
            // Only keys right at that frame are copied; nothing is worked out between keys.
            // Earlier clips are mirrored and repeated already, so the keys this gave them can be
            // used as well, while the current clip has only what is written so far.
            const auto key = std::ranges::find(curve.keys, other, &MotionCurve::Key::frame);
            if (key == curve.keys.end()) continue;
            // Moves and steps in the curves have the model's size already, so they must not be
            // scaled again.
            AddKey(what.first, what.second, key->value);
            isThere = true;
        }
    }
    if (!isThere) text.Fail("nothing above stands at frame " + std::to_string(other));
}

void MotionParser::ReadKey(Act act) {
    const size_t part = PartWord();
    const Vector value = text.Point();
    const float scale = act == kMove ? size : 1;
    AddKey(part, act, {value.x * scale, value.y * scale, value.z * scale});
}

void MotionParser::ReadStep() {
    const size_t part = PartWord();
    const int above = model.nodes[part].parent;
    // Reach takes shin and thigh from the two parents of a foot and relies on this check.
    if (above < 0 || model.nodes[static_cast<size_t>(above)].parent < 0) text.Fail("there is no leg above that part");
    const Vector value = text.Point();
    AddKey(part, kStep, {value.x * size, value.y * size, value.z * size});
}

void MotionParser::ReadTilt() {
    const size_t part = PartWord();
    AddKey(part, kTilt, {text.Number(), 0, 0});
}

void MotionParser::AddKey(size_t part, Act act, const MotionCurve::Value& value) {
    CurrentClip().curves[{part, act}].Set({frame, value});
}

void MotionParser::EndClip() {
    if (clips.empty()) return;
    Clip& clip = clips.back();
    // Mirroring comes first, so that Repeat copies the mirrored keys along. isEven is set last,
    // for it depends on the next key, which at the end of a loop belongs to the next round.
    if (isMirrored) Mirror(clip);
    isMirrored = false;
    for (auto& [what, curve] : clip.curves) {
        // Only turns may go on by whole rounds, as 360 degrees look like 0; moves and steps come
        // back to where they began.
        if (clip.isLoop) curve.Repeat(clip.last - clip.first, what.second == kTurn ? 360 : 0);
        if (what.second != kStep) continue;
        // On the ground a foot keeps pace with it.
        for (size_t i = 0; i + 1 < curve.keys.size(); i++) {
            // Height 0 at both keys means that the foot is on the ground between them. The last
            // key has no next one and stays as it is.
            curve.keys[i].isEven = curve.keys[i].value[1] == 0 && curve.keys[i + 1].value[1] == 0;
        }
    }
}

// For arm_l this is arm_r and the other way round; a part with neither ending is its own other
// side. Gives nodes.size() if the counterpart is missing.
size_t MotionParser::OtherSide(size_t part) const {
    std::string name = model.nodes[part].name;
    if (name.ends_with("_l")) {
        name.back() = 'r';
    } else if (name.ends_with("_r")) {
        name.back() = 'l';
    }
    return FindPart(model, name);
}

// The keys of the first half come again in the second, with left and right exchanged.
void MotionParser::Mirror(Clip& clip) const {
    const int half = (clip.last - clip.first) / 2;
    // A copy, since the loop adds keys to the clip's own curves and must not mirror those again.
    const auto once = clip.curves;
    for (const auto& [what, curve] : once) {
        const auto [part, act] = what;
        const size_t other = OtherSide(part);
        if (other == model.nodes.size()) continue;
        for (const MotionCurve::Key& key : curve.keys) {
            const auto [x, y, z] = key.value;
            // Left and right lie along x: a mirrored place changes the sign of its x, a mirrored
            // turn those of y and z.
            const MotionCurve::Value value = act == kTurn   ? MotionCurve::Value{x, -y, -z}
                                             : act == kTilt ? MotionCurve::Value{x, 0, 0}
                                                            : MotionCurve::Value{-x, y, z};
            // In a clip from 0 to 20, a key at 4 goes to 14 and one at 16 to 6. One at 10 goes to
            // 0 rather than 20, which in a loop is the same moment.
            const int later = key.frame + half < clip.last ? key.frame + half : key.frame - half;
            clip.curves[{other, act}].Set({later, value});
        }
    }
}

// Files.

// For a model whose parts have the same names.
std::vector<Track> MotionParser::MakeTracks(const SourceModel& target) const {
    std::vector<Track> rotations(target.nodes.size()), places(target.nodes.size());
    for (const Clip& clip : clips) {
        for (int time = clip.first; time <= clip.last; time++) {
            const Pose pose = Poser(model, clip, time).pose;
            for (size_t i = 0; i < target.nodes.size(); i++) {
                const SourceNode& node = target.nodes[i];
                const size_t part = FindPart(model, node.name);
                if (part == model.nodes.size()) continue;
                const Rotation& turn = pose[part].rotation;
                rotations[i].keys.push_back({time, {-turn.w, turn.x, turn.y, turn.z}});
                const Vector origin = node.parent < 0 ? Vector{} : target.nodes[static_cast<size_t>(node.parent)].pivot;
                places[i].keys.push_back({time, node.pivot - origin + pose[part].offset});
            }
        }
    }
    std::vector<Track> tracks;
    for (auto* all : {&rotations, &places}) {
        for (size_t i = 0; i < all->size(); i++) {
            Track& track = (*all)[i];
            const auto isFirst = [&](const TrackKey& key) { return key.value == track.keys.front().value; };
            // Places that never change are left out, while rotations stay even if constant. all_of
            // is true for no keys at all, so the places of a part that the model lacks go here,
            // too, and front() is never asked of an empty track.
            if (all == &places && std::ranges::all_of(track.keys, isFirst)) continue;
            if (track.keys.empty()) continue;
            // Here `frame` holds the index of the part, not a time; the times are in the keys.
            track.frame = static_cast<int>(i);
            track.kind = all == &places ? kMotionPosition : kMotionRotation;
            tracks.push_back(std::move(track));
        }
    }
    return tracks;
}

std::vector<NamedFile> MotionParser::Build(const std::string& name, const std::string& shadowName) const {
    std::vector<Matrix> matrices;
    for (const ModelNode& node : BuildNodes(model)) matrices.push_back(node.matrix);
    std::vector<NamedFile> files = {{name + ".bbp", MakeMatrixFile(matrices)},
                                    {name + ".mot", MakeTrackFile(MakeTracks(model))}};
    if (!weights.empty()) files.push_back({name + ".wgt", MakeTrackFile(weights)});
    if (!shadowName.empty()) files.push_back({shadowName + ".mot", MakeTrackFile(MakeTracks(shadow))});
    return files;
}

}  // namespace

std::vector<NamedFile> ConvertMotion(const fs::path& source) {
    MotionParser parser(source);
    parser.Read();
    return parser.Build(source.stem().string(), parser.ShadowName());
}

std::vector<NamedFile> ConvertMotion(const fs::path& source, const std::string& name, const SourceModel& model,
                                     const SourceModel& shadow, float size) {
    MotionParser parser(source, model, shadow, size);
    parser.Read();
    // The file is named after the caller's name and not after the one in the text, but without a
    // shadow line there is none.
    return parser.Build(name, parser.ShadowName().empty() ? "" : name + "_s");
}
