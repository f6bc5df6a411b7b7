/*
 * Checks how stored records of players, teams, chats and gifts become values that a game can use,
 * and which part of them other players get to see. The tests build a Data::Map or a text by hand,
 * pass it through a reader such as LBUserDetail or a filter such as shownOfPlayer, and compare the
 * result with literal values, so no store takes part. What a filter returns is often read again
 * with LBUserDetail, because it counts what another player's game makes of it. The notes in
 * WonForTeams are a text that noted, noteTeamChange and uniteWon rewrite and that shownInTeam
 * turns into a single score.
 */
#include <limits>

#include "engine/base/date.h"
#include "records/chat/chat_payloads.h"
#include "records/documents/document_field.h"
#include "records/players/friends_records.h"
#include "records/players/lb_user_detail.h"
#include "records/players/shown_fields.h"
#include "records/players/won_for_teams.h"
#include "records/teams/team_detail.h"
#include "server/request_cost.h"
#include "shop/store/catalogue.h"
#include "social/data/team_module_scriptable.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct Records : GameTest {};

TEST_F(Records, APlayersDocumentIsReadWhateverItHolds) {
    // Nearly all entries break an expectation: a number as text, one that exceeds 32 bits, a
    // fraction for a count, a list for a text, a null. None of them may throw, since a reader has
    // to cope with whatever was stored. The second argument decides the ID, so "other" in the map
    // loses to "7". Keys are compared with their case, so "reachLevel" with 99 doesn't replace the
    // 12 of "ReachLevel".
    const LBUserDetail odd(Data::Map{{"ID", "other"},
                                     {"ReachLevel", "12"},
                                     {"ReachTruck", 5'000'000'000},
                                     {"CardFound", 2.5},
                                     {"IsVIP", "TRUE"},
                                     {"reachLevel", 99},
                                     {"Slogan", Data::List{1}},
                                     {"FoodRushData", "x"},
                                     {"Country", ""},
                                     {"Gender", Data()}},
                           "7");
    EXPECT_EQ(odd.ID, "7");
    EXPECT_EQ(odd.ReachLevel, 12);
    // Numbers above the limit end at the limit instead of wrapping: 5'000'000'000 becomes
    // 1'000'000. A fraction isn't rounded, so 2.5 cards count as 0.
    EXPECT_EQ(odd.ReachTruck, 1'000'000);
    EXPECT_EQ(odd.CardFound, 0);
    EXPECT_TRUE(odd.IsVIP);
    // An empty country that is stored reads as "India", but a record without the field, as in
    // nearlyEmpty below, reads as "". Whoever drops empty values from a record therefore changes
    // what is read from it.
    EXPECT_EQ(odd.Country, "India");
    EXPECT_EQ(odd.value("FoodRushData"), "x");
    EXPECT_FALSE(odd.IsActive);
    const LBUserDetail nearlyEmpty(Data::Map(), "7");
    EXPECT_EQ(nearlyEmpty.Country, "");
    EXPECT_NE(nearlyEmpty.ToString().find("ID: 7"), std::string::npos);
}

/// A query finds many players or teams, and one that can't be read would end it.
TEST_F(Records, OthersCanReadAnyPlayerAndTeam) {
    // Holds a value of each kind, among them NaN, which equals nothing, and a map with a null
    // inside. Every field name from ToDictionary is combined with every value, so a field that is
    // added there is covered without a change here.
    const Data values[] = {
        Data(), true, -1, 1.5, std::numeric_limits<double>::quiet_NaN(), "x", Data::List{1}, Data::Map{{"a", Data()}}};
    for (const Data& value : values) {
        for (const auto& [name, usual] : LBUserDetail().ToDictionary())
            EXPECT_NO_THROW(shownOfPlayer({{name, value}})) << name << " " << value.toJson();
        for (const auto& [name, usual] : TeamDetail().ToDictionary())
            EXPECT_NO_THROW(TeamDetail::fitting(Data::Map{{name, value}}, "7")) << name << " " << value.toJson();
    }
}

TEST_F(Records, OthersSeeOnlyTheDayOnWhichSomebodyHasPlayed) {
    // The day is the midnight before 10:11:12. The loop below gives that moment in ticks to all
    // integer fields, whatever they mean. LastUpdateTime is set again afterwards, because it
    // counts Unix seconds and not ticks, and has to be compared in its own unit.
    const int64_t now = Date::parse("2026-12-26T10:11:12")->ticks, today = Date{now}.midnight().ticks;
    Data::Map record;
    for (const auto& [name, value] : LBUserDetail().ToDictionary()) record.emplace(name, value.isInt() ? now : value);
    record["LastUpdateTime"] = Date{now}.unixSeconds();
    record["seasonPassCompleteTime"] = "12/26/2026 10:11:12";
    int times = 0;
    for (const auto& [name, value] : shownOfPlayer(record)) {
        // Integers that are no dates hold the same huge number of ticks and come out changed in
        // another way, so they are skipped by their names.
        if (!value.isInt() || (name.find("Date") == name.npos && name.find("Time") == name.npos)) continue;
        EXPECT_EQ(value.asInt(), name == "LastUpdateTime" ? Date{today}.unixSeconds() : today) << name;
        times++;
    }
    // Without a lower bound the test would also pass if the filter dropped all the dates, because
    // the loop would then compare nothing.
    EXPECT_GE(times, 6);
    // A date that is stored as text keeps its hour and loses minutes and seconds: 10:11:12 becomes
    // 10:00:00. It isn't cut to the day as the numbers are.
    EXPECT_EQ(shownOfPlayer(record)["seasonPassCompleteTime"], "12/26/2026 10:00:00");
}

TEST_F(Records, OthersGetNoPhotoOrQuestThatTheirGamesWouldNotShow) {
    const std::string photo = "https://graph.facebook.com/7/picture",
                      quests = R"({"EventStartDate":5,"myActiveTask":"TeamQuest_2","myDoneTasks":["TeamQuest_1"]})";
    // Returns the names of the fields that came through with exactly the photo or the quests, in
    // the order of the map and with a blank behind each. The stored quests also hold a
    // currentTeamID: substr(1) takes off the opening brace, so that this entry can be put in
    // front. They match only if the filter removes that entry and leaves the rest as it is.
    const auto seen = [&](int portrait, bool isFromFacebook, const char* team) {
        std::string names;
        for (const auto& [name, value] :
             shownOfPlayer({{"AvtarPic", portrait},
                            {"IsSelectFBPhoto", isFromFacebook},
                            {"TeamID", team},
                            {"FBProfilePicUrl", photo},
                            {"GoogleProfileUrl", photo},
                            {"TeamQuestPrefsDatastring", R"({"currentTeamID":"6",)" + quests.substr(1)}}))
            if (value == photo || value == quests) names += name + " ";
        return names;
    };
    // With portrait 0 the flag chooses between the two photos, and with another portrait neither
    // is shown. Quests need a team, and a team that is a single blank counts as none, so the third
    // call finds nothing at all.
    EXPECT_EQ(seen(0, true, "7"), "FBProfilePicUrl TeamQuestPrefsDatastring ");
    EXPECT_EQ(seen(0, false, ""), "GoogleProfileUrl ");
    EXPECT_EQ(seen(3, true, " "), "");
    // A quest with a letter behind its number and an address among the finished quests don't have
    // the form of a quest, so both are left out. The valid "TeamQuest_1" in the same text stays:
    // the text is filtered by its parts and not refused as a whole.
    const std::string made = R"({"myActiveTask":"TeamQuest_1x","myDoneTasks":["TeamQuest_1",)" + toJson(photo) + "]}";
    EXPECT_EQ(shownOfPlayer({{"TeamID", "7"}, {"TeamQuestPrefsDatastring", made}})["TeamQuestPrefsDatastring"],
              R"({"myDoneTasks":["TeamQuest_1"]})");
    const Data::Map longInMessages{{"TeamID", "7"}, {"TeamQuestPrefsDatastring", std::string(500, '\1')}};
    EXPECT_EQ(shownOfPlayer(longInMessages).size(), 1U);
    std::string invisible;
    for (int i = 0; i < 900; i++) invisible += "\u200B";
    // An id of 900 zero-width spaces is text that isn't empty, yet nobody could see it. It is
    // dropped like a missing one.
    EXPECT_EQ(shownOfPlayer({{"TeamID", invisible}}), Data::Map());
}

TEST_F(Records, OthersSeeWhatAReturnedPlayerHasWonForHerTeam) {
    // The window of the event begins with january and ends with end, visit is a moment on its
    // second day, and february lies in a later one. In a WonForTeam the fifth value says when the
    // player's own count began and the last one when it was noted.
    const int64_t january = Date::parse("2027-01-01")->ticks, visit = Date::parse("2027-01-02T10:00")->ticks,
                  end = Date::parse("2027-01-08")->ticks, february = Date::parse("2027-02-01")->ticks;
    const auto won = [=](int64_t begun, const char* team, int stars, int64_t last) {
        return WonForTeam{end, "TeamTreasure", "7", team, begun, stars, last};
    };
    // Both notes carry 30 stars. The first began with a real visit, while the second has the start
    // of the window as its beginning, as for a player whose game hasn't been opened in it. The
    // cases below turn on this difference.
    const WonForTeam visited = won(visit, "Cooks", 30, visit), notVisited = won(january, "Cooks", 30, visit);
    const auto forOthers = [&](int stars) { return won(january, "Bakers", stars, visit + 5); };
    struct Case {
        const char* what;
        std::vector<WonForTeam> list;
        int stars;
        int64_t date;
        int shown;
    };
    // The record's own score is weighed against the note. A record dated before the visit loses,
    // so 1 star of january leaves 30. With the same date the larger counts, 31 against 30. A date
    // behind the note's beginning makes the record win even with 2. A score without a date wins as
    // well, but 0 stars without one leave the note. A later note for another team ends the first
    // if it holds as many stars: 29 leaves the 30, and 30 leaves 0.
    for (const auto& [what, list, stars, date, shown] : {
             Case{"the game is still closed", {visited}, 0, 0, 30},
             Case{"a star was won without a team", {visited}, 1, january, 30},
             Case{"more since the return", {visited}, 31, visit, 31},
             Case{"a first visit on the same day has ended those from before", {notVisited}, 2, january + 9, 2},
             Case{"a first visit later, too", {notVisited}, 2, visit, 2},
             Case{"the next window has begun", {visited}, 2, february, 2},
             Case{"an earlier version of the game has written no date", {visited}, 2, 0, 2},
             Case{"less for another team since", {visited, forOthers(29)}, 0, 0, 30},
             Case{"as much for another team since", {visited, forOthers(30)}, 0, 0, 0},
             Case{"in another window", {{visit, "TeamTreasure", "7", "Cooks", 1, 50, 1}, visited}, 0, 0, 30},
         }) {
        // The list starts with broken entries: empty ones, one with too few parts, a beginning
        // that is no number, and negative numbers. Adding a note behind them and reading it must
        // work all the same, as the text comes from a stored record.
        std::string text = "$/$1/TeamTreasure/7/Cooks$x/TeamTreasure/7/Cooks/-5/-99999999999/-1$";
        for (const WonForTeam& each : list) text = noted(text, each);
        const Data::Map record{{"ID", "7"},
                               {"TeamID", "Cooks"},
                               {"TeamTrmScore", stars},
                               {"TeamTrmScoreDate", date},
                               {"WonForTeams", text}};
        const Data::Map seen = shownInTeam(record);
        EXPECT_EQ(LBUserDetail(seen, "7").TeamTreasureScore, shown) << what;
        // The notes name other teams and what was won for them. Others get the resulting score and
        // never the list.
        EXPECT_FALSE(seen.contains("WonForTeams"));
    }
}

/// Earlier versions of the game note nothing themselves.
TEST_F(Records, WhatWasWonForATeamStaysWithItWhenThePlayerLeaves) {
    const int64_t begun = Date::parse("2027-01-02T10:00")->ticks;
    Data::Map record{{"ID", "7"}, {"TeamID", "Cooks"}, {"TeamTrmScore", 30}, {"TeamTrmScoreDate", begun}};
    // Moves the player to another team and returns what the others see then. noteTeamChange needs
    // the record from before the change to know for which team the stars were won. The record is
    // kept between the calls, so the expectations below form one story and can't be reordered.
    const auto shownAfter = [&](const char* team) {
        const Data::Map before = record;
        record["TeamID"] = team;
        noteTeamChange(record, before, Date{begun + 9});
        return LBUserDetail(shownInTeam(record), "7").TeamTreasureScore;
    };
    EXPECT_EQ(shownAfter(""), 30) << "until she has another team";
    EXPECT_EQ(shownAfter("Bakers"), 0);
    EXPECT_EQ(shownAfter("Cooks"), 30) << "although her game was closed all the time";
    EXPECT_EQ(shownAfter("Bakers"), 0);
    record["TeamTrmScore"] = 40;
    record["TeamTrmScoreDate"] = begun + 1;
    // The 40 stars were won while she was with the Bakers. Back with the Cooks, she shows the 30
    // that she had won for them before, so stars don't travel from one team to the next.
    EXPECT_EQ(shownAfter("Cooks"), 30) << "back before the end";

    record = {{"ID", "7"}, {"TeamID", "Cooks"}, {"TeamTrmScore", 20}};
    EXPECT_EQ(shownAfter(""), 20) << "before the first visit";
}

TEST_F(Records, TwoDevicesAgreeOnWhatWasWonForTeams) {
    // Makes a text with a single note whose window ends on the ninth day. The notes in one case
    // differ just in their beginning, points and time.
    const auto won = [](int64_t begun, int points, int64_t last) {
        return noted("", {Span::days(9).ticks, "TeamTreasure", "7", "Cooks", begun, points, last});
    };
    const int64_t start = Span::days(2).ticks;
    // If both began at the same moment, the larger points and the later time count: 9 and 7 with 4
    // and 5 give 9 and 5. If one began at start, which is a whole day, the later beginning brings
    // its own points, so 2 replaces 9. If both began behind it, at start + 1 and start + 3, the
    // later beginning is taken but the larger 9 stays.
    for (const auto& [here, there, both] : {std::tuple{won(start, 9, 4), won(start, 7, 5), won(start, 9, 5)},
                                            {won(start, 9, 4), won(start + 3, 2, 1), won(start + 3, 2, 4)},
                                            {won(start + 1, 9, 4), won(start + 3, 2, 1), won(start + 3, 9, 4)}}) {
        EXPECT_EQ(uniteWon(here, there), both);
        // The order must not matter, since either device may be the one that merges. Otherwise two
        // devices could go on overwriting each other's result.
        EXPECT_EQ(uniteWon(there, here), both);
    }
}

TEST_F(Records, OthersGetValuesAsTheirGamesReadThemAndNoneThatEqualsAMissingOne) {
    const Data::Map record{
        {"Country", ""},    {"Gender", std::string(30, 'x')}, {"Help", -8.3e300},     {"IsActive", 7},
        {"IsVIP", "True"},  {"ReachLevel", 3'000'000'000},    {"SetCompleted", "12"}, {"SinceLoginDate", 0},
        {"Slogan", "\1Hi"}, {"TrmScrore", "twelve"}};
    // Values come out in the type that a game reads: "True" as true, "12" as 12, three billions as
    // the limit, a control character as a blank. What reads like a missing field is dropped, such
    // as SinceLoginDate 0 or "twelve" for a number. The empty Country stays, because without it a
    // game would read "" and not "India".
    const Data::Map shown = shownOfPlayer(record);
    EXPECT_EQ(
        shown,
        (Data::Map{
            {"Country", ""}, {"IsVIP", true}, {"ReachLevel", 1'000'000}, {"SetCompleted", 12}, {"Slogan", " Hi"}}));
    Data::Map seen = LBUserDetail(record, "7").ToDictionary();
    // Gender is taken out on both sides before the comparison. In all other fields, reading the
    // filtered record has to give the same as reading the stored one.
    seen.erase("Gender");
    Data::Map same = LBUserDetail(shown, "7").ToDictionary();
    same.erase("Gender");
    EXPECT_EQ(same, seen);
}

TEST_F(Records, OthersSeeEachCountryThatAGameWritesAndNoOtherText) {
    std::vector<std::string> countries;
    // The countries are taken from the price list and the five sample teams rather than written
    // here. A currency with a new country fails this test until the filter knows that country too.
    for (const Currency& currency : prices().currencies) countries.push_back(currency.country);
    for (int i = 1; i <= 5; i++) countries.push_back(TeamModuleScriptable::GetCountryFromIndex(i));  // of the samples
    for (const std::string& country : countries) EXPECT_EQ(shownOfPlayer({{"Country", country}})["Country"], country);
    EXPECT_EQ(LBUserDetail(shownOfPlayer({{"Country", "You lose!"}}), "7").Country, "India") << "the default";
    EXPECT_EQ(LBUserDetail(shownOfPlayer({{"Country", Data()}}), "7").Country, "") << "a new player's";
}

/// A server shows the records of a whole team in each attempt of a commit.
TEST_F(Records, WhatOthersSeeOfALongTextCostsNearlyNothing) {
    // The letter takes three bytes in UTF-8, so the text has 57'000 bytes. It is put into one
    // field at a time, which shows a single slow field that would be lost among quick ones.
    std::string text;
    for (int i = 0; i < 19'000; i++) text += "漢";
    std::vector<Data::Map> players;
    std::vector<Data> teams;
    for (const auto& [name, usual] : LBUserDetail().ToDictionary()) players.push_back({{name, text}});
    for (const auto& [name, usual] : TeamDetail().ToDictionary()) teams.emplace_back(Data::Map{{name, text}});
    // The time is taken after all inputs have been built, so it covers just the 20 rounds through
    // the filters. They must not walk through the whole text to show its beginning.
    const double begin = processorSeconds();
    for (int i = 0; i < 20; i++) {
        for (const Data::Map& player : players) shownOfPlayer(player);
        for (const Data& team : teams) TeamDetail::fitting(team, "7");
    }
    EXPECT_LT(processorSeconds() - begin, .5);
    // A name is cut after 15 letters and not after 15 bytes, which here means 45 bytes. A cut
    // inside a letter would leave broken UTF-8.
    EXPECT_EQ(shownOfPlayer({{"DisplayName", text}})["DisplayName"], text.substr(0, 15 * std::string("漢").size()));
}

TEST_F(Records, StrangeTextsAndNumbersBecomeOnesThatCanBeShown) {
    // Each control character or line separator becomes one blank, so "\r\n" gives two. Joiners
    // inside a word stay, because Hindi needs them for its letters. A text in which nothing can be
    // seen, from blanks to lone accents, becomes empty. Incomplete UTF-8 is passed on unchanged
    // rather than guessed at.
    const std::pair<const char*, const char*> texts[] = {
        {"Ann\r\nLee\t", "Ann  Lee "},
        {"a\u2028b\u0085c", "a b c"},
        {"\u200Bनमस्\u200Dते", "\u200Bनमस्\u200Dते"},
        {" \u200B\u3164 ", ""},
        {"\xE2\x80", "\xE2\x80"},
        {"\u2003\uFE0F\u2800\u0301\U000E01ED\U0001D159", ""},
        {"\U0001F355", "\U0001F355"},
    };
    for (const auto& [stored, shown] : texts)
        EXPECT_EQ(LBUserDetail(Data::Map{{"DisplayName", stored}}, "7").DisplayName, shown) << stored;

    constexpr int64_t Giant = std::numeric_limits<int64_t>::max();
    const LBUserDetail giant(
        Data::Map{{"ReachLevel", 3'000'000'000}, {"SinceLoginDate", Giant}, {"LastUpdateTime", Giant}}, "7");
    const LBUserDetail negative(Data::Map{{"ReachLevel", -5}, {"SinceLoginDate", -Giant}, {"Help", "-1"}}, "7");
    EXPECT_EQ(giant.ReachLevel, 1'000'000);
    // The largest 64-bit number would lie far beyond any calendar date, so it ends in the year
    // 9999. The next line adds two such times: both have to be limited enough that their sum still
    // fits.
    EXPECT_EQ(Date{giant.SinceLoginDate}.year(), 9999);
    EXPECT_GT(giant.LastUpdateTime + giant.SinceLoginDate, 0) << "no overflow";
    EXPECT_EQ(negative.ReachLevel + negative.SinceLoginDate + negative.Help, 0);
}

TEST_F(Records, APhotoLiesWithASignInProvider) {
    // Two hosts of photos are accepted, and the others come close to them in one respect each:
    // without https, with the host in the path, as the beginning of a longer host, in front of an
    // @, or behind a question mark or backslash, which end the host earlier. The last one shows
    // that ending with the right domain isn't enough.
    const std::pair<const char*, bool> addresses[] = {
        {"https://lh3.googleusercontent.com/a/ACg8ocK=s96-c", true},
        {"https://scontent-ams4-1.xx.fbcdn.net/v/t1.jpg?oh=1", true},
        {"http://lh3.googleusercontent.com/a", false},
        {"https://example.com/lh3.googleusercontent.com/a", false},
        {"https://lh3.googleusercontent.com.example.com/a", false},
        {"https://lh3.googleusercontent.com:x@example.com/a", false},
        {"https://example.com?.fbcdn.net/a", false},
        {"https://example.com\\.fbcdn.net/a", false},
        {"https://7.8.9.10.bc.googleusercontent.com/a", false},
    };
    for (const auto& [address, isPhoto] : addresses) {
        const LBUserDetail player(Data::Map{{"GoogleProfileUrl", address}}, "7");
        EXPECT_EQ(player.GoogleProfileUrl, isPhoto ? address : "") << address;
    }
}

TEST_F(Records, WritingAPlayerOrTeamAndReadingItBackChangesNothing) {
    const Data::Map written = LBUserDetail().ToDictionary();
    // These three keys can be read, as FoodRushData was in the first test, but a player without
    // such values doesn't write them.
    for (const char* key : {"FoodRushData", "VaruFortuneCapCounter", "VaruFortuneChestCounter"})
        EXPECT_FALSE(written.contains(key)) << key;

    // Gives each field a value of its own, so that two keys of one field would be noticed.
    LBUserDetail player;
    int next = 1;
    for (const auto& [key, value] : written) player.setValue(key, next++);
    // The loop has also given the ID a number. It gets "7" back, because the reader takes the ID
    // from its second argument and the comparison would fail otherwise.
    player.ID = "7";
    const Data::Map fields = player.ToDictionary();
    EXPECT_EQ(LBUserDetail(fields, "7").ToDictionary(), fields);

    TeamDetail team;
    team.TeamID = "9";
    // The list has a blank, and an empty place between two commas. memberIds skips both, but the
    // text itself has to survive writing and reading letter by letter. Country and TeamType are
    // emptied to show that an empty text isn't replaced by a default on the way.
    team.TeamUserIDs = "3, 4,,5";
    team.Country = team.TeamType = "";
    EXPECT_EQ(team.ToDictionary().size(), 16u);
    EXPECT_EQ(TeamDetail(team.ToDictionary(), "9").ToDictionary(), team.ToDictionary());
    EXPECT_EQ(team.memberIds(), (std::vector<std::string>{"3", "4", "5"}));
}

TEST_F(Records, ChatMessagesKeepTheirText) {
    // A stored message is its type, a colon and the text. A text may itself hold a colon, start
    // with one, contain the name of a type or be empty, so just the first colon may divide it.
    for (const char* text : {"a:b", ":)", "say ChatType", "0/5/", ""}) {
        const MessageTypesClass sent("t", "7", "Ann", 12, MessageType::ChatType, text);
        EXPECT_EQ(readMessage(sent.field(), sent.storedText(), "t", "7", "Ann"), sent) << text;
    }
    // A notice is worded from the sender's name, whatever stands behind the colon. An unknown type
    // reads as ordinary words, but a field name that is no number or a text without a colon gives
    // no message at all.
    EXPECT_EQ(readMessage("5", "JoinedTeamType:x", "t", "7", "Ann")->Message, "Ann joined the Team");
    EXPECT_EQ(readMessage("5", "Unknown:x", "t", "7", "Ann")->type(), MessageType::ChatType);
    EXPECT_FALSE(readMessage("LastUpdate", "ChatType:x", "t", "7", "Ann"));
    EXPECT_FALSE(readMessage("5", "no type", "t", "7", "Ann"));
}

TEST_F(Records, LifeRequestsAndGiftsAreReadAndWritten) {
    // The text holds the helps received, the helps wanted and then one entry for each helper with
    // a position, an id and a time. Unreadable numbers fall back to 0 of 5, and an entry like
    // {oops} is skipped without losing the one in front of it.
    const std::string request = "2/5/{1_A7:10},{2_B9:20},";
    EXPECT_EQ(LifeRequest::read(request).text(), request);
    EXPECT_EQ(LifeRequest().text(), "0/5/");
    EXPECT_EQ(LifeRequest::read("x/y").total, 5);
    EXPECT_EQ(LifeRequest::read("3/5/{1_A:10},{oops},").count(), 1);
    // Empty names in the list of claims vanish when it is written again. A type that can't be
    // given reads as Coin with the amount kept, while an amount that is no number gives the
    // default gift as a whole.
    EXPECT_EQ(PassGift::read("Diamond/20/A,,B,").text(), "Diamond/20/A,B");
    EXPECT_EQ(PassGift::read("Key/5/A").type, RewardType::Coin);
    EXPECT_EQ(PassGift::read("Coin/abc/A"), PassGift());
}

TEST_F(Records, UnreadMessagesAreCountedFromTheReadMark) {
    // The last pair holds the times up to which each of the two has read, in the order of their
    // ids. Messages carry a sender, a time, a type and a text. A mark of 0 leaves all three
    // unread, including the player's own.
    GameFriendshipData chat{"f", {"1", "2"}, 0, {{"1", 10, 2, "a"}, {"2", 20, 2, "b"}, {"2", 30, 2, "c"}}, {0, 0}};
    EXPECT_EQ(chat.GetNewMessagesCount("1"), 3);
    // A mark counts just if a message has that time, so 15 changes nothing while 10 leaves the two
    // later ones. Player 2 then marks the chat as visited up to 30, which covers both messages of
    // that second.
    chat.OnSetLastSeenMessage("1", 15);  // there is no such message
    EXPECT_EQ(chat.GetNewMessagesCount("1"), 3);
    chat.OnSetLastSeenMessage("1", 10);
    EXPECT_EQ(chat.GetNewMessagesCount("1"), 2);
    chat.gameFriendChatDatas.push_back({"1", 30, 2, "at the same time"});
    chat.OnGameFriendsShipDataChatVisited("2");
    EXPECT_EQ(chat.GetNewMessagesCount("2"), 0);
    chat.gameFriendChatDatas.erase(chat.gameFriendChatDatas.begin());  // as in a full chat
    EXPECT_EQ(chat.GetNewMessagesCount("1"), 3);

    // Writing moves the sender's mark along just when nothing was unread before. At 50 there are
    // unread messages, so the count rises from 4 to 5. After the mark has been set to 50, the
    // message at 60 takes the mark with it and the count is 0.
    chat.add({"1", 40, int(MessageType::RequestInviteToJoinTeam), "7"});
    EXPECT_EQ(chat.GetNewMessagesCount("1"), 4) << "an invitation doesn't need the chat to be open";
    chat.add({"1", 50, 2, "an answer"});
    EXPECT_EQ(chat.GetNewMessagesCount("1"), 5) << "it was sent before the others had arrived";
    chat.OnSetLastSeenMessage("1", 50);
    chat.add({"1", 60, 2, "another answer"});
    EXPECT_EQ(chat.GetNewMessagesCount("1"), 0);
}

}  // namespace
