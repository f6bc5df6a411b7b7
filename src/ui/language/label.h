// Keeps a Text in the player's language.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"

namespace engine {
class Text;
}

namespace vantorel {

/// Put it on an object that has a Text: <Text text="Settings"/><MultiLanguage_TextSet/>
class MultiLanguage_TextSet : public Component {
    COMPONENT(MultiLanguage_TextSet, localizationKey, localizationInputKey, replacementList)

    std::string localizationKey;               // defaults to the Text's initial text
    std::string localizationInputKey;          // the only part of the key to translate, as "Truck" in "Truck 3"
    std::vector<std::string> replacementList;  // alternating names and values, for texts with [[name]]
    Signal<const std::string&> OnTextRefreshed;

    void SetLocalizationTextKey(const std::string& key);
    std::string GetLocalizedText() const;
    void RefreshLabel();

    void onWake() override;
    void onEnable() override { RefreshLabel(); }

private:
    Ref<Text> label_;
};

}  // namespace vantorel
