// The keys of the truck that the player is completing: one for each of its levels.
#pragma once
#include <optional>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

ENUM(KeyState, NotCollected = 0, Active = 1, Collected = 2)  // Active: won, and not yet in the key counter

/// state<KeysOfActiveTruck>(). Levels count over all trucks. Every change is stored.
class KeysOfActiveTruck : public Mortal {
public:
    KeysOfActiveTruck();

    void ActivateLevelKeyOnLevelComplete(int truck, int level);
    void CollectActiveKey(int truck, int level);
    std::optional<int> IsAnyKeyActiveThenGet() const;  // its number within the truck
    /// Still to be won; also for levels of other trucks.
    bool IsKeyAvailableOnLevel(int truck, int level) const;
    void ResetKeysDB();  // the next truck

private:
    struct Slot {
        int Item1 = 0;  // the level within its truck, from 1
        KeyState Item2 = KeyState::NotCollected;
        RECORD(Slot, Item1, Item2)
    };
    void LoadKeysData();
    void SaveKeysData() const;
    void set(int truck, int level, KeyState);
    std::vector<Slot> MyKeys;
};

}  // namespace vantorel
