// The content versions of the packs. Raise a pack's number when it changes.
#pragma once
#include <map>

#include "core/store/save_key.h"

namespace vantorel {

struct TruckUpdatesData {
    SAVE_KEYS(UpdateVersionString)  // followed by a truck's number: the version of its cached pack

    static inline const std::map<int, int> TruckUpdateDatas{{4, 1}, {6, 2}, {7, 2}, {8, 1}, {9, 1}, {10, 1}, {11, 1}};

    static constexpr int BuildEvent = 1;  // the pack of the build-up event

    static int versionOf(int truck) { return TruckUpdateDatas.contains(truck) ? TruckUpdateDatas.at(truck) : 0; }
};

}  // namespace vantorel
