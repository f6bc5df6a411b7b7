// The row of tabs that switches between the main screen's pages.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

/// The open page has the widest tab. Its icon rises and lights up, and the highlight glides beneath it.
class TabsHandler : public Component {
    COMPONENT(TabsHandler, mainIcons, iconText, buttons, separators, Highlight, PageTransitionDuration, StepWidth,
              YMoveAmount)
    ACTIONS(OpenPage)
    INNER_ENUM(MapPage, Shop, Lives, Map, Social, Leaderboard)

    static inline Ref<TabsHandler> instance;
    static Signal<>& onTabChanged();

    // All in the order of the pages.
    std::vector<Ref<Image>> mainIcons;        // the glow behind each icon; only the open page's is visible
    std::vector<Ref<ThemeChanger>> iconText;  // captions
    std::vector<Ref<Object>> buttons;
    std::vector<Ref<Object>> separators;  // between them
    Ref<Object> Highlight;
    float PageTransitionDuration = .4f;  // seconds that the highlight takes to move
    float StepWidth = 171.325f;          // the width of a closed tab; the open one is twice as wide
    float YMoveAmount = 80;              // how far its icon rises

    void OpenPage(MapPage);
    MapPage CurrentPage() const { return CurrentTabIndex; }

    void onWake() override { instance = this; }
    void onStart() override;

private:
    void SelectBottomTab(MapPage);
    void MoveToCurrentTarget();
    Object& iconOf(MapPage page) const { return mainIcons.at(size_t(page))->object(); }

    MapPage CurrentTabIndex = MapPage::Map;
    std::vector<Vec2> LastTabPos;  // the icons' rest positions
    Tween BottomTabSequece, slideTween;
};

}  // namespace vantorel
