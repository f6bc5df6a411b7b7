// Switches a widget between looks by index: 0 normal, 1 selected.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/component.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

/// <ThemeChanger TextComponent="Label"><theme fontColor="#FFFFFF" colorOutline="#6E1628"/><theme .../></ThemeChanger>
class ThemeChanger : public Component {
    COMPONENT(ThemeChanger, TextComponent, TextOutlineComponent, TextShadowlineComponent, ImageComponent,
              canChangeImageColor, themes)
    ACTIONS(SetTheme, UpdateText)

    struct Theme {
        PictureName sprite;               // empty: the image keeps its picture
        Colour fontColor{0, 0, 0, 0};     // transparent keeps all colours
        Colour colorOutline{0, 0, 0, 0};  // of the text
        Colour colorShadow{0, 0, 0, 0};   // transparent: the outline's colour
        RECORD(Theme, sprite, fontColor, colorOutline, colorShadow)
    };

    Ref<Text> TextComponent;
    Ref<Text> TextOutlineComponent, TextShadowlineComponent;  // their outline or shadow takes the font's colour
    Ref<Image> ImageComponent;
    bool canChangeImageColor = false;  // the image takes the font's colour
    std::vector<Theme> themes;

    int ThemeIndex = 0;  // the last one asked for
    bool isSet = false;

    void SetTheme(int index);  // an index that is out of range changes nothing on the screen
    void UpdateText();         // applies the theme again, if one was set
};

/// Switches several ThemeChangers together.
struct ThemeChangeUser {
    std::vector<Ref<ThemeChanger>> ThemeChangeAr;
    RECORD(ThemeChangeUser, ThemeChangeAr)

    void SetTheme(int index) const;
};

/// One of several buttons of which one is selected.
struct ThemeChangerButton {
    Ref<Button> button;
    Ref<Object> Panel, HasChildTopbar;  // shown while it is selected
    std::vector<Ref<ThemeChanger>> themeChangers;
    RECORD(ThemeChangerButton, button, Panel, HasChildTopbar, themeChangers)

    void Select(bool) const;
};

/// Panels may be shared between buttons, so all are hidden before one is shown.
template <std::derived_from<ThemeChangerButton> Tab>
void selectTab(const std::vector<Tab>& tabs, int selected) {
    for (const Tab& tab : tabs) tab.Select(false);
    tabs.at(size_t(selected)).Select(true);
}

}  // namespace vantorel
