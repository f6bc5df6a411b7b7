// Celebrates a new truck. It counts the keys, rolls the truck in with its gifts, and then shows it in the list of
// trucks and on its map.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "ui/arrival/arrival_panels.h"

namespace vantorel {

/// It comes first in the arrival queue. The truck and its gifts are stored at the start, so an interruption loses only
/// the animation.
class NewTruckGiftSpawner : public Component, public IBasePanelOpenConditionInterface {
    COMPONENT(NewTruckGiftSpawner, keys)

    static inline Ref<NewTruckGiftSpawner> instance;

    Ref<Object> keys;  // the key counter

    bool hasShownList() const { return hasShownList_; }  // since the player arrived on the map
    bool isCelebrating() const { return celebration_.running(); }

    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    bool precedesTutorials() const override { return true; }

    void onWake() override;
    void onStart() override;

private:
    Routine run(std::function<void()> closeCallback);
    Routine celebrate();
    Routine countKeys();
    Routine giveGifts();
    Routine showOnList();
    Routine offerDownload();
    Routine celebration_;
    bool hasShownList_ = false;
};

}  // namespace vantorel
