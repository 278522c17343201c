// What people wish of their town.

#pragma once

#include <string>

#include "party/parts_catalogue.h"
#include "town/ground/edit_ground.h"

// Empty: all are met. Else the kinds of parts that meet none, among them those that have none.
inline std::string OpenWishes(CEditGround& ground) {
    ground.RequestCheck();
    int met = 0;
    std::string open;
    for (int kind = 0; kind < kPartKinds; kind++) {
        met += EditPartsInfo.GetRequest(kind);
        if (!EditPartsInfo.GetRequest(kind)) open += " " + std::to_string(kind);
    }
    return met == EditPartsInfo.header ? "" : open;
}
