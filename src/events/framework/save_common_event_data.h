// Stores an event's record as JSON text under a key of the save:
//
//     auto race = SaveCommonEventData::GetData<RaceRecord>(CarRaceDataKey);
//     race.score++;
//     SaveCommonEventData::SaveData(CarRaceDataKey, race);
#pragma once
#include <string>

#include "core/store/sprefs.h"
#include "engine/base/guard.h"
#include "engine/data/describe.h"

namespace vantorel {

/// A blank key is never stored, read or deleted.
class SaveCommonEventData {
public:
    static bool HasData(const std::string& key) { return !trimmed(key).empty() && SPrefs::HasKey(key); }
    static void DeleteData(const std::string& key) {
        if (!trimmed(key).empty()) SPrefs::DeleteKey(key);
    }
    template <class Record>
    static void SaveData(const std::string& key, const Record& record) {
        if (!trimmed(key).empty()) SPrefs::SetString(key, toJson(record));
    }
    /// Returns an empty record when there is none. An unreadable one is reported and deleted.
    template <class Record>
    static Record GetData(const std::string& key) {
        Record record{};
        if (HasData(key) &&
            !guard("the stored record " + key, [&] { record = fromJson<Record>(SPrefs::GetString(key)); }))
            DeleteData(key);
        return record;
    }
};

}  // namespace vantorel
