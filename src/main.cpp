/*
 * Sets up the host from the command line before GameMain() takes over.
 */
#include "game/mode_machine.h"
#include "platform/host.h"

int main(int argc, char** argv) {
    StartHost(ReadCommandLine(argc, argv));
    GameMain();
}
