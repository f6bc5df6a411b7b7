// The player's keys at the top of the map.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Shows those of the map's truck. A key that was just won flies into it from its level.
class KeyStorageController : public Component {
    COMPONENT(KeyStorageController, CurrentKeyStorage, icon, flyingKey)

    static inline Ref<KeyStorageController> instance;
    /// "6 / 10"
    static std::string KeysOfLastTruck();

    Ref<Text> CurrentKeyStorage;
    Ref<Object> icon, flyingKey;

    void SetKeysToText();

    void onWake() override;
    void onStart() override;

private:
    Routine Arrive(std::function<void()> done);
    Routine Fly();
    int won_ = 0;  // the level whose key is still to fly
};

}  // namespace vantorel
