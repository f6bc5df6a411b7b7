// The one road by which rewards reach the player: they are stored, once, and then shown.
//
//     SPrefs::SetBool(GiftTaken, true);  // the source's own mark
//     claim({.header = "Daily Reward"}, {{RewardType::Coin, 50}})->listen(*this, [this] { ClosePanel(); });
//
// Mark and claim without a wait between them: all that a frame writes reaches the disk together, so a game killed
// before it has neither, and one killed later has both. What follows only shows; it can't pay again.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/object.h"

namespace vantorel {

// The names are the texts' own; None lays the rewards out without a box.
ENUM(RewardBoxType, Common = 0, VaruDelivery_Box1 = 1, VaruDelivery_Red = 2, VaruDelivery_Yellow = 3,
     VaruDelivery_Blue = 4, None = 5)

struct RewardSource {
    std::string header{};  // over the box, in English; it also names the payment in the reports. Empty: not reported
    RewardBoxType box = RewardBoxType::Common;
    Ref<Object> flyFrom{};  // set: no box, they fly from here to their counters
};

/// Raised once, in a later frame: when the player has taken all, or when nothing could be shown, or not to the end.
using Shown = std::shared_ptr<Signal<>>;

/// Kinds that a feature keeps itself are shown, and stored by the feature.
Shown claim(const RewardSource&, const std::vector<RewardDataType>&);
/// For a source that has stored them itself, in this same frame.
Shown showStored(const RewardSource&, const std::vector<RewardDataType>&);

}  // namespace vantorel
