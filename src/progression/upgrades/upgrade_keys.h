// The save keys of the kitchen upgrades.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct UpgradeKeys {
    SAVE_KEYS(TotalCoinSpentOnUpgrade, TotalGemsSpentOnUpgrade)
};

}  // namespace vantorel
