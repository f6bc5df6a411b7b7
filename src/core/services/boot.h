// The state of the game's start-up, and the services of later modules that it needs.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/base/signal.h"

namespace vantorel {

/// state<BootState>()
struct BootState {
    bool IsShowOnce = false;  // the player has left the title screen, so no app-open ad may show
    Signal<> played;          // raised when the player leaves the title screen
};

/// The accounts module provides it.
class DeviceAccount {
public:
    virtual ~DeviceAccount() = default;
    /// Calls back with the id of this device's cloud save, or with an empty id when it is unknown.
    virtual void CheckUniqueID_WithDeivce(std::function<void(const std::string& id)> answer) { answer(""); }
    virtual void DoFullSyncOnSignIn(const std::string& /*id*/) {}
    /// Asks for the id in the background until this device has one.
    virtual void keepAskingForSaveId() {}
};

}  // namespace vantorel
