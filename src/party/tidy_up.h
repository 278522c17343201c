// Tidying up: things of a group lie together, by number, and gaps at the end.
//
// When everything is in order already, the next group comes first: pressing the button again goes through them.

#pragma once

#include "party/held_item.h"

class CDngStatusData;

// How a list is sorted. Each list keeps its own, so that tidying one doesn't turn the other.
class CTidyUp {
public:
    enum What { kItems, kAttachments };
    constexpr explicit CTidyUp(What sorted) : what(sorted) {}

    // `number(slot)` tells what lies there, `swap(a, b)` exchanges two slots. 1: something moved.
    template <typename Number, typename Swap>
    int Sort(int count, Number number, Swap swap) {
        for (int turn = 0; turn < Groups(); turn++) {
            int moved = 0;
            for (int a = 0; a < count; a++) {
                for (int b = a + 1; b < count; b++) {
                    if (!LiesBehind(number(a), number(b))) continue;
                    swap(a, b);
                    moved = 1;
                }
            }
            if (moved != 0) return 1;
            TurnGroups();
        }
        return 0;
    }

private:
    int Groups() const;
    int RankOf(int item) const;
    bool LiesBehind(int a, int b) const;
    void TurnGroups();

    What what;
    int first = 1;  // the group that comes first
};

// The bag, without what lies beyond it; and the 40 attachments. Null: nothing happens.
int SeitonItemBoard(ITEM_PACK* pack);
int SeitonAttachBoard(ATTACH_LIST* list);

// A tool that broke has left a gap, behind which nobody would look for the next one. What is in hand stays there.
void CloseGapsBetweenTools(CDngStatusData& party);

// Elements and keepsakes 1, values 2, gems 3, families 4, the rest 5.
int GetAttachKind(int item);
