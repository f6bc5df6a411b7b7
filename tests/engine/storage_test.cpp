#include "engine/storage.h"

#include <gtest/gtest.h>

namespace {
TEST(Preferences, KeepsValues) {
    engine::Preferences preferences;
    preferences.set("coins", "5");
    EXPECT_TRUE(preferences.has("coins"));
}
}  // namespace
