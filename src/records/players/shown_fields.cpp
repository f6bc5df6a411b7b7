#include "records/players/shown_fields.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "engine/base/date.h"
#include "records/documents/document_field.h"
#include "records/players/photo_address.h"

namespace vantorel {
namespace {

using Names = std::unordered_set<std::string_view>;

constexpr size_t LongestNumber = 20, LongestText = 40;

/// All else is the progress that a player's document takes to the player's other devices.
const Names ofPlayer{"AvtarFrame",
                     "AvtarPic",
                     "CardFound",
                     "Country",
                     "DailyLeaderBoardDate",
                     "DailyLeaderBoardScore",
                     "DisplayName",
                     "FBProfilePicUrl",
                     "FBUserID",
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

/// Short texts. Fields that neither this nor the next two lists name are numbers, truths and times.
const Names texts{"FBUserID", "Gender", "seasonPassCompleteTime", "seasonPassStartTime"};

/// Texts that are cut, with their greatest length in letters.
const std::unordered_map<std::string_view, size_t> shortened{{"DisplayName", 24}, {"Slogan", 40}, {"Country", 60}};

/// Other texts that may be longer than most, in bytes. A part of them would be of no use.
const std::unordered_map<std::string_view, size_t> longer{
    {"FBProfilePicUrl", 500},
    {"GoogleProfileUrl", 500},
    {"TeamID", 3000},  // of any team, or its members could neither leave nor be removed
    {"TeamQuestPrefsDatastring", 2000}};

/// Earlier versions of the game load any photo.
const Names photos{"FBProfilePicUrl", "GoogleProfileUrl"};

/// Times of which others get only the day, with its length in the field's unit. Playmates are sorted by the last day,
/// profiles show the first, and scores count on a day or in an event, which has whole days.
const std::unordered_map<std::string_view, int64_t> days{
    {"DailyLeaderBoardDate", Span::days(1).ticks}, {"LastUpdateTime", Span::days(1).ticks / Span::Second},
    {"SinceLoginDate", Span::days(1).ticks},       {"TeamTrmScoreDate", Span::days(1).ticks},
    {"TrmScoreDate", Span::days(1).ticks},         {"WeeklyLeaderBoardDate", Span::days(1).ticks}};

/// Team-mates add these up, so nobody can have less than nothing.
const Names counts{"ReachLevel", "Request"};

/// Returns null for a value that isn't shown.
Data shownValue(const std::string& name, const Data& value) {
    if (counts.contains(name) && !value.isNull()) {
        int count = 0;
        readField(value, count);
        return std::max(count, 0);
    }
    if (const auto day = days.find(name); day != days.end() && value.isInt())
        return value.asInt() - value.asInt() % day->second;
    if (value.isNumber() || value.isBool()) return value;
    if (!value.isText()) return {};
    if (name == "TeamID" && isBlank(oneLine(value.text()))) return "";  // thousands of invisible letters are no team
    if (const auto cut = shortened.find(name); cut != shortened.end())
        return firstLetters(oneLine(value.text()), cut->second);
    if (photos.contains(name) && !isPhotoAddress(value.text())) return {};
    const auto longest = longer.find(name);
    const size_t most = longest != longer.end() ? longest->second : texts.contains(name) ? LongestText : LongestNumber;
    return lengthInJson(value.text()) > most ? Data() : value;
}

template <class Value>
Value valueOf(const Data::Map& fields, const char* name) {
    Value value{};
    if (const auto found = fields.find(name); found != fields.end()) readField(found->second, value);
    return value;
}

/// Returns the longest fields that no game shows of this player. A hundred guests could make leaderboards so long with
/// them that a slow line would be busy for minutes.
Names unusedIn(const Data::Map& fields) {
    Names unused;
    const bool showsPhoto = valueOf<int>(fields, "AvtarPic") == 0;
    const bool isFromFacebook = valueOf<bool>(fields, "IsSelectFBPhoto");
    if (!showsPhoto || !isFromFacebook) unused.insert("FBProfilePicUrl");
    if (!showsPhoto || isFromFacebook) unused.insert("GoogleProfileUrl");
    if (isBlank(valueOf<std::string>(fields, "TeamID"))) unused.insert("TeamQuestPrefsDatastring");
    return unused;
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

}  // namespace vantorel
