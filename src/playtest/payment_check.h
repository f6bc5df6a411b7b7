// Reports a payment whose mark stays on the device, because the player would get it again on another one. A feature has
// three ways to be right:
//
//     claim({.header = "Invite friends", .receipts = {"Invitation"}}, ...);  // an account is paid once
//     claim({.header = "Achievement"}, ..., mark);                           // a key that `mark` changes is published
//     claim({.header = "Daily hour", .onEachDevice = true}, ..., mark);      // each device pays
#pragma once
#include "core/vantorel.h"
#include "engine/base/ref.h"

namespace vantorel {

/// The first call of state<PaymentCheck>() starts it.
class PaymentCheck : public Mortal {
public:
    PaymentCheck();
};

}  // namespace vantorel
