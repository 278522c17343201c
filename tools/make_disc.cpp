// make_disc SOURCE TARGET [NAME=MODULE...]
//
// Makes the disc in the folder TARGET from the sources in the folder SOURCE (disc/disc_builder.h), with each module
// under its name beside the archive.

#include <cstdio>
#include <exception>
#include <string>

#include "disc/disc_builder.h"
#include "disc/overlay_writer.h"
#include "disc/source.h"
#include "game/overlays.h"

static int MakeDisc(int argc, char** argv) {
    const std::filesystem::path target = argv[2];
    const std::vector<NamedFile> files = ConvertSources(argv[1]);
    std::filesystem::create_directories(target);
    for (int i = 3; i < argc; i++) {
        const std::string argument = argv[i];
        const size_t separator = argument.find('=');
        if (separator == argument.npos) {
            std::fprintf(stderr, "make_disc: %s isn't NAME=MODULE\n", argv[i]);
            return 1;
        }
        const ByteVector module = SealModule(ReadSource(argument.substr(separator + 1)), kOverlayInterface);
        WriteResult(target / argument.substr(0, separator), module);
    }
    // Last, since the build takes a new index for a finished disc.
    WriteArchive(target, files);
    return 0;
}

int main(int argc, char** argv) {
    if (argc < 3) {
        std::fprintf(stderr, "usage: make_disc SOURCE TARGET [NAME=MODULE...]\n");
        return 1;
    }
    try {
        return MakeDisc(argc, argv);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
