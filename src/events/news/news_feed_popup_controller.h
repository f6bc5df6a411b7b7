// The two lists of the news feed: the rewards that wait, and what runs now. Put the template events/news/feed into the
// popup that shows them.
#pragma once
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/news/news_feed.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

ENUM(NewsFeedCellState, Collect, Go)

class NewsFeedPopupController;

class NewsFeedsCell : public Component {
    COMPONENT(NewsFeedsCell, Icon, NameText, DescriptionText, BtnText)
    ACTIONS(Click)

    Ref<Image> Icon;
    Ref<Text> NameText, DescriptionText, BtnText;

    void SetData(const NewsFeedEventBtnState&, NewsFeedCellState);
    void Click();

private:
    NewsFeedEventBtnState btnScript;
    NewsFeedCellState cellState{};
};

/// One of the two lists.
struct NewFeedBlock {
    Ref<Object> Content;        // the parent of the rows
    Ref<Object> NoRewardFound;  // shown while there are none
    RECORD(NewFeedBlock, Content, NoRewardFound)
};

class NewsFeedPopupController : public Component {
    COMPONENT(NewsFeedPopupController, Rewards, News)

    NewFeedBlock Rewards, News;

    /// Fills both lists. Call it whenever the feed becomes visible.
    void Initilization();
    void rowTapped(NewsFeedCellState);
    bool IsLastRewardClaim = false;

private:
    static int fill(const NewFeedBlock&, const std::vector<NewsFeedEventBtnState>&, NewsFeedCellState);
};

/// Shows the feed alone.
class NewsFeedPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(NewsFeedPopup, PopOpenCloseAnim, feed)

    Ref<NewsFeedPopupController> feed;

private:
    void onOpening() override { feed->Initilization(); }
};

}  // namespace vantorel
