#pragma once

namespace vantorel {

/// Registers the rewards module's services, through which earlier modules pay and show rewards.
void startRewards();

}  // namespace vantorel
