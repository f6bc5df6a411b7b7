// The narrow panel with the maker's other games, which slides in at the right edge beside some popups.
#pragma once
#include "engagement/more_apps/app_list.h"
#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"

namespace vantorel {

/// An entry of the side panel.
class MoreApps : public Component {
    COMPONENT(MoreApps, img)
    ACTIONS(OnClick)

    Ref<Image> img;

    void show(const MoreAppsInfo&);
    void OnClick();  // opens the store page

private:
    MoreAppsInfo app_;
};

/// The service MoreAppsPanel creates it in the scene's popup layer when it first opens there.
class MoreAppsSidePanel : public Component {
    COMPONENT(MoreAppsSidePanel, scrollRect, entries)
    ACTIONS(OpenNewMoreApp)

    static inline Ref<MoreAppsSidePanel> instance;

    Ref<ScrollView> scrollRect;
    Ref<Object> entries;
    bool isPanelOn = false;  // from the start of its slide in to the start of its slide out

    void OpenMoreAppsPanel();  // an open panel only comes to the front
    void CloseMoreAppsPanel();
    void OpenNewMoreApp();  // opens the popup with all games, but not during a slide

    void onWake() override;

private:
    Tween slide_;
};

void provideMoreAppsPanel();

}  // namespace vantorel
