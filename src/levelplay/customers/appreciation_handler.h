// Shows a word of praise over the bubble of an order that is complete.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

class AppreciationHandler : public Component {
    COMPONENT(AppreciationHandler)

    static inline Ref<AppreciationHandler> Instance;

    void SpawnAppreciation(Vec2 where);  // a world position

    void onWake() override;

private:
    size_t LastAppreciation = 0;  // avoids showing the same word twice in a row
};

}  // namespace vantorel
