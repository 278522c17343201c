// A small disc for one test: a temporary folder that goes with the object.

#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "disc/archive_writer.h"
#include "disc/source.h"

class TestDisc {
public:
    // Writes the archive, opens the disc and reads its index.
    explicit TestDisc(const std::vector<NamedFile>& files);
    explicit TestDisc(const DiscArchive& archive);
    ~TestDisc();
    TestDisc(const TestDisc&) = delete;
    TestDisc& operator=(const TestDisc&) = delete;

    std::filesystem::path folder;
};

// A new empty folder under the system's temporary one.
std::filesystem::path MakeTemporaryFolder();
