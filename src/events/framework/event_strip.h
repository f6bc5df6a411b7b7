// Shows on the "level complete" popup what a level has earned for the events:
//
//     state<EventStrip>().add(EventStripPlace::Dice, [](Object& strip, const WonLevel&) {
//         SPrefs::SetInt(DiceSpoonCount, SPrefs::GetInt(DiceSpoonCount) + 1);
//         showInStrip(strip, {RewardType::Spoon, 1});
//     });
#pragma once
#include "core/store/reward.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Adds a slot that pops in. It only shows the reward.
void showInStrip(Object& strip, const RewardDataType&);

}  // namespace vantorel
