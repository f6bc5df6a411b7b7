// The player's keys at the top of the map.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Shows those of the map's truck.
class KeyStorageController : public Component {
    COMPONENT(KeyStorageController, CurrentKeyStorage)

    static inline Ref<KeyStorageController> instance;
    /// "6 / 10"
    static std::string KeysOfLastTruck();

    Ref<Text> CurrentKeyStorage;

    void SetKeysToText();

    void onWake() override;
};

}  // namespace vantorel
