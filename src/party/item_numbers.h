// Every thing by its name, as demo/things.rows has them.
//
// 81 to 131 attachments, 132 to 255 items, 257 to 376 weapons. Missing numbers are spare: they have no name and are
// never handed out. What players read stands in demo/meswin/systeme.bin.mes. Scripts, saved games and files hold these
// numbers.

#pragma once

#include <cstdint>

namespace Item {
enum Number : int16_t {
    Nothing = -1,
#include "party/thing_names.inc"
};
}  // namespace Item
