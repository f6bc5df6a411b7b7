#pragma once

namespace vantorel {

/// Tells the core which levels and kitchen items the trucks have.
void startLevelData();

}  // namespace vantorel
