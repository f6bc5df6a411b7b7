// Trucks with 20 items each, more than any truck has.
#pragma once
#include <string>
#include <vector>

#include "core/progress/truck_table.h"

struct TwentyItemsEach : vantorel::TruckTable {
    std::vector<std::string> upgrades(int) const override {
        std::vector<std::string> items(20);
        for (size_t i = 0; i < items.size(); i++) items[i] = "KitchenItem" + std::to_string(i);
        return items;
    }
};
