// Opens the season passes' popups. They do nothing in a scene that doesn't have them.
#pragma once
#include <string>
#include <vector>

#include "events/seasonpass/season_pass_controller.h"

namespace vantorel {

void openSeasonPass(SeasonPassController&);
/// Offers the paid track, unless the player has it.
void openSeasonPassPurchase(SeasonPassController&);
void openSeasonPassHelp(const SeasonPassController&);
/// Shows rewards that were collected in one go. They fly when the player takes them.
void showSeasonPassSummary(SeasonPassController&, const std::vector<RewardDataType>&);
/// Returns the time until the season ends, such as "02d 05h", or "Finished".
std::string seasonPassTimeLeft();

}  // namespace vantorel
