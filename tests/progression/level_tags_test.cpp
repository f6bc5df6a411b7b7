/*
 * Shows the small tags about a win streak and about the share of players beaten, each on a new
 * panel, and reads back the text or its absence. The other players are replaced by a list with
 * known levels.
 */
#include "progression/start/level_tags.h"

#include "core/services/other_players.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "progression/progress_keys.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct Players : OtherPlayers {
    std::vector<int> levels;
    bool isLoaded() const override { return true; }
    std::vector<int> reachedLevels() const override { return levels; }
};

struct LevelTagsTest : GameTest {
    LevelTagsTest() {
        MyDB::installWhenFresh();
        text = &world().scene().add("Text").add<Text>();
    }
    /// Returns the text of a new tag, or an empty one when there is no tag.
    template <class Tag>
    std::string shown(Ref<Text> Tag::* label) {
        Object& panel = world().scene().add("Panel");
        // The tag is added to an inactive panel and woken once its fields are set, so it doesn't
        // start without its label.
        panel.setActive(false);
        auto& tag = panel.add<Tag>();
        tag.*label = text;
        // The label's own object serves as the parent, so whether it is active tells whether the
        // tag is shown.
        tag.TagParent = &text->object();
        panel.setActive(true);
        steps(.1);
        return text->object().active() ? text->text : "";
    }
    void load(int below, int all) {
        auto players = std::make_unique<Players>();
        // The player is at level 12, so those at 11 are beaten and those at 12 are not: 37 of 200
        // makes 18.5%.
        for (int i = 0; i < all; i++) players->levels.push_back(i < below ? 11 : 12);
        provide<OtherPlayers>(std::move(players));
    }
    Ref<Text> text;
};

}  // namespace

TEST_F(LevelTagsTest, AStreakShowsFromFiveWinsOn) {
    for (const auto& [streak, tag] : {std::pair(4, ""), std::pair(5, "5"), std::pair(12, "12"), std::pair(0, "")}) {
        SPrefs::SetInt(ProgressKeys::StreakCount, streak);
        EXPECT_EQ(shown(&CheckhasStreak::StreakCount), tag);
    }
}

TEST_F(LevelTagsTest, ComparesThePlayerWithTheLoadedOnes) {
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 12);
    const auto tag = [this] { return shown(&UsersWonPercentage::PercentageText); };
    EXPECT_EQ(tag(), "");  // nothing is loaded or stored
    // An empty list gives no percentage, so there must be no tag.
    load(0, 0);
    EXPECT_EQ(tag(), "");
    load(37, 200);
    EXPECT_EQ(tag(), "You beat 18.5% of players!");
    load(1, 3);
    EXPECT_EQ(tag(), "You beat 33.33% of players!");
    // The base class has no players loaded, so the tag falls back on the last percentage shown.
    provide<OtherPlayers>(std::make_unique<OtherPlayers>());
    EXPECT_EQ(tag(), "You beat 33.33% of players!");  // the stored value
}
