#pragma once

namespace vantorel {

/// Lets earlier rooms pay rewards.
void startRewards();

}  // namespace vantorel
