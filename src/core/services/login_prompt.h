// Lets a feature that needs an account ask a guest to sign in:
//
//     if (!state<SignInState>().IsLoggedIn) return service<LoginPrompt>().OpenPopup();
#pragma once
#include "core/service.h"
#include "core/vantorel.h"

namespace vantorel {

/// The accounts module provides it.
class LoginPrompt {
public:
    virtual ~LoginPrompt() = default;
    virtual void OpenPopup() {}  // does nothing in a scene without the login popup
};

}  // namespace vantorel
