/*
 * Works out the message that names a town's piece, and whether a town stands empty after its parts
 * were taken away.
 */
#include "party/town_pieces.h"

#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "party/town_rows.h"

int GetAtraMsgNo(int town, int piece) {
    static constexpr int kFirstMessage = 1000, kMessagesOfTown = 200;
    static constexpr int kFirstPersonPiece = 80;

    const EDITATRA_DATA* data = GetEditAtraData(town, piece);
    if (data == nullptr) return kNoPieceName;
    // Piece 85 of town 2 with message 3 gives 1000 + 400 + 3, and 40 twice, as it is past both
    // limits: 1483.
    int message = kFirstMessage + kMessagesOfTown * town + data->message;
    // Parts, things and people lie in blocks of forty.
    if (piece >= kFirstChip) message += 40;
    if (piece >= kFirstPersonPiece) message += 40;
    const TownRow::Named& named = GetTownRow(town).named;
    if (piece == named.kind) {
        // Until the variable is above 0, the piece keeps its ordinary name.
        const int name = SaveData->GetGameIntFlag(named.variable);
        if (name > 0) message += name + named.message;
    }
    return message;
}

bool IsTakenAway(int town, const CEditPartsInfo& parts) {
    const SV_TOWN* const record = GetTownRow(town).canBeTakenAway ? SaveData->GetGrdData(town) : nullptr;
    return record && record->requestEvent && parts.GetNextParts(-1) < 0;
}
