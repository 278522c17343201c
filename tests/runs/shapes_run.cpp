// Whether people run into what one sees: in all towns as planned, in all small places and in rooms. Somebody walks
// everywhere in thought, as the hero would, and nothing that is drawn there may fill the middle of his body.
//
//     GAME_SHAPES=1 build/release/game_runs --gtest_filter='*Shapes*'
//
// lists all that he walks through, however small: on how many places, and one of them.

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <cstring>
#include <map>
#include <set>

#include "actors/poly_query.h"
#include "core/gamepad.h"
#include "core/read_queue.h"
#include "graphics/texture_blocks.h"
#include "graphics/vecmath.h"
#include "graphics/visual.h"
#include "platform/clock.h"
#include "platform/gs.h"
#include "runs/developer.h"
#include "runs/town_player.h"
#include "support/town_ground.h"
#include "support/vu_batches.h"
#include "town/hero/player_control_local.h"
#include "town/interior/interior.h"
#include "town/town_mode.h"
#include "town/town_services.h"

namespace {

// What is drawn upright, as triangles that one can run into, by the squares over which they lie.
class DrawnShapes {
public:
    // The part is placed before its triangles are read, because they are kept as positions in the
    // world.
    void Add(CMapParts& part) {
        if (!part.shown || !part.frames[0]) return;
        part.Place(part.frames[0]);
        Add(*part.frames[0]);
    }
    // Those near a box around a place. `extra` is the number of their mesh.
    int FindNear(std::span<CCPoly> out, const Vector& at, const CBoxVu0& box) const {
        // One square is enough, for a triangle is entered in all squares that it reaches or comes
        // within 2 of, and the box that LookAt asks with reaches only 1 to each side.
        const auto square = squares.find(SquareOf(at.x, at.z));
        return square == squares.end() ? 0 : PickUpNearPoly(out, box, square->second);
    }
    const char* NameOf(int mesh) const { return meshes[static_cast<size_t>(mesh)]; }

private:
    // But for leaves, light and whatever else a letter A in its name (mds_file.h) lets one see through.
    void Add(CFrame& frame) {
        const char* const letters = std::strstr(frame.name, "__");
        // A mesh that isn't drawn or lets one see through is left out by itself; its children are
        // still visited below.
        if (frame.attr.drawState & kFrameOn && !(letters && std::strchr(letters, 'A'))) AddMesh(frame);
        if (frame.attr.drawState & kFrameNoChildren) return;
        for (CFrame* child = frame.child; child; child = child->brother) {
            if (!(child->attr.drawState & kFrameSkipped)) Add(*child);
        }
    }

    void AddMesh(CFrame& frame) {
        const auto* const drawn = dynamic_cast<CFrameVu1*>(&frame);
        if (!drawn || !drawn->visual) return;
        // Must come before the triangles, which take the last index as their mesh. The name isn't
        // copied, so the frames must outlive this object.
        meshes.push_back(frame.name);
        for (const StreamBatch& batch : Batches(drawn->visual->vuData)) {
            // In a strip each further corner makes a triangle with the two before it: five corners
            // give three. In a list, six give two.
            const size_t step = batch.info.kind == Mdt::kStrip ? 1 : 3;
            for (size_t i = 0; i + 3 <= batch.positions.size(); i += step) AddTriangle(frame, &batch.positions[i]);
        }
    }

    // Keeps a triangle if it is steep enough to run into, and enters a copy of it into each square
    // around it.
    void AddTriangle(CFrame& frame, const Vector* corners) {
        constexpr float kUpright = 0.5f, kBeside = 2;
        CCPoly poly{};
        for (int i = 0; i < 3; i++) frame.GetWorldPosition(poly.vertex[i], corners[i]);
        Vector one, other;
        Lanes(one) = Lanes(poly.vertex[1]) - Lanes(poly.vertex[0]);
        Lanes(other) = Lanes(poly.vertex[2]) - Lanes(poly.vertex[0]);
        sceVu0OuterProduct(poly.normal, one, other);
        // The flat part of the normal over its height is the tangent of the slope. At 45 degrees
        // it is 1 and the triangle stays, at 20 degrees about 0.36 and it is dropped as ground. A
        // triangle without any area is dropped too.
        if (std::hypot(poly.normal.x, poly.normal.z) <= kUpright * std::abs(poly.normal.y)) return;
        poly.extra[0] = static_cast<int>(meshes.size()) - 1;
        CBoxVu0 box;
        CreateBBox(box, poly.vertex);
        const auto [left, back] = SquareOf(box.min.x - kBeside, box.min.z - kBeside);
        const auto [right, front] = SquareOf(box.max.x + kBeside, box.max.z + kBeside);
        for (int x = left; x <= right; x++) {
            for (int z = back; z <= front; z++) squares[{x, z}].push_back(poly);
        }
    }
    static std::pair<int, int> SquareOf(float x, float z) {
        constexpr float kSquare = 25;
        // Rounded down, not towards zero: -10 belongs to square -1, and would otherwise share
        // square 0 with 10.
        return {static_cast<int>(std::floor(x / kSquare)), static_cast<int>(std::floor(z / kSquare))};
    }

    std::vector<const char*> meshes;
    std::map<std::pair<int, int>, std::vector<CCPoly>> squares;
};

class Walker {
public:
    Walker(const DrawnShapes& shapes, CEditGround* town) : shapes(shapes), town(town) {}  // null: in a room

    // Spreads out from the start: from each place that was reached he goes eight ways, and where
    // he comes to stand is a new place unless one in the same cell is known. It ends when no new
    // cell turns up. The list grows while it is read, hence the index and the copy of the place.
    void WalkFrom(const Vector& start) {
        constexpr int kWays = 8;
        const float pace = town ? 20 : 10;
        std::vector<Vector> places{start};
        std::set<Place> seen;
        for (size_t i = 0; i < places.size(); i++) {
            for (int way = 0; way < kWays; way++) {
                Vector at = places[i];
                const bool stands = Walk(at, static_cast<float>(way) * 2 * kPi / kWays, pace);
                if (stands && seen.insert(PlaceOf(at, pace)).second) places.push_back(at);
            }
        }
    }

    // A mesh may be walked through on up to 10 places. With GAME_SHAPES these few are printed as
    // well, but they don't fail.
    void ExpectNothing(const std::string& where) const {
        constexpr int kCorner = 10;  // that sticks out is no fault
        for (const auto& [mesh, finding] : findings) {
            EXPECT_LE(finding.places, kCorner) << where << ": " << shapes.NameOf(mesh);
            if (finding.places <= kCorner && !Asked("GAME_SHAPES")) continue;
            std::printf("%s: through %s, on %d places, at %.0f %.0f %.0f\n", where.c_str(), shapes.NameOf(mesh),
                        finding.places, finding.at.x, finding.at.y, finding.at.z);
        }
    }

private:
    using Place = std::tuple<long, long, long>;
    // Rounds to a cell of the given size, and to storeys of 14 in height, so that the ground
    // beneath a bridge and the bridge itself are two places.
    static Place PlaceOf(const Vector& at, float size) {
        constexpr float kStorey = 14;
        return {std::lround(at.x / size), std::lround(at.z / size), std::lround(at.y / kStorey)};
    }

    // What he runs into there.
    std::span<const CCPoly> Around(const Vector& at) const {
        constexpr float kAround = 30, kHigh = 1000;
        // Shared by all calls: what was returned before is overwritten by the next one.
        static CCPoly polys[4000];
        if (town) return {polys, static_cast<size_t>(town->PickUpPoly(polys, at))};
        const CBoxVu0 box{{at.x + kAround, kHigh, at.z + kAround, 1}, {at.x - kAround, -kHigh, at.z - kAround, 1}};
        size_t count = 0;
        for (CMapParts& part : GetInteriorParts()) {
            CFrameVu1* const frame = part.GetCollisionFrame();
            if (frame) count += static_cast<size_t>(frame->PickUpNearPoly(std::span(polys).subspan(count), box));
        }
        return {polys, count};
    }

    // Straight on, and down as far as he falls. False: out of the world.
    bool Walk(Vector& at, float heading, float pace) {
        constexpr float kStep = 1.6f, kDeep = 200, kFine = 4;
        const float deepest = at.y - kDeep;
        std::span<const CCPoly> around;
        MoveCheckInfo foot{};
        float fall = 0;
        for (float way = 0; way < pace || !foot.onGround; way += kStep) {
            if (at.y < deepest) return false;
            // What was gathered at the start serves for the whole pace. While he falls it is
            // gathered anew each time, as he may get far from there.
            if (way == 0 || way >= pace) around = Around(at);
            const float step = way < pace ? kStep : 0;
            StepBody(town, at, fall, foot, {step * std::sin(heading), 0, step * std::cos(heading), 0}, around);
            if (!foot.onGround) continue;
            fall = 0;
            // Each cell of 4 is looked at once, however often he passes, so the counts in
            // `findings` are places and not steps.
            if (looked.insert(PlaceOf(at, kFine)).second) LookAt(at);
        }
        return true;
    }

    // From his knees to his head.
    void LookAt(const Vector& at) {
        constexpr float kKnee = 5, kHead = 16, kMiddle = 1;
        constexpr int kHides = 6;
        CCPoly near[400];
        const CBoxVu0 body{{at.x + kMiddle, at.y + kHead, at.z + kMiddle, 1},
                           {at.x - kMiddle, at.y + kKnee, at.z - kMiddle, 1}};
        const std::span<const CCPoly> polys(near, static_cast<size_t>(shapes.FindNear(near, at, body)));
        int high = 0, mesh = -1;
        for (float y = body.min.y; y < body.max.y && !polys.empty(); y++) {
            Vector hit;
            // A short line along x, and if that meets nothing, one along z: a wall that runs along
            // the first line is met by the second.
            int met = CheckHit(hit, polys, {at.x - kMiddle, y, at.z, 1}, {at.x + kMiddle, y, at.z, 1}, 0, 0);
            if (met < 0) met = CheckHit(hit, polys, {at.x, y, at.z - kMiddle, 1}, {at.x, y, at.z + kMiddle, 1}, 0, 0);
            if (met < 0) continue;
            // The highest hit gives the mesh its name in the finding.
            mesh = near[met].extra[0];
            high++;
        }
        if (high < kHides) return;
        findings[mesh].places++;
        findings[mesh].at = at;
    }

    struct Finding {
        int places = 0;
        Vector at{};
    };
    const DrawnShapes& shapes;
    CEditGround* town;
    std::set<Place> looked;
    std::map<int, Finding> findings;  // by the mesh
};

struct Town {
    const char* name;
    int map;
};
void PrintTo(const Town& town, std::ostream* out) { *out << town.name; }

class Shapes : public testing::TestWithParam<Town> {};

// Everything that is drawn is gathered once the hero can walk, both the town's own objects and the
// parts that were built. Then the walk starts from where he stands.
TEST_P(Shapes, AreWhatOneRunsInto) {
    const Town& town = GetParam();
    PlayGame(std::string("shapes-") + town.name, [&town]() -> Play {
        co_await BeginInBuiltTown(town.map);
        co_await PressUntil(kPadCross, WalksInTown, "the end of the arrival");
        CEditGround& ground = *TownWorld.pEditGround;
        DrawnShapes shapes;
        for (CMapParts& part : ground.mapObject) shapes.Add(part);
        for (CMapParts& part : ground.parts) shapes.Add(part);
        Walker walker(shapes, &ground);
        walker.WalkFrom(TownWorld.MainChara.GetPosition());
        walker.ExpectNothing(town.name);
    });
}

constexpr Town kTowns[] = {{"brellin", 0},   {"tavoraki", 1},   {"vovazi", 2},      {"quessa", 3},
                           {"rorezo", 4},    {"ropewalk", 14},  {"brickfield", 23}, {"bridge", 37},
                           {"roadsend", 40}, {"lockhouse", 42}, {"garden", 60}};
INSTANTIATE_TEST_SUITE_P(Run, Shapes, testing::ValuesIn(kTowns), testing::PrintToStringParamName());

class ShapesInRooms : public testing::TestWithParam<int> {};  // of a town

TEST_P(ShapesInRooms, AreWhatOneRunsInto) {
    GsWatch(false);
    const TownGround town(GetParam());
    EdLoadMainChara("chara/c01d.chr", "info.cfg", nullptr);
    GamePad.Init();
    TownMode = {};
    for (const ED_EVENT_POINT& door : TownWorld.EditMapInfo->event) {
        // Of the doors, those that lead to another map whose name begins with i are rooms.
        if (door.kind != ED_EVENT_POINT::kMapJump || door.name[0] != 'i') continue;
        std::string path = std::string(TownWorld.EditDataDir) + "in/" + door.name + "/" + door.name;
        // The textures and people of the last room make way before the next one is read.
        TexManager.DeleteTextureBlock(TownBlock::kRoom);
        TownWorld.EdNPCBuffer.Clear();
        EdMapJump(path.data());
        while (ReadBGSync()) WaitVBlank();
        // Only after the loop above, when nothing is left to be read.
        EditInInit(1, path.c_str());
        DrawnShapes shapes;
        for (CMapParts& part : GetInteriorParts()) shapes.Add(part);
        // Null makes the walker take his walls from the parts of the room.
        Walker walker(shapes, nullptr);
        walker.WalkFrom(TownWorld.MainChara.GetPosition());
        walker.ExpectNothing(door.name);
    }
}
INSTANTIATE_TEST_SUITE_P(Run, ShapesInRooms, testing::Range(0, 5));

}  // namespace
