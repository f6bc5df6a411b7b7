// The last key of a truck is won: its keys are counted, the next truck rolls in with its gifts, and it opens on the
// list of trucks and on its own map.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "ui/arrival/arrival_panels.h"

namespace vantorel {

/// Goes before all other panels of the player's arrival. The truck and its gifts are stored as it begins, so whatever
/// cuts it short costs only the show.
class NewTruckGiftSpawner : public Component, public IBasePanelOpenConditionInterface {
    COMPONENT(NewTruckGiftSpawner, keys)

    static inline Ref<NewTruckGiftSpawner> instance;

    Ref<Object> keys;  // the counter

    bool hasShownList() const { return hasShownList_; }  // since the player's arrival

    void InitialPanelOpenCall(std::function<void()> closeCallback) override;

    void onWake() override;
    void onStart() override;

private:
    Routine run(std::function<void()> closeCallback);
    Routine celebrate();
    Routine countKeys();
    Routine giveGifts();
    Routine showOnList();
    bool hasShownList_ = false;
};

}  // namespace vantorel
