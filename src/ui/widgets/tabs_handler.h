// The bar of tabs at the bottom of the main screen. main_tabs.h shows how a module adds its tab.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/widgets/main_tabs.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

/// The look of one tab.
class TabButton : public Component {
    COMPONENT(TabButton, glow, picture, caption, lock, badge, badgeText)

    Ref<Image> glow;  // the parent of the picture; visible only on the selected tab
    Ref<Image> picture;
    Ref<ThemeChanger> caption;
    Ref<Object> lock, badge;
    Ref<Text> badgeText;

    /// Updates the lock and the badge.
    void show(const MainTab&);
};

/// The selected tab is the widest. Its icon rises and lights up, and the highlight glides beneath it.
class TabsHandler : public Component {
    COMPONENT(TabsHandler, buttons, separators, Highlight, PageTransitionDuration, StepWidth, YMoveAmount)
    ACTIONS(openPage)

    static inline Ref<TabsHandler> instance;
    static Signal<>& onTabChanged();

    std::vector<Ref<TabButton>> buttons;  // in the order of MapPage
    std::vector<Ref<Object>> separators;  // one fewer than the buttons
    Ref<Object> Highlight;
    float PageTransitionDuration = .4f;  // seconds that the highlight takes to move
    float StepWidth = 171.325f;          // the width of a tab; the selected one is twice as wide
    float YMoveAmount = 80;              // how far the selected icon rises

    /// Does what a tap on the page's tab does.
    void openPage(MapPage);
    MapPage currentPage() const { return CurrentTabIndex; }

    void onWake() override { instance = this; }
    void onStart() override;

private:
    Routine refreshButtons();
    Routine returnToMapAfter(PopOpenCloseAnim&);
    void select(MapPage);
    void SelectBottomTab(MapPage);
    void MoveToCurrentTarget();
    TabButton& buttonOf(MapPage page) const { return *buttons.at(size_t(page)); }

    std::vector<MapPage> pages_;  // those that have a tab
    MapPage CurrentTabIndex = MapPage::Map;
    std::vector<Vec2> LastTabPos;  // the icons' rest positions
    Tween BottomTabSequece, slideTween;
    Routine returning_;
};

}  // namespace vantorel
