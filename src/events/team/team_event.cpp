#include "events/team/team_event.h"

#include <utility>

#include "accounts/identity/identity.h"
#include "core/online/internet.h"
#include "core/services/ads_service.h"
#include "core/services/login_prompt.h"
#include "core/session/always_alive_script.h"
#include "core/waiting.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/scene/lazy_object.h"
#include "events/team/team_event_info_popup.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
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

constexpr double LongestLoad = 10, LongestBoard = 180;  // real seconds

const char* const Offline = translatable("Please Check Your Internet Connection!");
const char* const Failed = translatable("Something Went Wrong ! Please Try Again Later !");

void toast(const std::string& english) { ToastMessageController::ShowToastMessage(english); }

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
    for (bool plays = true; std::exchange(plays, false);) {
        if (InternetConnection::isStoreOff()) co_return toast(Offline);
        if (!Identity::isSignedIn()) co_return toast("Please log-In first!");
        if (!co_await loadTeam(true)) co_return toast(Failed);
        timer().IsOpenOnceCalled();
        const TeamPage page = choosePage();
        if (page == TeamPage::Info) co_await showInfo(plays);
        if (page == TeamPage::Board) co_await showBoard(plays);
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

Routine TeamEvent::showBoard(bool& beginsAnew) {
    auto& spinner = state<LoaderController>();
    spinner.On();
    const double now = gameClock().realTime;
    if (!board_ || board_->isOfRunning != isRunning() || now > board_->asked + LongestBoard)
        board_ = {loadBoard(), now, isRunning()};
    const Answer<bool> loaded = board_->loaded;
    co_await untilOrAtMost(LongestLoad, [loaded] { return loaded.given(); });
    spinner.Off();
    if (!loaded.given()) co_return toast("Please wait!");
    board_.reset();
    if (!co_await loaded) co_return toast(Failed);
    TimedEvent::open();
    const std::string team = CurrentUser::User()->TeamID;
    for (const bool wasRunning = isRunning(); popupOnMap() && popupOnMap()->isOpen(); co_await nextFrame()) {
        const bool isOutdated = (wasRunning && !isRunning()) || CurrentUser::User()->TeamID != team;
        const bool isInView = popupOnMap()->isPopupOn && !state<Input>().locks.held();
        if (!isOutdated || !isInView || InternetConnection::isStoreOff()) continue;
        popupOnMap()->ClosePanel();
        co_await popupOnMap()->untilClosed();
        beginsAnew = true;
        co_return;
    }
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
    if (!takesPart() || notedInWindow_ == canPlay() || isVisited()) return;
    if (InternetConnection::isStoreOff() || !Identity::isSignedIn()) return;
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
        std::vector<std::string> players = LoadTeamUsersFromFirebase::GetUsersOfTeam({CurrentUser::User()->TeamID});
        state<SocialSignals>().listingEventPlayers.raise(players);
        const Answer<bool> members = LoadTeamUsersFromFirebase::LoadUsersData(players);
        if (isReady)
            co_await untilOrAtMost(LongestLoad, [members] { return members.given() && !CurrentTeam::isLeaving(); });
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
