// Fills the two lists of the news feed in the inbox: the rewards that wait, and what runs now.
#pragma once
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/news/news_feed.h"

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

}  // namespace vantorel
