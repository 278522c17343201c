// Small scenes, like those behind the title: up to ten models, and how far each of their levels of detail is seen.

#pragma once

#include "actors/object.h"

class CMap {
public:
    static constexpr int kObjects = 10;
    static constexpr int kLodRecords = 16;

    struct LOD_DATA {
        float distance[CObjectFrame::kLevels] = {-1};  // the first not above 0: always the first model
        int minLevel = 0;
        int maxLevel = 3;
    };

    void Initialize() { *this = CMap(); }

    // `lod` is a record of lodTable; negative: isn't drawn. Null: no such slot, or all are taken.
    CMapObject* SetObject(int slot, CFrameVu1* model, int lod, int number);
    CMapObject* SetObject(CFrameVu1* model, int lod, int number);
    CMapObject* GetObject(int slot);
    void Draw();

    LOD_DATA lodTable[kLodRecords];
    CMapObject objects[kObjects];
    int lodOn = 1;
};

// A model's heading, one step of 15 degrees nearer to a target. The model stays as it is.
float unitRotation(const CFrameVu1& frame, float target);
