/*
 * Fills the inbox popup from two shared states: the newest info of each event in InboxEventCards,
 * and the letters in InboxHandler. Both signal a change, and the popup redraws only while it is
 * open, because onOpening draws the open tab anyway. showMessages starts load when needed, copies
 * the letters, adds the removal note and hands the ids to the list, which asks back for heights
 * and rows by index into letters_. When load ends, it calls showMessages again.
 */
#include "engagement/inbox/inbox_panel_controller.h"

#include <algorithm>
#include <utility>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "engagement/inbox/inbox_handler.h"
#include "engagement/inbox/operator_mail.h"
#include "engine/loading/scenes.h"
#include "leveldata/content/published_version.h"
#include "rewards/bubble/reward_pop_controller.h"
#include "social/data/all_teams.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/team_manager.h"
#include "social/data/user_manager.h"
#include "social/name_in_sentence.h"
#include "social/teams/team_membership.h"
#include "ui/language/localization.h"
#include "ui/outside_pages.h"
#include "ui/popups/common_loading_object.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(RewardCollectCard)
DEFINE_COMPONENT(InboxMessageCard)
DEFINE_COMPONENT(InboxPanelController)

namespace {

constexpr float TextWidth = 940, Padding = 108, LeastHeight = 270, Gap = 20;
constexpr double RetryInterval = 1;  // real seconds

/// An operator may have written anything as the version.
bool isNewer(const std::string& version) {
    try {
        return isNewerVersion(version, platform().appVersion);
    } catch (const std::invalid_argument&) {
        return false;
    }
}

void showRewards(const std::vector<RewardDataType>& rewards, RewardView& one, Object& chest) {
    one.object().setActive(rewards.size() == 1);
    chest.setActive(rewards.size() > 1);
    if (rewards.size() == 1) one.Show(rewards.front());
}

/// Returns what a player reads who was removed by the leader of a team and has no new one. It is empty for all others.
std::string removalNote() {
    const Player& user = CurrentUser::User();
    const std::string& removal = user->IsUserRemovedBytheLeader;
    // The record is the team's ID, a colon and its name. The first colon splits it, so the name
    // may have colons itself: "T7:Red: Foxes" gives "T7" and "Red: Foxes". A record without a
    // colon means no removal.
    const size_t colon = removal.find(':');
    if (!CurrentUser::IfUserLogin() || !trimmed(user->TeamID).empty() || colon == std::string::npos) return "";
    std::string name = removal.substr(colon + 1);
    if (APIHandler::IsLoadedUsersAndTeams()) {
        const Team team = TeamManager::findOrFetch(removal.substr(0, colon));
        if (!team) return "";
        if (isBlank(name)) name = team->TeamName;  // otherwise the record has the one of that time
    }
    return GetLocalizedString("You have been removed from the team {0} by the leader!", nameInSentence(name));
}

}  // namespace

// ---- the cards of events

void InboxEventCards::OnEventDataUpdate(const EventInfoP& info) {
    // An event's newer info takes the place of the old one, so the cards keep the order in which
    // the events first reported.
    const auto known = std::ranges::find(allEventInfo_, info.eventName, &EventInfoP::eventName);
    known == allEventInfo_.end() ? void(allEventInfo_.push_back(info)) : void(*known = info);
    changed.raise();
}

std::vector<EventInfoP> InboxEventCards::shown() const {
    using enum EventStatus;
    std::vector<EventInfoP> cards = allEventInfo_;
    // Events with an open status stay only if they have an action, since OnCardBtnClick calls it
    // without a check; those with another status are dropped.
    std::erase_if(cards, [](const EventInfoP& each) {
        for (EventStatus open : {active, activeAndCanCollect, completedAndCanCollect, canCollect, available})
            if (each.status == open) return !each.eventAction;
        return true;
    });
    return cards;
}

void RewardCollectCard::SetCardInfo(const EventInfoP& info, bool showAnimation) {
    cardEventInfo_ = info;
    const bool collects = !info.rewardDataIfCanCollect.empty();
    eventIconImage->picture = info.eventIconSprite;
    eventNameTxt->text = GetLocalizedString(info.eventName);
    eventInfoTxt->text = GetLocalizedString(collects ? info.eventCollectMessage : info.eventInviteMessage);
    claimButtonHolder->setActive(collects);
    viewButtonHolder->setActive(!collects);
    showRewards(info.rewardDataIfCanCollect, *reward, *chest);
    if (!showAnimation) return;
    object().scale = {};
    scaleTo(object(), 1, .4f).ease(Ease::OutBack).realTime();
}

void RewardCollectCard::OnCardBtnClick() {
    // The action is copied first, because closing the popup may change or destroy this card. The
    // popup closes before the action runs, so the action can open something of its own.
    const auto action = cardEventInfo_.eventAction;
    object().getInParents<PopOpenCloseAnim>()->ClosePanel();
    action();
}

void RewardCollectCard::RemoveCard() {
    // A second call would start another tween and destroy the card twice. From here on isOf is
    // false, so an event that comes back during the shrinking gets a new card.
    if (std::exchange(isBeingRemoved_, true)) return;
    scaleTo(object(), 0, .4f).ease(Ease::InBack).realTime().then([this] { destroy(object()); });
}

// ---- a letter

float InboxMessageCard::heightFor(const InboxMessage& message) {
    // Measuring needs the text in place, so this also sets it, and UpdateData relies on that. A
    // text 100 high gives max(270, 208) + 20 = 290; one 300 high gives 428.
    messageText->text = message.messageText;
    return std::max(LeastHeight, messageText->wantedSize(TextWidth).y + Padding) + Gap;
}

void InboxMessageCard::UpdateData(const InboxMessage& message) {
    message_ = message;
    object().size.y = heightFor(message) - Gap;
    const auto rewards = message.rewards();
    rewardPart->setActive(!rewards.empty());
    showRewards(rewards, *reward, *chest);
    reward->amount->text = "+" + reward->amount->text;
    const bool offersUpdate = isNewer(message.version);
    updateButton->setActive(offersUpdate);
    versionNumber->object().setActive(!message.version.empty() && !offersUpdate);
    versionNumber->text = GetLocalizedString("Version:{0}", message.version);
    showClaimed(InboxHandler::isClaimed(message), false);
}

// isNew separates a claim made just now, which plays the stamp, from one that was there when the
// row was filled, which shows it at rest. isCollected_ is set here too, so a failed claim frees
// the button for another try.
void InboxMessageCard::showClaimed(bool isClaimed, bool isNew) {
    isCollected_ = isClaimed;
    rewardClaimBtn->setActive(!isClaimed);
    reward->picture->grey = chest->need<Image>().grey = isClaimed ? 1 : 0;
    claimStamp->object().setActive(isClaimed);
    if (isClaimed) claimStamp->play(isNew ? "Stamp" : "Rest");
}

void InboxMessageCard::OnRewardImageClick() {
    if (const auto rewards = message_.rewards(); rewards.size() > 1)
        RewardPopController::ViewRewardsInfo(rewards, *chest, CommonRewardPop::SetAnchor::Top);
}

void InboxMessageCard::OnRewardCollectClicked() {
    // The flag is set before the claim starts, so further taps do nothing while it is running;
    // showClaimed later sets it to the outcome.
    if (InternetConnection::isStoreOff())
        ToastMessageController::ShowToastMessage(translatable("Please connect to internet to claim reward!"));
    else if (!std::exchange(isCollected_, true))
        collect();
}

/// The handler pays, even when this letter is gone by then.
Routine InboxMessageCard::collect() {
    CommonLoadingObject::Instance->SetLoading(true);
    // The list can give this card another letter while the claim is under way. The ID taken before
    // the wait tells whether the outcome still belongs to what the card shows.
    const std::string id = message_.id();
    const InboxClaim result = co_await state<InboxHandler>().MakeUserMessageRewardClaimed(message_);
    CommonLoadingObject::Instance->SetLoading(false);
    if (result == InboxClaim::Failed)
        ToastMessageController::ShowToastMessage(translatable("Something went wrong! \n Please Try again later!"));
    if (message_.id() == id) showClaimed(result != InboxClaim::Failed, true);
}

void InboxMessageCard::OnUpdateButtonClick() { service<OutsidePages>().open(ExtentionMethods::GetRateUsLink()); }

// ---- the popup

void InboxPanelController::onCreated() {
    state<InboxEventCards>().changed.listen(*this, [this] {
        if (isOpen()) showEventCards();
    });
    state<InboxHandler>().onInboxMessageDataAdded.listen(*this, [this](const InboxMessage&) {
        if (isOpen()) showMessages();
    });
    GameDelegates::onUpdateLogInStatus().listen(*this, [this] { isLoaded_ = false; });
    GameDelegates::onUpdateLeaderBoardTeams().listen(*this, [this] {  // perhaps the one that has removed the player
        if (isOpen()) showMessages();
    });
    noDataTxt->reconnected = [this] { showMessages(); };
    // The list asks for lengths by index, so letters_ has to be filled before messageList->show.
    // The pattern card does the measuring, and its text is overwritten each time.
    messageList->lengthOf = [this](int index) { return letter->heightFor(letters_[size_t(index)]); };
}

void InboxPanelController::onOpening() {
    service<MoreAppsPanel>().OpenMoreAppsPanel();
    feed->Initilization();
    showEventCards();
    OnPanelButtonClick(openTabIndex_);
}

/// The player reads once who has removed them. The leader could give the team any name later, and no button removes it.
void InboxPanelController::onClosed() {
    service<MoreAppsPanel>().CloseMoreAppsPanel();
    // showsRemoval_ is set only when the messages tab was drawn with the note, so a player who
    // never went there finds it the next time. The second check spares the record when the note no
    // longer applies, as after joining a new team.
    if (std::exchange(showsRemoval_, false) && !removalNote().empty()) TeamMembership::forgetRemoval();
}

void InboxPanelController::OnPanelButtonClick(int index) {
    openTabIndex_ = index;
    for (int i = 0; i < int(tabs.size()); i++) {
        tabs[size_t(i)]->picture = i == index ? "panel_card#selected" : "panel_card";
        contents[size_t(i)]->setActive(i == index);
    }
    if (index == 2) showMessages();
    showScene();
}

// The scene appears only with a single row. Letters take a row each, other cards go two to a row,
// rounded up: 3 cards give (3 + 1) / 2 = 2 rows. The event strip counts as one more, so the strip
// alone shows the scene, and the strip with 1 or 2 cards below hides it.
void InboxPanelController::showScene() {
    constexpr int RewardsTab = 0, MessagesTab = 2, CardsInRow = 2;
    const auto cardsIn = [this](int tab) {
        const auto cards = contents[size_t(tab)]->allInChildren<NewsFeedsCell>();
        return int(cards.size());
    };
    const bool hasEventCards = openTabIndex_ == RewardsTab && eventCards->active();
    const int rows =
        openTabIndex_ == MessagesTab ? int(letters_.size()) : (cardsIn(openTabIndex_) + CardsInRow - 1) / CardsInRow;
    scene->setActive(rows + int(hasEventCards) == 1);
}

void InboxPanelController::SendDummyMessage() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    run(lastingHost(), []() -> Routine {
        const std::shared_ptr<Documents> store = service<CloudBackEnd>().operatorClient();
        const InboxMessage dummy{.messageSendTime = GameUtilities::Now().ticks,
                                 .messageText = "A message for testers",
                                 .messageRewardData = {{int(RewardType::Coin), 1}},
                                 .sendTo = {"Android"},
                                 .version = platform().appVersion};
        const bool isSent = store && co_await SendInboxMessageTo(*store, dummy);
        ToastMessageController::ShowToastMessage(isSent ? translatable("Message Sent!")
                                                        : translatable("Failed To Send Message"));
    });
}

void InboxPanelController::TestRemovedFromTheMessage() {
    if (!CheckQNL_STORE::CheckIsTester() || !CurrentUser::IfUserLogin()) return;
    const Player& user = CurrentUser::User();
    const Team team = AllTeams::Teams().find(TestTeamID.empty() ? user->TeamID : TestTeamID);
    if (!team) return;
    // removalNote needs an empty TeamID and a record in this form. The team is looked up first,
    // because the lookup may need the TeamID that is cleared here.
    user->TeamID = "";
    user->IsUserRemovedBytheLeader = team->TeamID + ":" + team->TeamName;
    UserManager::UpdateUserToServer(user);
    showMessages();
}

void InboxPanelController::showEventCards() {
    const auto cards = state<InboxEventCards>().shown();
    const auto known = eventCards->allInChildren<RewardCollectCard>(true);
    // Cards whose event is gone shrink away. One that is shrinking already matches nothing, and
    // RemoveCard ignores the repeated call.
    for (RewardCollectCard* card : known)
        if (std::ranges::none_of(cards, [&](const EventInfoP& info) { return card->isOf(info); })) card->RemoveCard();
    for (const EventInfoP& info : cards) {
        const auto found = std::ranges::find_if(known, [&](const RewardCollectCard* card) { return card->isOf(info); });
        if (found != known.end())
            (*found)->SetCardInfo(info, false);
        else
            create("engagement/inbox/event_card", *eventCards).need<RewardCollectCard>().SetCardInfo(info, true);
    }
    eventCards->setActive(!cards.empty());
    newsList->size.y = cards.empty() ? 0 : -eventCards->size.y;
    showScene();
}

void InboxPanelController::showMessages() {
    if (openTabIndex_ != 2) return;
    if (!isLoaded_ && !loading_.running() && !InternetConnection::isStoreOff()) loading_ = load();
    Loader->setActive(loading_.running());
    letters_ = state<InboxHandler>().messages();
    const std::string removal = removalNote();
    if (!removal.empty()) letters_.push_back({.messageText = removal});
    showsRemoval_ = !removal.empty();
    // The ids and letters_ have the same order, as the row callback finds its letter by index;
    // changing letters_ needs a new show.
    std::vector<std::string> ids;
    for (const InboxMessage& each : letters_) ids.push_back(each.id());
    messageList->show(std::move(ids), [this](Object& row, int index) {
        row.need<InboxMessageCard>().UpdateData(letters_[size_t(index)]);
    });
    CheckForEmptyCase();
}

/// Goes on until the letters have arrived, the store can't be reached or the popup closes.
Routine InboxPanelController::load() {
    // A failed attempt is repeated after a second as long as the store is reachable. If it goes
    // off, isLoaded_ stays false, so a later showMessages can start anew.
    while (!(isLoaded_ = co_await state<InboxHandler>().LoadInboxMessages()) && !InternetConnection::isStoreOff())
        co_await realSeconds(RetryInterval);
    // loading_ still counts as running here, so showMessages starts no second load but also
    // switches the Loader on. It has to be switched off afterwards, and the empty case, which
    // reads the Loader, checked again.
    showMessages();
    Loader->setActive(false);
    CheckForEmptyCase();
}

void InboxPanelController::CheckForEmptyCase() {
    showScene();
    const bool isEmpty = letters_.empty() && !Loader->active();
    noDataTxt->object().setActive(isEmpty);
    const char* noDataMsg = translatable("There is no mail for you right now.");
    const char* notloggedInMsg = translatable("There is no mail right now. Sign in to hear from your team too.");
    noDataTxt->say(Identity::isSignedIn() ? noDataMsg : notloggedInMsg);
    noDataTxt->refresh();
}

}  // namespace vantorel
