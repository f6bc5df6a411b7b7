/*
 * Runs the popup of a race from the introduction to the collected prize. Each refresh chooses the
 * view by whether there is a stored group. For a race it first shows the group as the player last
 * saw it, while Update has already stored the present one. onOpened then reads that one and moves
 * the standings to it. Starting a race leads back to refresh, and closing the popup over a
 * finished race deletes the group unless a prize is still waiting.
 */
#include "events/rivals/rival_popup.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/view/hidden.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "social/data/user_manager.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/sound/sound_clip.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(RivalPopup)

namespace {

SOUND_CLIPS(rivalsMoveOn, rivalsPlayerLeads)

constexpr int DrawsInStandings = 4;  // the strip beside the start popup draws once
constexpr float PauseBeforeMoving = .35f, MovingSeconds = 1.1f;
constexpr float PauseBeforeLeaders = .8f, ToLeadersSeconds = .3f;

}  // namespace

// The object's id picks the event. It has to name a RivalEvent, because event() relies on this
// pointer.
void RivalPopup::onCreated() { event_ = dynamic_cast<RivalEvent*>(timedEvent(object().id())); }

void RivalPopup::onOpening() {
    refresh();
    watch();
}

/// Follows the end of the event's window while the popup is open.
Routine RivalPopup::watch() {
    // The window is polled every second, but refresh runs only when the state flips, as each
    // refresh also moves the rivals on and restarts the animation.
    for (bool wasRunning = event().isRunning();;) {
        co_await realSeconds(1);
        if (event().isRunning() == wasRunning) continue;
        wasRunning = !wasRunning;
        refresh();
    }
}

void RivalPopup::refresh() {
    event().checkWindow();  // if the window has just ended, this stores the result
    // This has to be read before Update, which overwrites the stored group. Otherwise there would
    // be no earlier state to move from.
    const auto last = event().group();
    info->setActive(!last);
    race->setActive(bool(last));
    setHidden(*race, false);  // the popup may have closed while the race was being prepared
    if (!last) return showInfo();
    const auto now = event().Update(DrawsInStandings);
    showRace(*last, *now);
    // When the popup is already open, as after the start of a race, the movement has to be set off
    // here.
    if (isPopupOn && !isOpenClose) onOpened();
}

// ---- before the race

void RivalPopup::showInfo() {
    const bool isRunning = event().isRunning();
    if (isRunning) event().introduced();
    startQuote->setActive(isRunning);
    endQuote->setActive(!isRunning);
    StartButton->show(event());
    const int rank = CheckEventActivateDeActivate::GetRank(event().key());
    lastRank->text = rank > 0 ? GetLocalizedString("Your last rank: {0}", rank) : "";
}

void RivalPopup::StartButtonClick() {
    if (!event().isRunning()) {
        // The introduction still says that the event runs if the window ended after the last
        // refresh. Only then is the player told; a button that already reads "Finished" just
        // closes the popup.
        const bool endsJustNow = startQuote->active();
        if (endsJustNow) ToastMessageController::ShowToastMessage("Event has been finished!");
        return ClosePanel();
    }
    if (const Shown shown = event().Start({.flyFrom = StartButton->heart}))
        shown->listen(*this, [this] { showStartedRace(); });
    else
        showStartedRace();
}

/// The introduction stays until the race's large pictures are ready.
Routine RivalPopup::showStartedRace() {
    refresh();
    // Without a new group, refresh has gone back to the introduction, and there is nothing to
    // prepare.
    if (!showsRace()) co_return;
    setHidden(*race, true);
    info->setActive(true);
    co_await untilPrepared(*race);
    info->setActive(false);
    setHidden(*race, false);
}

// ---- the race

void RivalPopup::showRace(const RivalGroup& last, const RivalGroup& now) {
    event().timer().IsOpenOnceCalled();  // the start of the race has deleted the note
    moveOn(last, 0);
    hasNews_ = !std::ranges::equal(last.eventGrpUsers, now.eventGrpUsers, {}, &Rival::ReachScore, &Rival::ReachScore);
    // A player without a rank has -1, so going from no rank straight to the first place also
    // counts as taking the lead.
    takesLead_ = event().GetRank(last, last.CurrentUserID) != 0 && event().GetRank(now, now.CurrentUserID) == 0;
    PlayTimeAtStartTimeText->text =
        CheckQNL_STORE::IsTester() ? "PlayTime: " + std::to_string(now.PlayTimeAtStartTime) + " s" : "";
    showButton(now);
}

void RivalPopup::moveOn(const RivalGroup& now, float seconds) {
    track->show(event(), now, seconds);
    standings->show(standingsOf(event(), now), seconds);
    const int rank = event().GetRank(now, now.CurrentUserID) + 1;
    const bool isPadded = rank < 10 && !event().rules().ranksEverybody;  // the large groups have no leading zero
    // GetRank counts from 0 and gives -1 for no place, so `rank` is 0 then and shows "--". The
    // third place shows "03", or "3" where everybody is ranked.
    RankText->text = rank < 1 ? "--" : (isPadded ? "0" : "") + std::to_string(rank);
    prize->show(prizeOf(event(), now.player(), rank - 1));
}

void RivalPopup::showButton(const RivalGroup& now) {
    const bool isOver = !event().GetIsNewRecord(now), hasPrize = event().hasPrize();
    const CalendarRow& row = event().row();
    topQuote->text = isOver ? GetLocalizedString("Previous event record!")
                            : GetLocalizedString(row.goal.empty() ? row.news : row.goal);
    ClaimButton->setActive(isOver);
    ClaimText->text = hasPrize ? GetLocalizedString("Claim") : GetLocalizedString("Continue");
    // The button also appears without a prize and then reads "Continue". Such a race is reported
    // here, since there is nothing to collect.
    if (isOver && !hasPrize) event().reportResult(now);
}

void RivalPopup::onOpened() {
    if (!showsRace()) return;
    run(*this, [this]() -> Routine {
        co_await realSeconds(PauseBeforeMoving);
        if (hasNews_) SoundManager::PlayGameplayAudios(takesLead_ ? rivalsPlayerLeads : rivalsMoveOn);
        // The group is read again after the pause, because it may have been stored anew or deleted
        // since.
        if (const auto now = event().group()) moveOn(*now, MovingSeconds);
        co_await realSeconds(MovingSeconds + PauseBeforeLeaders);
        if (standings) standings->view->scrollTo({0, 0}, ToLeadersSeconds);
    });
}

void RivalPopup::ClaimButtonClick() {
    // Only a prize needs the connection. Without one, collect returns null and the popup closes.
    if (event().hasPrize() && InternetConnection::IsInternetOff())
        return ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    const Shown shown = event().collect(event().rules().prize);
    if (!shown) return ClosePanel();
    event().completed();
    shown->listen(*this, [this] { ClosePanel(); });
}

void RivalPopup::ClosePlayAreaPopup() {
    // The connection is checked here too, because ClaimButtonClick would only show its message and
    // leave the popup open.
    if (showsRace() && event().hasPrize() && !InternetConnection::IsInternetOff())
        ClaimButtonClick();
    else
        ClosePanel();
}

void RivalPopup::onClosed() {
    event().standingsClosed();
    const auto& scene = OpenPopupContainer::instance;  // it no longer runs when the game or the map ends
    if (showsRace() && scene && scene->running()) raceClosed();
}

void RivalPopup::raceClosed() {
    // What was on screen counts, not the clock. If the window ends just before closing, the group
    // stays, and the player sees the result next time.
    const bool hasSeenResult = ClaimButton->active();
    if (hasSeenResult && !event().hasPrize()) event().ClearDataKey();
}

// ---- for testers

void RivalPopup::testAddScore(int score) {
    if (!CheckQNL_STORE::CheckIsTester() || !event().group()) return;
    const std::string& key = event().rules().scoreKey;
    // Only the saved score changes here. The refresh below lets Update carry it into the group.
    SPrefs::SetInt(key, SPrefs::GetInt(key) + score);
    UserManager::UpdatedUserIfRequire();
    refresh();
}

void RivalPopup::TestFinishedEvent() {
    event().TestFinishedEvent();
    ClosePanel();
}

}  // namespace vantorel
