#pragma once

namespace vantorel {

/// Starts the sign-in flow, connects it to the screens and to the boot sequence, and adds its script commands.
void startSignIn();

}  // namespace vantorel
