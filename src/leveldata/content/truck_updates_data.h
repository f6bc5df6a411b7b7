// The content versions of the packs. docs/content.md says when to raise them.
#pragma once
#include <map>

#include "core/store/save_key.h"

namespace vantorel {

struct TruckUpdatesData {
    SAVE_KEYS(UpdateVersionString)  // followed by a truck's number: the version of its cached pack

    static inline const std::map<int, int> TruckUpdateDatas{
        {4, 1},  {6, 4},  {7, 4},  {8, 3},  {9, 3},  {10, 3}, {11, 3}, {12, 2}, {13, 2},
        {14, 2}, {15, 2}, {16, 2}, {17, 2}, {18, 2}, {19, 2}, {20, 2}, {21, 2}, {22, 2},
    };

    static constexpr int BuildEvent = 2;  // the pack of the build-up event

    static int versionOf(int truck) { return TruckUpdateDatas.contains(truck) ? TruckUpdateDatas.at(truck) : 0; }
};

}  // namespace vantorel
