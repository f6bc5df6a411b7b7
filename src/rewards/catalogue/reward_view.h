// Shows one reward with its amount. Screens use it through the template rewards/reward.
#pragma once
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

class RewardView : public Component {
    COMPONENT(RewardView, picture, amount, unlimited)

    Ref<Image> picture;
    Ref<Text> amount;
    Ref<Object> unlimited;  // the badge of timed boosters

    void Show(const RewardDataType&);
};

}  // namespace vantorel
