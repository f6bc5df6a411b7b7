/*
 * Tests the monthly offers, whose themes take turns by the clock: each is visible when its turn
 * starts, hidden 15 minutes later and followed by the next after 30. The fixture moves the clock
 * by hand, and open() acts as a restart by replacing the manager. What the new manager shows must
 * therefore come from what was stored. A pointer to the earlier manager is no longer valid after
 * open(), so the tests take the new one each time.
 */
#include "app/app.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/platform/storage.h"
#include "engine/scene/world.h"
#include "leveldata/content/scripted_content_server.h"
#include "shop/monthly/monthly_offer_pack_manager.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct MonthlyOffersTest : GameTest {
    MonthlyOffersTest() : GameTest(gameOptions()) { MyDB::installWhenFresh(); }

    MonthlyOfferPackManager& open() {
        if (MonthlyOfferPackManager::Instance) destroy(MonthlyOfferPackManager::Instance->object());
        // The step lets the old manager go before a new one is added.
        steps(.1);
        return world().scene().add("MonthlyOffers").add<MonthlyOfferPackManager>();
    }
    void pass(int minutes) {
        game.clock.utc = game.clock.utc + Span{minutes * 60 * Span::Second};
        steps(.1);
    }
};

}  // namespace

TEST_F(MonthlyOffersTest, AreSwitchedOff) {
    MonthlyOfferPackManager& offers = open();
    pass(60);
    EXPECT_EQ(offers.theme(), 0);
    EXPECT_FALSE(offers.isVisible());
    EXPECT_FALSE(SPrefs::plainPreferences().has("MonthlyOfferPersistantData"));
}

TEST_F(MonthlyOffersTest, ShowAndHideTheThemesInTurn) {
    MonthlyOffers.set(true);
    MonthlyOfferPackManager* offers = &open();
    // After the third theme the first one comes again. The restart in the hidden half must neither
    // bring the theme back nor move on to the next.
    for (const int theme : {1, 2, 3, 1}) {
        EXPECT_EQ(offers->theme(), theme);
        EXPECT_TRUE(offers->isVisible());
        pass(15);
        offers = &open();  // a restart while the theme is hidden
        EXPECT_EQ(offers->theme(), theme);
        EXPECT_FALSE(offers->isVisible());
        pass(15);
    }
    // The file has to be in place before the downloader and the new manager start. It grants the
    // month a single theme, so the next turn shows theme 1 again.
    scriptedContentServer().files[offers->GetOfferDataStorageLink()] =
        R"({"offerList": {"offer": [{"offerMonth": 1, "offersAvailable": 1}]}})";
    world().scene().add("DownloadCaches").add<DownloadTextCacher>();
    offers = &open();
    steps(1);
    pass(30);
    EXPECT_EQ(offers->theme(), 1);  // the month has one theme
    offers->OnTextDownloadCallback({true, "{}"});
    pass(30);
    EXPECT_EQ(offers->theme(), 1);  // the month has no entry

    // The stored start now lies a day ahead. The remaining time must still be that of one showing,
    // not a day longer.
    pass(-24 * 60);  // the clock was ahead
    EXPECT_LE(open().untilHidden().totalMinutes(), 10);
}
