/*
 * Carries the plain entries of an old save across a reset and translates them to today's keys.
 * read copies them into memory, write puts the same texts back under their old keys, and stocks
 * and highestLevel turn them into numbers for the import.
 */
#include "core/store/old_save.h"

#include <algorithm>
#include <utility>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/data/data.h"
#include "engine/platform/storage.h"

namespace vantorel {
namespace {

/// The old key of each stock, and today's.
constexpr std::pair<const char*, const char*> Stocks[] = {
    {"GameTotalCoins", DBKeys::GameTotalCoins},
    {"GameTotalDiamonds", DBKeys::GameTotalDiamonds},
    {"CandyBooster", DBKeys::CandyBoosterStorage},
    {"LastAchivedPos", "CandyBoosterStorageLimit"},
    {"LastAchivedPos", DBKeys::LastAchivedPos},
    {"NoBurnBoosters", DBKeys::NoBurnBoosterStorage},
    {"TwoXBoosters", DBKeys::TwoXBoosterStorage},
    {"InstaCookBooster", DBKeys::InstaCookBoosterStorage},
    {"InstaServeBooster", DBKeys::InstaServeBoosterStorage},
    {"MagicBooster", DBKeys::MagicBoosterStorage},
    {"ChancesOutOfCustomer", DBKeys::ChancesOutOfCustomer},
    {"ChancesOutOfTime", DBKeys::ChancesOutOfTime},
    {"ChancesSpecialConstraint", DBKeys::ChancesSpecialConstraint},
    {"PurchaseCounter", "PurchaseCounter"},
};

}  // namespace

OldSave OldSave::read() {
    OldSave save;
    const auto add = [&save](const std::string& key) {
        // Entries that don't exist are left out, so write doesn't create any that the old save
        // lacked.
        if (const std::string* value = SPrefs::plainPreferences().find(key)) save.entries_[key] = *value;
    };
    add(DBKeys::LastHighestLevelUnlocked);
    for (const auto& [oldKey, key] : Stocks) add(oldKey);
    return save;
}

void OldSave::write() const {
    for (const auto& [key, value] : entries_) SPrefs::plainPreferences().set(key, value);
}

int OldSave::value(const std::string& oldKey) const {
    const auto found = entries_.find(oldKey);
    // Missing, unreadable and negative entries all give 0: "120" becomes 120 and "-5" becomes 0.
    return found == entries_.end() ? 0 : std::max(0, numberIn<int>(found->second).value_or(0));
}

int OldSave::highestLevel() const { return value(DBKeys::LastHighestLevelUnlocked); }

std::map<std::string, int> OldSave::stocks() const {
    std::map<std::string, int> stocks;
    // One old key may feed two new ones: LastAchivedPos sets both its own key and the limit of the
    // candy booster.
    for (const auto& [oldKey, key] : Stocks) stocks[key] = value(oldKey);
    return stocks;
}

}  // namespace vantorel
