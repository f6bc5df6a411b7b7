// The gifts for players who come back to the map.
#include "core/store/sprefs.h"
#include "leveldata/content/published_version.h"
#include "rewards/arrival_gifts/welcome_back_keys.h"
#include "rewards/arrival_gifts/welcome_back_panel.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct WelcomeBackTest : GameTest {
    /// Returns the day whose gift is due `days` days after the stored date, or 0.
    int dueAfter(int days, int claimed) {
        // All three keys are written anew for each case, so no case depends on the one before it
        // although they share one timer.
        SPrefs::SetInt(WelcomeBackKeys::lastWelcomeBackRewardDay, claimed);
        const Date now = game.clock.utc;
        SPrefs::SetString(WelcomeBackKeys::lastWelcomeBackRewardDate,
                          std::to_string((now.midnight() - Span::days(days)).ticks));
        // A start time later than the clock makes the timer refuse the gift, so it is set to the
        // present moment here.
        SPrefs::SetString(WelcomeBackKeys::lastWelcomeBackRewardDate_StartTime, std::to_string(now.ticks));
        return timer.IsTimerExpired() ? timer.ComebackDays : 0;
    }
    WelcomeBackTimer timer;
};

}  // namespace

TEST_F(WelcomeBackTest, LongerAbsencesAreNeededFromTheSeventhGiftOn) {
    // With 7 claimed, 6 days give nothing and 7 days give a gift; with 8 claimed, 13 days are too
    // few and 14 are enough. A month away with 1 claimed still gives gift 2, and a stored date of
    // tomorrow (-1) gives none.
    const struct {
        int days, claimed, due;
    } cases[] = {{0, 0, 0}, {1, 0, 1}, {30, 1, 2}, {1, 2, 7},  {1, 6, 7},
                 {6, 7, 0}, {7, 7, 7}, {13, 8, 0}, {14, 8, 7}, {-1, 0, 0}};
    for (const auto& [days, claimed, due] : cases) EXPECT_EQ(dueAfter(days, claimed), due) << days << " " << claimed;
}

TEST_F(WelcomeBackTest, ReadsOldAndBrokenDates) {
    using Keys = WelcomeBackKeys;
    const Date now = game.clock.utc;
    // text() writes the date in another form than the ticks used above, and the timer must read
    // both.
    SPrefs::SetString(Keys::lastWelcomeBackRewardDate, (now.midnight() - Span::days(3)).text());
    EXPECT_TRUE(timer.IsTimerExpired());
    SPrefs::SetString(Keys::lastWelcomeBackRewardDate_StartTime, std::to_string((now + Span::hours(1)).ticks));
    EXPECT_FALSE(timer.IsTimerExpired());  // the clock was set back
    // A date that cannot be read is deleted by the check itself. The panel check then finds none
    // and stores the coming midnight, as ticks.
    SPrefs::SetString(Keys::lastWelcomeBackRewardDate, "soon");
    EXPECT_FALSE(timer.IsTimerExpired());
    EXPECT_FALSE(SPrefs::HasKey(Keys::lastWelcomeBackRewardDate));
    EXPECT_FALSE(timer.CheckWelcomePanelAppearance());  // starts the wait anew
    EXPECT_EQ(SPrefs::GetString(Keys::lastWelcomeBackRewardDate),
              std::to_string((now.midnight() + Span::days(1)).ticks));
}

TEST(PublishedVersionTest, VersionsAreComparedByTheirNumbers) {
    // As text, "1.10.0" would sort before "1.9.3"; as numbers, 10 is above 9.
    EXPECT_TRUE(isNewerVersion("1.10.0", "1.9.3"));
    EXPECT_TRUE(isNewerVersion("1.7.1.1", "1.7.1"));
    EXPECT_FALSE(isNewerVersion("1.7.1", "1.7.1"));
    // Malformed versions throw rather than compare as older, for example a dot with no number
    // after it.
    for (const char* bad : {"", "1.", "v2", "1,2"}) EXPECT_THROW(isNewerVersion(bad, "1.0"), std::invalid_argument);
}
