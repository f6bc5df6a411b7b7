// The bar that shows which boosters are in force.
#pragma once
#include <vector>

#include "core/store/db_keys.h"
#include "engine/component.h"
#include "engine/object.h"

namespace vantorel {

class BoosterHandler : public Component {
    COMPONENT(BoosterHandler, icons)

    static inline Ref<BoosterHandler> instance;

    std::vector<Ref<Object>> icons;  // in the order of SelectBoosterKey

    void ShowChildObject(bool shown);  // one after the other
    Object* GetPosition(SelectBoosterKey) const;
    /// The booster was free and ends after some seconds of play.
    void InitializeForBoosterRush(SelectBoosterKey, int seconds);

    void onWake() override;
};

}  // namespace vantorel
