// The popup with all of the maker's other games.
#pragma once
#include "engagement/more_apps/app_list.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class MoreItemView : public Component {
    COMPONENT(MoreItemView, _iconImage, _nameText, waiting)
    ACTIONS(openStorePage)

    Ref<Image> _iconImage;
    Ref<Object> waiting;  // takes the icon's place until it arrives
    Ref<Text> _nameText;

    void show(const AppData&);
    void openStorePage();

private:
    void showStandIn();  // when no icon will arrive
    AppData _appData;
};

class MoreItemSection : public Component {
    COMPONENT(MoreItemSection, _spawnParent, _titleText)

    Ref<Object> _spawnParent;
    Ref<Text> _titleText;

    void show(const AppSection&);
};

class MoreAppsPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(MoreAppsPopup, PopOpenCloseAnim, _spawnParent)
    ACTIONS(OpenMoreAppPanel)

    static inline const PopupRef<MoreAppsPopup> instance;

    Ref<Object> _spawnParent;

    /// Does nothing behind the loading screen. Offline, the "no internet" popup opens instead.
    void OpenMoreAppPanel();

    void onOpening() override;
    void onClosed() override;

private:
    Routine showSections();
};

}  // namespace vantorel
