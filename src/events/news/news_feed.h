// The news feed: which features run now, and which have a reward waiting. Timed events are listed by themselves. Any
// other feature adds itself in its start function:
//
//     state<NewsFeed>().add({.EventName = "DailyGift", .Name = "Daily Gift", .Icon = "icon_gift",
//                            .Description = "Come back every day", .ClaimDescription = "Your gift is ready",
//                            .checkIsActiveEvent = [] { return true; },
//                            .checkEventClaim = isGiftWaiting,
//                            .EventUnlockedClick = [] { openPopup<DailyGiftPopup>(); }});
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/base/signal.h"

namespace vantorel {

struct NewsFeedEventBtnState {
    std::string EventName;              // unique
    std::string Name{}, Description{};  // in English, like the next one
    std::string ClaimDescription{};     // the text while a reward waits
    PictureName Icon{};
    std::function<bool()> checkIsActiveEvent{}, checkEventClaim{};
    std::function<void()> EventUnlockedClick{}, EventClaimClick{};  // the second one is the first unless it is set
    bool IsSetFirst = false;                                        // its rows come first

    // An error in a callback is reported and counts as no.
    bool IsEventActive() const;
    bool HasClaimAvailable() const;
};

class NewsFeed {
public:
    /// Does nothing when the name is taken.
    void add(NewsFeedEventBtnState);
    /// Returns the features that run now, or those with a reward, in the order of the feed. A reward may outlast them.
    std::vector<NewsFeedEventBtnState> news() const;
    std::vector<NewsFeedEventBtnState> rewards() const;

    /// Raised before the feed is shown, so that features can refresh their cards in the inbox.
    Signal<> filling;

    // The dot of the feed outlasts the run. It is set when the feed finds a reward, and reset when the last is
    // collected.
    static bool IsNotificationAvailable();
    static void SetNotificationKey(bool);

private:
    std::vector<NewsFeedEventBtnState> all() const;
    std::vector<NewsFeedEventBtnState> added_;
};

}  // namespace vantorel
