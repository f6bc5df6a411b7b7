// Shows what a level has earned for the events, on the "level complete" popup, or would lose, on the popup of the extra
// chance:
//
//     state<EventStrip>().add(EventStripPlace::Dice, [](Object& strip, const WonLevel&) {
//         SPrefs::SetInt(DiceSpoonCount, SPrefs::GetInt(DiceSpoonCount) + 1);
//         showInStrip(strip, {RewardType::Spoon, 1});
//     });
#pragma once
#include <string>

#include "core/store/reward.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Adds a slot that pops in. It only shows the reward.
void showInStrip(Object& strip, const RewardDataType&);
/// The same for something that is no reward.
void showInStrip(Object& strip, const PictureName&, int amount);

/// Adds what the player would lose to the icons of EventsAtRisk.
void showAtRisk(Object& icons, const PictureName&, const std::string& amount);

}  // namespace vantorel
