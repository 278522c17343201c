/*
 * Turns the rows of gifts into Gift records, and counts how often the party holds a thing.
 * ReadGifts runs the included rows against a GiftReader, which reads the words of a row from left
 * to right and adds one Gift for it. CountAll needs none of this: it looks at the party's record
 * as it is at that moment.
 */
#include "runs/gift_list.h"

#include <algorithm>
#include <iterator>
#include <ostream>

#include "party/item_numbers.h"
#include "party/save_data.h"

void PrintTo(const Gift& gift, std::ostream* out) { *out << gift.place << ", " << gift.who; }

namespace {

class GiftReader {
public:
    std::vector<Gift> gifts;

    void gift(const char* place, const char* who, auto... words) {
        Gift& gift = gifts.emplace_back(Gift{.place = place, .who = who});
        const int row[] = {static_cast<int>(words)...};
        auto* list = &gift.gives;
        for (size_t i = 0; i < std::size(row); i++) {
            const auto word = static_cast<GiftWord>(row[i]);
            // This word and "by" take no number and only change where the later ones go: thing 5
            // when hour 1 by scene 12 gives {thing, 5}, waits for {hour, 1}, and sets both number
            // and scene to 12.
            if (word == GiftWord::when) {
                list = &gift.when;
            } else if (word == GiftWord::by) {
                list = nullptr;
            } else if (list) {
                list->emplace_back(word, row[++i]);
            } else if (word == GiftWord::told) {
                gift.scene = row[++i];
            } else if (word == GiftWord::at) {
                gift.x = static_cast<float>(row[++i]);
                gift.z = static_cast<float>(row[++i]);
            } else {
                gift.by = word;
                gift.number = row[++i];
                // This overwrites the scene, so "told" counts only if it comes later in the row.
                if (word == GiftWord::scene || word == GiftWord::hole) gift.scene = gift.number;
            }
        }
    }
    void again(auto...) {}
};

}  // namespace

std::vector<Gift> ReadGifts() {
    using enum Item::Number;
    using enum GiftWord;
    GiftReader in;
#include "party/gifts.rows.inc"
    return in.gifts;
}

int CountAll(int thing) {
    const CDngStatusData& party = *SaveData->GetDngStatus();
    // The map is a field of its own, not looked for in the bag.
    if (thing == Item::RoadMap) return party.worldMap;
    int count = static_cast<int>(std::ranges::count(party.pack.number, thing)) +
                static_cast<int>(std::ranges::count(party.attach, thing, &ATTACH_LIST::number));
    for (const auto& weapons : party.weapon) {
        count += static_cast<int>(std::ranges::count(weapons, thing, &WEAPON_HAVE::number));
    }
    return count;
}
