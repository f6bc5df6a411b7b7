// The key counter at the top of the map.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Shows the keys of the truck on the map. A newly won key flies to it from its level's button.
class KeyStorageController : public Component {
    COMPONENT(KeyStorageController, CurrentKeyStorage, icon, flyingKey)

    static inline Ref<KeyStorageController> instance;
    /// Returns a text such as "6 / 10".
    static std::string keysTextOfLastTruck();

    Ref<Text> CurrentKeyStorage;
    Ref<Object> icon, flyingKey;

    void SetKeysToText();

    void onWake() override;
    void onStart() override;

private:
    Routine arrive(std::function<void()> done);
    Routine Fly();
    int won_ = 0;  // the level whose key has yet to fly
};

}  // namespace vantorel
