// The values in the save that only analytics events report: see core/services/statistics.h.
#pragma once

namespace vantorel {

void provideStatistics();  // asks for the player's consent; call it once at start-up
void deleteRefusedStatistics();

}  // namespace vantorel
