/*
 * Reports itself as not built, answers every check with 1 and never waits.
 */
#include "core/now_loading.h"

#include "core/not_built.h"

void init_now_loading(int) { NotBuilt("init_now_loading"); }
int check_now_loading() { return 1; }
void wait_now_loading_vsync() {}
void now_loading_off() {}
