/*
 * Runs the tab bar. Start-up collects the registered pages into `pages_` and remembers the icons'
 * rest positions; after that a tap goes through `openPage`. It opens the page's popup, `select`
 * animates the bar and tells the listeners, and a routine goes back to the map once the popup
 * closes. `SelectBottomTab` has to run before `MoveToCurrentTarget`, which lays the bar out around
 * `CurrentTabIndex`. Another routine keeps refreshing the locks and badges.
 */
#include "ui/widgets/tabs_handler.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(TabButton)
DEFINE_COMPONENT(TabsHandler)

namespace {
constexpr int LargestBadge = 99;
constexpr double RefreshInterval = .25;  // real seconds
}  // namespace

void TabButton::show(const MainTab& tab) {
    const bool locked = tab.isLocked();
    // A locked tab counts as 0, so it shows its lock and no badge.
    const int count = locked || !tab.badge ? 0 : tab.badge();
    lock->setActive(locked);
    picture->grey = locked ? 1 : 0;
    badge->setActive(count > 0);
    // A count of 99 reads "99", and 120 reads "99+".
    badgeText->text = std::to_string(std::min(count, LargestBadge)) + (count > LargestBadge ? "+" : "");
}

Signal<>& TabsHandler::onTabChanged() {
    struct TabChanged : Signal<> {};
    return state<TabChanged>();
}

void TabsHandler::onStart() {
    const auto& tabs = state<MainTabs>().all();
    for (size_t i = 0; i < buttons.size(); i++) {
        const bool registered = tabs.contains(MapPage(i));
        buttons[i]->object().setActive(registered);
        if (registered) pages_.push_back(MapPage(i));
        // Stored for pages without a tab too, because the list is indexed by `MapPage` and not by
        // the place in `pages_`.
        LastTabPos.push_back(buttons[i]->glow->object().position);
    }
    for (size_t i = 0; i < separators.size(); i++) separators[i]->setActive(i + 1 < pages_.size());
    SelectBottomTab(CurrentTabIndex);
    MoveToCurrentTarget();
    // Both animations jump to their end, so the bar doesn't slide into place when the screen
    // appears.
    BottomTabSequece.complete();
    slideTween.complete();
    refreshButtons();
}

Routine TabsHandler::refreshButtons() {
    while (true) {
        for (MapPage page : pages_)
            guard("a tab's badge", [&] { buttonOf(page).show(state<MainTabs>().all().at(page)); });
        co_await realSeconds(RefreshInterval);
    }
}

void TabsHandler::openPage(MapPage page) {
    if (page == CurrentTabIndex || std::ranges::count(pages_, page) == 0) return;
    const MainTab& tab = state<MainTabs>().all().at(page);
    if (tab.isLocked()) {
        if (tab.onLockedTap) return tab.onLockedTap();
        return ToastMessageController::ShowToastMessage(
            GetLocalizedString("Reach Level {0} to Unlock.", tab.unlockLevel), false);
    }
    PopOpenCloseAnim* popup = tab.open ? tab.open() : nullptr;
    // The wait for the previous popup has to stop here, or that popup's closing would select the
    // map while the new page is open.
    returning_.stop();
    select(popup ? page : MapPage::Map);
    if (popup) returning_ = returnToMapAfter(*popup);
}

Routine TabsHandler::returnToMapAfter(PopOpenCloseAnim& popup) {
    co_await popup.untilClosed();
    select(MapPage::Map);
}

void TabsHandler::select(MapPage page) {
    if (page == CurrentTabIndex) return;
    SelectBottomTab(page);
    MoveToCurrentTarget();
    onTabChanged().raise();
}

void TabsHandler::SelectBottomTab(MapPage page) {
    // A killed animation leaves its icon halfway, so the old icon is put back to its stored rest
    // position. Otherwise the next rise would start too high.
    BottomTabSequece.kill();
    Image& last = *buttonOf(CurrentTabIndex).glow;
    last.object().position = LastTabPos[size_t(CurrentTabIndex)];
    last.object().scale = {1, 1};
    last.colour.a = 0;

    Image& glow = *buttonOf(page).glow;
    Object& icon = glow.object();
    BottomTabSequece = Sequence(*this)
                           .append(moveToY(icon, icon.position.y + YMoveAmount, .2f).ease(Ease::OutBack))
                           .join(scaleTo(icon, 1.2f, .2f))
                           .join(fadeTo(glow, 1, .2f))
                           .realTime();
    CurrentTabIndex = page;
    for (MapPage each : pages_) buttonOf(each).caption->SetTheme(each == page ? 1 : 0);
}

void TabsHandler::MoveToCurrentTarget() {
    slideTween.kill();
    Sequence sliding(*this);
    // Buttons and separators alternate half a step apart, and a whole step from the selected button.
    const int selected = int(std::ranges::find(pages_, CurrentTabIndex) - pages_.begin());
    // Positions count in steps from the middle of the bar. With five tabs and the second selected,
    // `selectedAt` is 1 - 2 = -1. The third button has distance 4 - 2 = 2 and lands at -1 + .5 * 3
    // = .5; the separator before it has distance 1 and lands at 0, the selected tab's right edge.
    const float selectedAt = float(selected) - float(pages_.size() - 1) / 2;
    auto slide = [&](Object& element, int index) {
        const int distance = index - selected * 2;
        const float steps = selectedAt + .5f * float(distance + (distance > 0) - (distance < 0));
        sliding.insert(0, moveToX(element, steps * StepWidth, .3f).ease(Ease::Linear));
    };
    for (size_t i = 0; i < pages_.size(); i++) {
        slide(buttonOf(pages_[i]).object(), int(i) * 2);
        if (i + 1 < pages_.size()) slide(*separators[i], int(i) * 2 + 1);
    }
    sliding.insert(0, moveToX(*Highlight, selectedAt * StepWidth, PageTransitionDuration).ease(Ease::OutExpo));
    slideTween = sliding.realTime();
}

}  // namespace vantorel
