/*
 * Looks up a sheet row's cells by column name and converts them. The number, text and reward
 * readers go through cell, so they share its matching and its null for a missing column.
 */
#include "leveldata/sheets/sheet_row.h"

#include <algorithm>
#include <cctype>

namespace vantorel {

const Data& SheetRow::cell(std::string_view key) const {
    // Static because the function returns a reference, which must stay valid after the call.
    static const Data missing;
    const auto lower = [](unsigned char letter) { return std::tolower(letter); };
    for (const auto& [name, value] : cells_)
        if (std::ranges::equal(name, key, {}, lower, lower)) return value;
    return missing;
}

int SheetRow::number(std::string_view key) const {
    const Data& value = cell(key);
    return value.isNull() ? 0 : fromData<int>(value);
}

std::string SheetRow::text(std::string_view key) const {
    const Data& value = cell(key);
    return value.isNull() ? "" : value.asText();
}

RewardDataType SheetRow::reward() const {
    const RewardDataType reward{member<RewardType>("RewardType"), number("RewardAmount")};
    if (reward.Amount < 1) throw DataError("the amount of " + text("RewardType") + " must be at least 1");
    return reward;
}

}  // namespace vantorel
