// A game with a save in a temporary folder, which downloads the packs that the build makes from tests/content/.
#pragma once
#include "core/start.h"
#include "engine/base/thread_pool.h"
#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/content/scripted_content_server.h"
#include "leveldata/start.h"
#include "support/whole_game_test.h"
#include "support/zip.h"

namespace vantorel {

struct PacksTest : testing::Test {
    TempFolder save;
    std::optional<Game> game;

    PacksTest() { restart(); }
    void TearDown() override { EXPECT_EQ(game->errors(), 0) << testing::PrintToString(game->errorTexts()); }

    void restart(const std::string& base = "test_content") {
        if (game) TearDown();
        game.emplace(wholeGameOptions(save.path));
        ContentBase.set(base);
        startCore();
        startLevelData();
    }
    void step() {
        state<ThreadPool>().finish();
        game->step(1. / 60);
    }
    void steps(int seconds) {
        for (int frame = 0; frame < seconds * 60; frame++) step();
    }

    static std::string listOf(const std::string& name, const PackInfo& info) {
        return toData(PackList{{name, info}}).toJson();
    }
    /// Puts a pack on the scripted server. By default the server's list matches the bytes.
    static void publish(const std::string& name, const std::string& bytes, const std::optional<PackInfo>& listed = {}) {
        scriptedContentServer().files[contentUrl(name)] = bytes;
        scriptedContentServer().files[contentUrl("packs.json")] = listOf(name, listed.value_or(packInfoOf(bytes)));
    }
};

}  // namespace vantorel
