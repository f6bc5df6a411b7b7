#include "playtest/payment_check.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <string>
#include <string_view>

#include "accounts/cloud_save/cloud_fields.h"
#include "core/store/used_keys.h"
#include "engine/scene/game.h"
#include "records/players/published_field.h"
#include "rewards/payout.h"

namespace vantorel {
namespace {

/// Returns whether the player's other devices get this value of the save.
bool travels(std::string_view key) {
    constexpr std::string_view Trucks[] = {"TruckLevels_", "TruckUpgrades_"};
    // The store delivers a purchase to one device only.
    return key.starts_with("GrantedPurchase_") ||
           std::ranges::any_of(Trucks, [&](std::string_view start) { return key.starts_with(start); }) ||
           std::ranges::any_of(cloudFields(), [&](const CloudField& field) { return field.key == key; }) ||
           std::ranges::any_of(PublishedField::all(), [&](const PublishedField* field) {
               // A feature whose document wins only if there is a value reads it by itself.
               const PublishedRules& rules = field->rules;
               return field->saveKey == key &&
                      (field->isMerged() || rules.takes != never || rules.publishes == ifSaved);
           });
}

}  // namespace

PaymentCheck::PaymentCheck() {
    state<ClaimStored>().listen(*this, [](const RewardSource& source) {
        const std::set<std::string_view> marks = changedKeys();
        if (source.onEachDevice || marks.empty() || std::ranges::any_of(marks, travels)) return;
        std::string keys;
        for (const std::string_view key : marks) keys += (keys.empty() ? "" : ", ") + std::string(key);
        const std::string file = std::filesystem::path(source.paidBy.file_name()).filename();
        reportError("The payment \"" + source.header + "\" of " + file,
                    "each of the player's devices would pay it, because nothing that it writes reaches the others (" +
                        keys + "). See rewards/claim.h");
    });
}

}  // namespace vantorel
