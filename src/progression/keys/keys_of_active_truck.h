// The keys of the truck that the player is completing. Each of its levels has one.
#pragma once
#include <optional>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

ENUM(KeyState, NotCollected = 0, Active = 1, Collected = 2)  // Active: won, but not in the key counter yet

/// Use state<KeysOfActiveTruck>(). Level arguments are numbered across all trucks. Every change is saved.
class KeysOfActiveTruck : public Mortal {
public:
    static constexpr int MostLevelsOfATruck = 40;
    struct Slot {
        int Item1 = 0;  // the level's number within its truck, from 1
        KeyState Item2 = KeyState::NotCollected;
        RECORD(Slot, Item1, Item2)
    };

    KeysOfActiveTruck();
    void LoadKeysData();  // call it after changing the stored list

    void ActivateLevelKeyOnLevelComplete(int truck, int level);
    void CollectActiveKey(int truck, int level);
    std::optional<int> IsAnyKeyActiveThenGet() const;  // returns the level's number within its truck
    /// True if the level's key is still to be won. It also works for the levels of other trucks.
    bool IsKeyAvailableOnLevel(int truck, int level) const;
    void ResetKeysDB();  // starts over for the next truck

private:
    void SaveKeysData() const;
    void set(int truck, int level, KeyState);
    std::vector<Slot> MyKeys;
};

}  // namespace vantorel
