/*
 * Works out how much of a balance's local counters a given cloud save doesn't include yet. For an
 * account, take empties the counters and remembers the amount, so that putBack can restore it. For
 * a guest save the counters stay, and the part already included is noted per save id.
 */
#include "accounts/cloud_save/offline_ledger.h"

#include <utility>

#include "core/store/db_keys.h"
#include "core/store/online_changes.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/base/limited.h"

namespace vantorel {
namespace {

SAVE_KEYS(OfflineLedgerInGuestSaves)  // JSON: for each balance, the part of its count that each guest save includes

Data partsIn(const LocalSave& save) {
    try {
        Data parts = Data::fromJson(save.text(OfflineLedgerInGuestSaves).value_or("{}"));
        return parts.isMap() ? parts : Data(Data::Map());
    } catch (const DataError&) {
        return Data::Map();
    }
}

}  // namespace

OfflineLedger::OfflineLedger(LocalSave& save, const std::string& saveId, bool isAccounts)
    : save_(save), saveId_(saveId), isAccounts_(isAccounts) {}

int OfflineLedger::take(const CloudField& field) {
    const std::string offline = field.key + std::string(DBKeys::OfflinePrefix),
                      online = field.key + std::string(SpentSinceLastWrite);
    const int count = limitedSum(save_.number(offline).value_or(0), save_.number(online).value_or(0));
    const Data before = partsIn(save_);
    // Refers into before, which stays unchanged while after is edited, so the old part is still
    // there for the subtraction.
    const Data& included = std::as_const(before)[field.name][saveId_];

    Data::Map after = before.map();
    if (isAccounts_) {
        // The counters restart at 0, so the parts noted for guest saves no longer apply.
        after.erase(field.name);
        for (const std::string& key : {offline, online})
            if (save_.number(key).value_or(0) != 0) save_.setNumber(key, 0);
    } else if (count != 0 || included.isInt()) {
        Data::Map parts = before[field.name].isMap() ? before[field.name].map() : Data::Map();
        // With a count of 30 and 20 noted, take returns 10 and notes 30, so the next call returns
        // 0.
        parts[saveId_] = count;
        after[field.name] = std::move(parts);
    }
    if (Data(after) != before) save_.setText(OfflineLedgerInGuestSaves, Data(after).toJson());
    const int taken = limitedDifference(count, included.isInt() ? included.asInt() : 0);
    if (isAccounts_) taken_[field.key] = limitedSum(taken_[field.key], taken);
    return taken;
}

void OfflineLedger::putBack() {
    // Emptying taken_ makes a second call add nothing. Both counters come back as one sum in the
    // online one.
    for (const auto& [balance, amount] : std::exchange(taken_, {})) {
        const std::string key = balance + SpentSinceLastWrite;
        if (amount != 0) save_.setNumber(key, limitedSum(save_.number(key).value_or(0), amount));
    }
}

void OfflineLedger::forgetSpending() {
    for (const CloudField& field : cloudFields()) {
        const std::string offline = field.key + std::string(DBKeys::OfflinePrefix),
                          online = field.key + std::string(SpentSinceLastWrite);
        // Counts of 50 and -20 are deleted, as their sum of 30 would lower a merged balance; 10
        // and -40 stay, since they would raise it.
        if (field.rule != CloudField::Balance || limitedSum(SPrefs::GetInt(offline), SPrefs::GetInt(online)) <= 0)
            continue;
        SPrefs::DeleteKey(offline);
        SPrefs::DeleteKey(online);
    }
}

}  // namespace vantorel
