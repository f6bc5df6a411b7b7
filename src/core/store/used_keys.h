// The save's keys that the running game has read or written, for tests.
#pragma once
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

ENUM(StoredType, Text = 0, Int = 1, Float = 2, Bool = 3)

struct UsedKey {
    StoredType type;
    std::string key;
};

/// Returns those that have a value.
std::vector<UsedKey> usedKeys();

/// Returns the keys that the open transaction has written, with those of the transactions around it.
std::set<std::string_view> changedKeys();

/// Stores a text in place of the value, even if it isn't valid for the type.
void storeNonsense(StoredType, std::string_view key, std::string text);

}  // namespace vantorel
