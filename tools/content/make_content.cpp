// Fills the folder that the game downloads from. Every build runs it. See docs/content.md.
// Usage: make_content content build/content build/pack_sounds/content
#include <archive.h>
#include <archive_entry.h>
#include <openssl/sha.h>

#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>
#include <string>

#include "../language/tables.h"

namespace {

namespace fs = std::filesystem;
using language::filesIn;
using language::readFile;

// makeContent neither copies nor deletes what import_content has written under these two names.
constexpr const char* SheetFolder = "eventsdata";    // import_content fills it
constexpr const char* VersionFile = "version.json";  // and writes this

/// The files of a pack, by their names in the archive.
using Files = std::map<std::string, fs::path>;

// Each byte becomes two digits: 175 is 10 * 16 + 15, so "af". The result has 64 characters.
std::string sha256(const std::string& bytes) {
    std::array<unsigned char, SHA256_DIGEST_LENGTH> hash{};
    SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), hash.data());
    std::string text;
    constexpr std::string_view digits = "0123456789abcdef";
    for (unsigned char byte : hash) text += {digits[byte / 16], digits[byte % 16]};
    return text;
}

void writeIfChanged(const fs::path& file, const std::string& content) {
    if (fs::exists(file) && readFile(file) == content) return;
    fs::create_directories(file.parent_path());
    // Without the flush an error could stay hidden in the stream's buffer until after the test.
    if (!(std::ofstream(file, std::ios::binary) << content << std::flush))
        throw std::runtime_error("Cannot write " + file.string());
}

/// Texts are merged into the game's tables, and sounds are packed as they were rendered.
Files filesOfPack(const fs::path& sources, const fs::path& sounds) {
    Files files;
    for (const fs::path& file : filesIn(sources)) {
        // The path within the pack is also the name in the archive, and its first part tells which
        // folder the file belongs to.
        const fs::path name = file.lexically_relative(sources);
        if (*name.begin() != "texts" && *name.begin() != "sounds" && name.extension() != ".md")
            files[name.generic_string()] = file;
    }
    // The folder in the sources only tells that the pack has sounds. The files come from the
    // rendered ones and are stored directly under "sounds/", without subfolders.
    if (fs::exists(sources / "sounds"))
        for (const fs::path& file : filesIn(sounds))
            if (file.extension() != ".txt") files["sounds/" + file.filename().string()] = file;
    if (files.empty()) throw std::runtime_error(sources.string() + ": a pack needs at least one file");
    return files;
}

/// The entries are sorted and have no dates or owners, so the same files always give the same bytes.
void writeArchive(const fs::path& file, const Files& files) {
    // The smart pointer frees the writer also when require throws halfway.
    const std::unique_ptr<archive, decltype(&archive_write_free)> writer(archive_write_new(), archive_write_free);
    const auto require = [&](bool succeeded) {
        if (!succeeded) throw std::runtime_error("Cannot write " + file.string());
    };
    archive_write_set_format_zip(writer.get());
    require(archive_write_open_filename(writer.get(), file.c_str()) == ARCHIVE_OK);
    for (const auto& [name, source] : files) {
        // Read as a whole before the header is written, because the header needs the size.
        const std::string content = readFile(source);
        const std::unique_ptr<archive_entry, decltype(&archive_entry_free)> entry(archive_entry_new(),
                                                                                  archive_entry_free);
        archive_entry_set_pathname(entry.get(), name.c_str());
        archive_entry_set_mode(entry.get(), AE_IFREG | 0644);
        archive_entry_set_size(entry.get(), std::ssize(content));
        require(archive_write_header(writer.get(), entry.get()) == ARCHIVE_OK);
        // The call returns the number of bytes written, so anything but the full size is a
        // failure.
        require(archive_write_data(writer.get(), content.data(), content.size()) == std::ssize(content));
    }
    // Closing writes the end of the archive and can fail too. Left to the destructor, such an
    // error would go unnoticed.
    require(archive_write_close(writer.get()) == ARCHIVE_OK);
}

/// Compressing is slow, so it is skipped while the stamp shows that neither the files nor this program have changed.
void makePack(const fs::path& archive, const Files& files, const fs::path& stampFile) {
    const auto timeOf = [](const fs::path& file) {
        return std::to_string(fs::last_write_time(file).time_since_epoch().count());
    };
    // This path leads to the running program, so building it anew makes every pack again.
    std::string stamp = timeOf("/proc/self/exe") + "\n";
    // The names are part of the stamp, so a removed or renamed file changes it even when no time
    // differs.
    for (const auto& [name, source] : files) stamp += name + " " + timeOf(source) + "\n";
    // The stamp ends with the archive's own time, so an archive that was replaced is made again as
    // well. The tests for existence come first because timeOf throws for a missing file.
    if (fs::exists(archive) && fs::exists(stampFile) && readFile(stampFile) == stamp + timeOf(archive)) return;
    writeArchive(archive, files);
    // The time is read again here, because writing the archive has just changed it.
    writeIfChanged(stampFile, stamp + timeOf(archive));
}

void makeContent(const fs::path& sources, const fs::path& out, const fs::path& sounds) {
    fs::create_directories(out);
    // Collects every path that belongs in the output. What isn't in it is deleted at the end, so a
    // new kind of output has to be added here.
    std::set<fs::path> made{out / "packs.json", out / VersionFile};
    std::set<std::string> packs;
    for (const fs::path& file : filesIn(sources)) {
        const fs::path name = file.lexically_relative(sources);
        if (name.extension() == ".md" || *name.begin() == SheetFolder) continue;
        if (*name.begin() == "packs") {
            // For packs/NAME/... this is NAME. A pack has many files, and the set keeps its name
            // once.
            packs.insert(*std::next(name.begin()));
        } else {
            made.insert(out / name);
            writeIfChanged(out / name, readFile(file));
        }
    }

    auto list = nlohmann::json::object();
    for (const std::string& name : packs) {
        // Archives lie beside the copied files and have no extension added, so a file of the same
        // name would be overwritten. insert tells when the path is already taken.
        if (!made.insert(out / name).second) throw std::runtime_error(name + " is both a file and a pack");
        // The stamp is kept beside the rendered sounds, since in the output folder it would be
        // deleted below.
        makePack(out / name, filesOfPack(sources / "packs" / name, sounds / name), sounds / (name + ".stamp"));
        // Size and hash are taken from the finished archive, so they are also right when makePack
        // had nothing to do.
        const std::string bytes = readFile(out / name);
        list[name] = {{"size", bytes.size()}, {"sha256", sha256(bytes)}};
    }
    writeIfChanged(out / "packs.json", list.dump(4) + "\n");

    // Removes what is left of deleted sources and packs. The sheets are left out, because
    // import_content clears away their old groups itself.
    for (const fs::path& file : filesIn(out))
        if (!made.contains(file) && *file.lexically_relative(out).begin() != SheetFolder) fs::remove(file);
}

}  // namespace

int main(int count, char** arguments) try {
    if (count != 4) throw std::runtime_error("Usage: make_content SOURCES OUT RENDERED_SOUNDS");
    makeContent(arguments[1], arguments[2], arguments[3]);
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
