// The inbox: rewards and events' cards, the news, and messages. Its entry is beside the map's settings button.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engagement/inbox/inbox_message.h"
#include "engine/motion/animator.h"
#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "events/framework/event_info.h"
#include "events/news/news_feed_popup_controller.h"
#include "rewards/catalogue/reward_view.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/empty_notice.h"

namespace vantorel {

/// The newest card that each event has sent in this run.
class InboxEventCards {
public:
    void OnEventDataUpdate(const EventInfoP&);
    /// Returns those that lead somewhere.
    std::vector<EventInfoP> shown() const;
    Signal<> changed;

private:
    std::vector<EventInfoP> allEventInfo_;
};

/// The card of an event.
class RewardCollectCard : public Component {
    COMPONENT(RewardCollectCard, eventIconImage, eventNameTxt, eventInfoTxt, claimButtonHolder, viewButtonHolder,
              reward, chest)
    ACTIONS(OnCardBtnClick)

    Ref<Image> eventIconImage;
    Ref<Text> eventNameTxt, eventInfoTxt;
    Ref<Object> claimButtonHolder, viewButtonHolder;  // one of the two buttons is shown
    Ref<RewardView> reward;                           // for a single reward
    Ref<Object> chest;                                // for several

    void SetCardInfo(const EventInfoP&, bool showAnimation);
    void OnCardBtnClick();
    void RemoveCard();  // shrinks, and is then destroyed
    bool isOf(const EventInfoP& info) const { return !isBeingRemoved_ && cardEventInfo_.eventName == info.eventName; }

private:
    EventInfoP cardEventInfo_;
    bool isBeingRemoved_ = false;
};

/// A letter with a message.
class InboxMessageCard : public Component {
    COMPONENT(InboxMessageCard, messageText, rewardPart, versionNumber, updateButton, reward, chest, rewardClaimBtn,
              claimStamp)
    ACTIONS(OnRewardImageClick, OnRewardCollectClicked, OnUpdateButtonClick)

    Ref<Text> messageText;
    Ref<Object> rewardPart;
    Ref<Text> versionNumber;
    Ref<Object> updateButton;  // takes the place of the version when it is newer than this one
    Ref<RewardView> reward;
    Ref<Object> chest;
    Ref<Object> rewardClaimBtn;
    Ref<Animator> claimStamp;

    float heightFor(const InboxMessage&);
    void UpdateData(const InboxMessage&);
    void OnRewardImageClick();  // shows what the chest holds
    void OnRewardCollectClicked();
    void OnUpdateButtonClick();  // opens the game's page in the store

private:
    Routine collect();
    void showClaimed(bool isClaimed, bool isNew);
    InboxMessage message_;
    bool isCollected_ = false;
};

class InboxPanelController : public PopOpenCloseAnim {
    COMPONENT_FROM(InboxPanelController, PopOpenCloseAnim, tabs, contents, feed, eventCards, newsList, messageList,
                   letter, Loader, noDataTxt, scene, TestTeamID)
    ACTIONS(OnPanelButtonClick, SendDummyMessage, TestRemovedFromTheMessage)

    std::vector<Ref<Image>> tabs;
    std::vector<Ref<Object>> contents;
    Ref<NewsFeedPopupController> feed;
    Ref<Object> eventCards;  // the strip of cards above the rewards
    Ref<Object> newsList;    // the rewards, which make room for the strip
    Ref<LongList> messageList;
    Ref<InboxMessageCard> letter;  // the pattern of messageList
    Ref<Object> Loader;
    Ref<EmptyNotice> noDataTxt;
    Ref<Object> scene;       // fills the room below a single row
    std::string TestTeamID;  // if it is empty, TestRemovedFromTheMessage takes the player's team

    void OnPanelButtonClick(int index);

    // For testers; they do nothing on other devices.
    void SendDummyMessage();           // to everybody, if the store is on this device
    void TestRemovedFromTheMessage();  // as if the team's leader had removed the player

private:
    void onCreated() override;
    void onOpening() override;
    void onClosed() override;
    void showEventCards();
    void showMessages();
    Routine load();
    void CheckForEmptyCase();
    void showScene();

    std::vector<InboxMessage> letters_;
    int openTabIndex_ = 0;
    bool isLoaded_ = false;  // the operator's messages were read since the scene began
    bool showsRemoval_ = false;
    Routine loading_;
};

}  // namespace vantorel
