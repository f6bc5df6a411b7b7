/*
 * Applies one of a widget's themes by index to those text and image parts that are set, and passes
 * a choice on to groups of changers. `SetTheme` remembers its index so that `UpdateText` can apply
 * the same theme again.
 */
#include "ui/widgets/theme_changer.h"

namespace vantorel {

DEFINE_COMPONENT(ThemeChanger)

void ThemeChanger::SetTheme(int index) {
    isSet = true;
    // Kept even when it is out of range, so `UpdateText` can still apply it once `themes` has
    // grown.
    ThemeIndex = index;
    if (index < 0 || index >= int(themes.size())) return;
    const Theme& theme = themes[size_t(index)];
    if (theme.fontColor.a > 0) {
        if (TextComponent) {
            TextComponent->colour = theme.fontColor;
            TextComponent->outline = theme.colorOutline;
            TextComponent->shadow = theme.colorShadow;
        }
        if (TextOutlineComponent) TextOutlineComponent->outline = theme.fontColor;
        if (TextShadowlineComponent) TextShadowlineComponent->shadow = theme.fontColor;
        if (ImageComponent && canChangeImageColor) ImageComponent->colour = theme.fontColor;
    }
    // The picture changes even if the font colour is transparent.
    if (ImageComponent && !theme.sprite.empty()) ImageComponent->picture = theme.sprite;
}

void ThemeChanger::UpdateText() {
    if (isSet) SetTheme(ThemeIndex);
}

void ThemeChangeUser::SetTheme(int index) const {
    for (const auto& changer : ThemeChangeAr) changer->SetTheme(index);
}

void ThemeChangerButton::Select(bool selected) const {
    if (button) button->interactable = !selected;
    for (const auto& shown : {Panel, HasChildTopbar})
        if (shown) shown->setActive(selected);
    for (const auto& changer : themeChangers) changer->SetTheme(selected ? 1 : 0);
}

}  // namespace vantorel
