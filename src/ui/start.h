#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// Registers the UI module's services and script commands.
void startUi();

}  // namespace vantorel
