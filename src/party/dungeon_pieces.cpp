// On which floors of a dungeon the pieces of its town lie.

#include <algorithm>
#include <vector>

#include "core/numbers.h"
#include "party/dungeon_finds.h"
#include "party/save_data.h"
#include "party/town_tables.h"

namespace {

using Piece = CDngStatusData::Piece;
constexpr int kAnyEarlyFloor = -1, kAnyLateFloor = -2;
constexpr int kRoadsEnd = 5;
constexpr int kLot = 5;  // a find of many

// The kinds of parts that lie early, with all that belongs to them. Of `some` only a few do.
struct EarlyParts {
    struct {
        int first, last;
    } kinds[4];
    int some = -1, finds = 0;

    bool Has(int kind) const {
        return std::ranges::any_of(kinds, [kind](const auto& run) { return kind >= run.first && kind <= run.last; });
    }
};
constexpr EarlyParts kEarly[kRoadsEnd] = {
    {{{0, 3}, {9, 13}, {-1, -1}, {-1, -1}}, 14, 4}, {{{0, 3}, {8, 8}, {10, 11}, {15, 17}}},
    {{{0, 3}, {10, 10}, {12, 13}, {-1, -1}}},       {{{0, 3}, {8, 11}, {-1, -1}, {-1, -1}}, 13, 1},
    {{{0, 0}, {3, 8}, {13, 13}, {-1, -1}}},
};

// Somebody to meet where nothing haunts.
constexpr struct {
    int dungeon, piece, floor;
} kMeetings[] = {{0, 94, 8}, {2, 86, 9}, {2, 90, 9}, {3, 88, 9}, {3, 89, 9}};

std::vector<Piece> PiecesOfTown(int town) {
    std::vector<Piece> pieces;
    auto add = [&](int piece, int floor) {
        for (const auto& meeting : kMeetings) {
            if (meeting.dungeon == town && meeting.piece == piece) floor = meeting.floor;
        }
        pieces.push_back({piece, floor, 1});
    };
    for (int kind = 0; kind < kPartKinds; kind++) {
        const EDITPARTS_DATA& part = *GetEditAtraPartsData(town, kind);
        if (part.count == 0) continue;
        const int floor = kEarly[town].Has(kind) ? kAnyEarlyFloor : kAnyLateFloor;
        for (const EDITPARTS_ELEMENT& element : part.element) {
            if (element.id >= 0) add(kFirstChip + element.id, floor);
        }
        const int finds = part.lot > 0 ? part.count / kLot : 1;
        for (int i = 0; i < finds; i++) {
            add(kind, kind == kEarly[town].some && i < kEarly[town].finds ? kAnyEarlyFloor : floor);
        }
    }
    return pieces;
}

// The story of the last road lies there in its order.
std::vector<Piece> PiecesOfTheRoad() {
    constexpr int kFirstLanternRoom = 19, kLastLanternRoom = 23, kPiecesOfFloor = 3;
    std::vector<Piece> pieces;
    for (int kind = 0; kind < kPartKinds; kind++) {
        const EDITPARTS_DATA& part = *GetEditAtraPartsData(kRoadsEnd, kind);
        if (part.count > 0) pieces.push_back({kind, 0, 1});
        for (const EDITPARTS_ELEMENT& element : part.element) {
            if (element.id >= 0) pieces.push_back({kFirstChip + element.id, 0, 1});
        }
    }
    std::ranges::stable_sort(pieces, {}, &Piece::number);
    int floor = 1, lying = 0;
    for (Piece& piece : pieces) {
        const bool lanternRoom = floor >= kFirstLanternRoom && floor <= kLastLanternRoom;
        piece.floor = floor;
        if (++lying < (lanternRoom ? 1 : kPiecesOfFloor)) continue;
        floor++;
        lying = 0;
    }
    return pieces;
}

}  // namespace

int chkAtraFloor(int dungeon, int floor) {
    static constexpr struct {
        int floor[5];
    } noEntryTbl[CDngStatusData::kPieceDungeons] = {{{4, 8, 11}}, {{4, 9, 12}}, {{5, 9, 12}},
                                                    {{5, 9, 13}}, {{4, 8, 11}}, {{19, 20, 21, 22, 23}}};
    return Within(dungeon, CDngStatusData::kPieceDungeons) && std::ranges::count(noEntryTbl[dungeon].floor, floor) == 0
               ? 1
               : 0;
}

void BtAtraListMake(int dungeon) {
    if (!Within(dungeon, CDngStatusData::kPieceDungeons)) return;
    CDngStatusData& party = SaveData->dngStatus;
    for (int floor = 0; floor < CDngStatusData::kPieceFloors; floor++) {
        if (party.GetMaxAtraNum(dungeon, floor) > 0) return;
    }

    // A random floor from `first` on, below `end`, that still has room; when there is none the piece stays away.
    auto dealTo = [&](int first, int end) {
        std::vector<int> room;
        for (int floor = first; floor < end; floor++) {
            if (chkAtraFloor(dungeon, floor + 1) && party.GetMaxAtraNum(dungeon, floor) < CDngStatusData::kPieceSlots)
                room.push_back(floor);
        }
        if (room.empty()) return;
        const int floor = room[static_cast<size_t>(RandomBelow(static_cast<int>(room.size())))];
        party.SetGetAtra(dungeon, floor, CDngStatusData::kPieceToChoose);
    };
    const std::vector<Piece> pieces = dungeon == kRoadsEnd ? PiecesOfTheRoad() : PiecesOfTown(dungeon);
    const int count = std::min<int>(static_cast<int>(pieces.size()), std::size(party.piece[dungeon]));
    for (int i = 0; i < count; i++) {
        const Piece& piece = party.piece[dungeon][i] = pieces[static_cast<size_t>(i)];
        if (piece.floor > 0) party.SetGetAtra(dungeon, piece.floor - 1, i);
    }
    // Early floors end before the middle; late ones begin behind it.
    const int middle = CenterFloorTbl[dungeon];
    for (int i = 0; i < count; i++) {
        if (pieces[static_cast<size_t>(i)].floor == kAnyEarlyFloor) dealTo(0, middle - 1);
    }
    for (int i = 0; i < count; i++) {
        if (pieces[static_cast<size_t>(i)].floor == kAnyLateFloor) dealTo(middle, MaxFloorTbl[dungeon] - 1);
    }
}

int BtAtraFloorCyoice(int dungeon, int floor, int (&list)[CDngStatusData::kPieceSlots]) {
    std::ranges::fill(list, -1);
    if (!Within(dungeon, CDngStatusData::kPieceDungeons)) return 0;
    const CDngStatusData& party = SaveData->dngStatus;
    int32_t slots[CDngStatusData::kPieceSlots] = {-1, -1, -1, -1, -1, -1, -1, -1};
    party.SetCopyAtraList(dungeon, floor, slots);

    const int depth = floor > CenterFloorTbl[dungeon] - 1 ? kAnyLateFloor : kAnyEarlyFloor;
    std::vector<int> left;
    for (int i = 0; i < static_cast<int>(std::size(party.piece[dungeon])); i++) {
        const Piece& piece = party.piece[dungeon][i];
        if (piece.number >= 0 && piece.floor == depth)
            left.insert(left.end(), static_cast<size_t>(std::max(piece.left, 0)), i);
    }
    int count = 0;
    for (const int slot : slots) {
        if (slot >= 0) list[count++] = slot;
        if (slot != CDngStatusData::kPieceToChoose || left.empty()) continue;
        const auto drawn = left.begin() + RandomBelow(static_cast<int>(left.size()));
        list[count++] = *drawn;
        left.erase(drawn);
    }
    return count;
}
