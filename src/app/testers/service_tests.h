// Lets testers try outside services. The addresses and accounts are settings, and without them nothing happens.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Asks a web service for the country of this device's public address, once, and stores it as the player's region.
class Testttt : public Component {
    COMPONENT(Testttt)

    void onStart() override;

private:
    Routine findCountry();
};

/// Registers test accounts on the server, without signing in.
class TempTestFirebase : public Component {
    COMPONENT(TempTestFirebase)
    ACTIONS(Register)

    void Register(int number);  // 1 to 3
    void onWake() override;     // hides its object while no account is set
};

}  // namespace vantorel
