/*
 * Frees the monster slots and answers questions about them: how many are taken, whose event is
 * done, and which body a sphere touches.
 */
#include "battle/monster_record.h"

#include <algorithm>

#include "graphics/vecmath.h"

constinit CMonstorUnit MainMonstorUnit;

void CMonstorUnit::CleanSlot(int number) {
    slot[number] = {};
    scriptBusy[number] = 0;
    // The arena is emptied but stays with the slot. A slot may have none yet.
    if (scriptArena[number]) scriptArena[number]->Clear();
    bodyCol[number] = {};
    dmgCol[number] = {};
    movCol[number] = {};
    sound[number] = {};
    // The line above leaves zeros here, and 0 would pass for a sound; -1 is none.
    std::ranges::fill(sound[number].se, -1);
    shot[number] = {};
    shot2[number] = {};
    guard[number] = {};
}

void CMonstorUnit::CleanViewMonstor(int mode) {
    for (int i = 0; i < kMonsters; i++) CleanSlot(i);
    bin2Mode = mode;
    liveCount = eventRequest = 0;
}

int CMonstorUnit::GetMonstorNum() const {
    return static_cast<int>(
        std::ranges::count_if(slot, [](const auto& s) { return s.state != MONSTOR_STATUS::kFree; }));
}

int CMonstorUnit::CheckEventFlag2() {
    for (MONSTOR_STATUS& monster : slot) {
        // Clearing the mark reports each event once. If two monsters are done, the second is found
        // by the next call.
        if (monster.state != MONSTOR_STATUS::kAwake || !monster.eventDone) continue;
        monster.eventDone = 0;
        return monster.eventNo;
    }
    return -1;
}

void CMonstorUnit::AllBin2() {
    static constexpr int kTime = 300;
    for (MONSTOR_STATUS& monster : slot) monster.bin2Timer = kTime;
}

const Vector* CMonstorUnit::TouchedBody(const Vector& centre, float radius) const {
    for (int i = 0; i < kMonsters; i++) {
        if (!slot[i].IsThere()) continue;
        const MONSTOR_BODY_COL& body = bodyCol[i];
        for (int sphere = 0; sphere < MONSTOR_BODY_COL::kSpheres; sphere++) {
            // Radii add up: 3 and 5 touch at a distance of 8 or less.
            if (body.used[sphere] && DistVector(body.pos[sphere], centre) <= radius + body.radius[sphere]) {
                return &body.pos[sphere];
            }
        }
    }
    return nullptr;
}
