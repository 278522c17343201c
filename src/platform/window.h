// The window in which the picture is shown, with the keyboard and the game controllers.
//
// The picture keeps its shape of 4 : 3 at any size. F11 or Alt and Enter switch to the whole screen and back. Closing
// the window ends the program.

#pragma once

#include <string>

// False: no window can be had; the message says why.
bool OpenWindow(std::string* message);

// Gives everything back to the desktop, at the regular end of the program only: after the screen itself has gone, this
// would wait for it for ever.
void CloseWindow();
