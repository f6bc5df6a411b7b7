// Merges the modules' language tables into one for each language. Every build runs it.
#include <cstdio>

#include "tables.h"

int main() try {
    using namespace language;
    for (const Tables& tables : {merge(readSources()), readOtherLanguages()})
        for (const auto& [code, table] : tables) writeTable(tableFile(mergedFolder, code), table);
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
