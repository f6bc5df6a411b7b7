// The room joins a run.
#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// Lets scripts show what the game shows on its own account: toast "Copied", question "Leave?" "You lose a life.",
/// loading on, rate, not_enough coins.
void startUi();

}  // namespace vantorel
