#include "party/trial_game.h"

#include <algorithm>

#include "party/journey.h"
#include "party/melting_items.h"
#include "party/names.h"
#include "party/save_data.h"

static constinit CSaveData story{};
static bool isTrial = false;
static bool storyWaits = false;

// A story has begun once somebody was somewhere.
static bool HasBegun(const CSaveData& record) {
    return std::ranges::any_of(record.visits, [](int16_t visits) { return visits > 0; });
}

// What belongs to a game, but isn't in its record. For the things in its bag no time has passed yet, and nobody has
// been carried home.
static void ForgetLastGame() {
    ItemVolumeStep = {};
    Journey.lost = -1;
}

void BeginTrialGame() {
    if (!isTrial && HasBegun(*SaveData)) {
        story = *SaveData;
        storyWaits = true;
        SaveData->Initialize();
        std::ranges::copy(story.config, SaveData->config);
        GlobalNameInit();
        ForgetLastGame();
    }
    isTrial = true;
}

void BringBackStory() {
    if (!storyWaits) return;
    *SaveData = story;
    BeginStory();
}

void BeginStory() {
    isTrial = storyWaits = false;
    ForgetLastGame();
}

bool IsTrialGame() { return isTrial; }

bool HasGameBegun() { return HasBegun(*SaveData); }
