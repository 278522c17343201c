// Memory cards.

#pragma once

// 0: they can be used.
int sceMcInit();
