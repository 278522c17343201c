// make_rows DEMO TARGET
//
// Writes the tables of things, towns, dungeons and places, and the names of things, from the texts of rows in DEMO
// (disc/row_source.h).

#include <cstdio>
#include <exception>

#include "disc/row_source.h"
#include "disc/source.h"

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "usage: make_rows DEMO TARGET\n");
        return 1;
    }
    try {
        const std::filesystem::path target = argv[2];
        const RowTables rows = ReadRows(argv[1]);
        for (const auto& [text, calls] : rows.calls) WriteTable(target / (text + ".inc"), calls);
        WriteTable(target / "thing_names.inc", rows.thingNames);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
