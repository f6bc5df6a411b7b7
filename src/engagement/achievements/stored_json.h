// Reads a record that the save keeps as JSON text. The text is parsed again only when it has changed, so a button may
// ask for the record in every frame.
#pragma once
#include <map>
#include <optional>
#include <string>

#include "core/store/sprefs.h"
#include "engine/data/describe.h"
#include "engine/scene/game.h"

namespace vantorel {

/// Returns nothing when there is no readable record. The reference is valid until the next call for the same key.
template <class Record>
const std::optional<Record>& storedJson(const char* key) {
    struct Parsed {
        std::string text;
        std::optional<Record> record;
    };
    struct Cache {
        std::map<std::string, Parsed, std::less<>> parsed;
    };
    Parsed& known = state<Cache>().parsed[key];
    std::string text = SPrefs::GetString(key);
    if (text == known.text) return known.record;
    known.text = std::move(text);
    try {
        known.record = fromJson<Record>(known.text);
    } catch (const DataError&) {
        known.record.reset();
    }
    return known.record;
}

}  // namespace vantorel
