// Lets a test run once for every truck that has a kitchen:
//
//     struct EveryTruck : GameTest, testing::WithParamInterface<int> {};
//     INSTANTIATE_TEST_SUITE_P(Truck, EveryTruck, trucksWithKitchens(), testing::PrintToStringParamName());
#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <vector>

/// Call usePackSources() in the test to read the kitchens that are in packs.
inline std::vector<int> kitchenNumbers() {
    constexpr int MostTrucks = 99;
    std::vector<int> trucks;
    for (int truck = 1; truck <= MostTrucks; truck++) {
        const std::string number = std::to_string(truck), table = "/data/kitchens/truck_" + number + ".xml";
        if (std::filesystem::exists("assets" + table) ||
            std::filesystem::exists("content/packs/truck" + number + table))
            trucks.push_back(truck);
    }
    return trucks;
}

inline auto trucksWithKitchens() { return testing::ValuesIn(kitchenNumbers()); }
