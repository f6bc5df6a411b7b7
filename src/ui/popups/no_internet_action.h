// Runs an action once the document store is reachable, with a popup that offers a retry.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// The popup that offers a retry. The UI module provides this service.
class NoInternetActionView {
public:
    virtual ~NoInternetActionView() = default;
    virtual bool open(bool /*isInternetMust*/) { return false; }  // returns false if there is no popup
    virtual void close() {}
    virtual void setLoading(bool) {}
};

/// Runs an action once the back-end is reachable. Get it with state<NoInternetActionPopUp>().
class NoInternetActionPopUp : public Mortal {
public:
    void PerformActionIfInternet(std::function<void()> actionToCall, bool isInternetMust);
    void OnButtonClick_Enter();     // runs the action unless it needs the network
    void OnButtonClick_TryAgain();  // may be called repeatedly
    void ResetPopUp();

private:
    void PerformActionAndReset(bool internetState);
    Routine tryAgain();
    Routine probe(Answer<bool> reached);

    std::function<void()> action_;
    bool isInternetMust_ = false, open_ = false;
    Routine trying_;
};

}  // namespace vantorel
