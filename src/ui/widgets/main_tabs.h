// The tabs of the main screen's bar. A module registers its tab in its start function:
//
//     state<MainTabs>().add(MapPage::Social, {.open = [] { return &openPopup<FriendsPopup>(); },
//                                             .unlockLevel = 10,
//                                             .badge = countFriendRequests});
#pragma once
#include <functional>
#include <map>

#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The tabs, from left to right.
ENUM(MapPage, Shop, Lives, Map, Social, Leaderboard)

struct MainTab {
    /// Opens the tab's popup and returns it, or returns null. The tab stays selected until that popup closes.
    std::function<PopOpenCloseAnim*()> open{};
    int unlockLevel = 0;                  // the tab is locked until the player has reached this level
    std::function<int()> badge{};         // the number on the tab, polled a few times a second; 0 shows none
    std::function<void()> onLockedTap{};  // replaces the toast that names the unlock level

    bool isLocked() const;
};

/// state<MainTabs>(). The bar shows Map and the tabs that were registered before its scene started.
class MainTabs {
public:
    /// Throws std::logic_error when the page already has a tab.
    void add(MapPage, MainTab);
    const std::map<MapPage, MainTab>& all() const { return tabs_; }

private:
    std::map<MapPage, MainTab> tabs_{{MapPage::Map, {}}};
};

}  // namespace vantorel
