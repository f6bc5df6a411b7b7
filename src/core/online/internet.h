// Is the device online, and what the game does when it isn't.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// The panel that tells of the missing network, and a short note of the same. The UI provides them.
class NoInternetView {
public:
    virtual ~NoInternetView() = default;
    /// `closed` hears when it has gone, whoever closed it. False: no panel can be shown now.
    virtual bool open(std::function<void()> /*closed*/) { return false; }
    virtual bool opening() const { return false; }
    virtual void close() {}
    virtual void toast(const std::string& /*English text*/) {}
};

/// state<InternetConnection>()
class InternetConnection {
public:
    /// Cheap: ask it before anything that needs the network. In doubt the device counts as online.
    static bool IsInternetOff();

    /// The device, a script or a test tells. Main thread only.
    void setOnline(bool);
    Signal<> onConnected, onDisconnected;  // once for each change

    void OpenNoInternetConnectionPanel();
    void OpenNoInternetConnectionPanel(std::function<void()> closeAction);  // in place of an earlier one
    void CloseNoInternetConnectionPanel();
    void SetForceInit() { forceInit_ = true; }  // the panel stays until the cloud back-end made its attempt
    static void ShowToast();
    bool isOpen() const { return isOpen_; }

private:
    void closed();
    bool isOpen_ = false, forceInit_ = false;
    std::function<void()> closeAction_;
};

/// Looks at the device's network every other second. The start of a real run keeps one; scripts and tests have none and
/// say themselves whether they are online.
class InternetStateChangeWatcher : public Component {
    COMPONENT(InternetStateChangeWatcher)
    void onUpdate(float) override;

private:
    double nextLook_ = 0;
};

/// The popup that offers another try; the UI provides it.
class NoInternetActionView {
public:
    virtual ~NoInternetActionView() = default;
    virtual bool open(bool /*isInternetMust*/) { return false; }  // false: there is none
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
    Routine tryAgain();

    std::function<void()> action_;
    bool isInternetMust_ = false, open_ = false;
    Routine trying_;
};

}  // namespace vantorel
