// What a cloud save holds, parsed and checked. It is read from the cloud's documents or from a device.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "accounts/cloud_save/local_save.h"
#include "core/progress/game_data_save.h"
#include "core/progress/truck_table.h"
#include "progression/keys/keys_of_active_truck.h"
#include "records/documents/documents.h"

namespace vantorel {

struct SaveContents {
    using Keys = std::vector<KeysOfActiveTruck::Slot>;
    struct Truck {
        std::optional<TruckData> levels;
        std::optional<UpgradeData> upgrades;
    };

    Data::Map values;  // the fields of "GlobalData" by name, except the key list
    Keys keys;         // of the last truck unlocked
    std::map<int, Truck> trucks;
    /// The fields that were left out, each with the reason: they are unreadable, or name an unknown truck or level.
    std::map<std::string, std::string> rejected;

    /// Takes the documents of one save. Fields that don't belong to a cloud save are ignored.
    static SaveContents of(const std::vector<Document>&, const TruckTable&);
    /// Reads the global values and the records of these trucks.
    static SaveContents of(const LocalSave&, const std::vector<int>& trucks, const TruckTable&);

    int number(const char* field) const;  // 0 if it is missing
};

}  // namespace vantorel
