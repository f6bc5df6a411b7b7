// Declares the keys under which a feature stores its values. Put them beside the feature: in its .cpp file, in its
// class, or in a small header when several files need them.
//
//     struct WheelKeys {
//         SAVE_KEYS(WheelSpins, WheelLastSpin)       // stored under these names
//         SAVE_KEY_NAMED(Jackpots, "WheelJackpots")  // stored under another name
//     };
//     SPrefs::SetInt(WheelKeys::WheelSpins, 3);
//
// All features share one save, so a test fails when two declarations have the same stored name. Never change the stored
// name of a released key: players would lose the value.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

#define SAVE_KEYS(...) ENGINE_EACH(VANTOREL_SAVE_KEY, __VA_ARGS__)
#define SAVE_KEY_NAMED(Name, storedName) static constexpr const char* Name = storedName;

#define VANTOREL_SAVE_KEY(Name) SAVE_KEY_NAMED(Name, #Name)
