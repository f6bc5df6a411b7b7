#pragma once

namespace vantorel {

/// Starts the cloud save and the sign-in flow. Call it after Identity::start.
void startAccounts();

}  // namespace vantorel
