// Tracks whether the device is online, and prompts the player when it isn't.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// The "no internet" popup and toast. The UI module provides this service.
class NoInternetView {
public:
    virtual ~NoInternetView() = default;
    /// Returns false if no popup can be shown now. Otherwise `closed` is called when it closes, for whatever reason.
    virtual bool open(std::function<void()> /*closed*/) { return false; }
    virtual bool opening() const { return false; }
    virtual void close() {}
    virtual void toast(const std::string& /*English text*/) {}
};

/// Get it with state<InternetConnection>().
class InternetConnection {
public:
    /// This is cheap, so call it before anything that needs the network. If in doubt, the device counts as online.
    static bool IsInternetOff();
    /// The same for what needs only the document store: also true while a server can't be reached.
    static bool isStoreOff();

    /// The network watcher, scripts and tests call this, on the main thread only.
    void setOnline(bool);
    Signal<> onConnected, onDisconnected;  // raised once for each change

    void OpenNoInternetConnectionPanel();
    void OpenNoInternetConnectionPanel(std::function<void()> closeAction);  // replaces an earlier action
    void CloseNoInternetConnectionPanel();
    void SetForceInit() { forceInit_ = true; }  // keeps the popup open until the back-end has tried to connect
    static void ShowToast();
    static bool promptIfOffline();     // returns true, and opens the popup, when the device is offline
    static bool promptIfStoreIsOff();  // the same when the store can't be reached
    bool isOpen() const { return isOpen_; }

private:
    void closed();
    bool isOpen_ = false, forceInit_ = false;
    std::function<void()> closeAction_;
};

/// Polls the device's network every two seconds. Only a real run has one; scripts and tests call setOnline instead.
class InternetStateChangeWatcher : public Component {
    COMPONENT(InternetStateChangeWatcher)
    void onUpdate(float) override;

private:
    double nextPoll_ = 0;
};

}  // namespace vantorel
