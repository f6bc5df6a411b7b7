#include "core/session/global_variable.h"

#include "core/service.h"
#include "core/store/sprefs.h"

namespace vantorel {

int GlobalVariable::BotScoreIncreaseBaseTimer() {
    const int average = service<LevelTimes>().average();
    return average >= 0 ? average : (SPrefs::GetInt("MinPlayTimeKey") + SPrefs::GetInt("MaxPlayTimeKey")) / 2;
}

}  // namespace vantorel
