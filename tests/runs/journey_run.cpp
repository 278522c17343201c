// The whole journey as one game: from the title to the end, and on into the Garden.
//
// Each chapter's own run tells what it does. Pieces of the towns come by development keys, and who has come to the last
// floors has what one has there by then; everything else goes by the controllers, and the record is one game's. It
// takes some minutes: GAME_JOURNEY=3 ends it behind Quessa, the third chapter from 0.

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

#include "party/save_data.h"
#include "platform/clock.h"
#include "runs/chapters.h"
#include "runs/story_player.h"
#include "runs/town_player.h"

namespace {

constexpr struct {
    const char* name;
    Play (*tell)();
} kChapters[] = {{"Brellin", TellOfBrellin},       {"Tavoraki", TellOfTavoraki}, {"Vovazi", TellOfVovazi},
                 {"Quessa", TellOfQuessa},         {"Rorezo", TellOfRorezo},     {"Road's End", TellOfRoadsEnd},
                 {"the Garden", ReturnAfterTheEnd}};

Play GoAllTheWay() {
    const char* last = std::getenv("GAME_JOURNEY");
    int number = 0;
    FightsGreatOnes = true;
    co_await BeginNewGame();
    for (const auto& chapter : kChapters) {
        const int64_t start = VBlankCount();
        co_await chapter.tell();
        const CDngStatusData& party = *SaveData->GetDngStatus();
        std::printf("JOURNEY %s: %.1f minutes, %d members, %d coins\n", chapter.name,
                    static_cast<double>(VBlankCount() - start) / 3600, party.partySize, party.money);
        if (last && number++ == std::atoi(last)) co_return;
    }
}

}  // namespace

// For whoever changes what the chapters share. ./test plays each by itself.
TEST(Run, DISABLED_Journey) { PlayGame("journey", GoAllTheWay); }
