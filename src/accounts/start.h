#pragma once

namespace vantorel {

/// Starts the cloud save, the sign-in flow and sharing. Call it after Identity::start.
void startAccounts();

}  // namespace vantorel
