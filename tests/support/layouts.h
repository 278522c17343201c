// Towns without pictures: their areas, their kinds of parts, and layouts that meet all wishes of their people.

#pragma once

#include <algorithm>
#include <array>
#include <deque>
#include <memory>

#include "disc/map_source.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "support/source_file.h"
#include "town/ground/edit_ground.h"

// Holds five town plans as plain data and builds a ground from one of them. PlannedTown turns the
// plan's kinds into parts, derives the river and road pieces from these, and points the ground at
// its own tables. Layout() goes another way: it turns the plan's drawn text into the bytes of a
// layout file and leaves the ground alone. The constructor also writes to the global SaveData and
// EditPartsInfo, so two towns at once would share those.
struct KindShape {
    int kind;
    int width, height;
    // One character for each cell: a kind of 3 by 2 needs six.
    const char* cells;
    // Also the key by which AddPiece() finds the kind that river, bridge and road pieces are made
    // from.
    int groundType = kGroundPlain;
};

// One town as data. Areas and sizes go in step: entry i of both describes the same area, so they
// must be equally long.
struct TownPlan {
    std::vector<LayoutArea> areas;
    std::vector<std::pair<int, int>> sizes;  // of the areas, in cells
    std::vector<KindShape> kinds;
    // Areas stand side by side with a blank between them, one character to a cell. Digits and then
    // letters name the kinds, so a is 10 and g is 16. An area with fewer rows than its neighbours
    // is filled up with _, as the middle one of 12 by 6 cells in the second plan.
    const char* layout;
};

// The index is the town's number, so the order matters. In the first plan 12 rows of 14 characters
// match its size of 14 by 12, and the two rows of 666 are one part of kind 6, which is 3 by 2.
inline const std::array<TownPlan, 5> kTownPlans = {{
    {{{0, 0, 0, 100}},
     {{14, 12}},
     {{0, 2, 2, "xxxx"},
      {1, 3, 2, "xxxxxx"},
      {2, 2, 2, "xxxx"},
      {3, 2, 1, "xx"},
      {4, 1, 1, "x"},
      {5, 2, 2, "xxxx"},
      {6, 3, 2, "xxxxxx"},
      {7, 1, 1, "x"},
      {8, 2, 1, "xx"},
      {9, 1, 1, "x"},
      {10, 1, 1, "x"},
      {11, 1, 1, "x"},
      {12, 2, 2, "dddd", kGroundLake},
      {13, 1, 1, "x"},
      {14, 1, 1, "x", kGroundRoad},
      {15, 1, 1, "d", kGroundRiver},
      {16, 1, 1, "d", kGroundBridge}},
     R"(turn 0=e
...9..a..b....
.cc.....00.111
.cc33...00.111
....e.......e.
..d.eeeeeeee..
.d..e..88.7e..
666.e......ee.
666.e..55...22
..4.e..55...22
....eeeeeeee..
fffffgfffffff.
..d......d..d.)"},
    {{{300, 0, 1400, 100}, {500, 60, 600, 100}, {100, -60, 2400, 100}},
     {{8, 8}, {12, 6}, {7, 8}},
     {{0, 2, 1, "xx"},
      {1, 2, 2, "xxxx"},
      {2, 2, 2, "xxxx"},
      {3, 2, 2, "xxxx"},
      {4, 2, 2, "xxxx"},
      {5, 2, 2, "xxxx"},
      {6, 2, 1, "xx"},
      {7, 2, 2, "xxxx"},
      {8, 2, 3, "2222x0"},
      {9, 1, 1, "x"},
      {10, 1, 1, "x", kGroundRoad},
      {11, 1, 1, "d", kGroundOnRiver},
      {12, 1, 1, "d", kGroundOnRiver},
      {13, 1, 1, "d", kGroundOnRiver},
      {14, 3, 3, "xxxxxxxxx"},
      {15, 1, 1, "x"},
      {16, 1, 1, "d", kGroundRiver},
      {17, 1, 1, "d", kGroundBridge}},
     R"(00.9.g.. 55..ggggg... .f.fg..
.....g77 55..geeeg... .11fg..
.....g77 833.beeeg... .11.g..
..gggg8. .33.geeegggg .f.gg..
..g..... .66ggghgg... ...g...
..c.22.. ...g........ .44d...
..g.22.. _ .44g...
..g..... _ ...g...)"},
    {{{0, 0, 0, 100}, {1200, 30, 0, 100}, {600, 60, 1100, 100}},
     {{8, 7}, {9, 7}, {9, 8}},
     {{0, 2, 2, "xxxx"},
      {1, 2, 2, "xxxx"},
      {2, 2, 1, "xx"},
      {3, 2, 2, "xxxx"},
      {4, 2, 2, "xxxx"},
      {5, 2, 2, "xxxx"},
      {6, 2, 2, "xxxx"},
      {7, 3, 2, "xxxxxx"},
      {8, 2, 3, "xxxxxx"},
      {9, 2, 2, "xxxx"},
      {10, 1, 1, "x"},
      {11, 1, 1, "x"},
      {12, 1, 1, "x"},
      {13, 1, 1, "x", kGroundRoad}},
     R"(turn 6=w
........ ...a..... 22.....55
....44.. ......... .......55
....44.. ...11.... 8899.....
.777.... ...11.33. 8899....b
.777.... ......33. 88...66..
........ ......... d....66..
........ ......... 00.......
_ _ 00.......)"},
    {{{0, 0, 0, 100}},
     {{16, 14}},
     {{0, 2, 2, "xxxx"},
      {1, 2, 2, "xxxx"},
      {2, 2, 2, "xxxx"},
      {3, 2, 2, "xxxx"},
      {4, 2, 2, "xxxx"},
      {5, 2, 2, "xxxx"},
      {6, 2, 2, "xxxx"},
      {7, 2, 2, "xxxx"},
      {8, 1, 2, "xx"},
      {9, 1, 2, "xx"},
      {10, 1, 2, "xx"},
      {11, 1, 1, "x"},
      {12, 1, 1, "x"},
      {13, 1, 1, "x", kGroundRoad}},
     R"(turn 1=w 3=n 4=w 6=e 7=w 8=e
.....0022.......
66...0022....77.
66...88......77.
...55..9........
...55..9...44...
...........44...
................
...........11...
....a......11...
....a...........
.......33.......
.......33.......
................
.....b..........)"},
    {{{0, 0, 0, 36}},
     {{12, 12}},
     {{0, 4, 2, "xxxxxxxx"},
      {1, 2, 1, "xx"},
      {2, 2, 1, "xx"},
      {3, 2, 2, "xxxx"},
      {4, 2, 2, "xxxx"},
      {5, 2, 2, "xxxx"},
      {6, 2, 2, "xxxx"},
      {7, 4, 3, "xxxxxxxxxxxx"},
      {8, 4, 1, "xxxx"},
      {9, 2, 1, "xx"},
      {10, 3, 1, "xxx"},
      {11, 2, 1, "xx"},
      {12, 3, 1, "xxx"},
      {13, 1, 1, "x"}},
     R"(..0000..
33000044
33777744
55777766
55777766
11888822
.99aaa..
.bbccc..)"},
}};

// The ground of such a town, with everything that there is found and in its place.
class PlannedTown {
public:
    // Takes a town from 0 to 4, the range of the table.
    explicit PlannedTown(int town) : plan(kTownPlans[static_cast<size_t>(town)]) {
        SaveData->Initialize();
        SaveData->SetGameIntFlag(0, 100);
        // The catalogue is set up for the town first; AddKind() then enters the kinds one by one.
        EditPartsInfo.Initialize(town);
        ground->Initialize();
        ground->mapNo = town;
        for (size_t i = 0; i < plan.areas.size(); i++) {
            const LayoutArea& place = plan.areas[i];
            areas[i].SetMapInfo(town, static_cast<int>(i));
            areas[i].SetSize(plan.sizes[i].first, plan.sizes[i].second, place.unit, 15);
            areas[i].SetOffset({place.x, place.y, place.z, 1});
            // The ground keeps addresses inside this object, here and for the tables below, so a
            // town has to stay where it was made.
            ground->area[i] = &areas[i];
        }
        // Kinds come before pieces, since AddPiece() copies from them.
        for (const KindShape& kind : plan.kinds) AddKind(kind);
        for (int i = 0; i < kRiverPieces; i++) AddPiece(rivers[i], i, i == kRiverBridge ? kGroundBridge : kGroundRiver);
        for (int i = 0; i < kRoadPieces; i++) AddPiece(roads[i], i, kGroundRoad);
        ground->kinds = kinds;
        ground->riverPieces = rivers;
        ground->roadPieces = roads;
        ground->catalogue = &EditPartsInfo;
        // Goes through the whole catalogue, not just the plan's kinds, so nothing is left locked
        // or unfinished.
        for (EDITPARTS_INFO& info : EditPartsInfo.parts) {
            info.enabled = info.flags = 1;
            for (EDITPARTS_INFO::Element& element : info.elem) element.done = 1;
        }
        ground->Clear();
    }

    ByteVector Layout() const {
        // The source goes into a folder named after the running test, so this works only inside
        // one.
        return MakeLayoutFile(ReadLayout(WriteSource("town.layout", plan.layout),
                                         [&](int kind) {
                                             // The kind is looked up by its number and used at
                                             // once, so a layout may only name kinds that its plan
                                             // lists. For 1 in the first plan this gives 3, 2 and
                                             // six cells.
                                             const auto shape = std::ranges::find(plan.kinds, kind, &KindShape::kind);
                                             return ReadPartShape(shape->width, shape->height, shape->cells);
                                         }),
                              plan.areas);
    }

    const TownPlan& plan;
    std::unique_ptr<CEditGround> ground = std::make_unique<CEditGround>();
    // A plan fills one or three of these, from the front.
    CEditArea areas[CEditGround::kAreas];

private:
    void AddKind(const KindShape& kind) {
        const PartShape& shape = shapes.emplace_back(ReadPartShape(kind.width, kind.height, kind.cells));
        EPARTS_INFO_HEADER& info = infos.emplace_back();
        info.width = shape.width;
        info.height = shape.height;
        info.cells = shape.cells;
        EditPartsInfo.Initialize(kind.kind, &info, info.width, info.height);
        // The kind's own number is the index, not its place in the plan, and must be below
        // kPartKinds.
        CMapParts& part = kinds[kind.kind];
        part.number = part.catalogue_kind = kind.kind;
        part.ground_type = kind.groundType;
        // Asks for the entry that Initialize() has just filled, so it has to come after it.
        part.info = EditPartsInfo.GetPartsInfo(kind.kind);
    }
    void AddPiece(CMapParts& piece, int number, int groundType) {
        const auto kind = std::ranges::find(plan.kinds, groundType, &KindShape::groundType);
        // A plan without such ground, as the third without a river, leaves the piece as it was
        // constructed.
        if (kind == plan.kinds.end()) return;
        piece = kinds[kind->kind];
        // Only the number changes; the catalogue kind stays that of the source. In the first plan
        // roads[0] gets number 0 but keeps catalogue kind 14.
        piece.number = number;
    }

    // Deques, because growing at the end leaves earlier elements in place. The catalogue is given
    // addresses of the infos, which a growing vector would move.
    std::deque<PartShape> shapes;
    std::deque<EPARTS_INFO_HEADER> infos;
    CMapParts kinds[kPartKinds];
    CMapParts rivers[kRiverPieces];
    CMapParts roads[kRoadPieces];
};
