#pragma once

namespace vantorel {

/// Publishes the player's record when it is due. Call it after startAccounts.
void startSocial();

}  // namespace vantorel
