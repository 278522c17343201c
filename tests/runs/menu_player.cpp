#include "runs/menu_player.h"

#include <map>
#include <sstream>

#include "game/mode_machine_local.h"
#include "party/save_data.h"
#include "runs/town_player.h"
#include "save/save_menu.h"
#include "screens/in_game_menu.h"
#include "town/town_mode.h"

Play Keys(std::string names) {
    static const std::map<std::string, int> kButtons = {
        {"up", kPadUp},       {"down", kPadDown},         {"left", kPadLeft},     {"right", kPadRight},
        {"cross", kPadCross}, {"circle", kPadCircle},     {"square", kPadSquare}, {"l1", kPadL1},
        {"r1", kPadR1},       {"triangle", kPadTriangle}, {"r2", kPadR2},         {"select", kPadSelect}};
    std::istringstream words(names);
    for (std::string name; words >> name;) co_await Press(kButtons.at(name));
    co_await Wait(20);
}

Play OpenCampMenu() {
    constexpr int kSoon = 120;
    const auto isOpen = [] { return InGameMenu.loaded && InGameMenu.state == kMenuIcons; };
    for (int tries = 0; !isOpen(); tries++) {  // the hour may turn in that moment
        if (tries == 8) GiveUp("the menu doesn't open");
        if (WalksInTown()) co_await Press(kPadTriangle);
        for (int i = 0; i < kSoon && !isOpen(); i++) co_await NextFrame();
        if (TownMode.GameMode == kTownEvent) co_await SeeScene();
    }
    co_await Wait(30);
}

Play CloseCampMenu() {
    co_await Press(kPadCircle);
    co_await Until(WalksInTown, "the town behind the menu");
    co_await Wait(30);
}

Play OpenScreen(int slot) {
    while (InGameMenu.slot != slot) co_await Press(kPadDown);
    co_await Press(kPadCross);
    co_await Wait(70);
}

Play CloseScreen() {
    co_await PressUntil(
        kPadCircle, [] { return InGameMenu.state == kMenuIcons; }, "the icons");
    co_await Wait(20);
}

Play MendTool() {
    const int equipped = SaveData->GetDngStatus()->equipped[0];
    co_await OpenCampMenu();
    co_await OpenScreen(1);
    co_await Press(kPadRight, equipped);
    co_await Keys("cross down down down cross");
    co_await Wait(120);  // it is seen being done
    co_await Keys("cross");
    co_await CloseScreen();
    co_await CloseCampMenu();
}

Play SaveGame() {
    co_await Press(kPadSelect | kPadStart);
    co_await Until([] { return mode == kModeDevMenu; }, "the development menu");
    co_await KeepGame();
}

Play KeepGame() {
    co_await Wait(60);
    co_await Press(kPadStart);  // who comes from a game is to save it
    // The card, the book, the question, the answer; then out again.
    for (int i = 0; i < 4; i++) {
        co_await Wait(80);
        co_await Press(kPadCross);
    }
    co_await Wait(120);
    co_await PressUntil(
        kPadCircle, [] { return mode == kModeDevMenu; }, "the way out of the books");
    co_await Wait(60);
}

Play ContinueGame() {
    co_await Press(kPadStart);
    co_await Wait(300);
    co_await PressUntil(
        kPadCross, [] { return mode == kModeTown && WalksInTown(); }, "the loaded game");
    co_await Wait(60);
}
