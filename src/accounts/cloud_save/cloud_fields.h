// The documents of a cloud save, and the fields of "GlobalData" with the rule that merges each.
#pragma once
#include <span>
#include <string>

#include "accounts/cloud_save/local_save.h"
#include "engine/data/data.h"

namespace vantorel {

/// The names in the collection that saveDocuments() returns.
struct DataStructure {
    static constexpr const char* GlobalData = "GlobalData";
    static constexpr const char* TruckDoc_ = "TruckDoc_";
    static constexpr const char* LogInDevice = "LogInDevice";
    static constexpr const char* LogInDevice_Id = "LogInDevice_Id";  // the field of LogInDevice

    static std::string truckDocument(int truck) { return TruckDoc_ + std::to_string(truck); }
};

struct CloudField {
    enum Rule {
        Progress,  // never falls, neither in a merge nor in a write
        Balance,   // a merge keeps the greater of the local value and the cloud's minus the offline ledger
        Greater,   // a merge keeps the greater value
        // The marks of one daily feature, which belong together: see daily_marks.h.
        DailyReward,
        FreeSpin,
        GiftOfTheDay,
        WelcomeBackGift
    };
    enum Type { Number, TruckNumber, LevelNumber, Text, KeyList };
    enum Presence { Always, WhenStored };

    const char* name;
    Rule rule;
    Type type = Number;
    Presence presence = Always;
    const char* key = name;  // in the local save

    bool isDailyMark() const { return rule >= DailyReward; }
    bool isText() const { return type == Text || type == KeyList; }
    /// Returns the device's value. If it has none, that is null for a WhenStored field, and else 0 or an empty text.
    Data valueIn(const LocalSave&) const;
};

std::span<const CloudField> cloudFields();

}  // namespace vantorel
