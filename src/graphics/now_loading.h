// The loading screen: the title of the place that is being entered, or the logos before the attract movie.
//
// While a mode loads its data, every vertical blank draws one field of it. It ends by itself, after some seconds.

#pragma once

// Starts it for a map, unless there is no picture for that.
void init_now_loading(int map);
// Not 0: it has ended, or none was there.
int check_now_loading();
// Waits until the running screen has drawn its next field, so that the caller can use the graphics after it.
void wait_now_loading_vsync();
// The next change of map shows none.
void now_loading_off();
