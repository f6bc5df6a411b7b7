#include "progression/start/new_level_panel.h"

#include <algorithm>

#include "progression/keys/game_keys.h"
#include "progression/start/level_start.h"

namespace vantorel {

void NewLevelPanel::InitAndOpenPanel(const LevelToStart& chosen) {
    PlayLevel(
        {.ThiscurrentLevel = chosen.level,
         .SubLevel = std::min(chosen.subLevel, 3),
         .ThisContainsKey = chosen.kind == LevelToStart::Truck && GameKeys::HasKeyLevel(chosen.level, chosen.subLevel),
         .IsExtraShiftLevel = chosen.state == LevelState::ExtraShift,
         .IsBuildEvent = chosen.kind == LevelToStart::BuildupEvent});
}

}  // namespace vantorel
