#include "platform/gs_memory.h"

alignas(64) uint8_t gsMemory[kGsMemorySize];

const uint8_t kBlockOrder[4][8] = {
    {0, 1, 4, 5, 16, 17, 20, 21},
    {2, 3, 6, 7, 18, 19, 22, 23},
    {8, 9, 12, 13, 24, 25, 28, 29},
    {10, 11, 14, 15, 26, 27, 30, 31},
};
