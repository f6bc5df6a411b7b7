// Is the device online, and what the game does when it isn't.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/signal.h"

namespace vantorel {

/// The panel that tells of the missing network; the UI provides it. Without one it closes as soon as it opens.
class NoInternetView {
public:
    virtual ~NoInternetView() = default;
    virtual void open() {}
    virtual bool opening() const { return false; }  // its animation still runs
    virtual void close(std::function<void()> closed) { closed(); }
    virtual bool shown() const { return false; }
    virtual void toast(const std::string& /*English text*/) {}
};

/// state<InternetConnection>()
class InternetConnection {
public:
    /// Cheap: ask it before anything that needs the network. In doubt the device counts as online.
    static bool IsInternetOff();

    /// On the main thread, once for each change.
    Signal<> onConnected, onDisconnected;

    void OpenNoInternetConnectionPanel();
    void OpenNoInternetConnectionPanel(std::function<void()> closeAction);  // replaces an earlier one
    void CloseNoInternetConnectionPanel();
    void SetForceInit() { ForceInit = true; }  // the panel stays until the cloud back-end made its attempt
    static void ShowToast();

    bool isOpen = false;

    void setOnline(bool);
    /// What a script or a test says holds against the device's own reports.
    void pretend(bool online);
    bool pretends() const { return pretends_; }

private:
    void close();
    bool ForceInit = false, pretends_ = false;
    std::function<void()> CloseAction;
};

/// Keeps an eye on the device's network. One stands in the boot scene.
class InternetStateChangeWatcher : public Component {
    COMPONENT(InternetStateChangeWatcher)
    void onUpdate(float) override;

private:
    double nextLook_ = 0;
    bool looking_ = false;
};

/// The popup that offers another try; the UI provides it.
class NoInternetActionView {
public:
    virtual ~NoInternetActionView() = default;
    virtual void open(bool /*isInternetMust*/) {}
    virtual void close() {}
    virtual void setLoading(bool) {}
};

/// Runs an action once the cloud answers. state<NoInternetActionPopUp>()
class NoInternetActionPopUp {
public:
    void PerformActionIfInternet(std::function<void()> actionToCall, bool isInternetMust);
    void OnButtonClick_Enter();     // runs the action if it can do without the network
    void OnButtonClick_TryAgain();  // any number of times
    void ResetPopUp();

private:
    void PerformActionAndReset(bool internetState);
    std::function<void()> actionToCall;
    bool isInternetMust = false, trying_ = false;
};

}  // namespace vantorel
