/*
 * Loads what the whole program shares: the message file of the current language, or the common one
 * in its place, and the tables of sounds.
 */
#include "core/system_files.h"

#include <cstdio>

#include "core/archive.h"
#include "core/dataset.h"
#include "core/language.h"
#include "script/system_notices.h"
#include "sound/driver.h"
#include "sound/effects.h"

constinit ConstBytes SystemMes;

void LoadSystemMessage() {
    SystemMesBuffer.Clear();
    const Bytes room = SystemMesBuffer.Rest();
    char name[32];
    std::snprintf(name, sizeof name, "meswin/system%s.mes", GetLanguageName());
    int size = 0;
    if (!LoadFile2(name, room, &size)) LoadFile("meswin/systeme.bin", room, &size);
    // The file was read into the buffer's free rest without claiming it, so its size, rounded up
    // to whole units, is claimed here.
    SystemMesBuffer.Alloc((size + kUnitSize - 1) / kUnitSize);
    SystemMes = room.first(static_cast<size_t>(size));
    InitSystemMes();
}

void LoadSndTxt() {
    CSnd.LoadSeInf("sound/tbl/setbl.txt", read_buffer);
    CSnd.LoadSqInf("sound/tbl/sqtbl.txt", read_buffer);
    SndInitSeTable();
}
