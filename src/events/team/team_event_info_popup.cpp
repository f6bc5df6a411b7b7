/*
 * Explains an event or says that it is over, asks the event handed to open() what each click may
 * do, and leaves the player's choice in wantsToPlay_ for the visit that waits until the popup has
 * closed.
 */
#include "events/team/team_event_info_popup.h"

#include "events/team/team_event.h"
#include "social/teams/community_popup.h"
#include "social/teams/random_team.h"
#include "social/teams/team_detail_popup.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(TeamEventInfoPopup)

void TeamEventInfoPopup::onCreated() {
    // The suggested team takes the popup's place.
    state<PopupEvents>().opened.listen(*this, [this](const PopOpenCloseAnim& opened) {
        if (isOpen() && dynamic_cast<const AboutJoinTeamPopup*>(&opened)) ClosePanel();
    });
}

void TeamEventInfoPopup::open(TeamEvent& event) {
    event_ = &event;
    // The popup is used again, so an earlier choice to play must not count for this visit.
    wantsToPlay_ = false;
    OpenPanel();
}

void TeamEventInfoPopup::onShown() {
    const bool canPlay = event_->canPlay();
    StartText->setActive(canPlay);
    EndText->setActive(!canPlay);
    ButtonText->text = GetLocalizedString(canPlay                            ? translatable("Play")
                                          : event_->rules().buttonClosesInfo ? translatable("Continue")
                                                                             : translatable("Finished"));
    RandomButton->setActive(!TeamEvent::hasTeam());
}

void TeamEventInfoPopup::playClick() {
    const bool admitted = event_->admitsPlayer();
    if (admitted && event_->canPlay()) {
        event_->started();
        wantsToPlay_ = true;
    }
    const auto* community = builtPopup<NewComunityPopup>();
    // Somebody who isn't admitted keeps the popup, unless admitsPlayer() has led to the community,
    // which takes its place.
    if (wantsToPlay_ || (admitted && event_->rules().buttonClosesInfo) || (community && community->isOpen()))
        ClosePanel();
}

void TeamEventInfoPopup::RandomButtonClick() { state<RandomTeam>().RandomButtonClick(); }

void TeamEventInfoPopup::CloseClick() {
    // Without a team, playClick would open the community for somebody who only wants to close. If
    // the team is too small, the toast appears and the popup closes all the same.
    const bool plays = event_->rules().closeButtonPlays && event_->canPlay() && TeamEvent::hasTeam();
    if (plays) playClick();
    if (!wantsToPlay_) ClosePanel();
}

}  // namespace vantorel
