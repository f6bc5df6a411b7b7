/*
 * Keeps the player's record, the save and the player's document in step, and reads or writes the
 * documents of other players. CreateOrUpdateCurrentUserDetails() reads the own document;
 * takeOver() then makes an existing one the current record, and create() writes one for a new
 * player. After that UpdateUserToServer() sends only what differs from ownFields_, the fields last
 * read or sent. Since ownFields_ moves ahead before the store answers, a failed write has to be
 * undone in it with forgetSent(). Reads of other players go through recordOf().
 */
#include "social/data/user_manager.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

#include "accounts/account_keys.h"
#include "accounts/identity/identity.h"
#include "accounts/profile_keys.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "core/waiting.h"
#include "records/documents/document_field.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "records/players/published_field.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/all_users_listener.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/current_user_data_manager.h"
#include "social/data/document_changes.h"
#include "social/data/team_manager.h"
#include "social/data/team_module_scriptable.h"

namespace vantorel {
namespace {

/// Players' documents stay as they are while an operator repairs them.
bool isUserDataOff() { return isSocialOff() || ChooseFlusData.get(); }

Answer<bool> send(Batch batch, const char* operation) {
    Answer<bool> done;
    documents()->commit(lastingHost(), std::move(batch), [done, operation](const Reply& reply) {
        DebugClass::debug(RequestType::Update, operation);
        if (!reply) DebugClass::DebugErrorMessage(std::string(operation) + " failed: " + reply.text);
        done.give(bool(reply));
    });
    return done;
}

Answer<bool> write(Batch batch, const char* operation) {
    return isUserDataOff() ? Answer(false) : send(std::move(batch), operation);
}

/// Returns the fields whose values differ.
Data::Map changesBetween(const Data::Map& before, const Data::Map& after) {
    // Looks only at the keys of the newer map, so a field that has vanished from it isn't
    // reported.
    Data::Map changed;
    for (const auto& [key, value] : after)
        if (const auto known = before.find(key); known == before.end() || known->second != value)
            changed.emplace(key, value);
    return changed;
}

// withIncrements() and forgetSent() must agree on these keys: what is sent as a difference must
// also be undone as one.
constexpr std::array Counters{"Help", "Request"};

/// Other players change the counters too, so only the difference is sent.
FieldValues withIncrements(const Data::Map& before, const Data::Map& changed) {
    FieldValues fields = changed;
    for (const char* counter : Counters)
        if (const auto known = before.find(counter);
            changed.contains(counter) && known != before.end() && known->second.isInt()) {
            // If the document was last known to have 3 and the record has 5, this sends +2. When a
            // team-mate has raised the document to 4 meanwhile, it becomes 6, where a plain 5
            // would lose that change.
            int64_t count = 0;
            readField(known->second, count);
            fields.insert_or_assign(counter, increment(changed.at(counter).asInt() - count));
        }
    return fields;
}

/// Makes the next write send these changes again, except for what a later one has already replaced.
void forgetSent(Data::Map& known, const Data::Map& before, const Data::Map& changed) {
    // A counter is moved back by the failed difference. If 3 became 5 in the failed write and 6 in
    // a later one, 6 - 5 + 3 = 4 remains, and the next comparison with 6 finds the missing 2.
    // Other fields are dropped, which makes changesBetween() report them, unless a later write has
    // put another value there.
    for (const auto& [key, value] : changed) {
        const auto now = known.find(key);
        if (now == known.end()) continue;
        const auto last = before.find(key);
        if (std::ranges::count(Counters, key) > 0 && last != before.end() && last->second.isInt())
            now->second = now->second.asInt() - value.asInt() + last->second.asInt();
        else if (now->second == value)
            known.erase(now);
    }
}

/// Returns the fields to write, combined with those that the player's other devices have stored.
FieldValues mergedWith(const Document& stored, LBUserDetail& player, FieldValues fields) {
    LBUserDetail both(stored.fields, player.ID);
    // After a change of player the save belongs to someone else. The fields that depend on it are
    // then left out of the write, and the rest still goes out.
    const bool isStillPlaying = stored.exists() && Identity::saveId() == player.ID;
    if (isStillPlaying) CurrentUserDataManager::merge(both);
    // A guest's save may still have the last player's team scores. A new account would find them in the document.
    if (isStillPlaying && Identity::isSignedIn()) CurrentUserDataManager::publishForTeam(both);
    for (const PublishedField* field : PublishedField::all()) {
        if (!field->dependsOnStored()) continue;
        fields.erase(field->key);
        if (!isStillPlaying) continue;
        // The record gets the combined value in any case, but the document only if it has a
        // different one.
        const Data value = field->in(both);
        field->set(player, value);
        if (value != field->read(stored[field->key])) fields.emplace(field->key, value);
    }
    return fields;
}

/// Settles the texts of the profile between the save and a record. The save's win, and blank ones take the record's.
void reconcileTexts(LBUserDetail& player) {
    // Leaves the save and the record with the same text. With "Ann" saved and "Bea" in the record
    // both become "Ann", and with nothing saved both become "Bea".
    const auto settle = [](const char* key, std::string& value) {
        const std::string saved = SPrefs::GetString(key);
        if (!isBlank(saved)) value = saved;
        SPrefs::SetString(key, value);
    };
    // Only when neither side has a name is one made up. It goes into the record first, from where
    // settle() copies it into the save.
    if (isBlank(SPrefs::GetString(DBKeys::Login_UserName)) && isBlank(player.DisplayName))
        player.DisplayName = UserManager::RandomName();
    settle(DBKeys::Login_UserName, player.DisplayName);
    settle(ProfileKeys::SloganKey, player.Slogan);
}

/// The save takes the document's choices where it has none.
void reconcileProfile(LBUserDetail& player) {
    // This must precede reconcileTexts(), where the save's name would win. The flag lets the
    // document's name win once and is then deleted, so that a name the player chooses later stays.
    if (SPrefs::GetBool(ProfileKeys::IsNameOfAccount) && !isBlank(player.DisplayName))
        SPrefs::SetString(DBKeys::Login_UserName, player.DisplayName);
    SPrefs::DeleteKey(ProfileKeys::IsNameOfAccount);
    reconcileTexts(player);
    // Avatar and frame count as not chosen at 0, while the other two go by HasKey(), so that a
    // saved 0 or blank text there is kept.
    if (SPrefs::GetInt(ProfileKeys::AvtarKey) == 0) SPrefs::SetInt(ProfileKeys::AvtarKey, player.AvtarPic);
    if (SPrefs::GetInt(ProfileKeys::FrameKey) == 0) SPrefs::SetInt(ProfileKeys::FrameKey, player.AvtarFrame);
    if (!SPrefs::HasKey(ProfileKeys::Gender)) SPrefs::SetString(ProfileKeys::Gender, player.Gender);
    if (!SPrefs::HasKey(ProfileKeys::ZodiacSigns)) SPrefs::SetInt(ProfileKeys::ZodiacSigns, player.ZodiacSigns);
}

Player newUser(const std::string& id) {
    const auto player = std::make_shared<LBUserDetail>();
    player->ID = id;
    player->EmailId = "null";
    player->Country = APIHandler::GetCurrentCountry();
    player->ReachTruck = 1;
    player->AvtarPic = 1;
    player->setValue("FBProfilePicUrl", SPrefs::GetString(ProfileKeys::FBProfilePicURL));
    reconcileTexts(*player);
    CurrentUserDataManager::GetLocalUpdatedUser(*player);  // an avatar of 0 shows the account's photo
    return player;
}

/// Takes the player's team from the store, and clears it if there is none with that id.
Routine setTeam(const Mortal& /*host*/, std::string teamId) {
    if (isBlank(teamId)) {
        CurrentTeam::storeTeamId("");
        CurrentTeam::Initialize();
        CurrentUser::User()->TeamID.clear();
        co_return;
    }
    const auto [reply, team] = co_await TeamManager::fetch(teamId);
    // A failed read doesn't prove that the team is gone, so everything stays. The same holds when
    // the record has got another team during the read.
    if (!reply || CurrentUser::User()->TeamID != teamId) co_return;
    if (team) {
        CurrentTeam::UpdateTeamWithGivenTeamDetails(team);
        CurrentTeam::storeTeamId(teamId);
        co_return;
    }
    // The player may have entered another one meanwhile, with another device. So the record decides.
    const std::string id = CurrentUser::User()->ID;
    const DocumentPath own = FirebaseDocumentPaths::GetLBUserData(id);
    co_await changeDocuments("ForgetTeam", {own}, [=](const std::vector<Document>& found) {
        // Clears the team only if the document still names the missing one, and otherwise writes
        // nothing.
        const bool isStillThere = LBUserDetail(found.front().fields, id).TeamID == teamId;
        return isStillThere ? std::optional(Batch().update(own, {{"TeamID", ""}})) : std::nullopt;
    });
    // Whether the team was cleared or another device has set a new one, the stored record is what
    // counts, so it is read again and taken over.
    const Document record = (co_await documents()->get(own)).value;
    if (record.exists() && CurrentUser::isMe(id)) state<AllUsersListener>().takeOwn(record);
}

}  // namespace

int64_t UserManager::unixNow() { return gameClock().utc.unixSeconds(); }

std::string UserManager::RandomName() {
    const auto& names = socialScreens().NameList;
    Random& random = game().random;
    if (names.empty()) return "UserN" + std::to_string(random.range(100, 999));
    return random.pick(names) + " " + std::to_string(random.range(1, 99));
}

// ---- the player's own document

Answer<bool> UserManager::CreateOrUpdateCurrentUserDetails(const std::string& userid) {
    auto& self = state<UserManager>();
    // A second call during the loading gets the answer of the first, so the document isn't read or
    // created twice.
    if (self.updating_ == userid && !userid.empty()) return self.updated_;
    if (isUserDataOff() || isBlank(userid)) return Answer(false);
    // Both must be set before the routine starts, since it clears updating_ at its end and gives
    // the answer that it is handed.
    self.updating_ = userid;
    self.updated_ = {};
    createOrUpdate(lastingHost(), userid, self.updated_);
    return self.updated_;
}

Routine UserManager::createOrUpdate(const Mortal& /*host*/, std::string userid, Answer<bool> done) {
    state<APIHandler>().IsUserLeaveTeam = false;
    const auto [reply, document] = co_await documents()->get(FirebaseDocumentPaths::GetLBUserData(userid));
    DebugClass::debug(RequestType::Read, "FetchUser");
    if (!reply) DebugClass::DebugErrorMessage("UserManager FatchUser Complete With Exception : " + reply.text);

    // Only a device that knows the date can recognise the dates of a wrong clock when it merges.
    constexpr double LongestWait = 2;
    const auto isKnown = [] { return !ServerTimeCheckController::isDateAwaited(); };
    if (reply && !isKnown()) co_await untilOrAtMost(LongestWait, isKnown);

    bool updated = false;
    // Another player may have signed in during the waits, and nothing of this document may reach
    // that player's save.
    if (reply && userid == Identity::saveId()) {
        CurrentTeam::changePlayer();
        if (isComplete(document)) {
            // Must come before takeOver(), whose first write compares the record with ownFields_.
            ownDocumentRead(document);
            const auto player = std::make_shared<LBUserDetail>(document.fields, userid);
            CurrentUserDataManager::takeProfile(*player);
            reconcileProfile(*player);
            takeOver(player, document.fields.map());
            updated = true;
        } else {
            updated = co_await create(newUser(userid), document);
            // The document has the save's name now. Another player may have signed in meanwhile.
            if (updated && userid == Identity::saveId()) SPrefs::DeleteKey(ProfileKeys::IsNameOfAccount);
        }
    }
    // Cleared before the answer, so that a caller who goes on to load again starts a new read.
    state<UserManager>().updating_.clear();
    done.give(updated);
    if (updated && isComplete(document)) GameDelegates::RaiseOnUserDataChanged();
}

void UserManager::takeOver(const Player& player, const Data::Map& read) {
    CurrentUserDataManager::GetLocalUpdatedUser(*player);
    // Sends what the save has changed against the document just read. ownFields_ then equals the
    // record, so the write for the country below carries only what has changed since.
    UpdateUserToServer(player);
    CurrentUser::SetCurrentUser(player);
    AllUsers::AddOrUpdateUserToAllUser(player);
    const std::string country = APIHandler::GetCurrentCountry();
    const bool isKnown = SPrefs::HasKey(DBKeys::Country) || player->Country.empty();
    // A new player's record is written before the game knows the country, and a guest's would never get it otherwise.
    if (isKnown && std::exchange(player->Country, country) != country) UpdateUserToServer(player);
    setTeam(lastingHost(), player->TeamID);
    CurrentUserDataManager::SetCurrentUserIntegerKeysOnLocal(*player, read);
}

/// Fails if another device has created or deleted the document since it was read.
Answer<bool> UserManager::create(const Player& player, const Document& missing) {
    DebugClass::DebugNormalMessage("NewUser: " + player->ToString());
    const Data::Map fields = player->ToDictionary();
    CurrentUserDataManager::sent(player->ID, fields);
    Answer<bool> done;
    documents()->commit(lastingHost(), Batch().set(missing.path, fields), {missing},
                        [player, fields, done](const Reply& reply) {
                            DebugClass::debug(RequestType::Update, "AddUser");
                            if (reply) {
                                CurrentUserDataManager::confirmed(player->ID, fields);
                                // Only a successful write makes this the record that later updates
                                // are compared with, and the current player.
                                state<UserManager>().ownFields_ = fields;
                                CurrentUser::SetCurrentUser(player);
                                AllUsers::AddOrUpdateUserToAllUser(player);
                                GameDelegates::RaiseOnUserDataParsed();
                            }
                            done.give(bool(reply));
                        });
    return done;
}

// A document without a name counts as not created yet, so createOrUpdate() lets create() write it.
bool UserManager::isComplete(const Document& own) { return !own["DisplayName"].isNull(); }

void UserManager::ownDocumentRead(const Document& document) {
    auto& self = state<UserManager>();
    self.ownFields_ = document.fields.map();
    // Tells writes that are still under way that ownFields_ has been replaced, see
    // UpdateUserToServer().
    self.timesRead_++;
}

Answer<bool> UserManager::UpdateUserToServer(const Player& player) {
    if (isUserDataOff() || !player || isBlank(player->ID)) return Answer(false);
    auto& self = state<UserManager>();
    // Set before the comparison, so that the new time is sent along.
    player->LastUpdateTime = unixNow();
    const Data::Map before = self.ownFields_, after = player->ToDictionary();
    Data::Map changed = changesBetween(before, after);
    CurrentUserDataManager::completeEdit(changed, after);
    CurrentUserDataManager::sent(player->ID, changed);
    // Moves ahead without waiting for the reply, so that a second call soon after sends only what
    // is new since this one. After a failure hasUnsent_ makes UpdatedUserIfRequire() try again.
    self.ownFields_ = after;
    self.hasUnsent_ = false;

    Answer<bool> done;
    const auto answered = [id = player->ID, before, changed, done, read = self.timesRead_](const Reply& reply) {
        DebugClass::debug(RequestType::Update, "UpdateUserToServer");
        auto& own = state<UserManager>();
        if (!reply) own.hasUnsent_ = true;
        // On failure the changes are taken out of ownFields_, but only if the document hasn't been
        // read anew since. A newer reading shows what the store really has, so there is nothing to
        // undo.
        if (reply)
            CurrentUserDataManager::confirmed(id, changed);
        else if (own.timesRead_ == read)
            forgetSent(own.ownFields_, before, changed);
        if (!reply) DebugClass::DebugErrorMessage("UserManager Update Complete With Exception : " + reply.text);
        done.give(bool(reply));
    };
    const DocumentPath path = FirebaseDocumentPaths::GetLBUserData(player->ID);
    const FieldValues fields = withIncrements(before, changed);
    // Without fields that depend on stored values a plain update is enough and saves the reading
    // that a transaction needs.
    if (std::ranges::none_of(PublishedField::all(), [&](const auto* field) {
            return field->dependsOnStored() && changed.contains(field->key);
        })) {
        documents()->commit(lastingHost(), Batch().update(path, fields), answered);
        return done;
    }
    // Another device may have written since the document was read.
    documents()->transact(
        lastingHost(), {path},
        [player, path, fields](const std::vector<Document>& stored) {
            return Batch().update(path, mergedWith(stored.front(), *player, fields));
        },
        answered);
    return done;
}

void UserManager::UpdatedUserIfRequire(std::function<void()> OnDataUpdate) {
    const auto answer = [OnDataUpdate] {
        if (OnDataUpdate) OnDataUpdate();
    };
    const std::string id = Identity::saveId();
    if (isUserDataOff() || id.empty() || !CurrentUser::IsCurrentUserLoaded()) return answer();
    // A guest's document goes through the whole loading again, and the callback waits for it. A
    // signed-in player's callback runs before the write, whose result it doesn't learn.
    if (!Identity::isSignedIn()) {
        run(lastingHost(), [id, answer]() -> Routine {
            co_await CreateOrUpdateCurrentUserDetails(id);
            answer();
        });
        return;
    }
    const Player player = CurrentUser::User();
    if (player->ID != id) return answer();
    // The comparison with the save stands first, so it runs even if a failed write is waiting to
    // be repeated.
    const bool changed = CurrentUserDataManager::IsUpdateRequireWithLocalDB(*player) || state<UserManager>().hasUnsent_;
    DebugClass::DebugMessageWithColor("IsData Updated " + logText(changed), "red");
    answer();
    if (!changed) return;
    UpdateUserToServer(player);
    CurrentTeam::UpdateTeam();
    CurrentTeam::storeTeamId(player->TeamID);
    GameDelegates::RaiseOnUserDataChanged();
}

Answer<bool> UserManager::loadCurrentUser() {
    const std::string me = Identity::saveId();
    // Reads nothing if the player is already current, so callers can await it before each use of
    // CurrentUser::User().
    return CurrentUser::isMe(me) ? Answer(true) : CreateOrUpdateCurrentUserDetails(me);
}

Answer<bool> UserManager::clearSocialProfile() {
    const Answer<bool> done;
    run(lastingHost(), [done]() -> Routine {
        if (!co_await loadCurrentUser()) {
            done.give(false);
            co_return;
        }
        const Player me = CurrentUser::User();
        me->FBUserID.clear();
        me->FBProfilePicUrl.clear();
        me->IsSelectFBPhoto = false;
        done.give(co_await UpdateUserToServer(me));
        // The record has changed even if the write failed, so the signal is raised in both cases.
        GameDelegates::RaiseOnUserProfileChange();
    });
    return done;
}

Answer<bool> UserManager::DeleteUserRecord(const std::string& userid) {
    if (ChooseFlusData.get() || !documents()) return Answer(false);  // it works while the social features are off, too
    return send(Batch()
                    .remove(FriendDocuments::UserGameFriendDataBase() / userid)
                    .remove(FirebaseDocumentPaths::GetLBLifeUserData(userid))
                    .remove(FirebaseDocumentPaths::GetLBUserData(userid)),
                "DeleteUserRecord");
}

// ---- any player's document

Answer<bool> UserManager::updateUserFields(const std::string& userId, FieldValues fields) {
    fields.insert_or_assign("LastUpdateTime", unixNow());
    return write(Batch().update(FirebaseDocumentPaths::GetLBUserData(userId), std::move(fields)), "UpdateUserToServer");
}
Answer<bool> UserManager::AddUser(const Player& player) {
    return write(Batch().set(FirebaseDocumentPaths::GetLBUserData(player->ID), player->ToDictionary()), "AddUser");
}
Answer<bool> UserManager::RemoveUser(const std::string& userId) {
    return write(Batch().remove(FirebaseDocumentPaths::GetLBUserData(userId)), "RemoveUser");
}

Player UserManager::recordOf(const Document& document) {
    // A blank name becomes "User" and a number from 100 to 998: a remainder of 412 gives
    // "User512".
    const auto player = std::make_shared<LBUserDetail>(document.fields, document.id());
    // The number depends on the id, so that lists show the same one after the next reading.
    if (isBlank(player->DisplayName))
        player->DisplayName = "User" + std::to_string(100 + std::hash<std::string>()(player->ID) % 899);
    return player;
}

Answer<ReadResult<Player>> UserManager::FetchUser(const std::string& ID) {
    Answer<ReadResult<Player>> answer;
    const DocumentPath path = FirebaseDocumentPaths::GetLBUserData(ID);
    if (isUserDataOff() || !path) {
        answer.give({{Reply::Error::Offline, "players can't be read now"}, nullptr});
        return answer;
    }
    documents()->get(lastingHost(), path, [answer](const Reply& reply, const Document& document) {
        DebugClass::debug(RequestType::Read, "FetchUser");
        // A null player with a good reply means that there is none. The record isn't added to
        // AllUsers here, unlike in the two calls below.
        answer.give({reply, document.exists() ? recordOf(document) : nullptr});
    });
    return answer;
}

Answer<Player> UserManager::GetUserFromServerByID(const std::string& UserID) {
    Answer<Player> answer;
    run(lastingHost(), [answer, UserID]() -> Routine {
        const auto [reply, player] = co_await FetchUser(UserID);
        AllUsers::AddOrUpdateUserToAllUser(player);
        answer.give(player);
    });
    return answer;
}

Answer<std::vector<Player>> UserManager::GetUsersFromServerByName(const std::string& UserName) {
    Answer<std::vector<Player>> answer;
    if (isUserDataOff()) {
        answer.give({});
        return answer;
    }
    constexpr int Most = 50;  // hundreds can have the same name, and would keep a slow line busy for a minute
    documents()->find(lastingHost(),
                      Query(FirebaseDocumentPaths::GetLBDataPath()).equal("DisplayName", UserName).limit(Most),
                      [answer](const Reply& reply, const std::vector<Document>& found) {
                          DebugClass::debug(RequestType::Read, "GetUsersFromServerByName");
                          if (!reply) DebugClass::DebugErrorMessage("NotFound: " + reply.text);
                          std::vector<Player> players;
                          for (const Document& document : found) players.push_back(recordOf(document));
                          for (const Player& player : players) AllUsers::AddOrUpdateUserToAllUser(player);
                          answer.give(std::move(players));
                      });
    return answer;
}

Player UserManager::GetUserFromFBUserId(const std::string& fbuserId) {
    // clearSocialProfile() leaves FBUserID blank, so a blank id has to match nobody.
    for (const Player& player : AllUsers::Users().all())
        if (!isBlank(fbuserId) && player->FBUserID == fbuserId) return player;
    return nullptr;
}

}  // namespace vantorel
