// The card that an event shows in the inbox. It sends a new one whenever its state changes:
//
//     GameDelegates::Raise_OnEventDataUpdate(
//         EventInfoP{.eventName = key(), .status = EventStatus::active, .eventInviteMessage = "...", .eventAction =
//         open});
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/assets/picture_name.h"

namespace vantorel {

ENUM(EventStatus, notRunning, notActive, active, activeAndCanCollect, completed, completedAndCanCollect,
     completedAndCollected, onCooldownPhase, canCollect, available)

struct EventInfoP {
    std::string eventName;  // the event's key; a new card replaces the one with the same name
    EventStatus status = EventStatus::notRunning;
    PictureName eventIconSprite{};
    std::string eventInviteMessage{}, eventCollectMessage{};  // in English
    std::function<void()> eventAction{};                      // runs when the card's button is tapped
    std::vector<RewardDataType> rewardDataIfCanCollect{};
};

}  // namespace vantorel
