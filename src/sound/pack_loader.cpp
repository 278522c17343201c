/*
 * Reads a sound pack, at once into the shared buffer or through the background queue into the
 * caller's, and hands it to the loader's own function. A background read is finished by SyncBG(),
 * which has to be called until it returns 0; the caller's buffer must stay untouched until then.
 */
#include "sound/pack_loader.h"

#include <cstdio>
#include <cstring>
#include <string>

#include "core/archive.h"
#include "core/commandfile.h"
#include "core/pack.h"
#include "core/read_queue.h"

constinit Bytes snd_read_buf;

CSoundPackLoader::Names CSoundPackLoader::NamesOf(int number) const {
    Names names;
    std::snprintf(names.path, sizeof names.path, "sound/%s/%s%d.snd", folder, name, number);
    std::snprintf(names.list, sizeof names.list, "%s%d.txt", name, number);
    return names;
}

int CSoundPackLoader::Load(int number) {
    if (number == loaded) return 0;
    const Names names = NamesOf(number);
    int size = 0;
    if (!LoadFile2(names.path, snd_read_buf, &size)) return 0;
    // `loaded` changes only afterwards, so the function called here still sees the number of the
    // pack it replaces.
    takeOver(snd_read_buf.first(static_cast<size_t>(size)), names.list);
    loaded = number;
    return 1;
}

int CSoundPackLoader::LoadBG(int number, Bytes target, int* size) {
    if (size) *size = 0;
    return number == loaded ? 0 : ReloadBG(number, target, size);
}

int CSoundPackLoader::ReloadBG(int number, Bytes target, int* size) {
    const int queued = LoadFileBG(NamesOf(number).path, target, size);
    if (queued == 0) return 0;
    // There is room for one request: a second one before SyncBG() has finished the first takes its
    // place.
    pending = number;
    ticket = queued;
    return 1;
}

int CSoundPackLoader::SyncBG() {
    if (pending < 0) return 0;
    if (ReadBGSync()) return 1;
    const int number = pending;
    pending = -1;
    // Somebody may have emptied the queue before the pack arrived: then the buffer holds anything.
    const BG_READ_SLOT* const read = ReadBGFile(ticket);
    // The result is 0 as after success, so Loaded() has to tell whether the pack was taken over.
    if (!read) return 0;
    takeOver(read->buffer, NamesOf(number).list);
    loaded = number;
    return 0;
}

bool LoadSoundInfo(SND_INFO* info, Bytes pack, const char* listName) {
    const std::string base = listName;
    // For the list "snd4.txt" this looks for "snd4.cfg".
    const Bytes text = GetPackFile(pack, (base.substr(0, base.find('.')) + ".cfg").c_str());
    if (text.empty()) return false;
    static constexpr TAG_PARAM kCommands[] = {{"REVERBE", "ii"}, {"TABLE", "ii"}};
    CScriptInterpreter script;
    script.SetScript(AsText(text));
    script.SetTAG(kCommands);
    *info = {};
    for (int command; (command = script.GetNextTAG()) >= 0;) {
        const int first = script.Arguments()[0].integer, second = script.Arguments()[1].integer;
        // The command's number is its place in kCommands, so 0 is REVERBE.
        if (command == 0) {
            info->reverbMode = first;
            info->reverbDepth = second;
        } else {
            info->basicTable = first;
            info->setTable = second;
        }
    }
    return true;
}
