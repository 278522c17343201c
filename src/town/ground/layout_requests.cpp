// What the people of the towns wish for: how their houses should stand.
//
// Places are cells of an area. Sides and corners of a part turn with it.

#include <algorithm>

#include "core/numbers.h"
#include "party/save_data.h"
#include "town/ground/edit_ground.h"

namespace {

// Into -1 to 2.
int QuarterTurns(int turns) { return ((turns + 1) & 3) - 1; }

using Kinds = std::initializer_list<int>;

class Wishes {
public:
    explicit Wishes(CEditGround& ground) : ground(ground), catalogue(*ground.catalogue) {
        for (CMapParts& part : ground.parts) {
            const int kind = part.catalogue_kind;
            if (part.number >= 0 && Within(kind, kPartKinds) && !first[kind]) first[kind] = &part;
        }
    }

    void Brellin();
    void Tavoraki();
    void Vovazi();
    void Quessa();
    void Rorezo();

private:
    // The first part of a kind, which stands for all. Null: none is there.
    CMapParts* P(int kind) const { return first[kind]; }
    void Wish(int kind, bool isMet) const { catalogue.request[kind] = P(kind) && isMet; }

    CEditArea* Area(int number) const { return Within(number, CEditGround::kAreas) ? ground.area[number] : nullptr; }
    GridCell Cell(const CMapParts& part) const {
        const CEditArea* const area = Area(part.area_no);
        return area ? area->GetCell(part.GetPosition()) : GridCell{};
    }
    bool HasTurn(int kind, int turns) const { return P(kind) && P(kind)->GetRotY() == turns; }
    // The second part is turned so much further than the first.
    bool IsTurned(int a, int b, int turns) const {
        return P(a) && P(b) && P(b)->GetRotY() == QuarterTurns(P(a)->GetRotY() + turns);
    }

    // How many parts of these kinds have a cell there.
    int Count(const Kinds& kinds, int areaNo, const RECT& rect) const {
        const CEditArea* const area = Area(areaNo);
        if (!area) return 0;
        int slots[CEditGround::kParts];
        const int count = area->GetPartsRect(rect, slots);
        return static_cast<int>(std::count_if(slots, slots + count, [&](int slot) {
            return std::ranges::find(kinds, ground.parts[slot].catalogue_kind) != kinds.end();
        }));
    }
    bool Has(int kind, int areaNo, const RECT& rect) const { return Count({kind}, areaNo, rect) > 0; }

    // The part and so many cells around it.
    RECT Around(const CMapParts& part, int margin) const {
        const GridCell centre = Cell(part);
        const int w = part.GetWidth();
        const int h = part.GetHeight();
        return {centre.x - w / 2 - margin, centre.z - h / 2 - margin, w + 2 * margin, h + 2 * margin};
    }
    int CountNear(const Kinds& kinds, int margin, int centre) const {
        return P(centre) ? Count(kinds, P(centre)->area_no, Around(*P(centre), margin)) : 0;
    }
    bool IsNear(int kind, int margin, int centre) const { return CountNear({kind}, margin, centre) > 0; }

    // The band along the part's front.
    RECT Front(const CMapParts& part, int depth) const {
        constexpr int kFront = 2;
        const GridCell centre = Cell(part);
        const int w = part.GetWidth();
        const int h = part.GetHeight();
        const int x = centre.x - w / 2;
        const int z = centre.z - h / 2;
        switch (QuarterTurns(kFront + part.GetRotY())) {
            case 0: return {x, z - depth, w, depth};
            case 1: return {x - depth, z, depth, h};
            case 2: return {x, z + h, w, depth};
            default: return {x + w, z, depth, h};
        }
    }
    bool IsInFront(int kind, int depth, int of) const {
        return P(of) && Has(kind, P(of)->area_no, Front(*P(of), depth));
    }

    // The cell (dx, dz) away from the corner of the part as it stands unturned.
    RECT CellAt(const CMapParts& part, int dx, int dz) const {
        const int turns = part.GetRotY();
        const bool isSideways = turns % 2 != 0;
        const int w = isSideways ? part.GetHeight() : part.GetWidth();
        const int h = isSideways ? part.GetWidth() : part.GetHeight();
        const int x = dx - w / 2;
        const int z = dz - h / 2;
        const GridCell turned[] = {{-z, x}, {x, z}, {z, -x}, {-x, -z}};  // from -1 on
        const GridCell centre = Cell(part);
        GridCell cell{centre.x + turned[turns + 1].x, centre.z + turned[turns + 1].z};
        // Of an even number of cells, the middle one changes sides.
        const bool evenW = w % 2 == 0;
        const bool evenH = h % 2 == 0;
        if ((turns == -1 && evenH) || (turns == 2 && evenW)) cell.x--;
        if ((turns == 1 && evenW) || (turns == 2 && evenH)) cell.z--;
        return {cell.x, cell.z, 1, 1};
    }
    bool Covers(int kind, int of, int dx, int dz) const {
        return P(of) && Has(kind, P(of)->area_no, CellAt(*P(of), dx, dz));
    }

    bool StandsHigh(int kind) const { return P(kind) && ground.GetAlt_i(P(kind)->GetPosition()) > 0; }
    bool RiverRuns(int areaNo, GridCell from, GridCell to) const {
        CEditArea* const area = Area(areaNo);
        if (!area) return false;
        area->ChainWorkClear();
        return area->CheckRiverChain(from.x, from.z, to.x, to.z);
    }

    CEditGround& ground;
    CEditPartsInfo& catalogue;
    CMapParts* first[kPartKinds] = {};
};

void Wishes::Brellin() {
    catalogue.header = 8;
    if (!Area(0)) return;
    Wish(0, HasTurn(0, 1));
    Wish(1, Has(1, 0, {10, 0, 4, 5}));
    Wish(2, !Has(2, 0, {2, 8, 9, 4}));
    Wish(3, IsNear(3, 2, 12));
    Wish(4, IsNear(4, 4, 6));
    Wish(5, IsInFront(5, 4, 8) && SaveData->GetGameIntFlag(0) >= 100);
    Wish(6, !IsNear(6, 4, 1));
    Wish(7, CountNear({0, 1, 2, 3, 4, 5, 6}, 4, 7) >= 2);
}

void Wishes::Tavoraki() {
    catalogue.header = 10;
    if (!Area(0) || !Area(1) || !Area(2)) return;
    catalogue.request[16] =
        RiverRuns(0, {5, 0}, {2, 7}) && RiverRuns(1, {3, 5}, {11, 3}) && RiverRuns(2, {4, 0}, {3, 7});
    Wish(0, Has(0, 0, {0, 0, 4, 1}) || Has(0, 1, {0, 5, 1, 1}));
    Wish(1, CountNear({15}, 1, 1) >= 4);
    Wish(2, CountNear({11, 12, 13}, 3, 2) > 0);
    Wish(3, IsNear(14, 4, 3));
    Wish(4, Has(4, 2, {0, 5, 7, 3}));
    Wish(5, StandsHigh(5));
    Wish(6, IsNear(6, 3, 3));
    Wish(7, StandsHigh(7));
    Wish(14, CountNear({16, 17, 11, 12, 13}, 1, 14) >= 14);
}

void Wishes::Vovazi() {
    catalogue.header = 10;
    if (!Area(0) || !Area(1) || !Area(2)) return;
    Wish(0, Has(0, 1, {0, 0, 1, 7}) || Has(0, 2, {0, 0, 1, 8}));
    Wish(1, IsNear(1, 3, 10));
    Wish(2, IsNear(2, 2, 8));
    Wish(3, IsNear(3, 2, 1));
    Wish(4, !P(9) || (P(4) && P(9)->area_no != P(4)->area_no));
    Wish(5, HasTurn(5, 0));
    Wish(6, HasTurn(6, -1) && IsNear(6, 3, 11));
    Wish(7, P(7) && P(7)->area_no == 0);
    Wish(8, Covers(13, 8, 0, 3));
    Wish(9, IsNear(9, 1, 8));
}

void Wishes::Quessa() {
    constexpr int kCanal = 14;  // how far away a boat may lie
    catalogue.header = 9;
    if (!Area(0)) return;
    const auto boat = [&](int house, int kind, int turns) {
        return IsInFront(kind, kCanal, house) && IsTurned(house, kind, turns);
    };
    Wish(0, Has(0, 0, {1, 0, 6, 3}) && boat(0, 8, 1) && catalogue.GetCompEvent(0));
    Wish(1, boat(1, 10, 1));
    Wish(2, boat(2, 9, 0));
    Wish(3, IsNear(3, 2, 11) && boat(3, 9, 2));
    Wish(4, boat(4, 9, 1));
    Wish(5, boat(5, 10, 0));
    Wish(6, boat(6, 8, 0) && HasTurn(6, 1));
    Wish(7, boat(7, 8, 2));
    Wish(10, Has(10, 0, {2, 0, 3, 14}) && HasTurn(10, 0));
}

void Wishes::Rorezo() {
    catalogue.header = 13;
    if (!Area(0)) return;
    Wish(0, IsTurned(0, 7, 0) && Covers(7, 0, 0, 2) && Covers(7, 0, 1, 2));
    Wish(1, IsTurned(1, 5, 0) && Covers(5, 1, 0, -1));
    Wish(2, IsTurned(2, 6, 0) && Covers(6, 2, 0, -1));
    Wish(3, IsTurned(3, 7, 0) && Covers(7, 3, 2, 1) && !Covers(7, 3, 2, 0));
    Wish(4, IsTurned(4, 7, 0) && Covers(7, 4, -1, 1) && !Covers(7, 4, -1, 0));
    Wish(5, IsTurned(5, 3, 0) && Covers(5, 3, 1, 2));
    Wish(6, IsTurned(6, 4, 0) && Covers(6, 4, 0, 2));
    Wish(7, true);
    Wish(8, IsTurned(8, 7, 0) && Covers(7, 8, 0, -1) && Covers(7, 8, 1, -1));
    Wish(9, IsTurned(9, 8, 0) && Covers(9, 8, 0, 1));
    Wish(10, IsTurned(10, 8, 0) && Covers(10, 8, 1, 1));
    Wish(11, IsTurned(11, 9, 0) && Covers(9, 11, 0, -1));
    Wish(12, IsTurned(12, 10, 0) && Covers(10, 12, 0, -1));

    // Rooms that fit show a lit doorway between them.
    for (int kind = 0; kind < static_cast<int>(ground.kinds.size()); kind++) {
        const bool isOpen = P(kind) && catalogue.request[kind] && P(kind)->GetPosition().y < 1;
        ground.kinds[static_cast<size_t>(kind)].FrameObjectOnOff("setuzoku", isOpen ? kFrameOn : kFrameNoChildren);
    }
}

}  // namespace

void CEditGround::RequestCheck() {
    if (!catalogue) return;
    std::ranges::fill(catalogue->request, 0);
    Wishes wishes(*this);
    switch (mapNo) {
        case 0: wishes.Brellin(); break;
        case 1: wishes.Tavoraki(); break;
        case 2: wishes.Vovazi(); break;
        case 3: wishes.Quessa(); break;
        case 4: wishes.Rorezo(); break;
        default: break;
    }
    for (int kind = 0; kind < kPartKinds; kind++) {
        if (!catalogue->CheckComplete(kind)) catalogue->request[kind] = 0;
    }
}
