/*
 * Checks what is read about the computer's memory and disk, and how a path is written as a file
 * address.
 */
#include "engine/platform/computer.h"

#include <gtest/gtest.h>

#include "engine/platform/file_url.h"
#include "engine/platform/storage.h"
#include "support/temp_folder.h"

using namespace engine;

TEST(Computer, ReadsTheMemoryOrReportsItAsUnknown) {
    const TempFolder folder;
    const auto file = folder.path / "meminfo";
    // The file doesn't exist yet, and the unknown memory is reported as 0, not as an error.
    EXPECT_EQ(readMemory(file).total, 0);
    writeFile(file, "MemTotal:        2097152 kB\nMemFree:           90000 kB\nMemAvailable:     102401 kB\n");
    EXPECT_EQ(readMemory(file).total, 2048);
    // Kilobytes become megabytes rounded up: 102401 / 1024 is just over 100 and gives 101. The
    // figure comes from MemAvailable, not from MemFree.
    EXPECT_EQ(readMemory(file).available, 101);
    EXPECT_GT(readMemory().available, 0);
}

TEST(Computer, MeasuresTheDiskOfAnExistingFolder) {
    EXPECT_GT(freeMegabytes("/"), 0);
    EXPECT_FALSE(freeMegabytes("/no/such/folder"));
}

TEST(Computer, AddressesEscapeWhatAnAddressMayNotHold) {
    // An unescaped # would end the path and begin a fragment; the slashes stay as they are.
    EXPECT_EQ(fileUrl("/srv/my games#1"), "file:///srv/my%20games%231");
}
