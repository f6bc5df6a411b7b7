// What the start of the game asks of later rooms, and what it tells them.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/base/signal.h"

namespace vantorel {

/// state<BootState>()
struct BootState {
    bool IsFreshInstalled = false;  // no language was chosen before this start
    bool IsShowOnce = false;        // the player has left the title: no ad greets them any more
    Signal<> played;                // they leave it now
};

/// Provided by the downloaded settings.
class RemoteConfigStart {
public:
    virtual ~RemoteConfigStart() = default;
    virtual bool IsInitlized() const { return true; }
    virtual bool IsAppOpenAdDisplayStart_Value() const { return false; }
};

/// Provided by the accounts.
class DeviceAccount {
public:
    virtual ~DeviceAccount() = default;
    /// The save that belongs to this device; an empty id: not known.
    virtual void CheckUniqueID_WithDeivce(std::function<void(const std::string& id)> answer) { answer(""); }
    virtual void DoFullSyncOnSignIn(const std::string& /*id*/) {}
};

}  // namespace vantorel
