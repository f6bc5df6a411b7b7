/*
 * Unpacks a downloaded zip from memory and later tells whether its files are unchanged. The
 * archive has to match the published size and hash before libarchive reads it. Each entry is then
 * checked and written, and a checksum over the folder is stored last, which isIntact() computes
 * again and compares.
 */
#include "leveldata/content/pack_archive.h"

#include <archive.h>
#include <archive_entry.h>

#include <array>
#include <memory>

#include "engine/base/digest.h"
#include "engine/platform/asset_path.h"
#include "engine/platform/storage.h"

namespace vantorel {
namespace {

constexpr int MostEntries = 1000;  // each waits for the disk; the largest pack has 44
constexpr const char* ChecksumName = "checksum";

/// Covers the names and contents of all files in the folder, except the checksum's own.
std::string checksumOf(const std::filesystem::path& folder) {
    // Sorted by name, because the order in which a folder lists its files may differ between
    // computers.
    std::map<std::string, std::string> hashes;
    std::error_code error;
    for (std::filesystem::recursive_directory_iterator file(folder, error), end; !error && file != end;
         file.increment(error)) {
        std::string content;
        const std::string name = file->path().lexically_relative(folder);
        if (name != ChecksumName && readFile(file->path(), content)) hashes[name] = packInfoOf(content).sha256;
    }
    std::string all;
    // Hashing names with contents means that a renamed, added or missing file changes the result
    // too.
    for (const auto& [name, hash] : hashes) all += name + '\n' + hash + '\n';
    return packInfoOf(all).sha256;
}

/// Counts the bytes that really arrive, because the sizes in an archive can lie.
bool readEntry(archive* reader, std::string& content, int64_t& bytesLeft) {
    std::array<char, 1 << 16> block{};
    while (true) {
        const la_ssize_t count = archive_read_data(reader, block.data(), block.size());
        // 0 is the end of the entry, and a negative count is an error.
        if (count <= 0) return count == 0;
        bytesLeft -= count;
        if (bytesLeft < 0) return false;
        content.append(block.data(), size_t(count));
    }
}

}  // namespace

PackInfo packInfoOf(const std::string& archive) { return {std::ssize(archive), sha256(archive)}; }

TransferError unpack(const std::string& archive, const PackInfo& expected, const std::filesystem::path& folder) {
    using enum TransferError;
    if (const PackInfo real = packInfoOf(archive); real.size != expected.size || real.sha256 != expected.sha256)
        return Damaged;

    const std::unique_ptr<::archive, decltype(&archive_read_free)> reader(archive_read_new(), archive_read_free);
    archive_read_support_format_zip_seekable(reader.get());  // needs the directory at the end, so it notices a cut
    if (archive_read_open_memory(reader.get(), archive.data(), archive.size()) != ARCHIVE_OK) return Damaged;

    // Shared by all entries, so many small files can't exceed the limit together.
    int64_t bytesLeft = LargestUnpackedSize;
    bool hasFiles = false;
    for (int entries = 0; entries < MostEntries; entries++) {
        archive_entry* entry = nullptr;
        const int status = archive_read_next_header(reader.get(), &entry);
        if (status == ARCHIVE_EOF) {
            if (!hasFiles) return Damaged;
            // Written after all other files, since it covers them.
            return writeFile(folder / ChecksumName, checksumOf(folder)) ? None : Disk;
        }
        if (status != ARCHIVE_OK || !archive_entry_pathname(entry)) return Damaged;

        std::string name = archive_entry_pathname(entry), content;
        const bool isFolder = archive_entry_filetype(entry) == AE_IFDIR;
        // Zip archives mark folders with a slash at the end, so "sounds/" is checked as "sounds".
        if (isFolder && name.ends_with('/')) name.pop_back();
        // Checked before anything is written, because the name becomes part of a path on disk.
        if (!isAssetName(name) || archive_entry_hardlink(entry)) return Damaged;
        if (isFolder) continue;
        // Symbolic links and other special entries end here.
        if (archive_entry_filetype(entry) != AE_IFREG || !readEntry(reader.get(), content, bytesLeft)) return Damaged;
        if (!writeFile(folder / name, content)) return Disk;
        hasFiles = true;
    }
    // Reached when 1000 headers were read without meeting the end of the archive.
    return Damaged;
}

bool isIntact(const std::filesystem::path& folder) {
    std::string checksum;
    // Earlier releases left none.
    return !std::filesystem::exists(folder / ChecksumName) ||
           (readFile(folder / ChecksumName, checksum) && checksum == checksumOf(folder));
}

}  // namespace vantorel
