#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// Registers the script commands of the social module.
void addSocialCommands();

}  // namespace vantorel
