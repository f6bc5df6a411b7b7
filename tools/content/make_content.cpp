// Fills the folder that the game downloads from. Every build runs it. See docs/content.md.
// Usage: make_content content build/content
#include <cstdio>
#include <filesystem>
#include <set>
#include <stdexcept>
#include <vector>

#include "../language/tables.h"

namespace {

namespace fs = std::filesystem;

void makeContent(const fs::path& sources, const fs::path& out) {
    std::set<fs::path> made;
    for (const fs::path& file : language::filesIn(sources)) {
        const fs::path name = file.lexically_relative(sources), copy = out / name;
        if (*name.begin() == "packs" || name.extension() == ".md") continue;
        made.insert(copy);
        if (fs::exists(copy) && language::readFile(copy) == language::readFile(file)) continue;
        fs::create_directories(copy.parent_path());
        fs::copy_file(file, copy, fs::copy_options::overwrite_existing);
    }
    for (const fs::path& file : language::filesIn(out))
        if (!made.contains(file)) fs::remove(file);
}

}  // namespace

int main(int count, char** arguments) try {
    if (count != 3) throw std::runtime_error("Usage: make_content SOURCES OUT");
    makeContent(arguments[1], arguments[2]);
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
