// Who lives in the towns, and where they come home to.

#pragma once

struct TOWN_PERSON {
    const char* name = "";    // of the character's file, without its ending; empty: nobody
    int home = -1;            // the kind of part that they live in; -1: none
    int homeElement = -1;     // the part's element that brings them back
    int hideBeforeEvent = 0;  // 1: unseen until their home's completion has been told
};

// Never null: nobody lives under numbers that don't exist.
const TOWN_PERSON& GetEditCharaData(int town, int person);
