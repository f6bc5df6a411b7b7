/*
 * Translates a key and writes the result into the Text on the same object. onWake() must find that
 * Text first, since RefreshLabel() does nothing without it. After that, enabling the component, a
 * new key or a change of language writes the text again.
 */
#include "ui/language/label.h"

#include "engine/scene/game.h"
#include "engine/ui/text.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(MultiLanguage_TextSet)

void MultiLanguage_TextSet::onWake() {
    label_ = &object().need<Text>();
    if (localizationKey.empty()) localizationKey = label_->text;
}

void MultiLanguage_TextSet::SetLocalizationTextKey(const std::string& key) {
    localizationKey = key;
    RefreshLabel();
}

std::string MultiLanguage_TextSet::GetLocalizedText() const {
    const auto& manager = state<LocalizationManager>();
    if (localizationInputKey.empty()) return manager.GetLocalizedString(localizationKey, replacementList);

    std::string text = localizationKey, translated = manager.GetLocalizedString(localizationInputKey, replacementList);
    // Continues after the inserted translation. Otherwise one that contains the key, as "Food
    // Truck" contains "Truck", would be replaced without end.
    for (size_t at = 0; (at = text.find(localizationInputKey, at)) != text.npos; at += translated.size())
        text.replace(at, localizationInputKey.size(), translated);
    return text;
}

void MultiLanguage_TextSet::RefreshLabel() {
    if (!label_ || localizationKey.empty()) return;
    label_->text = GetLocalizedText();
    OnTextRefreshed.raise(label_->text);
}

}  // namespace vantorel
