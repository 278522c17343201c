// On which floors of a dungeon the pieces of its town lie.

#include <algorithm>
#include <span>
#include <vector>

#include "core/numbers.h"
#include "party/dungeon_finds.h"
#include "party/dungeon_rows.h"
#include "party/party_status.h"
#include "party/town_tables.h"

namespace {

using Piece = CDngStatusData::Piece;
// Stand in Piece::floor for a floor not yet settled. They are negative because settled floors
// count from 1.
constexpr int kAnyEarlyFloor = -1, kAnyLateFloor = -2;
constexpr int kLot = 5;  // a find of many

// Lists what the town's parts need, each with a fixed floor or one of the two marks. A piece named
// in the row's waiting list gets that floor whatever its kind says, since add looks there last.
std::vector<Piece> PiecesOfTown(int town) {
    std::vector<Piece> pieces;
    const DungeonRow& row = GetDungeonRow(town);
    auto add = [&](int piece, int floor) {
        for (const DungeonRow::Waiting& waiting : row.waiting) {
            if (waiting.piece == piece) floor = waiting.floor;
        }
        pieces.push_back({piece, floor, 1});
    };
    for (int kind = 0; kind < kPartKinds; kind++) {
        const EDITPARTS_DATA& part = *GetEditAtraPartsData(town, kind);
        if (part.count == 0) continue;
        const int floor = row.early.Has(kind) ? kAnyEarlyFloor : kAnyLateFloor;
        const auto* lots = std::ranges::find(row.earlyLots, kind, &DungeonRow::Lots::kind);
        const int earlyLots = lots == row.earlyLots.end() ? 0 : lots->count;
        for (const EDITPARTS_ELEMENT& element : part.element) {
            if (element.id >= 0) add(kFirstChip + element.id, floor);
        }
        // A part that comes in lots is found in fives: a count of 12 gives 2 finds. The first
        // earlyLots of them go to early floors, the others where the kind belongs.
        const int finds = part.lot > 0 ? part.count / kLot : 1;
        for (int i = 0; i < finds; i++) add(kind, i < earlyLots ? kAnyEarlyFloor : floor);
    }
    return pieces;
}

// A story lies there in its order, with one piece on each fixed floor.
std::vector<Piece> PiecesInOrder(int town) {
    const DungeonRow& row = GetDungeonRow(town);
    std::vector<Piece> pieces;
    for (int kind = 0; kind < kPartKinds; kind++) {
        const EDITPARTS_DATA& part = *GetEditAtraPartsData(town, kind);
        if (part.count > 0) pieces.push_back({kind, 0, 1});
        for (const EDITPARTS_ELEMENT& element : part.element) {
            if (element.id >= 0) pieces.push_back({kFirstChip + element.id, 0, 1});
        }
    }
    // Chips were added beside their parts, so only sorting by number brings the story into order.
    // The floors below are given out in that order.
    std::ranges::stable_sort(pieces, {}, &Piece::number);
    int floor = 1, lying = 0;
    for (Piece& piece : pieces) {
        piece.floor = floor;
        // The floor counts from 1 here, but FindFixed counts from 0. With inOrder 3 and floor 2
        // fixed, the first three pieces lie on floor 1, the fourth on floor 2 and the next three
        // on floor 3.
        if (++lying < (row.FindFixed(floor - 1) ? 1 : row.inOrder)) continue;
        floor++;
        lying = 0;
    }
    return pieces;
}

}  // namespace

int chkAtraFloor(int dungeon, int floor) {
    if (!Within(dungeon, CDngStatusData::kPieceDungeons)) return 0;
    const DungeonRow::Fixed* fixed = GetDungeonRow(dungeon).FindFixed(floor - 1);
    // Ordinary fixed floors and rests refuse chance pieces; great ones take them like a floor that
    // isn't fixed.
    return !fixed || fixed->kind == DungeonRow::Fixed::kGreat ? 1 : 0;
}

// Works from the strictest demand to the loosest, so that pieces bound to a floor find room before
// the random ones fill the slots. Settled pieces are stored as indexes into the party's table; the
// others only reserve a slot with kPieceToChoose, and BtAtraFloorCyoice picks the piece later.
void BtAtraListMake(int dungeon) {
    if (!Within(dungeon, CDngStatusData::kPieceDungeons)) return;
    CDngStatusData& party = Party();
    for (int floor = 0; floor < CDngStatusData::kPieceFloors; floor++) {
        // One piece on any floor shows that the dungeon was dealt before; dealing again would add
        // to those slots.
        if (party.GetMaxAtraNum(dungeon, floor) > 0) return;
    }

    // A random floor from `first` on, below `end`, that still has room; when there is none (-1) the piece stays away.
    auto dealTo = [&](int first, int end, int piece) {
        std::vector<int> room;
        for (int floor = first; floor < end; floor++) {
            if (chkAtraFloor(dungeon, floor + 1) && party.GetMaxAtraNum(dungeon, floor) < CDngStatusData::kPieceSlots)
                room.push_back(floor);
        }
        if (room.empty()) return -1;
        const int floor = room[static_cast<size_t>(RandomBelow(static_cast<int>(room.size())))];
        party.SetGetAtra(dungeon, floor, piece);
        return floor;
    };
    const DungeonRow& row = GetDungeonRow(dungeon);
    const std::vector<Piece> pieces = row.inOrder > 0 ? PiecesInOrder(dungeon) : PiecesOfTown(dungeon);
    const int count = std::min<int>(static_cast<int>(pieces.size()), std::size(party.piece[dungeon]));
    for (int i = 0; i < count; i++) {
        const Piece& piece = party.piece[dungeon][i] = pieces[static_cast<size_t>(i)];
        if (piece.floor > 0) party.SetGetAtra(dungeon, piece.floor - 1, i);
    }
    const std::span dealt(party.piece[dungeon], static_cast<size_t>(count));
    for (Piece& piece : dealt) {
        const auto* soon = std::ranges::find(row.soon, piece.number, &DungeonRow::Waiting::piece);
        if (soon == row.soon.end() || piece.floor != kAnyEarlyFloor) continue;
        // soon->floor counts from 1 and dealTo leaves out its end, so a limit of 4 allows floors 1
        // to 4. Writing the floor back takes the piece out of the early pool, or the next loop
        // would reserve a second slot for it.
        const int floor = dealTo(0, soon->floor, static_cast<int>(&piece - dealt.data()));
        if (floor >= 0) piece.floor = floor + 1;
    }
    // Early floors end before the middle; late ones begin behind it.
    for (const Piece& piece : dealt) {
        // With middle 8 and 15 floors, early slots fall on floors 1 to 7 and late ones on 9 to 14,
        // counted from 1. The middle and the last floor get none.
        if (piece.floor == kAnyEarlyFloor) dealTo(0, row.middle - 1, CDngStatusData::kPieceToChoose);
    }
    for (const Piece& piece : dealt) {
        if (piece.floor == kAnyLateFloor) dealTo(row.middle, row.floors - 1, CDngStatusData::kPieceToChoose);
    }
}

int BtAtraFloorCyoice(int dungeon, int floor, int (&list)[CDngStatusData::kPieceSlots]) {
    std::ranges::fill(list, -1);
    if (!Within(dungeon, CDngStatusData::kPieceDungeons)) return 0;
    const CDngStatusData& party = Party();
    // Empty slots must read as -1, because 0 is the index of a real piece.
    int32_t slots[CDngStatusData::kPieceSlots] = {-1, -1, -1, -1, -1, -1, -1, -1};
    party.SetCopyAtraList(dungeon, floor, slots);

    const int depth = floor >= GetDungeonRow(dungeon).middle ? kAnyLateFloor : kAnyEarlyFloor;
    std::vector<int> left;
    for (int i = 0; i < static_cast<int>(std::size(party.piece[dungeon])); i++) {
        const Piece& piece = party.piece[dungeon][i];
        // An index goes in once for each copy left, so plentiful pieces are drawn more often.
        // Erasing a drawn entry keeps one floor from listing more copies than there are; the
        // party's own count is not changed here.
        if (piece.number >= 0 && piece.floor == depth)
            left.insert(left.end(), static_cast<size_t>(std::max(piece.left, 0)), i);
    }
    int count = 0;
    for (const int slot : slots) {
        if (slot >= 0) list[count++] = slot;
        // Reserved slots yield nothing once the pool is empty, so the result can be shorter than
        // the number of slots taken. kPieceToChoose has to stay negative, or the line above would
        // list it as well.
        if (slot != CDngStatusData::kPieceToChoose || left.empty()) continue;
        const auto drawn = left.begin() + RandomBelow(static_cast<int>(left.size()));
        list[count++] = *drawn;
        left.erase(drawn);
    }
    return count;
}
