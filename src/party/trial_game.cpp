#include "party/trial_game.h"

#include <algorithm>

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

void BeginTrialGame() {
    if (!isTrial && HasBegun(*SaveData)) {
        story = *SaveData;
        storyWaits = true;
        SaveData->Initialize();
        std::ranges::copy(story.config, SaveData->config);
        GlobalNameInit();
        ItemVolumeStep = {};
    }
    isTrial = true;
}

void BringBackStory() {
    if (!storyWaits) return;
    *SaveData = story;
    BeginStory();
}

// For the things in its bag no time has passed yet.
void BeginStory() {
    isTrial = storyWaits = false;
    ItemVolumeStep = {};
}

bool IsTrialGame() { return isTrial; }

bool HasGameBegun() { return HasBegun(*SaveData); }
