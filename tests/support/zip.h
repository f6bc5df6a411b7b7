// Makes zip archives in memory, also ones that the game must refuse.
#pragma once
#include <archive.h>
#include <archive_entry.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

struct ZipEntry {
    std::string name, content;  // the content of a link is its target
    bool isLink = false;
    int repeats = 1;  // of the content
};

inline std::string zip(const std::vector<ZipEntry>& entries) {
    // The archive is written straight into this buffer, so 1 MiB is the limit for the finished
    // file, not for the contents: a large `repeats` can still fit once compressed.
    std::string bytes(1 << 20, '\0');
    size_t used = 0;
    archive* writer = archive_write_new();
    archive_write_set_format_zip(writer);
    // A last block of one byte means no padding, so `used` is the exact length.
    archive_write_set_bytes_in_last_block(writer, 1);
    archive_write_open_memory(writer, bytes.data(), bytes.size(), &used);
    for (const ZipEntry& each : entries) {
        archive_entry* entry = archive_entry_new();
        archive_entry_set_pathname(entry, each.name.c_str());
        archive_entry_set_mode(entry, (each.isLink ? AE_IFLNK : AE_IFREG) | 0644);
        if (each.isLink) archive_entry_set_symlink(entry, each.content.c_str());
        EXPECT_EQ(archive_write_header(writer, entry), ARCHIVE_OK);
        // A link gets no data here, as its target was set on the entry.
        for (int i = 0; i < each.repeats && !each.isLink; i++)
            archive_write_data(writer, each.content.data(), each.content.size());
        archive_entry_free(entry);
    }
    // This also closes the archive, which writes the zip directory and brings `used` up to date,
    // so the resize must come after it.
    archive_write_free(writer);
    bytes.resize(used);
    return bytes;
}
