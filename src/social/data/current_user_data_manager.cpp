#include "social/data/current_user_data_manager.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "accounts/cloud_save/field_history.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/online/cloud.h"
#include "core/service.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "records/players/user_fields.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

SAVE_KEYS(UserDocumentHistory, FirstTimeSavedAchievementData_OnServer)

std::string historyKey(const std::string& userId) { return keyForStore(UserDocumentHistory + ("_" + userId)); }
FieldHistory historyOf(const std::string& userId) {
    return FieldHistory::fromText(SPrefs::GetString(historyKey(userId)));
}

/// Leaves out the fields that the save never takes from the document.
Data::Map adopted(const Data::Map& fields) {
    Data::Map all;
    for (const UserField& field : userFields())
        if (const auto found = fields.find(field.key); found != fields.end() && field.adopt != UserField::Never)
            all.insert(*found);
    return all;
}

bool isBlank(const std::string& text) { return trimmed(text).empty(); }

// The save has a kind of entry for each type. Dates are texts.
int stored(std::string_view key, int) { return SPrefs::GetInt(key); }
bool stored(std::string_view key, bool) { return SPrefs::GetBool(key); }
std::string stored(std::string_view key, const std::string&) { return SPrefs::GetString(key); }
int64_t stored(std::string_view key, int64_t otherwise) {
    return numberIn<int64_t>(trimmed(SPrefs::GetString(key, "0"))).value_or(otherwise);
}
void store(std::string_view key, int value) { SPrefs::SetInt(key, value); }
void store(std::string_view key, bool value) { SPrefs::SetBool(key, value); }
void store(std::string_view key, const std::string& value) { SPrefs::SetString(key, value); }
void store(std::string_view key, int64_t value) { SPrefs::SetString(key, std::to_string(value)); }

bool isLaterDate(const std::string& text, const std::string& other) {
    return Date::parse(text).value_or(Date{}) > Date::parse(other).value_or(Date{});
}

bool takesSavedValue(const UserField& field, const LBUserDetail& user) {
    const std::string_view key = field.saveName();
    switch (field.overlay) {
        case UserField::Keep:
        case UserField::SocialSignIn:
            return false;
        case UserField::Always:
            return true;
        case UserField::Present:
            return SPrefs::HasKey(key);
        case UserField::PresentNotBlank:
            return !isBlank(SPrefs::GetString(key));
        case UserField::PresentPositive:
            return SPrefs::GetInt(key) > 0;
        case UserField::Linked:
            return StaticGameVariables::CheckIsLoggedInId(SignInPlatform::Facebook) && SPrefs::HasKey(key);
        case UserField::LaterDate:
            return isLaterDate(SPrefs::GetString(key), user.*std::get<std::string LBUserDetail::*>(field.field));
        case UserField::PresentGender:
            return SPrefs::GetString(key) == "Male" || SPrefs::GetString(key) == "Female";
    }
    return false;
}

template <class Value>
void adopt(const UserField& field, const Value& value) {
    const std::string_view key = field.saveName();
    if constexpr (std::is_same_v<Value, int>) {
        if (field.adopt == UserField::Greater && value <= SPrefs::GetInt(key)) return;
    }
    if constexpr (std::is_same_v<Value, std::string>) {
        if (field.adopt == UserField::NotBlank && isBlank(value)) return;
    }
    store(key, value);
}

/// The progress in one season pass. Its fields belong together, and those of two seasons must not mix.
struct PassFields {
    std::string_view pass;  // ends the keys of the save
    std::string LBUserDetail::*active, LBUserDetail::*purchases, LBUserDetail::*rewards, LBUserDetail::*start,
        LBUserDetail::*complete;
    int LBUserDetail::* stars;
};
using U = LBUserDetail;
constexpr PassFields SeasonPasses[] = {
    {"ZQSP", &U::seasonPassActiveID, &U::seasonPassPurchaseIDs, &U::seasonPassCollectedRewardsIDs,
     &U::SeasonPassStartTime, &U::SeasonPassCompleteTime, &U::seasonPassCollectedKeyCount},
    {"GMSP", &U::seasonPassActiveIDGemPass, &U::seasonPassPurchaseIDsGemPass, &U::seasonPassCollectedRewardsIDsGemPass,
     &U::SeasonPassStartTimeGemPass, &U::SeasonPassCompleteTimeGemPass, &U::seasonPassCollectedKeyCountGemPass},
    {"NSPSP", &U::seasonPassActiveIDDuskmoorPass, &U::seasonPassPurchaseIDsDuskmoorPass,
     &U::seasonPassCollectedRewardsIDsDuskmoorPass, &U::SeasonPassStartTimeDuskmoorPass,
     &U::SeasonPassCompleteTimeDuskmoorPass, &U::seasonPassCollectedKeyCountDuskmoorPass}};

const PassFields* passOf(const UserField& field) {
    const auto* found = std::ranges::find_if(
        SeasonPasses, [&](const PassFields& pass) { return field.saveName().ends_with(pass.pass); });
    return found == std::end(SeasonPasses) ? nullptr : found;
}

/// Reads the date of a season's id, such as "ZQSP#02/01/2027 00:00:00#".
Date seasonEnd(const std::string& id) {
    const size_t start = id.find('#') + 1;
    return Date::parse(std::string_view(id).substr(start, id.find('#', start) - start)).value_or(Date{});
}

/// The chef's fortune and the endless treasure, whose runs go on across devices. The ends are in ticks.
struct RunFields {
    std::string_view end, status;
    std::string LBUserDetail::* published;  // the end in the document
};
constexpr RunFields Runs[] = {
    {"StartDateForVaruFortuneEvent", "IsCurretlyRunningVaruFortuneEvent", &U::StartDateForVaruFortuneEvent},
    {"VaruEndlessTreasureEventTimerKey", "VaruEndlessTreasureEventStatus", &U::VaruEndlessTreasureEventTimerKey}};

/// True for the fields of an earlier run, which must not end the one that goes on here.
bool isOfEarlierRun(const UserField& field, const LBUserDetail& user) {
    const auto* run = std::ranges::find_if(
        Runs, [&](const RunFields& each) { return field.key == each.end || field.key == each.status; });
    if (run == std::end(Runs)) return false;
    const int64_t saved = stored(run->end, int64_t(0));
    return saved > GameUtilities::Now().ticks && numberIn<int64_t>(user.*run->published).value_or(0) < saved;
}

/// The score of a team's event, and the date of the record to which it belongs.
struct TeamScoreFields {
    std::string_view score, date;  // in the save
    int64_t LBUserDetail::* published;
};
constexpr TeamScoreFields TeamScores[] = {
    {"TeamTournamentScore", "TeamTournamentScore_Date", &U::TeamTournamentScore_Date},
    {"TeamTrmScore", "TeamTreasureScore_Date", &U::TeamTreasureScore_Date}};

/// True for the fields of a team's event that the save and the document have from two windows.
bool isOfAnotherWindow(const UserField& field, const LBUserDetail& user, bool onlyIfLater = false) {
    const auto* found = std::ranges::find_if(TeamScores, [&](const TeamScoreFields& each) {
        return field.saveName() == each.score || field.saveName() == each.date;
    });
    if (found == std::end(TeamScores)) return false;
    const int64_t saved = stored(found->date, int64_t(0)), published = user.*found->published;
    return saved && published && !(onlyIfLater && published < saved) &&
           !service<TeamEventWindows>().isOneWindow(found->date, saved, published);
}

/// Forgets the claimed cards of a treasure round that is over when another device has begun the next one.
void beginTreasure(const LBUserDetail& user) {
    constexpr std::string_view End = "VaruEndlessTreasureEventTimerKey";
    const int64_t now = GameUtilities::Now().ticks;
    if (stored(End, int64_t(0)) > now || numberIn<int64_t>(user.VaruEndlessTreasureEventTimerKey).value_or(0) <= now)
        return;
    SPrefs::SetInt("totalSaleOfferCollectedRewardCount", user.totalSaleOfferCollectedRewardCount);
    SPrefs::SetInt("totalSpoonTreasureCollectedRewardCount", user.totalSpoonTreasureCollectedRewardCount);
    SPrefs::SetInt("totalBoosterTreasureCollectedRewardCount", user.totalBoosterTreasureCollectedRewardCount);
}

/// True for the record of a VIP pass that was bought or used earlier than the one in the save. A device that was left
/// running can publish one, and the player must not lose the newer pass.
bool isOfEarlierVipPass(const UserField& field, const LBUserDetail& user) {
    constexpr std::string_view Record = "vipOfferPlayerDataKeyNew";
    if (field.key != Record && field.key != std::string_view("IsVIP")) return false;
    const auto datesOf = [](const std::string& json) {
        std::pair<Date, Date> dates;  // of the purchase and the last daily reward
        try {
            const Data record = Data::fromJson(json);
            dates.first = Date::parse(record["VIPOfferPurchaseDay"].asText()).value_or(Date{});
            dates.second = Date::parse(record["lastDailyRewardCollectedDayTime"].asText()).value_or(Date{});
        } catch (const DataError&) {
        }
        return dates;
    };
    return datesOf(user.vipOfferPlayerDataKeyNew) < datesOf(SPrefs::GetString(Record));
}

/// Adds the parts of a text such as "a$b" that the save doesn't have yet.
void addTexts(const std::string& key, const std::string& more) {
    std::string all = SPrefs::GetString(key);
    for (const auto part : more | std::views::split('$')) {
        const std::string text(part.begin(), part.end());
        if (!text.empty() && ("$" + all + "$").find("$" + text + "$") == std::string::npos)
            all += (all.empty() ? "" : "$") + text;
    }
    if (!all.empty()) SPrefs::SetString(key, all);
}

void adoptSeason(const PassFields& pass, const LBUserDetail& user) {
    const auto key = [&](const char* name) { return name + std::string(pass.pass); };
    const std::string active = key("seasonPassActiveID"), rewards = key("seasonPassCollectedRewardsIDs"),
                      stars = key("seasonPassCollectedKeyCount");
    addTexts(key("seasonPassPurchaseIDs"), user.*pass.purchases);
    const Date saved = seasonEnd(SPrefs::GetString(active)), read = seasonEnd(user.*pass.active);
    if (read < saved) return;
    if (read > saved || isBlank(SPrefs::GetString(active))) {
        if (!isBlank(user.*pass.active)) SPrefs::SetString(active, user.*pass.active);
        SPrefs::SetInt(stars, 0);
        for (const std::string& old : {rewards, key("seasonPassStartTime"), key("seasonPassCompleteTime")})
            SPrefs::DeleteKey(old);
    }
    addTexts(rewards, user.*pass.rewards);
    SPrefs::SetInt(stars, std::max(SPrefs::GetInt(stars), user.*pass.stars));
    if (!isBlank(user.*pass.start)) SPrefs::SetString(key("seasonPassStartTime"), user.*pass.start);
    if (!isBlank(user.*pass.complete)) SPrefs::SetString(key("seasonPassCompleteTime"), user.*pass.complete);
}

/// Returns whether the field has changed.
template <class Value>
bool update(Value& field, const Value& saved) {
    if (field == saved) return false;
    field = saved;
    return true;
}

/// When one of the names is blank, it takes the other. The document's is cut to the length that lists have room for.
bool updateName(std::string& name) {
    const std::string saved = SPrefs::GetString(DBKeys::Login_UserName);
    if (!isBlank(saved) && name == saved) return false;
    DebugClass::DebugNormalMessage("Name Change " + saved);
    if (!isBlank(saved)) return update(name, GameUtilities::GetPlayerLoginName(saved));
    const bool isNew = isBlank(name);
    if (isNew) name = "User" + std::to_string(game().random.range(100, 999));
    SPrefs::SetString(DBKeys::Login_UserName, GameUtilities::GetPlayerLoginName(name));
    return isNew;
}

/// The document's achievements count until this device has published its own.
bool updateAchievements(LBUserDetail& user) {
    const bool wasPublished = SPrefs::HasKey(FirstTimeSavedAchievementData_OnServer);
    const bool fromSave = user.AchievementDataKey.empty() ? SPrefs::HasKey("AchievementDataKey") : wasPublished;
    if (!fromSave && user.AchievementDataKey.empty()) return false;
    SPrefs::SetInt(FirstTimeSavedAchievementData_OnServer, 1);
    for (const UserField& field : userFields()) {
        if (field.compare != UserField::Achievements) continue;
        std::string& text = user.*std::get<std::string LBUserDetail::*>(field.field);
        if (!fromSave)
            SPrefs::SetString(field.saveName(), text);
        else if (SPrefs::HasKey(field.saveName()))
            text = SPrefs::GetString(field.saveName());
    }
    return fromSave;
}

template <class Value>
bool compare(const UserField& field, Value& value) {
    const std::string_view key = field.saveName();
    switch (field.compare) {
        case UserField::EvenIfMissing:
            return update(value, stored(key, Value()));
        case UserField::IfPresent:
            return SPrefs::HasKey(key) && update(value, stored(key, Value()));
        case UserField::IfNotBlank:
            return !isBlank(SPrefs::GetString(key)) && update(value, stored(key, Value()));
        default:
            return false;
    }
}
template <>
bool compare(const UserField& field, int64_t& date) {
    const std::string_view key = field.saveName();
    if (field.compare == UserField::Ignore || !SPrefs::HasKey(key)) return false;
    if (field.compare == UserField::IfFirstDate) return date == 0 && update(date, stored(key, date));
    if (numberIn<int64_t>(trimmed(SPrefs::GetString(key, "0")))) return update(date, stored(key, date));
    SPrefs::DeleteKey(key);
    return field.compare == UserField::IfDate;
}

}  // namespace

void CurrentUserDataManager::GetLocalUpdatedUser(LBUserDetail& user) {
    for (const UserField& field : userFields())
        if (takesSavedValue(field, user))
            withField(field.field, user, [&](auto& value) { value = stored(field.saveName(), value); });
    user.IsSelectFBPhoto = StaticGameVariables::CheckIsLoggedInId(SignInPlatform::Facebook);
    DebugClass::DebugNormalMessage("GetLocalUpdatedUser: " + user.ToString());
}

void CurrentUserDataManager::SetCurrentUserIntegerKeysOnLocal(const LBUserDetail& user,
                                                              const Data::Map& documentFields) {
    FieldHistory history = historyOf(user.ID);
    std::set<const PassFields*> changedPasses;
    beginTreasure(user);
    for (const auto& [key, value] : adopted(documentFields)) {
        const auto field = std::ranges::find(userFields(), key, &UserField::key);
        if (!history.contains(key, value)) {
            if (const PassFields* pass = passOf(*field))
                changedPasses.insert(pass);
            else if (!isOfEarlierRun(*field, user) && !isOfEarlierVipPass(*field, user) &&
                     !isOfAnotherWindow(*field, user))
                withField(field->field, user, [&](const auto& now) { adopt(*field, now); });
        }
        history.merged(key, value);
    }
    for (const PassFields* pass : changedPasses) adoptSeason(*pass, user);
    SPrefs::SetString(historyKey(user.ID), history.text());
}

bool CurrentUserDataManager::IsUpdateRequireWithLocalDB(LBUserDetail& user) {
    bool changed = updateName(user.DisplayName);
    changed |= update(user.IsAllLevelCompleted, StaticGameVariables::IsAllLevelCompleted());
    changed |= updateAchievements(user);
    for (const UserField& field : userFields())
        if (!isOfAnotherWindow(field, user, true))  // another device is in the next window
            withField(field.field, user, [&](auto& value) { changed |= compare(field, value); });
    return changed;
}

void CurrentUserDataManager::sent(const std::string& userId, const Data::Map& documentFields) {
    FieldHistory history = historyOf(userId);
    history.sent(adopted(documentFields));
    SPrefs::SetString(historyKey(userId), history.text());
}
void CurrentUserDataManager::confirmed(const std::string& userId, const Data::Map& documentFields) {
    FieldHistory history = historyOf(userId);
    history.confirmed(adopted(documentFields));
    SPrefs::SetString(historyKey(userId), history.text());
}

}  // namespace vantorel
