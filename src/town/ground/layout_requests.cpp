// What the words mean in which the people of the towns wish how their houses should stand (party/town_rows.h).
//
// Places are cells of an area. Sides and corners of a part turn with it.

#include <algorithm>

#include "core/numbers.h"
#include "party/save_data.h"
#include "party/town_rows.h"
#include "town/ground/edit_ground.h"

namespace {

using Kinds = std::span<const int16_t>;

// Judges how the houses of a town stand against the wishes of its people. RequestCheck builds a
// Layout over the placed parts, lets Meets test the terms of each wish through IsTrue, and leaves
// the answers in the catalogue's request table. Below IsTrue lie small geometric questions, which
// turn a part into a rectangle of cells and ask its area who stands there. A Layout holds pointers
// into the ground's parts, so it serves for one check and must not outlive a change of them.
class Layout {
public:
    explicit Layout(CEditGround& ground) : ground(ground), catalogue(*ground.catalogue) {
        for (const CMapParts& part : ground.parts) {
            const int kind = part.catalogue_kind;
            // Slots with a negative number are empty. The earliest slot wins, so with two parts of
            // a kind the later one is never the one P returns, though Count still sees it.
            if (part.number >= 0 && Within(kind, kPartKinds) && !first[kind]) first[kind] = &part;
        }
    }

    // The first part of a kind, which stands for all. Null: none is there.
    const CMapParts* P(int kind) const { return first[kind]; }
    // The part has to stand before its terms are asked, as IsTrue uses it without a test for null.
    // A wish without terms is met as soon as its part is there.
    bool Meets(const Wish& wish) const {
        return P(wish.kind) && std::ranges::all_of(wish.terms, [&](const Wish::Term& term) {
                   return IsTrue(static_cast<int16_t>(wish.kind), term);
               });
    }

private:
    bool IsTrue(int16_t kind, const Wish::Term& term) const;

    CEditArea* Area(int number) const { return Within(number, CEditGround::kAreas) ? ground.area[number] : nullptr; }
    GridCell Cell(const CMapParts& part) const {
        const CEditArea* const area = Area(part.area_no);
        return area ? area->GetCell(part.GetPosition()) : GridCell{};
    }
    // The second part is turned so much further than the first.
    bool IsTurned(int a, int b, int turns) const {
        // The sum goes through QuarterTurns because rotations run from -1 to 2: a part at 2,
        // turned once more, is compared with -1 and not with 3.
        return P(a) && P(b) && P(b)->GetRotY() == QuarterTurns(P(a)->GetRotY() + turns);
    }

    // How many parts of these kinds have a cell there.
    int Count(Kinds kinds, int areaNo, const RECT& rect) const {
        const CEditArea* const area = Area(areaNo);
        if (!area) return 0;
        int slots[CEditGround::kParts];
        const int count = area->GetPartsRect(rect, slots);
        return static_cast<int>(std::count_if(slots, slots + count, [&](int slot) {
            return std::ranges::find(kinds, ground.parts[slot].catalogue_kind) != kinds.end();
        }));
    }
    // The list of one kind points at the parameter itself, so it holds only during this call.
    bool Has(int16_t kind, int areaNo, const RECT& rect) const { return Count({&kind, 1}, areaNo, rect) > 0; }
    // The area and the rectangle are in these five numbers.
    bool Has(int16_t kind, const int16_t* place) const {
        return Has(kind, place[0], {place[1], place[2], place[3], place[4]});
    }

    // The part and so many cells around it.
    RECT Around(const CMapParts& part, int margin) const {
        // Width and height are those of the part as it is turned now. With 3 cells of width around
        // cell 10 and a margin of 2, the rectangle starts at 10 - 1 - 2 = 7 and is 7 wide: cells 7
        // to 13. The part's own cells are included.
        const GridCell centre = Cell(part);
        const int w = part.GetWidth();
        const int h = part.GetHeight();
        return {centre.x - w / 2 - margin, centre.z - h / 2 - margin, w + 2 * margin, h + 2 * margin};
    }
    // If the centre isn't there the count is 0, which fails "near" but fulfils "far".
    int CountNear(Kinds kinds, int margin, int centre) const {
        return P(centre) ? Count(kinds, P(centre)->area_no, Around(*P(centre), margin)) : 0;
    }

    // The band along the part's front.
    RECT Front(const CMapParts& part, int depth) const {
        // Unturned, the front is the side of growing z. A part 4 wide and 2 high at (10, 10) with
        // depth 1 gives the band from (8, 11), 4 by 1.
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
    bool IsInFront(int16_t kind, int depth, int of) const {
        return P(of) && Has(kind, P(of)->area_no, Front(*P(of), depth));
    }

    // The cell (dx, dz) away from the corner of the part as it stands unturned.
    RECT CellAt(const CMapParts& part, int dx, int dz) const {
        const int turns = part.GetRotY();
        const bool isSideways = turns % 2 != 0;
        // The part's sizes are exchanged when it lies sideways; this takes them back to the
        // unturned ones, in which dx and dz are meant.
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
        // A 4 by 2 part turned by 1 covers z from -2 to 1 around its centre. Its corner (0, 0)
        // comes out at z = 2, one cell outside, and this step brings it back to 1.
        if ((turns == -1 && evenH) || (turns == 2 && evenW)) cell.x--;
        if ((turns == 1 && evenW) || (turns == 2 && evenH)) cell.z--;
        return {cell.x, cell.z, 1, 1};
    }
    bool HasCell(int16_t kind, int of, int dx, int dz) const {
        return P(of) && Has(kind, P(of)->area_no, CellAt(*P(of), dx, dz));
    }

    bool Runs(const TownRow::River& river) const {
        CEditArea* const area = Area(river.area);
        if (!area) return false;
        // The work of an earlier chain is cleared before each river is followed.
        area->ChainWorkClear();
        return area->CheckRiverChain(river.inX, river.inZ, river.outX, river.outZ);
    }

    CEditGround& ground;
    CEditPartsInfo& catalogue;
    const CMapParts* first[kPartKinds] = {};
};

// Needs a part of this kind to be there, which Meets makes sure of. What the numbers in value mean
// depends on the word. Terms that use part look at the first of its kind, while those that go
// through Has or Count are content with any part of it.
bool Layout::IsTrue(int16_t kind, const Wish::Term& term) const {
    const CMapParts& part = *P(kind);
    const int16_t* const value = term.value.item;
    const Kinds itself(&kind, 1);
    switch (term.word) {
        case Wish::faces: return part.GetRotY() == value[0];
        case Wish::within:
            // Each five numbers are an area and a rectangle; one cell in one of them is enough.
            for (int i = 0; i < term.value.count; i += 5) {
                if (Has(kind, value + i)) return true;
            }
            return false;
        case Wish::outside: return !Has(kind, value);
        case Wish::in_area: return part.area_no == value[0];
        // Also true if the other part isn't there at all, as is not_beside below.
        case Wish::away_from: return !P(value[0]) || P(value[0])->area_no != part.area_no;
        case Wish::near: return CountNear(itself, value[0], value[1]) > 0;
        case Wish::far: return CountNear(itself, value[0], value[1]) == 0;
        // Margin, least count, then the kinds: 2, 3, 7, 8 asks for three parts of kinds 7 or 8
        // within two cells.
        case Wish::around: {
            const Kinds others(value + 2, term.value.end());
            return CountNear(others, value[0], kind) >= value[1];
        }
        case Wish::before: return IsInFront(kind, value[0], value[1]);
        // Depth, the other kind, and how much further that one must be turned.
        case Wish::at_door: return IsInFront(value[1], value[0], kind) && IsTurned(kind, value[1], value[2]);
        case Wish::alike: return IsTurned(kind, value[0], 0);
        case Wish::beside: return HasCell(value[0], kind, value[1], value[2]);
        case Wish::not_beside: return !HasCell(value[0], kind, value[1], value[2]);
        // The reverse of beside: here the cell is counted from the other part, and this one must
        // stand on it.
        case Wish::has_cell: return HasCell(kind, value[0], value[1], value[2]);
        case Wish::raised: return ground.GetAlt_i(part.GetPosition()) > 0;
        case Wish::after_feast: return catalogue.GetCompEvent(kind) != 0;
        case Wish::counted: return SaveData->GetGameIntFlag(value[0]) >= value[1];
        // Takes no number from the term; the rivers of the town's row must all run.
        case Wish::river:
            return std::ranges::all_of(GetTownRow(ground.mapNo).rivers, [&](const auto& river) { return Runs(river); });
    }
    return false;
}

}  // namespace

// Rooms that fit show a lit doorway between them.
static void ShowDoorways(CEditGround& ground, const Layout& layout, const char* frame) {
    for (int kind = 0; kind < static_cast<int>(ground.kinds.size()); kind++) {
        const CMapParts* const part = layout.P(kind);
        // Only parts at the bottom, below a height of 1, light up; the others have the frame
        // switched off again.
        const bool isOpen = part && ground.catalogue->request[kind] && part->GetPosition().y < 1;
        ground.kinds[static_cast<size_t>(kind)].FrameObjectOnOff(frame, isOpen ? kFrameOn : kFrameNoChildren);
    }
}

void CEditGround::RequestCheck() {
    if (!catalogue) return;
    const TownRow& town = GetTownRow(mapNo);
    const Layout layout(*this);
    // Kinds without a wish stay at 0.
    std::ranges::fill(catalogue->request, 0);
    catalogue->header = town.wishes.count;
    // If a kind has several wishes, the last one decides.
    for (const Wish& wish : town.wishes) catalogue->request[wish.kind] = layout.Meets(wish);
    if (*town.doorway) ShowDoorways(*this, layout, town.doorway);
    for (int kind = 0; kind < kPartKinds; kind++) {
        // Comes after the doorways, so these follow the layout alone, even where a part isn't
        // complete yet.
        if (!catalogue->CheckComplete(kind)) catalogue->request[kind] = 0;
    }
}
