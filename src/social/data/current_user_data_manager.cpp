#include "social/data/current_user_data_manager.h"

#include "accounts/cloud_save/field_history.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "social/data/social_signals.h"
#include "social/data/user_fields.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

SAVE_KEYS(UserDocumentHistory, FirstTimeSavedAchievementData_OnServer)

std::string historyKey(const std::string& userId) { return UserDocumentHistory + ("_" + userId); }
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

bool takesSavedValue(const UserField& field) {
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
    if (!isBlank(saved)) return name != saved && update(name, GameUtilities::GetPlayerLoginName(saved));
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
        if (takesSavedValue(field))
            withField(field.field, user, [&](auto& value) { value = stored(field.saveName(), value); });
    user.IsSelectFBPhoto = StaticGameVariables::CheckIsLoggedInId(SignInPlatform::Facebook);
    DebugClass::DebugNormalMessage("GetLocalUpdatedUser: " + user.ToString());
}

void CurrentUserDataManager::SetCurrentUserIntegerKeysOnLocal(const LBUserDetail& user,
                                                              const Data::Map& documentFields) {
    FieldHistory history = historyOf(user.ID);
    for (const auto& [key, value] : adopted(documentFields)) {
        const auto field = std::ranges::find(userFields(), key, &UserField::key);
        if (!history.contains(key, value)) withField(field->field, user, [&](const auto& now) { adopt(*field, now); });
        history.merged(key, value);
    }
    SPrefs::SetString(historyKey(user.ID), history.text());
}

bool CurrentUserDataManager::IsUpdateRequireWithLocalDB(LBUserDetail& user) {
    bool changed = updateName(user.DisplayName);
    changed |= update(user.IsAllLevelCompleted, StaticGameVariables::IsAllLevelCompleted());
    changed |= updateAchievements(user);
    for (const UserField& field : userFields())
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

void CurrentUserDataManager::DeleteCurrentUsersEventData() {
    for (const char* key :
         {"TeamTournamentDataKey", "TeamTreasureDataKey", "LikeDataKey", "SpringDataKey", "CarRaceDataKey",
          "KeyLeagueDataKey", "LightningClashDataKey", "WeeklyContestDataKey", "SpringScore", "LikeScore",
          "TeamTrmScore", "TeamTournamentScore", "KeyLeagueScore", "LightningClashScore"})
        SPrefs::DeleteKey(key);
    state<SocialSignals>().userDataDeleted.raise();
}

}  // namespace vantorel
