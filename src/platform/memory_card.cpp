#include "platform/memory_card.h"

// No cards yet.
int sceMcInit() { return -1; }
