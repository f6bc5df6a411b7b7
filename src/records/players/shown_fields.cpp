#include "records/players/shown_fields.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/base/date.h"
#include "records/documents/document_field.h"
#include "records/players/photo_address.h"
#include "records/players/won_for_teams.h"

namespace vantorel {
namespace {

using Names = std::unordered_set<std::string_view>;

/// All else is the progress that a player's document takes to the player's other devices.
const Names ofPlayer{"AvtarFrame",
                     "AvtarPic",
                     "CardFound",
                     "Country",
                     "DailyLeaderBoardDate",
                     "DailyLeaderBoardScore",
                     "DisplayName",
                     "FBProfilePicUrl",
                     "Gender",
                     "GoogleProfileUrl",
                     "Help",
                     "IsActive",
                     "IsAllLevelCompleted",
                     "IsPurchasedCookPass",
                     "IsSelectFBPhoto",
                     "IsVIP",
                     "LastUpdateTime",
                     "MaxWinStreak",
                     "ReachLevel",
                     "ReachTruck",
                     "Request",
                     "SetCompleted",
                     "SinceLoginDate",
                     "Slogan",
                     "TeamID",
                     "TeamQuestPrefsDatastring",
                     "TeamTrmScore",
                     "TeamTrmScoreDate",
                     "TrmScoreDate",
                     "TrmScrore",
                     "WeeklyLeaderBoardDate",
                     "WeeklyLeaderBoardScore",
                     "ZodiacSigns",
                     "seasonPassCollectedKeyCount",
                     "seasonPassCompleteTime",
                     "seasonPassStartTime"};

// Fields that are in none of the next lists are numbers.
const Names truths{"IsActive", "IsAllLevelCompleted", "IsPurchasedCookPass", "IsSelectFBPhoto", "IsVIP"};

/// Texts that are cut, with their greatest length in letters.
const std::unordered_map<std::string_view, size_t> shortened{{"DisplayName", LongestShownName}, {"Slogan", 40}};

/// Texts of which a part would be of no use, with their greatest length in bytes.
const std::unordered_map<std::string_view, size_t> texts{
    {"FBProfilePicUrl", 300},
    {"Gender", 24},
    {"GoogleProfileUrl", 300},
    {"TeamID", 3000},  // of any team, or its members could neither leave nor be removed
    {"TeamQuestPrefsDatastring", 2000},
    {"seasonPassCompleteTime", 24},
    {"seasonPassStartTime", 24}};

/// Those of assets/data/shop/prices.xml and of the sample players, as games spell them.
const Names countries{"Brazil", "Canada", "Chaina", "Germany", "India", "Japan", "United Kingdom", "United States"};

/// Earlier versions of the game load any photo.
const Names photos{"FBProfilePicUrl", "GoogleProfileUrl"};

/// Times of which others get only the day, with its length in the field's unit. Playmates are sorted by the last day,
/// profiles show the first, and scores count on a day or in an event, which has whole days.
const std::unordered_map<std::string_view, int64_t> days{
    {"DailyLeaderBoardDate", Span::days(1).ticks}, {"LastUpdateTime", Span::days(1).ticks / Span::Second},
    {"SinceLoginDate", Span::days(1).ticks},       {"TeamTrmScoreDate", Span::days(1).ticks},
    {"TrmScoreDate", Span::days(1).ticks},         {"WeeklyLeaderBoardDate", Span::days(1).ticks}};

template <class Value>
Value read(const Data& value) {
    Value result{};
    readField(value, result);
    return result;
}

/// Whether it is an id that games write, such as "TeamQuest_12".
bool isQuest(const Data& id) {
    constexpr std::string_view Start = "TeamQuest_";
    return id.isText() && id.text().starts_with(Start) && id.text().size() <= Start.size() + 3 &&
           id.text().find_first_not_of("0123456789", Start.size()) == std::string::npos;
}

/// Keeps what others count of a player's quests. The rest tells in which team she was, and when she has played.
std::string shownQuests(const std::string& json) {
    constexpr size_t MostDone = 30;  // there are twelve quests, and an operator can add some
    try {
        const Data quests = Data::fromJson(json);
        Data shown;
        if (quests["EventStartDate"].isInt()) shown["EventStartDate"] = quests["EventStartDate"];
        if (isQuest(quests["myActiveTask"])) shown["myActiveTask"] = quests["myActiveTask"];
        if (quests["myDoneTasks"].isList()) {
            Data::List done = quests["myDoneTasks"].list();
            std::erase_if(done, [](const Data& id) { return !isQuest(id); });
            if (done.size() > MostDone) done.resize(MostDone);
            shown["myDoneTasks"] = std::move(done);
        }
        return shown.isNull() ? "" : shown.toJson();
    } catch (const DataError&) {
        return "";
    }
}

/// Returns the value as games read it, so that nobody can make it longer. Null stands for one that isn't shown, or that
/// equals a missing one.
Data shownValue(const std::string& name, const Data& value) {
    if (value.isNull() || value.isList() || value.isMap()) return {};  // lists are from earlier versions
    const auto unlessEmpty = [](auto shown) { return shown == decltype(shown)() ? Data() : Data(std::move(shown)); };
    if (truths.contains(name)) return unlessEmpty(read<bool>(value));
    if (const auto day = days.find(name); day != days.end()) {
        const int64_t time = std::max<int64_t>(read<int64_t>(value), 0);
        return unlessEmpty(time - time % day->second);
    }
    if (name == "Country")  // games read an empty text as the default country
        return value.isText() && countries.contains(value.text()) ? value : Data("");
    const auto cut = shortened.find(name);
    const auto longest = texts.find(name);
    if (cut == shortened.end() && longest == texts.end()) return unlessEmpty(std::max(read<int>(value), 0));
    if (cut != shortened.end()) return unlessEmpty(readShort(value, cut->second));
    if (value.isText() && value.text().size() > longest->second) return {};
    std::string text = read<std::string>(value);  // thousands of invisible letters are no team
    if (name == "TeamQuestPrefsDatastring") text = shownQuests(text);
    if (lengthInJson(text) > longest->second || (photos.contains(name) && !isPhotoAddress(text))) return {};
    // Only the hour, as in "01/17/2027 03:00:00". After a day, the season pass's leaderboard shows no minutes either.
    if (const size_t minutes = text.find(':'); name.starts_with("seasonPass") && minutes != text.npos)
        text.replace(minutes, text.npos, ":00:00");
    return unlessEmpty(std::move(text));
}

/// Returns the longest fields that no game shows of this player. A hundred guests could make leaderboards so long with
/// them that a slow line would be busy for minutes.
Names unusedIn(const Data::Map& fields) {
    Names unused;
    const bool showsPhoto = fieldIn<int>(fields, "AvtarPic") == 0;
    const bool isFromFacebook = fieldIn<bool>(fields, "IsSelectFBPhoto");
    if (!showsPhoto || !isFromFacebook) unused.insert("FBProfilePicUrl");
    if (!showsPhoto || isFromFacebook) unused.insert("GoogleProfileUrl");
    const auto team = fields.find("TeamID");
    if (team == fields.end() || shownValue(team->first, team->second).isNull())
        unused.insert("TeamQuestPrefsDatastring");
    return unused;
}

/// Whoever comes back to a team counts there at once with what she had won for it. Her game writes that, too, but it
/// may be closed when the leader accepts her. Until she has another team, the last one counts it, too.
void addWonBefore(Data::Map& shown, const Data::Map& fields) {
    const std::vector<WonForTeam> scores = wonIn(fields);
    for (const TeamEventFields& event : TeamEventScores) {
        const WonForTeam* won = shownOf(fields, scores, event);
        if (!won) continue;
        const int score = std::max(0, fieldIn<int>(fields, event.score));
        const int64_t date = fieldIn<int64_t>(fields, event.date);
        const bool isOfEarlierGame = date == 0 && score > 0, isOfNextWindow = date >= won->end;
        const bool isOfWindow = won->begun < date + UsualWindow.ticks;
        const bool hasBegunAnew = isOfWindow && !isBeforeVisit(date) && isBeforeVisit(won->begun);
        if (isOfEarlierGame || isOfNextWindow || hasBegunAnew) continue;
        shown[event.score] = isOfWindow ? std::max(score, won->points) : won->points;
        shown[event.date] = Date{won->begun}.midnight().ticks;
    }
}

}  // namespace

Data::Map shownOfPlayer(const Data::Map& fields) {
    Data::Map shown;
    const Names unused = unusedIn(fields);
    for (const auto& [name, value] : fields) {
        if (!ofPlayer.contains(name) || unused.contains(name)) continue;
        if (Data part = shownValue(name, value); !part.isNull()) shown.emplace_hint(shown.end(), name, std::move(part));
    }
    return shown;
}

Data::Map shownInTeam(const Data::Map& fields) {
    Data::Map shown = shownOfPlayer(fields);
    addWonBefore(shown, fields);
    return shown;
}

}  // namespace vantorel
