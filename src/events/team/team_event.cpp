/*
 * Runs a visit to a team event as one routine: it loads players and team, lets the event choose a
 * page, shows the info popup or the board, and goes round again when that page asks for it. Loads
 * that outlast a visit's wait stay in result_ and board_ for the next one. Apart from visits,
 * updateOnMap loads the team and has the event note its prizes. The player's team and isRunning()
 * are compared across the waits, because both can change meanwhile.
 */
#include "events/team/team_event.h"

#include <utility>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/online/internet.h"
#include "core/services/ads_service.h"
#include "core/services/login_prompt.h"
#include "core/session/always_alive_script.h"
#include "core/waiting.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/scene/lazy_object.h"
#include "events/team/team_event_info_popup.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/former_members.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/social_signals.h"
#include "social/data/user_manager.h"
#include "social/teams/community_popup.h"
#include "social/teams/loader_controller.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

// A visit waits 10 seconds for a load, and takes up an earlier one for up to 180: asked for at
// 100, it still serves a visit at 280, but at 281 it is begun anew.
constexpr double LongestLoad = 10, LongestKept = 180;  // real seconds

const char* const Offline = translatable("Please Check Your Internet Connection!");
const char* const Failed = translatable("Something Went Wrong ! Please Try Again Later !");

void toast(const std::string& english) { ToastMessageController::ShowToastMessage(english); }

/// Returns the members of the player's team, and those who have left it, as long as an event counts them.
std::vector<std::string> countedPlayers() {
    std::vector<std::string> players = LoadTeamUsersFromFirebase::GetUsersOfTeam({CurrentUser::User()->TeamID});
    // The listeners append to this list, as TeamScores does with the ids of its record, so an id
    // can be in it twice.
    state<SocialSignals>().listingEventPlayers.raise(players);
    return players;
}

/// Reads the team and its members anew, because the listeners bring the news late after an interruption.
Answer<bool> readTeam() {
    Answer<bool> read;
    run(lastingHost(), [read]() -> Routine {
        const std::string id = CurrentUser::User()->TeamID;
        std::vector<std::string> players = countedPlayers();
        std::erase(players, CurrentUser::User()->ID);  // the player's own record is newer here
        const Answer<bool> members = LoadTeamUsersFromFirebase::LoadUsersData(players, players);
        if (const DocumentPath path = FirebaseDocumentPaths::GetLBTeamData(id)) {
            const auto [reply, team] = co_await documents()->get(path);
            if (!reply) co_return read.give(false);
            if (team.exists()) AllTeams::AddOrUpdateTeamToAllTeam(std::make_shared<TeamDetail>(team.fields, team.id()));
            CurrentTeam::UpdateTeam();
        }
        const bool isRead = co_await members &&
                            co_await LoadTeamUsersFromFirebase::LoadUsersOfTeam(id) &&  // the new ones
                            co_await FormerMembers::load();
        read.give(isRead && !InternetConnection::isStoreOff());
    });
    return read;
}

}  // namespace

TeamEvent::TeamEvent(TeamEventRules rules) : TimedEvent(rules.event), rules_(std::move(rules)) {}

bool TeamEvent::wantsToOpen() const {
    return !InternetConnection::isStoreOff() && Identity::isSignedIn() && TimedEvent::wantsToOpen();
}

// ---- a visit

void TeamEvent::open() {
    if (!visit_.running()) visit_ = visit();
}

Routine TeamEvent::visit() {
    // plays is cleared at the start of each round, so there is another one only if showInfo or
    // showBoard sets it. TeamPage::None therefore ends the visit.
    for (bool plays = true; std::exchange(plays, false);) {
        if (InternetConnection::isStoreOff()) co_return toast(Offline);
        if (!Identity::isSignedIn()) co_return toast("Please log-In first!");
        if (!co_await loadTeam(true)) co_return toast(Failed);
        const std::string team = CurrentUser::User()->TeamID;
        if (isResultDue()) {
            bool isRead = false;
            co_await load(result_, readTeam, isRead);
            // An unread result ends the visit before choosePage, so the event can't settle it
            // there from old numbers.
            if (!isRead) co_return;
        }
        timer().IsOpenOnceCalled();
        const TeamPage page = choosePage();
        if (page == TeamPage::Info) co_await showInfo(plays);
        if (page == TeamPage::Board) co_await showBoard(team, plays);
    }
    // The arrival queue must not cover what the visit has led to, such as the community.
    co_await until([] { return !OpenPopupContainer::IsActiveAnyPopup(); });
}

Routine TeamEvent::showInfo(bool& plays) {
    const auto& popups = OpenPopupContainer::instance;
    if (!popups) co_return;
    if (!info_) info_ = &state<Scenes>().declarePopup(rules_.info, popups->object(), row().id + "Info");
    info_->need<LazyObject>().build();
    if (!info_) co_return;
    const Ref<TeamEventInfoPopup> popup = &info_->need<TeamEventInfoPopup>();
    popup->open(*this);
    co_await popup->untilClosed();
    if (!popup) co_return;  // the scene has ended
    infoClosed();
    plays = popup->wantsToPlay();
}

/// What takes longer than a visit waits is ready for the next one.
Routine TeamEvent::load(std::optional<Loading>& loading, std::function<Answer<bool>()> begin, bool& isLoaded) {
    auto& spinner = state<LoaderController>();
    spinner.On();
    const double now = gameClock().realTime;
    const std::string team = CurrentUser::User()->TeamID;
    // A load that has failed since the last visit is dropped and tried again, while one that still
    // runs is taken up.
    if (loading && loading->loaded.given() && !co_await loading->loaded) loading.reset();
    // What was loaded for another team, or before the window began or ended, no longer fits what
    // the visit has to show.
    if (!loading || loading->isOfRunning != isRunning() || loading->team != team || now > loading->asked + LongestKept)
        loading = {begin(), now, isRunning(), team};
    const Answer<bool> loaded = loading->loaded;
    co_await untilOrAtMost(LongestLoad, [loaded] { return loaded.given(); });
    spinner.Off();
    // The load stays in place here, so the next visit can take it up. Once given, it is reset
    // below and serves this visit only.
    if (!loaded.given()) co_return toast("Please wait!");
    loading.reset();
    isLoaded = co_await loaded;
    if (!isLoaded && CurrentUser::User()->TeamID == team) toast(Failed);
}

Routine TeamEvent::showBoard(std::string team, bool& beginsAnew) {
    // Noted before the load, so that a window which ends during it is noticed below.
    const bool wasRunning = isRunning();
    bool isLoaded = false;
    co_await load(board_, [this] { return loadBoard(); }, isLoaded);
    const bool hasOtherTeam = CurrentUser::User()->TeamID != team;
    if (!isLoaded && !hasOtherTeam) co_return;
    if (isRunning() != wasRunning || hasOtherTeam) {  // the result or the next team isn't read
        beginsAnew = true;
        co_return;
    }
    // The base opens the board itself; the override open() would only ask for a visit.
    TimedEvent::open();
    for (; popupOnMap() && popupOnMap()->isOpen(); co_await nextFrame()) {
        // Only the end of a window outdates an open board. One opened after the end stays when the
        // next window begins.
        const bool isOutdated = (wasRunning && !isRunning()) || CurrentUser::User()->TeamID != team;
        const bool isInView = popupOnMap()->isPopupOn && !state<Input>().locks.held();
        // An outdated board stays until it is in view and the device is online, because a new
        // visit without a connection would end at once with a toast. The next frame asks again.
        if (!isOutdated || !isInView || InternetConnection::isStoreOff()) continue;
        popupOnMap()->ClosePanel();
        co_await popupOnMap()->untilClosed();
        beginsAnew = true;
        co_return;
    }
    // A board that was closed for a new round has returned above, so no ad comes between the two.
    if (!popupOnMap() || rules_.interstitial.empty() || !AlwaysAliveScript::instance) co_return;
    auto& ads = service<AdsService>();
    ads.intertitialAdType = rules_.interstitial;
    ads.OnLevelWin(AlwaysAliveScript::instance->GetCurrentLevel().level, false);
}

// ---- on the map

void TeamEvent::StartThisEvent() {
    notedInWindow_.reset();
    TimedEvent::StartThisEvent();
}

void TeamEvent::updateOnMap() {
    // An empty notedInWindow_ equals neither true nor false, so the prizes are noted after each
    // arrival. When canPlay() goes from true to false, the stored true differs and they are noted
    // once more.
    if (!takesPart() || notedInWindow_ == canPlay() || isVisited()) return;
    if (InternetConnection::isStoreOff() || !Identity::isSignedIn()) return;
    // Set before the load, so that the next calls don't begin a second one. While offline, the
    // method has returned above without setting it, and a later call tries again.
    notedInWindow_ = canPlay();
    run(*this, [this]() -> Routine {
        if (co_await loadTeam(false)) notePrizes();
    });
}

// ---- the player's team

Answer<bool> TeamEvent::loadTeam(bool canShowLoading) {
    Answer<bool> loaded;
    run(lastingHost(), [loaded, canShowLoading]() -> Routine {
        // Without the own record, which arrives after a sign-in, the player would seem to have left the team.
        const bool isReady =
            co_await state<APIHandler>().load(canShowLoading) && co_await UserManager::loadCurrentUser();
        if (isReady) {
            CurrentTeam::UpdateTeam();
            CurrentTeam::storeTeamId(CurrentUser::User()->TeamID);  // leaves the last one if that has failed before
        }
        const Answer<bool> members = LoadTeamUsersFromFirebase::LoadUsersData(countedPlayers());
        if (isReady)
            co_await untilOrAtMost(LongestLoad, [members] { return members.given() && !CurrentTeam::isLeaving(); });
        // given() is asked first, because awaiting members that haven't arrived would wait beyond
        // the 10 seconds above.
        loaded.give(isReady && members.given() && !CurrentTeam::isLeaving() && co_await members);
    });
    return loaded;
}

bool TeamEvent::hasTeam() { return !trimmed(CurrentUser::User()->TeamID).empty(); }

bool TeamEvent::teamHasMembers(int members, const std::string& noTeam, const std::string& tooFew) {
    if (!hasTeam()) {
        NewComunityPopup::OpenPopup();
        toast(noTeam);
        return false;
    }
    if (CurrentTeam::Team()->Member >= members) return true;
    ToastMessageController::ShowToastMessage(GetLocalizedString(tooFew, members), false);
    return false;
}

// Only the first thing that is missing is shown: somebody offline and without a team sees just the
// toast about the connection. With membersToPlay left at 0, the size of the team is no obstacle.
bool TeamEvent::admitsPlayer() const {
    if (InternetConnection::isStoreOff())
        toast(Offline);
    else if (!Identity::isSignedIn())
        service<LoginPrompt>().OpenPopup();
    else if (!hasTeam())
        NewComunityPopup::OpenPopup();
    else if (CurrentTeam::Team()->Member < rules_.membersToPlay)
        toast(rules_.tooFewToPlay);
    else
        return true;
    return false;
}

}  // namespace vantorel
