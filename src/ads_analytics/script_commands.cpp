#include "ads_analytics/script_commands.h"

#include "ads_analytics/analytics/analytics_log.h"
#include "engine/script/commands.h"

namespace vantorel {

void addAdsAnalyticsCommands() {
    auto& commands = state<ScriptCommands>();
    commands.addValue("sent:EVENT", "The number of analytics events of this name that were sent in this run.",
                      [](const std::string& name) { return Data(state<AnalyticsLog>().count(name)); });
}

}  // namespace vantorel
