/*
 * Plays whole levels by stepping frames in a loop and sums up how each went. A shift first stores
 * the kitchen upgrades, then opens the level, adds a cook and counts level events while the frames
 * run. The totals that the game keeps itself are read once the loop has ended.
 */
#include "playtest/shift.h"

#include <algorithm>

#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "engine/scene/world.h"
#include "engine/script/script.h"
#include "leveldata/level_config.h"
#include "levelplay/customers/customer_master.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/start.h"
#include "playtest/cook.h"

namespace vantorel {

bool workUntilTheEnd(double seconds, double frame) {
    struct Listener : Mortal {
        bool isOver = false;
    } listener;
    levelEvents().listen(listener, [&](const LevelEvent& event) {
        listener.isOver |= event.kind == LevelEvent::Won || event.kind == LevelEvent::Lost;
    });
    // Time is counted in game seconds, not by the clock: 600 seconds at 1/20 take about 12000
    // frames.
    for (double time = 0; !listener.isOver && time < seconds; time += frame) playFrame(frame);
    return listener.isOver;
}

void upgradeKitchen(int truck, const std::map<std::string, int>& upgradeLevels) {
    auto& save = state<GameDataSave>();
    // Upgrades are saved until the wanted level is reached, so an item that is already higher
    // keeps its level.
    for (const auto& [item, upgradeLevel] : upgradeLevels)
        while (save.GetUpgradeData(truck)->GetUpgradeStatus(item) < upgradeLevel) save.SaveItemUpgrade(truck, item);
}

ShiftReport workShift(int level, int subLevel, const CookSkill* skill,
                      const std::map<std::string, int>& upgradeLevels) {
    const LevelConfig* definition = LevelConfig::Load(level, subLevel);
    if (definition && definition->TruckNo) upgradeKitchen(definition->TruckNo, upgradeLevels);
    playLevel(level, subLevel);
    Cook& cook = world().scene().add("Cook").add<Cook>();
    // Without a skill the cook is still needed, as the owner of the event subscription below.
    cook.setEnabled(skill != nullptr);
    if (skill) cook.reaction = skill->reaction, cook.slips = skill->slips;
    AlwaysAliveScript::instance->ThisAutoServeBooster = skill && skill->hasAutoServe;

    ShiftReport report;
    levelEvents().listen(cook, [&](const LevelEvent& event) {
        report.won |= event.kind == LevelEvent::Won;
        if (event.kind == LevelEvent::DishServed)  // each dish resets the customer's patience
            report.waited += (1 - event.customer->MyFillAmount) * event.customer->CustomerWaitTime;
        report.served += event.kind == LevelEvent::CustomerServed;
        report.lost += event.kind == LevelEvent::CustomerLost;
        report.burnt += event.kind == LevelEvent::Burn;
        report.thrown += event.kind == LevelEvent::Throw;
    });
    // If the time runs out first, the report simply stays at not won.
    workUntilTheEnd(600, 1. / 20);
    const GameController& played = *GameController::instance;
    report.achieved = played.GetCurrentAchievedValue();
    report.target = played.TargetValue;
    report.seconds = played.gameTime;
    report.idle = cook.idle;
    // The sum over dishes becomes an average per served customer: dishes after 10 and 6 seconds
    // for one customer give 16. The 1 avoids dividing by zero.
    report.waited /= float(std::max(1, report.served));
    report.coins = played.AchievedTargetValueF();
    levelEvents().leave(cook);  // the cook may outlive this function's locals
    return report;
}

}  // namespace vantorel
