/*
 * Checks that each folder gets one lasting device key in a private file, and that each server gets
 * its own key derived from it.
 */
#include "accounts/identity/device_key.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/platform/storage.h"
#include "support/temp_folder.h"

using namespace vantorel;
namespace fs = std::filesystem;

TEST(DeviceKey, IsMadeOnceAndOnlyTheUserCanReadIt) {
    const TempFolder phone, tablet;
    const std::string key = loadDeviceKey(phone.path);
    EXPECT_GE(key.size(), 32u);
    EXPECT_EQ(loadDeviceKey(phone.path), key);
    EXPECT_NE(loadDeviceKey(tablet.path), key);
    EXPECT_EQ(fs::status(phone.path / DeviceKeyFile).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST(DeviceKey, ADamagedFileIsReplacedAndAnUnreadableOneIsLeftAlone) {
    const TempFolder damaged, blocked;
    writeFile(damaged.path / DeviceKeyFile, "damaged");
    const std::string key = loadDeviceKey(damaged.path);
    EXPECT_GE(key.size(), 32u);
    EXPECT_EQ(loadDeviceKey(damaged.path), key);

    // A directory in the place of the file can't be read as one, even by a user whom permissions
    // don't stop.
    fs::create_directory(blocked.path / DeviceKeyFile);
    EXPECT_EQ(loadDeviceKey(blocked.path), "");
    EXPECT_TRUE(fs::is_directory(blocked.path / DeviceKeyFile));
}

TEST(DeviceKey, EachServerGetsItsOwn) {
    // Even without a folder there has to be a key: an empty one would give empty keys for the
    // servers too, and the set below would hold 1 instead of 3.
    const std::string own = loadDeviceKey({}), first = deviceKeyFor("wss://first.example", own),
                      second = deviceKeyFor("wss://second.example", own);
    EXPECT_EQ(deviceKeyFor("wss://first.example", own), first);
    EXPECT_EQ((std::set<std::string>{own, first, second}).size(), 3u);
    EXPECT_EQ(deviceKeyFor("", own), own);
    EXPECT_EQ(deviceKeyFor("wss://first.example", ""), "") << "every device without a key would be the same";
}
