/*
 * Puts an archive into a fresh temporary folder, opens it as the disc, and removes the folder with
 * the object.
 */
#include "support/test_disc.h"

#include <cstdlib>

#include "core/archive.h"
#include "platform/disc.h"

std::filesystem::path MakeTemporaryFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "game test #XXXXXX").string();
    // mkdtemp() writes the final name over the six X, so the string must be writable.
    if (!mkdtemp(name.data())) throw std::runtime_error("No temporary folder: " + name);
    return name;
}

TestDisc::TestDisc(const std::vector<NamedFile>& files) : TestDisc(MakeArchive(files)) {}

TestDisc::TestDisc(const DiscArchive& archive) : folder(MakeTemporaryFolder()) {
    WriteResult(folder / "DATA.DAT", archive.data);
    WriteResult(folder / "DATA.HD2", archive.index);
    OpenDisc(folder);
    InitCDFile();
}

TestDisc::~TestDisc() { std::filesystem::remove_all(folder); }
