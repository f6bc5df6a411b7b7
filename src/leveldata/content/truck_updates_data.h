// The content versions of the packs. docs/content.md says when to raise them.
#pragma once
#include <map>

#include "core/store/save_key.h"

namespace vantorel {

struct TruckUpdatesData {
    SAVE_KEYS(UpdateVersionString)  // followed by a truck's number: the version of its cached pack

    static inline const std::map<int, int> TruckUpdateDatas{
        {4, 1},  {6, 3},  {7, 3},  {8, 2},  {9, 2},  {10, 2}, {11, 2}, {12, 1}, {13, 1},
        {14, 1}, {15, 1}, {16, 1}, {17, 1}, {18, 1}, {19, 1}, {20, 1}, {21, 1}, {22, 1},
    };

    static constexpr int BuildEvent = 2;  // the pack of the build-up event

    static int versionOf(int truck) { return TruckUpdateDatas.contains(truck) ? TruckUpdateDatas.at(truck) : 0; }
};

}  // namespace vantorel
