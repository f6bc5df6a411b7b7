/*
 * Checks who appears in the season pass ranking, in what order, and how the time a player took is
 * put into words. The fixture fixes the clock, the player's own level and ten own stars; the
 * ranking tests then fill the shared directory and compare the ranked IDs as one string. The own
 * stars come from the season pass controller, the other players' stars from their directory
 * entries. The time texts need neither source.
 */
#include "events/seasonpass/cook_pass_leaderboard.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "events/framework/calendar.h"
#include "events/seasonpass/season_pass_controller_handler.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct CookPassLeaderboardTest : GameTest {
    CookPassLeaderboardTest() {
        MyDB::installWhenFresh();
        state<GameCalendar>().load("calendar");
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 20);
        game.clock.utc = Date::of(2027, 1, 20);
        state<SeasonPassControllerHandler>().InitializeAllController();
        state<SeasonPassControllerHandler>().GetDefaultController().setStars(10);
        CurrentUser::User()->ID = "me";
    }

    static void add(const std::string& id, int stars, const std::string& start, int level = 90) {
        auto player = std::make_shared<LBUserDetail>();
        player->ID = id;
        player->ReachLevel = level;
        player->seasonPassCollectedKeyCount = stars;
        player->SeasonPassStartTime = start;
        AllUsers::Users().put(id, player);
    }
    static std::string ranking() {
        std::string ids;
        // A space follows each ID, the last one too, so the expected strings end with a space.
        for (const Player& player : cookPassRanking()) ids += player->ID + " ";
        return ids;
    }
};

}  // namespace

TEST_F(CookPassLeaderboardTest, RanksThePlayersOfTheLastSeasons) {
    add("best", 40, "01/01/2027 00:00:00");
    // Ties with the ten own stars and is expected right after "me".
    add("equal", 10, "01/01/2027 00:00:00");
    add("november", 20, "11/01/2026 00:00:00");
    // Seen from 20 January 2027 a November start still counts, but an October one is too old, so
    // its 30 stars don't help.
    add("october", 30, "10/01/2026 00:00:00");
    add("last year", 50, "01/01/2026 00:00:00");
    add("unreadable", 60, "soon");
    add("me", 3, "01/01/2027 00:00:00");  // the save knows more stars than the store
    for (int i = 0; i < 6; i++) add("p" + std::to_string(i), 5, "01/01/2027 00:00:00");
    EXPECT_EQ(ranking(), "best november me equal p0 p1 p2 p3 p4 p5 ");
}

TEST_F(CookPassLeaderboardTest, FillsAShortListWithPlayersOfASimilarLevel) {
    add("star", 12, "01/01/2027 00:00:00", 300);
    // Distances from the own level 20 are 0 for 20, 1 for 21 and 19, 15 for 5 and 40 for 60. At
    // equal distance 21 goes before 19, although 19 was added first.
    for (int level : {60, 19, 21, 5, 20}) add("level" + std::to_string(level), 0, "", level);
    const std::string before = AllUsers::Users().all().front()->ID;
    // "me" has no directory entry in this test, so the ranking has to add the current player
    // itself.
    EXPECT_EQ(ranking(), "star me level20 level21 level19 level5 level60 ");
    EXPECT_EQ(AllUsers::Users().all().front()->ID, before) << "the shared directory keeps its order";
}

TEST_F(CookPassLeaderboardTest, TellsHowLongAPlayerTook) {
    // Starting two hours before the new year makes the hour and day cases cross midnight, the
    // month and the year.
    const Date start = Date::of(2026, 12, 31, 22);
    struct Case {
        double seconds;
        const char* text;
    } cases[] = {
        {-5, ""}, {0, ""}, {45, "46s"}, {125, "2m 5s"}, {2 * 3600 + 300, "2h 5m"}, {3 * 86400 + 4 * 3600, "3d 4h"}};
    for (const Case& c : cases) EXPECT_EQ(passedTime(start, start + Span::seconds(c.seconds)), c.text);
}
