/*
 * Keeps the save on this device and the player's published record in step, field by field, as the
 * rules of each PublishedField say. Fields that devices combine go through merge(), which writes
 * the result to both sides. The others move one way at a time: publishing copies from the save
 * into the record, and taking copies from the record into the save. A history for each user id,
 * stored in the save, tells which document values this device already knows, so that only those of
 * other devices are taken. Whoever writes a document reports it through sent() and confirmed().
 */
#include "social/data/current_user_data_manager.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "accounts/account_keys.h"
#include "accounts/cloud_save/field_history.h"
#include "accounts/profile_keys.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "records/players/published_field.h"
#include "social/data/current_team.h"
#include "social/data/own_progress_listener.h"

namespace vantorel {
namespace {

SAVE_KEYS(UserDocumentHistory)

bool ifMoreSaved(const Data& saved, const Data& published) {
    // A save without a value never wins, and neither does an equal one: 7 against 7 gives false, 8
    // against 7 gives true.
    return !saved.isNull() && saved.asInt() > published.asInt();
}

/// Shows which device has the latest profile. Earlier versions leave it alone when they write their own one back, or
/// have counted the edits there, which is less than any date.
const Published<int64_t> lastProfileEdit(
    ProfileKeys::LastProfileEdit,
    {.key = "ProfileEdits", .wins = ifMoreSaved, .takes = ifGreater, .publishes = ifMoreSaved, .endsWithPlayer = true});

using Fields = std::vector<const PublishedField*>;

// The id is part of the key, so that a second player on this device doesn't count the first one's
// documents as known.
std::string historyKey(const std::string& userId) { return keyForStore(UserDocumentHistory + ("_" + userId)); }
FieldHistory historyOf(const std::string& userId) {
    return FieldHistory::fromText(SPrefs::GetString(historyKey(userId)));
}

/// Leaves out the fields that the save never takes from the document.
Data::Map taken(const Data::Map& fields) {
    Data::Map all;
    for (const PublishedField* field : PublishedField::all())
        if (const auto found = fields.find(field->key); found != fields.end() && field->rules.takes != never)
            all.insert(*found);
    return all;
}

// ---- one value of the save

std::optional<int64_t> savedNumber(const std::string& key) {
    // A missing key reads as 0 here, and only a text that is no number gives nothing. Whoever has
    // to tell a missing value from 0 must ask HasKey first, as savedValue() does.
    return numberIn<int64_t>(trimmed(SPrefs::GetString(key, "0")));
}

/// Returns null when the save has no value, or none that can be read.
Data savedValue(const PublishedField& field) {
    const std::string& key = field.saveKey;
    if (!SPrefs::HasKey(key)) return {};
    // The type of the field's empty value decides how the save is read, and save() below must
    // choose the same way. Whatever is neither int, bool nor text is kept as a number in text
    // form.
    if (std::holds_alternative<int>(field.empty)) return SPrefs::GetInt(key);
    if (std::holds_alternative<bool>(field.empty)) return SPrefs::GetBool(key);
    if (std::holds_alternative<std::string>(field.empty)) return SPrefs::GetString(key);
    const auto number = savedNumber(key);
    return number ? Data(*number) : Data();
}

void save(const PublishedField& field, const Data& value) {
    const std::string& key = field.saveKey;
    if (std::holds_alternative<int>(field.empty)) return SPrefs::SetInt(key, int(value.asInt()));
    if (std::holds_alternative<bool>(field.empty)) return SPrefs::SetBool(key, value.asBool());
    SPrefs::SetString(key, value.asText());
}

bool isUnreadable(const PublishedField& field) {
    return std::holds_alternative<int64_t>(field.empty) && SPrefs::HasKey(field.saveKey) && !savedNumber(field.saveKey);
}

// ---- the rules

/// Returns whether the document's value has changed.
bool publish(LBUserDetail& user, const PublishedField& field, PublishedRule rule) {
    const Data saved = savedValue(field), published = field.in(user);
    if (!rule(saved, published)) return false;
    field.set(user, saved);
    // The record is read again after the change, so that a value which it holds in the same form
    // as before doesn't count as changed.
    return field.in(user) != published;
}

bool publish(LBUserDetail& user, const Fields& fields) {
    bool changed = false;
    for (const PublishedField* field : fields) {
        if (isUnreadable(*field)) {
            // The key goes first, so that publish() then finds no value instead of a broken one.
            // This counts as a change even if the record stays the same.
            SPrefs::DeleteKey(field->saveKey);
            changed = true;
        }
        changed |= publish(user, *field, field->rules.publishes);
    }
    return changed;
}

/// Returns the fields that the player's devices combine, or all others.
Fields fieldsThat(bool areMerged) {
    Fields fields;
    std::ranges::copy_if(PublishedField::all(), std::back_inserter(fields),
                         [areMerged](const PublishedField* field) { return field->isMerged() == areMerged; });
    return fields;
}

Fields endingWithTeam() {
    Fields fields;
    std::ranges::copy_if(PublishedField::all(), std::back_inserter(fields),
                         [](const PublishedField* field) { return field->rules.endsWithTeam; });
    return fields;
}

/// Returns what devices take from each other when the profile was edited.
Fields ofProfile() {
    Fields fields;
    std::ranges::copy_if(PublishedField::all(), std::back_inserter(fields), [](const PublishedField* field) {
        return field->rules.wins != never && field->rules.takes != never;
    });
    return fields;
}

/// Leaves out what belongs to the player's team, as long as the save and the document are in different ones.
Fields ofSameTeam(const LBUserDetail& user, Fields fields) {
    // If the save still has progress from team A and the record names team B, the team's fields
    // stay out in both directions: A's score isn't published for B, and B's values don't replace
    // what A has yet to pay. The other fields go on as usual.
    if (CurrentTeam::hasEventsOfOther(user.TeamID))
        std::erase_if(fields, [](const PublishedField* field) { return field->rules.endsWithTeam; });
    return fields;
}

/// Returns the fields of each group together, and each of the others by itself.
std::vector<Fields> grouped(const Fields& fields) {
    std::vector<Fields> groups;
    for (const PublishedField* field : fields) {
        const PublishedGroup* group = field->rules.group;
        // Groups are the same when their pointers are. A field without a group never matches, so a
        // and c of one group with b and d of none become {a, c}, {b} and {d}. No entry is ever
        // empty, which the callers rely on when they call front().
        const auto known = std::ranges::find_if(
            groups, [&](const Fields& each) { return group && each.front()->rules.group == group; });
        if (known == groups.end())
            groups.push_back({field});
        else
            known->push_back(field);
    }
    return groups;
}

/// Returns whether the record has changed.
bool publishGroups(LBUserDetail& user, const Fields& all) {
    bool changed = false;
    for (const Fields& fields : grouped(ofSameTeam(user, all))) {
        const PublishedGroup* group = fields.front()->rules.group;
        const auto publishEach = [&] { return publish(user, fields); };
        // A group with its own rule gets the plain step as a callback and decides whether and when
        // to run it. The |= doesn't stop at the first change, so every group has its turn.
        changed |= group && group->publishes ? group->publishes(user, publishEach) : publishEach();
    }
    return changed;
}

void take(const LBUserDetail& user, const Fields& all) {
    for (const Fields& fields : grouped(all)) {
        const PublishedGroup* group = fields.front()->rules.group;
        const auto takeEach = [&] {
            // Each field is compared with the save as it is at that moment, so a group's rule that
            // changes the save before calling this affects the outcome.
            for (const PublishedField* field : fields)
                if (const Data published = field->in(user); field->rules.takes(savedValue(*field), published))
                    save(*field, published);
        };
        if (group && group->takes)
            group->takes(user, takeEach);
        else
            takeEach();
    }
}

// ---- what the profile takes from the player's account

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
    // A saved name beyond the limit differs from the record's every time, but update() compares
    // the shortened one, so it counts as a change only once.
    if (!isBlank(saved)) return update(name, GameUtilities::GetPlayerLoginName(saved));
    const bool isNew = isBlank(name);
    // Both names are blank here, so the player gets one such as User482, in the record and in the
    // save. If only the save's was blank, the record stays as it is and nothing has to be
    // published.
    if (isNew) name = "User" + std::to_string(game().random.range(100, 999));
    SPrefs::SetString(DBKeys::Login_UserName, GameUtilities::GetPlayerLoginName(name));
    return isNew;
}

bool updateProfile(LBUserDetail& user) {
    bool changed = updateName(user.DisplayName);
    changed |= update(user.IsAllLevelCompleted, StaticGameVariables::IsAllLevelCompleted());
    // 0 means that no date is known. Once there is one, a later login on this device doesn't
    // replace it.
    if (user.SinceLoginDate == 0)
        changed |= update(user.SinceLoginDate, savedNumber(AccountKeys::LoggedInDate).value_or(0));
    return changed;
}

// ---- the values that the player's devices combine

Data::Map merge(const Fields& fields, const Data::Map& a, const Data::Map& b) {
    const PublishedGroup* group = fields.front()->rules.group;
    return group && group->merges ? group->merges(a, b) : mergeEach(a, b);
}

/// Without the values that are 0, false or empty, because a document has these where there is none.
Data::Map valuesIn(const LBUserDetail& user, const Fields& fields) {
    Data::Map values;
    for (const PublishedField* field : fields)
        if (Data value = field->in(user); value != field->read({})) values.emplace(field->key, std::move(value));
    return values;
}

/// Leaves out the dates of a device whose clock was ahead.
Data::Map withoutWrongDates(const Fields& fields, Data::Map values) {
    for (const PublishedField* field : fields) {
        const auto found = values.find(field->key);
        if (found == values.end() || !field->rules.mostAhead) continue;
        const Date day = Date{ticksOf(found->second)}.midnight();
        // merge() filters both sides with this, and what is left out here is then also cleared
        // from the save and the record, unless the merge gives the field a value.
        if (ServerTimeCheckController::endOfBegun(day, *field->rules.mostAhead) != day.ticks) values.erase(found);
    }
    return values;
}

/// Returns whether the record has changed.
bool set(LBUserDetail& user, const Fields& fields, const Data::Map& values) {
    const Data::Map before = valuesIn(user, fields);
    for (const PublishedField* field : fields) {
        const auto found = values.find(field->key);
        // A field that the values lack is set back to its empty state, not left alone. The
        // comparison below ignores empty values, so going from 0 to a missing value is no change.
        field->set(user, found == values.end() ? Data() : found->second);
    }
    return valuesIn(user, fields) != before;
}

void save(const Fields& fields, const Data::Map& values) {
    for (const PublishedField* field : fields) {
        const Data none = field->read({}), saved = savedValue(*field);
        const auto found = values.find(field->key);
        // An empty result is stored as no key at all: if the save has 5 and the merge gives 0, the
        // key is deleted. Equal values aren't written again.
        const bool isNone = found == values.end() || found->second.isNull() || found->second == none;
        if (isNone && SPrefs::HasKey(field->saveKey) && saved != none) SPrefs::DeleteKey(field->saveKey);
        if (!isNone && found->second != saved) save(*field, found->second);
    }
}

}  // namespace

// Works in both directions, but returns only whether the record has changed. The save may have
// changed even if this is false.
bool CurrentUserDataManager::merge(LBUserDetail& user) {
    bool changed = false;
    for (const Fields& fields : grouped(fieldsThat(true))) {
        Data::Map saved;
        for (const PublishedField* field : fields)
            if (Data value = savedValue(*field); !value.isNull() && value != field->read({}))
                saved.emplace(field->key, std::move(value));
        // The namespace has to be named, because inside this class the plain name finds only the
        // member function.
        const Data::Map both = vantorel::merge(fields, withoutWrongDates(fields, saved),
                                               withoutWrongDates(fields, valuesIn(user, fields)));
        save(fields, both);
        changed |= set(user, fields, both);
    }
    return changed;
}

void CurrentUserDataManager::GetLocalUpdatedUser(LBUserDetail& user) {
    merge(user);
    // Here the rule for winning decides, not the one for publishing, and each field stands alone,
    // without its group. A long name from the save can get into the record this way, so the name
    // is cut only afterwards.
    for (const PublishedField* field : fieldsThat(false)) publish(user, *field, field->rules.wins);
    if (!isBlank(user.DisplayName)) user.DisplayName = GameUtilities::GetPlayerLoginName(user.DisplayName);
    user.IsSelectFBPhoto = StaticGameVariables::CheckIsLoggedInId(SignInPlatform::Facebook);
    DebugClass::DebugNormalMessage("GetLocalUpdatedUser: " + user.ToString());
}

void CurrentUserDataManager::profileEdited() {
    // This one counts as later than those that the device knows, even if a clock is wrong.
    const int64_t last = savedNumber(ProfileKeys::LastProfileEdit).value_or(0);
    // With a last edit at 5000, a clock at 6000 gives 6000, and one that is behind at 4000 gives
    // 5001.
    SPrefs::SetString(ProfileKeys::LastProfileEdit, std::to_string(std::max(GameUtilities::Now().ticks, last + 1)));
}

void CurrentUserDataManager::takeProfile(const LBUserDetail& user) {
    // A device without a history has not yet exchanged a document for this player, so it takes
    // nothing here. Equal dates don't count as newer either: the record needs 501 against a saved
    // 500.
    const bool hasSynced = !historyOf(user.ID).empty();
    if (!hasSynced || lastProfileEdit.of(user) <= savedNumber(ProfileKeys::LastProfileEdit).value_or(0)) return;
    take(user, ofProfile());
}

// Other devices take the profile by the date of its last edit. When that date is written, all
// fields of the profile have to go with it, or the document could show one device's date over
// another one's values. Entries that are already in the changes keep their value, since insert()
// doesn't replace them.
void CurrentUserDataManager::completeEdit(Data::Map& changed, const Data::Map& all) {
    if (!changed.contains(lastProfileEdit.key)) return;
    for (const PublishedField* field : ofProfile())
        if (const auto found = all.find(field->key); found != all.end()) changed.insert(*found);
}

void CurrentUserDataManager::SetCurrentUserIntegerKeysOnLocal(const LBUserDetail& user,
                                                              const Data::Map& documentFields) {
    FieldHistory history = historyOf(user.ID);
    const Data::Map published = taken(documentFields);
    Fields fromOthers;
    for (const PublishedField* field : PublishedField::all())
        if (const auto found = published.find(field->key); found != published.end()) {
            // The question has to come before merged(), which enters this very value into the
            // history. The fields are only chosen by the document; take() reads their values from
            // the record, so both must show the same state.
            if (!history.contains(field->key, found->second)) fromOthers.push_back(field);
            history.merged(field->key, found->second);
        }
    // Fields of another team are held back here although the history has them already.
    // changeTeam() takes them when the save moves to that team.
    take(user, ofSameTeam(user, fromOthers));
    SPrefs::SetString(historyKey(user.ID), history.text());
}

// Changes the record while it checks it, and the save as well. The caller writes the record only
// if this returns true.
bool CurrentUserDataManager::IsUpdateRequireWithLocalDB(LBUserDetail& user) {
    bool changed = updateProfile(user);
    changed |= merge(user);
    changed |= publishGroups(user, fieldsThat(false));
    return changed;
}

void CurrentUserDataManager::publishForTeam(LBUserDetail& user) {
    // The events keep what was won for the last team, and otherwise a greater score would be replaced.
    state<OwnProgressListener>().onRead.raise(user);
    Fields fields = fieldsThat(false);
    // Only fields whose value depends on what is stored are left, and the combined ones are out
    // already.
    std::erase_if(fields, [](const PublishedField* field) { return !field->dependsOnStored(); });
    publishGroups(user, fields);
}

void CurrentUserDataManager::sent(const std::string& userId, const Data::Map& documentFields) {
    FieldHistory history = historyOf(userId);
    // Only fields that the save can take enter the history, as nothing asks about the others. It
    // is read from the save and written back on each call, so no copy in memory can grow old.
    history.sent(taken(documentFields));
    SPrefs::SetString(historyKey(userId), history.text());
}
void CurrentUserDataManager::confirmed(const std::string& userId, const Data::Map& documentFields) {
    FieldHistory history = historyOf(userId);
    history.confirmed(taken(documentFields));
    SPrefs::SetString(historyKey(userId), history.text());
}
void CurrentUserDataManager::changeTeam(const LBUserDetail& user, const std::string& next) {
    const Fields ended = endingWithTeam();
    // The old values go first, so that the rules for taking compare with an empty save and not
    // with the last team's progress. The record's values follow only if it already names the next
    // team; otherwise the fields stay empty.
    for (const PublishedField* field : ended) SPrefs::DeleteKey(field->saveKey);
    if (!next.empty() && user.TeamID == next) take(user, ended);
}
// Afterwards takeProfile() waits for a new history, and every value of the next document counts as
// coming from another device.
void CurrentUserDataManager::forget(const std::string& userId) { SPrefs::DeleteKey(historyKey(userId)); }

}  // namespace vantorel
