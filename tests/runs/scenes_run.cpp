// Plays the scenes of the towns, in towns that were built in many ways, and looks at each balloon: is the speaker's
// face in the picture, and nothing before it? Does everybody stand on the ground? And can the hero walk away
// afterwards?
//
// SCENES_TOWN=0 to 4 plays one town, SCENES_LAYOUT=n says how it is built: 0 as planned, others by dice from their
// number; SCENES_HOUSES="1 750 800 0" sets down kind 1 there, not turned, and nothing else. SCENES="13 200" plays only
// those, SCENES_SHOW=1 shows each balloon as a picture. The test ByDice plays many layouts, SCENES_FROM=1 to
// SCENES_TO=200.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <set>

#include "actors/poly_query.h"
#include "event/event_local.h"
#include "game/mode_machine_local.h"
#include "graphics/framebuffer.h"
#include "graphics/render_state.h"
#include "graphics/screen_fade.h"
#include "graphics/vecmath.h"
#include "party/journey.h"
#include "party/parts_catalogue.h"
#include "party/save_data.h"
#include "platform/gs.h"
#include "runs/town_player.h"
#include "town/ground/edit_ground.h"
#include "town/people/villagers.h"
#include "town/town_local.h"
#include "town/town_mode.h"
#include "town/town_world.h"

namespace {

// One row of the table below. The rows are filled by position, so a new field belongs at the end
// with a default, as with the last three, where -1 matches no scene. A row that stops early, such
// as that of rorezo, keeps those defaults.
struct Town {
    const char* name;
    // Where this is true, the scene in question must stand last in `scenes`: PlayMany takes the
    // last entry away for all layouts but its final one.
    bool lastOneLeaves;       // the town, or the game
    // A number from 200 up belongs to the house of kind number - 200, and PlayTown skips it where
    // no such house stands: 207 needs kind 7.
    std::vector<int> scenes;  // entries of its script
    // One try at setting down for each entry, so a kind that is listed twice, like 8 in tavoraki,
    // can stand there twice.
    std::vector<int> houses;  // kinds that the dice set down, and how many of them
    // Pairs of a kind and how many of it to try: {13, 6} asks for six of kind 13.
    std::vector<std::pair<int, int>> others;
    std::vector<std::pair<float, float>> stages;  // where somebody would least expect a house
    int sails = -1;                               // the scene in which one isn't on the ground, but on board
    int wantsButtons = -1;                        // the one whose buttons nobody presses in time here
    int byLantern = -1;                           // the one that needs a lantern
};

// The index is the number of the town: SCENES_TOWN and the towns in kFound choose by it, EnterTown
// presses Right that many times, and PlayMany compares it with MapNo. So the order of the rows
// can't change by itself.
const Town kBuiltTowns[] = {
    {"brellin",
     true,
     {10, 11, 12, 13, 14, 16, 17, 131, 200, 201, 202, 203, 204, 205, 206, 207, 18},
     {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12},
     {{13, 6}, {15, 6}, {14, 4}},
     {{50, 550}, {100, 650}, {150, 550}, {50, 450}, {700, 50}, {650, 100}},
     -1,
     207,
     18},
    {"tavoraki",
     false,
     {10, 11, 12, 16, 131, 200, 201, 202, 203, 204, 205, 206, 207, 214},
     {0, 1, 2, 3, 4, 5, 6, 7, 8, 8, 9, 11, 12, 13, 14},
     {{15, 4}, {10, 4}},
     {{1600, 650}, {1550, 750}, {350, 1750}, {850, 1450}, {650, 2450}}},
    {"vovazi",
     false,
     {10, 12, 13, 14, 16, 131, 200, 201, 202, 203, 204, 205, 206, 207, 208, 209},
     {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11},
     {{12, 6}, {13, 4}},
     {{50, 350}, {100, 250}, {750, 350}, {1250, 350}}},
    {"quessa",
     false,
     {10, 11, 12, 13, 14, 15, 16, 131, 200, 201, 202, 203, 204, 205, 206, 207},
     {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12},
     {{13, 6}},
     {{50, 750}, {150, 750}, {100, 650}, {100, 850}, {350, 1350}, {250, 1350}},
     11},
    {"rorezo",
     true,
     {10, 12, 13, 14, 131, 203, 204, 209, 210, 16},
     {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13},
     {},
     {{216, 414}, {198, 400}, {20, 216}}},
};

struct House {
    int kind;
    float x, z;
    int turns = 0;
};

}  // namespace

// --- Building by dice

static void BuildByDice(const Town& town, unsigned seed) {
    CEditGround& ground = *TownWorld.pEditGround;
    // Spreads neighbouring layouts apart: 1 starts from 7936 and 2 from 15855.
    std::minstd_rand dice(seed * 7919 + 17);
    const auto below = [&dice](int n) { return static_cast<int>(dice() % static_cast<unsigned>(n)); };
    ground.Clear();
    std::vector<Vector> middles;
    // The list of areas ends at the first null.
    for (const CEditArea* const area : ground.area) {
        if (!area) break;
        for (int cell = 0; cell < area->GetWidth() * area->GetHeight(); cell++) {
            // Cells are counted row by row: with a width of 10, cell 23 is column 3 in row 2. Half
            // a unit more on both axes leads from the corner of the cell to its middle.
            Vector at = area->GetPos(cell % area->GetWidth(), 0, cell / area->GetWidth());
            at.x += area->GetUnitSize() / 2;
            at.z += area->GetUnitSize() / 2;
            middles.push_back(at);
        }
    }
    std::vector<Vector> doors;  // and the ground before them
    // Chooses a place that is likely to get in the way. Of ten throws, 0 and 1 take one of the
    // town's stages, 2 to 6 the ground before a house that already stands, and 7 to 9 the middle
    // of any cell.
    const auto place = [&]() -> Vector {
        const int luck = below(10);
        if (luck < 2) {
            const auto& [x, z] = town.stages[static_cast<size_t>(below(static_cast<int>(town.stages.size())))];
            return {x, 0, z, 1};
        }
        // As long as no house stands there are no doors, and these throws fall through to the
        // cells.
        if (luck < 7 && !doors.empty()) return doors[static_cast<size_t>(below(static_cast<int>(doors.size())))];
        return middles[static_cast<size_t>(below(static_cast<int>(middles.size())))];
    };
    // Tries up to 30 places, because many are taken or don't suit the kind. If none will do, the
    // kind is left out without a word, for a layout by dice needn't be complete.
    const auto setDown = [&](int kind) {
        for (int tries = 0; tries < 30; tries++) {
            const Vector at = place();
            // The turn is thrown from -1 to 2. A negative slot means that the part can't stand
            // there, and the next try throws both place and turn anew.
            const int slot = ground.SetMapParts(kind, at, below(4) - 1);
            if (slot < 0) continue;
            const CMapParts& part = ground.parts[slot];
            const float turn = part.GetRotation().y, unit = part.unit_size > 0 ? part.unit_size : 100;
            // Three points straight ahead of the part, by the way it is turned. With turn 0 and a
            // unit of 100, a house at 750, 800 gives x 751 and z 951, 1001 and 1051. The 1 that is
            // added moves a point off a line between two cells.
            for (const float far : {1.5f, 2.0f, 2.5f}) {
                const Vector& middle = part.GetPosition();
                doors.push_back({middle.x + std::sin(turn) * far * unit + 1, middle.y,
                                 middle.z + std::cos(turn) * far * unit + 1, 1});
            }
            return;
        }
    };
    // A shuffled copy, since the first ones find the most room: in a fixed order the same kinds
    // would be crowded out time and again.
    std::vector<int> houses = town.houses;
    std::shuffle(houses.begin(), houses.end(), dice);
    for (const int kind : houses) {
        // The throw is 0 once in twelve, and then the house is left out, so that scenes are also
        // played in towns that lack something.
        if (below(12)) setDown(kind);  // some are put away
    }
    for (const auto& [kind, count] : town.others) {
        for (int i = 0; i < count; i++) setDown(kind);
    }
    // Done once, after the last part is down, as in Build.
    ground.RemakeGrid();
    ground.MakePartsBox();
}

// Sets down just these houses, in their order. Unlike BuildByDice it gives up when one can't stand
// where it was put, because a layout that was written down means nothing with a house missing.
static void Build(const std::vector<House>& houses) {
    TownWorld.pEditGround->Clear();
    for (const House& house : houses) {
        if (TownWorld.pEditGround->SetMapParts(house.kind, {house.x, 0, house.z, 1}, house.turns) < 0)
            GiveUp("it can't stand there: " + std::to_string(house.kind));
    }
    TownWorld.pEditGround->RemakeGrid();
    TownWorld.pEditGround->MakePartsBox();
}

// --- Looking at a balloon

static std::vector<const CCharacter*> WhoIsSeen() {
    std::vector<const CCharacter*> people;
    for (int i = 0; i < kVillagerSlots; i++) {
        if (EdVillager[i].CheckDraw() && EdVillager[i].appears && EventCast.npc_switches[i].draw)
            people.push_back(&EdVillager[i]);
    }
    if (EventCast.main_switches.draw) people.push_back(&TownWorld.MainChara);
    return people;
}

static Vector FaceOf(const CCharacter& who) {
    Vector face;
    who.GetWorldPosition(face);
    face.y += who.FaceHeight();
    return face;
}

// What was drawn there is nearer than the point by more than so much.
static bool IsHidden(const Vector& point, float before) {
    const Vector& eye = TownWorld.NowCamera->pos;
    const float distance = DistVector(eye, point);
    // So close to the eye there is no room for anything to stand that far before the point.
    if (distance <= before) return false;
    Vector nearer;
    // A step along the line of sight: with a distance of 90 and 9 before, a tenth of the way to
    // the eye.
    Lanes(nearer) = Lanes(point) + (Lanes(eye) - Lanes(point)) * (before / distance);
    nearer.w = 1;
    ScreenPoint at, limit;
    MGRotTransPers2D(at, point, 0);
    MGRotTransPers2D(limit, nearer, 0);
    // What lies outside the picture counts as hidden. This also keeps the read below within the
    // buffer.
    if (at.x < 0 || at.x >= 640 || at.y < 0 || at.y >= 448) return true;
    uint32_t depth = 0;
    // One pixel of depth. The projection counts 448 lines, the buffer half as many, hence y / 2.
    GsReadImage(mgZBufferAdr, kFieldWidth / 64, kPSMZ24, at.x, at.y / 2, 1, 1,
                std::as_writable_bytes(std::span(&depth, 1)));
    // A greater depth is nearer to the eye. The mask keeps the 24 bits that this format has.
    return static_cast<int>(depth & 0xFFFFFF) > limit.z;
}

// Looks at five points, because a single one could be lost behind a thin post: the face itself, 3
// and 6 above it, and 2 to either side at a height of 3.
static bool IsFaceHidden(const CCharacter& who) {
    const Vector face = FaceOf(who);
    int hidden = 0;
    for (const auto& [aside, up] : {std::pair{0.0f, 0.0f}, {0, 3}, {0, 6}, {2, 3}, {-2, 3}}) {
        const Vector& eye = TownWorld.NowCamera->pos;
        // The heading from the face to the eye. A step by its cosine in x and its negative sine in
        // z goes across the line of sight: if the eye is straight ahead in z, the angle is 0 and
        // the step goes along x.
        const float a = std::atan2(eye.x - face.x, eye.z - face.z);
        // With 9 to spare, the speaker's own head and hair don't count as something before the
        // face.
        hidden += IsHidden({face.x + std::cos(a) * aside, face.y + up, face.z - std::sin(a) * aside, 1}, 9);
    }
    // One point of the five may still show, and the face counts as hidden; with two in sight it
    // doesn't.
    return hidden >= 4;
}

// Gives the first fault that it finds as text, or an empty string, which Note takes for no fault.
// The order matters: the depth is read only once the speaker is known to be in the picture.
static std::string LookAtFace(const CCharacter& speaker, const ClsMes& window) {
    const std::vector<const CCharacter*> people = WhoIsSeen();
    // Somebody who isn't drawn can speak, and then there is no face to look for.
    if (std::ranges::find(people, &speaker) == people.end()) return "";  // a voice
    ScreenPoint at;
    const int ahead = MGRotTransPers2D(at, FaceOf(speaker), 0);
    // The face must be before the camera and at least 16 inside the edges of the picture of 640 by
    // 448.
    if (!ahead || at.x < 16 || at.x > 624 || at.y < 16 || at.y > 432) return "the speaker isn't in the picture";
    if (IsFaceHidden(speaker)) return "something hides the speaker";
    for (const CCharacter* const who : people) {
        const Vector head = FaceOf(*who);
        // Heads behind the camera, or farther from it than 130, may be covered.
        if (!MGRotTransPers2D(at, head, 0) || DistVector(TownWorld.NowCamera->pos, head) > 130) continue;
        const RECT& box = window.frame;
        if (at.x > box.x && at.x < box.x + box.w && at.y > box.y && at.y < box.y + box.h)
            return who == &speaker ? "the balloon covers the speaker" : "the balloon covers a face";
    }
    return "";
}

// Compares everybody's height with the floor that is found beneath him, and tells of the first one
// who is off by 1.5 or more. An empty string means that they all stand well.
static std::string LookAtFeet() {
    for (const CCharacter* const who : WhoIsSeen()) {
        const Vector at = who->GetPosition();
        if (at.y < -300) continue;                                                  // it fell into the hole
        if (who->model && who->model->isReference && who->model->parent) continue;  // carried
        CCPoly polys[400];
        // The greater corner comes first. The box is 60 wide and reaches from 200 above the feet
        // to 1000 below, so that it holds the floor also for somebody who floats high.
        const CBoxVu0 box{{at.x + 30, at.y + 200, at.z + 30, 1}, {at.x - 30, at.y - 1000, at.z - 30, 1}};
        const auto count = static_cast<size_t>(TownWorld.pEditGround->PickUpPoly(polys, box, 0));
        CCPoly floor;
        Vector foot;
        // The search starts 6 above the feet, or a floor into which somebody has sunk a little
        // would be missed.
        const Vector from{at.x, at.y + 6, at.z, 1};
        char text[120];
        const bool found = GetFootPoly(floor, foot, std::span(polys).first(count), from, 1000, 0);
        if (found && std::abs(foot.y - at.y) < 1.5f) continue;
        // The hero is -1, a villager his index in EdVillager. The cast holds because WhoIsSeen
        // gives nobody else.
        const auto number =
            who == &TownWorld.MainChara ? -1 : static_cast<int>(static_cast<const CNPCharacter*>(who) - EdVillager);
        // A ground at -9999 in the text means that none was found.
        std::snprintf(text, sizeof text, "%d stands at %.0f %.1f %.0f, the ground is at %.1f", number, at.x, at.y, at.z,
                      found ? foot.y : -9999);
        return text;
    }
    return "";
}

// Whether the camera stands within the walls of a house. The walls are given as the house itself
// sees them, so the eye is first moved and turned into its view.
static std::string LookAtEye() {
    const Vector& eye = TownWorld.NowCamera->pos;
    for (const CMapParts& part : TownWorld.pEditGround->parts) {
        // Empty slots, parts that are left out, other kinds of ground and parts without a
        // collision frame have no walls to ask about.
        if (part.number < 0 || part.leftOut || part.ground_type != kGroundPlain || !part.collisionFrame) continue;
        if (part.ChangeAltData()) continue;
        const float turn = part.GetRotation().y;
        const float dx = eye.x - part.GetPosition().x, dz = eye.z - part.GetPosition().z,
                    y = eye.y - part.GetPosition().y;
        // Turns the offset back by the part's rotation. For a quarter turn the sine is 1 and the
        // cosine 0: an eye 100 away along x comes out at x 0 and z 100, straight before the house,
        // which agrees with the doors in BuildByDice.
        const float x = dx * std::cos(turn) - dz * std::sin(turn), z = dx * std::sin(turn) + dz * std::cos(turn);
        const CBoxVu0& walls = part.walls;
        if (x > walls.min.x && x < walls.max.x && z > walls.min.z && z < walls.max.z && y > walls.min.y &&
            y < walls.max.y)
            return "the eye is inside " + std::to_string(part.catalogue_kind);
    }
    return "";
}

// --- Playing

static std::set<std::string> said;
// Counts repeated faults too, which `said` keeps from being printed twice. The tests expect it to
// be 0 at the end.
static int faults;

// Counts and prints a fault, and returns whether there was one. It can be handed the result of a
// look directly, since an empty text does nothing.
static bool Note(const std::string& what, int scene, unsigned layout, const char* town) {
    if (what.empty()) return false;
    faults++;
    char text[240];
    std::snprintf(text, sizeof text, "%s layout %u scene %d message %d: %s", town, layout, scene,
                  TownWorld.EditEventMes1.openMessage, what.c_str());
    if (said.insert(text).second) std::printf("FAULT %s\n", text);
    // So that the line is out even if the game is ended hard later on.
    std::fflush(stdout);
    return true;
}

// What stands around, for who looks for the cause.
static void TellSurroundings() {
    const Vector& eye = TownWorld.NowCamera->pos;
    std::printf("EYE %.0f %.0f %.0f\n", eye.x, eye.y, eye.z);
    for (const CCharacter* const who : WhoIsSeen()) {
        const Vector& at = who->GetPosition();
        std::printf("SEEN at %.0f %.1f %.0f\n", at.x, at.y, at.z);
    }
    for (const CMapParts& part : TownWorld.pEditGround->parts) {
        const Vector& at = part.GetPosition();
        if (part.number < 0 || std::hypot(at.x - eye.x, at.z - eye.z) > 250) continue;
        std::printf("NEAR kind %d at %.0f %.0f %.0f turned %d, left out: %d\n", part.catalogue_kind, at.x, at.y, at.z,
                    part.GetRotY(), part.leftOut);
    }
}

// Starts a scene and plays it to its end, pressing what is needed, and looks once at each page of
// text that stands still. It returns when the hero has walked freely for 130 frames in a row, or
// at once when the game leaves the town. Each look is framed by LookAway(false), some frames of
// waiting and LookAway(true).
static Play PlayScene(const Town& town, int scene, unsigned layout) {
    // kSlow counts turns of the loop below, and the frames that pass in waits within it aren't
    // among them. kUntilWhole is how many frames go by before a look at the picture.
    constexpr int kSlow = 20000, kUntilWhole = 3;
    // 1 shows each balloon, more than 1 also a picture every 60 frames.
    const int show = Asked("SCENES_SHOW", 0);
    // In these two scenes somebody is off the ground on purpose, and LookAtFeet would complain.
    const bool climbs = scene == 13 || scene == 207;
    ClsMes& window = TownWorld.EditEventMes1;
    RunEvent(scene);
    co_await Wait(2);
    // `still` counts the frames for which a page has stood, `balloons` numbers the pictures, and
    // `quiet` counts how long the hero has been free.
    int still = 0, balloons = 0, quiet = 0;
    bool fishes = false;
    std::set<std::string> seen;
    for (int frame = 0; quiet < 130; frame++) {
        if (frame == kSlow) GiveUp("the scene doesn't end: " + std::to_string(scene));
        if (mode != kModeTown) co_return;
        // A single busy frame starts the count again, so a short gap between two parts of a scene
        // isn't taken for its end.
        quiet = WalksInTown() ? quiet + 1 : 0;
        // The flight of the camera is looked at as well, between balloons too, on every eighth
        // frame and not while the picture is faded out.
        if (TownMode.GameMode == kTownEvent && frame > 0 && frame % 8 == 0 && !EdFadeOutCheck()) {
            const std::string eye = LookAtEye();
            // Once for each kind of house in a scene, as the camera may stay in it for many
            // frames.
            if (!eye.empty() && seen.insert(eye).second) {
                Note(eye, scene, layout, town.name);
                LookAway(false);
                co_await Wait(kUntilWhole);
                Show(std::to_string(layout) + "-" + std::to_string(scene) + "-eye" + std::to_string(seen.size()));
                LookAway(true);
            }
        }
        if (show > 1 && frame % 60 == 0) {  // flights, too
            LookAway(false);
            co_await Wait(12);
            Show(std::to_string(layout) + "-" + std::to_string(scene) + "-frame" + std::to_string(frame));
            LookAway(true);
        }
        const bool reads = TownMode.GameMode == kTownEvent && EventState.menu_mode == kEventMenuNone &&
                           (window.State() == kMesShown || window.State() == kMesPageEnd);
        still = reads ? still + 1 : 0;
        // This is true for one frame of a page. Buttons wait until `still` is above 2, so the look
        // comes before the press that turns the page.
        if (still == 2) {
            LookAway(false);
            co_await Wait(kUntilWhole);
            std::string fault;
            // A balloon without a tail points at nobody, and then no face is asked for.
            if (EventState.balloon && window.tailOn) fault = LookAtFace(*EventState.speaker, window);
            bool wrong = Note(fault, scene, layout, town.name);
            // With |= all the looks take place, even after one has found a fault.
            if (!climbs && scene != town.sails) wrong |= Note(LookAtFeet(), scene, layout, town.name);
            wrong |= Note(LookAtEye(), scene, layout, town.name);
            if (wrong || show) {
                co_await Wait(10);
                Show(std::to_string(layout) + "-" + std::to_string(scene) + "-" + std::to_string(balloons));
                if (wrong) TellSurroundings();
            }
            LookAway(true);
            balloons++;
        }
        // It is skipped like any scene.
        if (EventAfter.event_no == town.wantsButtons && frame % 600 == 599) {
            co_await Press(kPadStart);
            co_await Press(kPadCross);
        }
        // One look at the angler for the scene, after 60 frames. From then on Circle is pressed
        // instead of Cross.
        if (TownMode.GameMode == kTownFishing && !fishes) {
            fishes = true;
            LookAway(false);
            co_await Wait(60);
            const bool wrong = IsFaceHidden(TownWorld.MainChara);
            Note(wrong ? "something hides the angler" : "", scene, layout, town.name);
            if (wrong || show) Show(std::to_string(layout) + "-" + std::to_string(scene) + "-fishes");
            LookAway(true);
        }
        // In a menu the button changes every 24 frames, Cross first and then Start, because some
        // menus don't close on Cross alone.
        int button = EventState.menu_mode != kEventMenuNone && frame / 24 % 2 ? kPadStart : kPadCross;
        // Nothing is pressed once he walks, or Cross would begin something new with whoever stands
        // near. On a page he presses after the look, otherwise in the first 4 of 24 frames.
        const bool press = !quiet && (still > 2 || (!reads && frame % 24 < 4));
        if (TownMode.GameMode == kTownFishing) button = kPadCircle;
        // Held for 4 frames and let go for 4, since a button that stays down is pressed only once.
        co_await NextFrame{{.buttons = static_cast<uint16_t>(press && frame % 8 < 4 ? button : 0)}};
    }
}

// He came to the way down, a door or somebody's feast, and stays here.
static Play StayHere() {
    for (int i = 0; i < 4000 && !WalksInTown(); i++) {
        if (i % 1000 == 999) {  // skipped: it wants more than Cross
            co_await Press(kPadStart);
            co_await Press(kPadCross);
        }
        const int other = EventState.menu_mode != kEventMenuNone ? kPadStart : kPadDown;
        // The first press of each 32 frames moves the choice, with Down or in a menu with Start,
        // and the second, 16 frames later, confirms it. So a question is answered with something
        // other than its first choice, and he doesn't leave.
        const int button = i % 32 < 16 ? other : kPadCross;
        co_await NextFrame{{.buttons = static_cast<uint16_t>(i % 16 < 4 ? button : 0)}};
    }
    if (!WalksInTown())
        GiveUp("something doesn't end: event " + std::to_string(EventAfter.event_no) + ", mode " +
               std::to_string(TownMode.GameMode) + ", menu " + std::to_string(EventState.menu_mode) + ", message " +
               std::to_string(TownWorld.EditEventMes1.openMessage));
}

// Tries to bring the hero 100 away from where the scene left him, measured straight and flat, so
// that running in circles doesn't count. If he can't, that is noted as a fault, with a picture.
static Play WalkAway(const Town& town, int scene, unsigned layout) {
    const Vector from = TownWorld.MainChara.GetPosition();
    float farthest = 0;
    // The four straight ways come first, then the slanting ones. Whatever isn't named keeps the
    // resting value of the pad.
    const PadInput ways[] = {
        {.lx = 255},           {.ly = 255},          {.lx = 0}, {.ly = 0}, {.lx = 220, .ly = 220}, {.lx = 30, .ly = 30},
        {.lx = 220, .ly = 30}, {.lx = 30, .ly = 220}};
    // The way out of a basin has corners: there he goes to and fro.
    constexpr int kTries = 120;
    // Without a seed it throws the same in each run, so a hero who was stuck will be stuck again.
    std::mt19937 dice;
    for (size_t tries = 0; tries < kTries && farthest < 100; tries++) {
        // The eight ways in their order, then any of them by dice, for up to 90 frames each.
        const PadInput& way = ways[tries < std::size(ways) ? tries : dice() % std::size(ways)];
        for (int i = 0; i < 90 && farthest < 100; i++) {
            co_await NextFrame{way};
            // On his way he may set off a question or a scene of its own. It is ended there, and
            // the walk goes on.
            if (!WalksInTown()) co_await StayHere();
            const Vector& now = TownWorld.MainChara.GetPosition();
            farthest = std::max(farthest, std::hypot(now.x - from.x, now.z - from.z));
        }
    }
    if (farthest >= 100) co_return;
    char text[100];
    std::snprintf(text, sizeof text, "the hero can't walk away from %.0f %.0f %.0f", from.x, from.y, from.z);
    Note(text, scene, layout, town.name);
    LookAway(false);
    co_await Wait(14);
    Show(std::to_string(layout) + "-" + std::to_string(scene) + "-stuck");
    LookAway(true);
}

// Goes through the opening menu, one down and then `number` to the right, and presses Cross until
// the hero can walk.
static Play EnterTown(int number) {
    co_await Wait(60);
    co_await Press(kPadDown, 1);
    co_await Press(kPadRight, number);
    co_await Press(kPadCircle);
    LookAway(true);
    co_await PressUntil(kPadCross, WalksInTown, "the end of the arrival");
    co_await Wait(60);
}

// Builds the town if a layout is asked for, then plays the scenes one by one from the same place
// and with the same belongings. The lists come by value because a coroutine keeps its own copies
// of such parameters, while of a reference it would keep just the reference.
static Play PlayTown(int number, unsigned layout, std::vector<int> scenes, std::vector<House> built) {
    const Town& town = kBuiltTowns[number];
    // Layout 0 leaves the town as it was planned.
    if (layout) {
        built.empty() ? BuildByDice(town, layout) : Build(built);
        if (Asked("SCENES_SHOW", 0)) {
            // Select leads to the view from above, where the whole layout fits into a picture, and
            // a second Select leads back.
            co_await Press(kPadSelect);
            LookAway(false);
            co_await Wait(60);
            Show(std::to_string(layout) + "-above");
            LookAway(true);
            co_await Press(kPadSelect);
            co_await PressUntil(kPadCross, WalksInTown, "the ground");
        }
    }
    constexpr int kSheHasHerLantern = 5016;  // so that somebody waits for him in the evening
    StandOnOpenGround();                     // the gate may be built over
    // Taken after he was put on open ground, for each scene begins from here.
    const Vector gate = TownWorld.MainChara.GetPosition();
    // Static, so it is copied at the first call alone: in PlayMany, later layouts begin with the
    // same belongings as the first.
    static const CDngStatusData hadAtFirst = SaveData->dngStatus;
    for (const int scene : scenes) {
        SaveData->dngStatus = hadAtFirst;  // or the bag is full of gifts
        TownWorld.MainChara.SetPosition(gate);
        // Set for the one scene that needs it and cleared for the others.
        SaveData->SetGameFlag(kSheHasHerLantern, scene == town.byLantern);
        if (layout && scene == 10) continue;  // before anything was built
        // For scenes below 200 this is negative, and no house is asked for.
        const int kind = scene - 200;
        if (kind >= 0 && !TownWorld.pEditGround->GetPartsObject(kind)) continue;
        if (layout) co_await Wait(60);  // the camera finds its way out of what was built around it
        const Vector before = TownWorld.MainChara.GetPosition();
        co_await PlayScene(town, scene, layout);
        // The scene has led out of the town, and nothing after it in the list can be played.
        if (mode != kModeTown) co_return;
        const Vector& now = TownWorld.MainChara.GetPosition();
        // Where he is, something else may begin, such as the ferry's question, from which he steps back.
        const bool isOver = EventAfter.event_no == scene;
        // Up to 30 is allowed for a step aside. Scenes 11 and 20 may leave him elsewhere.
        if (std::hypot(now.x - before.x, now.z - before.z) > 30 && isOver && scene != 11 && scene != 20)
            Note("the hero is elsewhere afterwards", scene, layout, town.name);
        co_await WalkAway(town, scene, layout);
    }
}

// The lambda holds copies, as the game is played over many frames.
static void PlayLayout(int town, unsigned layout, std::vector<int> scenes, std::vector<House> built = {}) {
    PlayGame(std::string("scenes-") + kBuiltTowns[town].name, [=]() -> Play {
        co_await EnterTown(town);
        co_await PlayTown(town, layout, scenes, built);
    });
    EXPECT_EQ(faults, 0);
}

TEST(Scenes, ByHand) {
    const int town = Asked("SCENES_TOWN", -1);
    if (town < 0) GTEST_SKIP() << "SCENES_TOWN says which town";
    std::vector<int> scenes = kBuiltTowns[town].scenes;
    // A list that was asked for replaces the town's own, also with scenes that the table doesn't
    // name.
    if (const std::vector<int> chosen = AskedList("SCENES", ""); !chosen.empty()) scenes = chosen;
    std::vector<House> houses;
    const std::vector<int> list = AskedList("SCENES_HOUSES", "");
    // Four numbers for each house: kind, x, z and turns. An unfinished group at the end is
    // dropped.
    for (size_t i = 0; i + 3 < list.size(); i += 4) {
        houses.push_back({list[i], static_cast<float>(list[i + 1]), static_cast<float>(list[i + 2]), list[i + 3]});
    }
    // Houses need a layout other than 0 to be built at all, so 1000 stands in when none is named.
    PlayLayout(town, static_cast<unsigned>(Asked("SCENES_LAYOUT", houses.empty() ? 0 : 1000)), scenes, houses);
}

// Many layouts in one game, and in each a few scenes, which the dice choose.
static Play PlayMany(int town, unsigned from, unsigned to) {
    constexpr int kOfEach = 3;
    co_await EnterTown(town);
    for (unsigned layout = from; layout <= to; layout++) {
        std::vector<int> scenes = kBuiltTowns[town].scenes, chosen;
        if (layout < to && kBuiltTowns[town].lastOneLeaves)
            scenes.pop_back();      // it ends the game, or goes on elsewhere
        std::mt19937 dice(layout);  // of near seeds, the simpler ones throw the same first
        // Sampling keeps the order of the list, so a scene that leaves the town, if it is chosen,
        // is still played last.
        std::ranges::sample(scenes, std::back_inserter(chosen), kOfEach, dice);
        co_await PlayTown(town, layout, chosen, {});
        if (MapNo != town) co_return;  // somebody called him elsewhere
        std::printf("PLAYED %s %u\n", kBuiltTowns[town].name, layout);
        std::fflush(stdout);
    }
}

TEST(Scenes, ByDice) {
    const int town = Asked("SCENES_TOWN", -1), from = Asked("SCENES_FROM", 0), to = Asked("SCENES_TO", 0);
    // Layout 0 would be the planned town, so dice start at 1.
    if (town < 0 || !from) GTEST_SKIP() << "SCENES_TOWN, SCENES_FROM and SCENES_TO say what to play";
    PlayGame(std::string("scenes-") + kBuiltTowns[town].name,
             [=] { return PlayMany(town, static_cast<unsigned>(from), static_cast<unsigned>(to)); });
    EXPECT_EQ(faults, 0);
}

// --- What was found so

namespace {

// A layout that once showed a fault, with the scenes that showed it. Without houses the town is
// played as planned.
struct Found {
    const char* name;
    int town;
    std::vector<House> built;
    std::vector<int> scenes;
};

// GoogleTest finds this by the type of its argument and prints the name instead of the bytes of
// the struct.
void PrintTo(const Found& found, std::ostream* out) { *out << found.name; }

class ScenesOf : public testing::TestWithParam<Found> {};

TEST_P(ScenesOf, AreSeen) {
    const Found& found = GetParam();
    PlayLayout(found.town, found.built.empty() ? 0 : 1000, found.scenes, found.built);
}

// Houses are given as kind, x, z and turns. Their order counts, because Build sets them down one
// after the other and gives up if one doesn't fit.
const Found kFound[] = {
    {"AShopBehindABakery", 0, {{1, 750, 800}, {2, 700, 1000}}, {13, 201}},
    {"ABakeryBehindAHut", 0, {{2, 800, 800}, {3, 800, 950}}, {12, 202}},
    {"APondBehindAHut", 0, {{12, 800, 800}, {3, 800, 950}}, {20}},
    {"ABakeryAtTheGate", 0, {{2, 100, 600}}, {18}},
    {"ARaisedYard", 1, {}, {205, 207}},
    {"AClockBehindWindows", 2, {{8, 500, 150}, {5, 600, 500}}, {12, 14}},
    {"AHouseOnTheDyke", 3, {{0, 100, 700}}, {16, 131}},
    {"AFerryInTheCorner", 3, {{10, 50, 101, 2}}, {15}},
    {"ARoomBeforeTheLoaf", 4, {{9, 396, 54, 2}}, {209}},
    {"ARoomAtTheLoaf", 4, {{3, 396, 36, 2}}, {203}},
    {"ARoomFullOfCoal", 4, {{4, 144, 108}, {8, 144, 198, 2}, {11, 144, 162, 2}}, {204}},
    {"ARoomAtTheBridge", 4, {{2, 90, 180, -1}, {0, 36, 180, -1}}, {131}},
};

// The names become part of the test names, so they must differ and consist of letters, digits or
// underscores.
INSTANTIATE_TEST_SUITE_P(Run, ScenesOf, testing::ValuesIn(kFound),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace
