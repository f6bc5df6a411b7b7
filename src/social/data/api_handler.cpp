/*
 * Brings the community up step by step and then keeps it current. load() is the gate: it refuses,
 * answers at once, joins a running attempt or starts work(), which waits in turn for the
 * connection, the samples, the player's record, the lists and the members of the team. If the
 * connection, the record or the lists fail, work() ends early and loaded_ stays false, so that a
 * later load() can try again. Once the lists are there, renew() follows them again every minute.
 */
#include "social/data/api_handler.h"

#include "accounts/identity/identity.h"
#include "accounts/profile_keys.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/loading/scenes.h"
#include "records/documents/document_field.h"
#include "social/data/all_teams.h"
#include "social/data/all_teams_listener.h"
#include "social/data/all_users.h"
#include "social/data/all_users_listener.h"
#include "social/data/current_user.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/sample_community.h"
#include "social/data/user_manager.h"
#include "social/teams/loader_controller.h"
#include "social/teams/shared_payments.h"

namespace vantorel {
namespace {

// Each wait of work() gets its own 60 seconds; they don't share them.
constexpr double LongestStep = 60, RenewalInterval = 60;  // real seconds

/// Loading would disturb a running level. Tests without scenes may load at any time.
bool isMainScreen() {
    const std::string& scene = state<Scenes>().name();
    return scene.empty() || scene == "LevelScene";
}

// On a slow line, an answer takes long, and so do the lists of a busy server. They are on their way as long as the
// store can be reached.
Until answered(const Answer<bool>& answer) {
    // The wait can end without an answer, so the caller has to check given() or the result itself.
    // The answer is captured by value, because connect() passes a temporary one.
    return untilOrAtMost(LongestStep, [answer] { return answer.given() || InternetConnection::isStoreOff(); });
}
Until loaded(const auto& users, const auto& teams) {
    return untilOrAtMost(LongestStep,
                         [&] { return (users.hasLoaded() && teams.hasLoaded()) || InternetConnection::isStoreOff(); });
}

Answer<bool> connect() {
    Answer<bool> connected;
    if (documents())
        connected.give(true);
    else
        state<FirebaseCommonInitilizer>().InitializeFirebaseAgain([connected](bool ready) { connected.give(ready); });
    return connected;
}

}  // namespace

bool isSocialOff() { return IsCommingSoon.get() || InternetConnection::isStoreOff() || !documents(); }

bool APIHandler::IsLoadedUsersAndTeams() { return state<AllUsers>().isUsersLoaded && state<AllTeams>().isTeamsLoaded; }

std::string APIHandler::GetCurrentCountry() {
    const std::string country = SPrefs::GetString(DBKeys::Country);
    return country.empty() ? ProfileKeys::DefaultCountry : country;
}

Answer<bool> APIHandler::load(bool canShowLoading) {
    if (isUserAndTeamLoading) return running_;
    const double now = gameClock().realTime;
    if (IsCommingSoon.get() || ChooseFlusData.get() || InternetConnection::isStoreOff() || !isMainScreen() ||
        now < NextCheck)
        return Answer(false);
    if (IsLoadedUsersAndTeams() && state<LoadTeamUsersFromFirebase>().IsUsersOfTeamsDataLoaded) return Answer(true);
    // If an attempt that began at 100 fails at 100.4, requests get false until 101. Success sets
    // this back to 0, as otherwise a call within that second would get false although all is
    // loaded.
    NextCheck = now + 1;
    isUserAndTeamLoading = true;
    running_ = {};
    run(*this, [this, canShowLoading]() -> Routine {
        if (canShowLoading) state<LoaderController>().On();
        loaded_ = false;
        co_await work();
        if (canShowLoading) state<LoaderController>().Off();
        if (loaded_) NextCheck = 0;
        DebugClass::DebugMessageWithColor("isUsersLoaded: " + logText(state<AllUsers>().isUsersLoaded) +
                                              ",UsersCount: " + std::to_string(AllUsers::Users().size()),
                                          "yellow");
        // The flag falls before the answer is given, so that whoever then calls load() again
        // doesn't join the finished attempt.
        isUserAndTeamLoading = false;
        running_.give(loaded_);
    });
    return running_;
}

/// Each step needs the one before it.
Routine APIHandler::work() {
    co_await answered(connect());
    if (!documents()) co_return;
    if (!samplesAdded_) {
        const Answer<bool> added = addSampleCommunity();
        co_await answered(added);
        // given() comes first, because awaiting a missing answer would go on past the limit.
        // Without the samples the loading still continues, and the next work() tries them again.
        samplesAdded_ = added.given() && co_await added;
    }

    const std::string me = Identity::saveId();
    // A guest skips this step. Afterwards the record itself decides, not the answer, which may be
    // missing.
    if (Identity::isSignedIn() && !CurrentUser::isMe(me)) {
        co_await answered(UserManager::CreateOrUpdateCurrentUserDetails(me));
        if (!CurrentUser::isMe(me)) co_return;
    }
    // A slow line takes a while for all lists. The community shows the first ones meanwhile.
    auto& users = state<AllUsersListener>();
    auto& teams = state<AllTeamsListener>();
    users.followFirst();
    teams.followFirst();
    co_await loaded(users, teams);
    if (!users.hasLoaded() || !teams.hasLoaded()) co_return;
    hasFirstLists = true;

    users.follow();
    teams.follow();
    co_await loaded(users, teams);
    if (!users.hasLoaded() || !teams.hasLoaded()) co_return;
    state<AllUsers>().isUsersLoaded = state<AllTeams>().isTeamsLoaded = true;
    GameDelegates::RaiseOnUpdateLeaderBoardUsers();
    GameDelegates::RaiseOnUpdateLeaderBoardTeams();  // from now on, rows can ask for theirs

    const Answer<bool> members = LoadTeamUsersFromFirebase::LoadUsersOfTeam(CurrentUser::User()->TeamID);
    co_await answered(members);
    // Without an answer in time this is false, and the next load() runs work() again.
    state<LoadTeamUsersFromFirebase>().IsUsersOfTeamsDataLoaded = members.given();
    if (Identity::isSignedIn()) {
        SharedPayments::settle();
        UserManager::UpdatedUserIfRequire();
    }
    // work() can get here more than once, and a second loop would double the requests.
    if (!renewal_.running()) renewal_ = renew();
    loaded_ = members.given();
}

/// The leaderboards begin anew each day and week.
Routine APIHandler::renew() {
    while (true) {
        // The wait stands before the check, since the loop would otherwise spin without a pause
        // while friends are off.
        co_await realSeconds(RenewalInterval);
        if (isSocialOff()) continue;
        state<AllUsersListener>().follow();
        state<AllTeamsListener>().follow();
    }
}

}  // namespace vantorel
