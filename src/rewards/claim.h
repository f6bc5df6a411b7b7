// `claim` is how a feature pays the player. It stores the rewards and the feature's "claimed" mark, then shows them:
//
//     if (SPrefs::GetBool(GiftTaken)) return;
//     claim({.header = "Daily Reward"}, {{RewardType::Coin, 50}}, [] { SPrefs::SetBool(GiftTaken, true); })
//         ->listen(*this, [this] { ClosePanel(); });
#pragma once
#include <functional>
#include <memory>
#include <source_location>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/object.h"

namespace vantorel {

/// The box in which rewards arrive. None shows them without a box.
ENUM(RewardBoxType, Common = 0, VaruDelivery_Box1 = 1, VaruDelivery_Red = 2, VaruDelivery_Yellow = 3,
     VaruDelivery_Blue = 4, None = 5)

struct RewardSource {
    std::string header{};  // the English title above the box; RewardsPaid is raised only if there is one
    RewardBoxType box = RewardBoxType::Common;
    Ref<Object> flyFrom{};    // if set, there is no box and the rewards fly from here, which locks the input meanwhile
    bool allowDouble = true;  // lets the box offer an ad that doubles a small reward
    bool doublesAll = false;  // offers that ad whatever the rewards are
    std::vector<std::string> receipts{};  // of what an account is paid once: see core/store/receipts.h
    bool onEachDevice = false;            // says that the player can earn it on each of their devices: see ClaimStored
    std::source_location paidBy = std::source_location::current();  // see MyDB::rewardChanged
};

/// Raised once, in a later frame, when the show is over: the player took everything, or it was cut short or skipped.
using Shown = std::shared_ptr<Signal<>>;

/// Writes what must be saved together with the rewards: a "claimed" flag, a price, a reward that MyDB doesn't keep.
/// It should change nothing but the save, because only the save can be rolled back.
using ClaimMark = std::function<void()>;
inline constexpr std::nullptr_t NoMark = nullptr;  // for a payment that leaves nothing else in the save

/// Saves the mark, the receipts and the rewards, all or nothing, even if the process is killed. If `mark` throws, the
/// save is rolled back and the exception is passed on. A negative amount throws std::invalid_argument before anything
/// is written. When another device has paid one of the receipts, this one only writes the mark.
Shown claim(const RewardSource&, const std::vector<RewardDataType>&, const ClaimMark& mark);
/// Only shows rewards that the caller has stored in this frame.
Shown showStored(const RewardSource&, const std::vector<RewardDataType>&);

}  // namespace vantorel
