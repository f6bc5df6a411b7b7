// Shows how many of the candies in a purchase still fit into the candy store, and hides them when none does.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"

namespace vantorel {

class SetRequireCandyPurchase : public Component {
    COMPONENT(SetRequireCandyPurchase, giveReward, candyObject, candyCount)

    int giveReward = 0;  // the candies in the purchase
    Ref<Object> candyObject;
    Ref<Text> candyCount;

    void onEnable() override;
};

}  // namespace vantorel
