// Shows the player's own level and keys on the overlay that explains keys.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/ui/text.h"

namespace vantorel {

class KeyHint : public Component {
    COMPONENT(KeyHint, LevelText, KeyStorageText)

    Ref<Text> LevelText, KeyStorageText;

    void onEnable() override;
};

}  // namespace vantorel
