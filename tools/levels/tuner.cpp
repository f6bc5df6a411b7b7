#include "tuner.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "core/progress/game_data_save.h"

using namespace vantorel;

namespace {

/// The intended difficulty, and the starting values for the customers.
struct Demand {
    float pace;      // the seconds between taps at which half of the cooks win; good cooks always do
    float pause;     // between customers, as a multiple of a normal cook's time for one
    float patience;  // a multiple of how long a normal cook's customers wait
};

/// Difficulties rise from truck 3 to truck 22. An event's levels are as hard as those of an early truck.
Demand usualDemand(const LevelConfig& level) {
    constexpr int TruckLikeEvent = 5;
    const float way = clamp01(float((level.TruckNo ? level.TruckNo : TruckLikeEvent) - 3) / 19);
    if (isPeak(level)) return {lerp(1.05f, .8f, way), lerp(.6f, .4f, way), 1.7f};
    switch (level.difficulty) {
        case DifficultyType::Entertainment:
            return {1.6f, 1.2f, 3};
        case DifficultyType::Easy:
            return {lerp(1.5f, 1.3f, way), lerp(1.f, .9f, way), 2.6f};
        case DifficultyType::Medium:
            return {lerp(1.45f, 1.05f, way), lerp(.85f, .55f, way), 2.3f};
        case DifficultyType::Hard:
            return {lerp(1.4f, .9f, way), lerp(.75f, .45f, way), 2.1f};
        case DifficultyType::SuperHard:
            return {lerp(1.35f, .8f, way), lerp(.7f, .4f, way), 1.9f};
    }
    return {};
}

/// Returns the intended pace. The sub-levels up to the one with the key are a little kinder, most of all in early
/// trucks.
float paceFor(const TunedLevel& subLevel) {
    if (isPeak(subLevel.level)) return usualDemand(subLevel.level).pace;
    const float kindness = clamp01(float(22 - subLevel.level.TruckNo) / 19) * .08f;
    return usualDemand(subLevel.level).pace + (subLevel.isOnTheRoad ? kindness : -kindness);
}

constexpr float LongestLevel = 110;  // the most seconds that a normal cook may need
constexpr float LeastShare = .7f;    // the lowest target, as a fraction of what the faster judges achieve

constexpr int OutOfReach = 1'000'000;  // a target that no cook reaches

using Shifts = std::vector<ShiftReport>;

/// Lets the cooks of each sub-level play it.
std::vector<Shifts> play(const engine::GameOptions& options, const UpgradeLevels& upgrades,
                         const std::vector<LevelConfig>& subLevels, const std::vector<std::vector<CookSkill>>& cooks) {
    constexpr uint64_t FirstSeed = 100;  // differs from the seeds that later check the levels
    std::vector<Task> tasks;
    for (size_t i = 0; i < subLevels.size(); i++) {
        const LevelConfig& subLevel = subLevels[i];
        for (size_t cook = 0; cook < cooks[i].size(); cook++)
            tasks.push_back(
                {subLevel.GlobleLevel, subLevel.SubLevel, upgrades, cooks[i][cook], FirstSeed + cook, subLevel});
    }
    const Shifts reports = workAll(options, tasks);
    std::vector<Shifts> ofParts;
    auto first = reports.begin();
    for (const auto& team : cooks) {
        ofParts.emplace_back(first, first + long(team.size()));
        first += long(team.size());
    }
    return ofParts;
}

/// The same with a target out of reach, so that no shift ends early.
std::vector<Shifts> work(const engine::GameOptions& options, const UpgradeLevels& upgrades,
                         std::vector<LevelConfig> subLevels, const std::vector<std::vector<CookSkill>>& cooks) {
    for (LevelConfig& subLevel : subLevels) subLevel.targetValue = OutOfReach;
    return play(options, upgrades, subLevels, cooks);
}

/// Clamps the pause between two customers, and rounds it to half a second. An empty street is dull, most of all for a
/// new player.
float pauseOf(const LevelConfig& level, float seconds) {
    const float longest = level.GlobleLevel <= 4 ? 5 : level.GlobleLevel <= 10 ? 9 : 18;
    return std::round(std::clamp(seconds, 1.f, longest) * 2) / 2;
}

/// Sets the customers' pace to about what the kitchen can serve, and their patience to how long they then wait.
void setTimes(const engine::GameOptions& options, const UpgradeLevels& upgrades, std::span<TunedLevel> subLevels) {
    const std::vector<std::vector<CookSkill>> cooks(subLevels.size(),
                                                    std::vector(2, Crews[Normal].member(Crews[Normal].size / 2)));
    std::vector<LevelConfig> calm;
    for (const TunedLevel& subLevel : subLevels) {
        calm.push_back(subLevel.level);
        calm.back().mainConstraint = MainConstraint::CUSTOMERS;
        calm.back().constraintValue = int(subLevel.level.orders.size());
        calm.back().specialConstraint = SpecialConstraint::NO_CONSTRAINT;
        calm.back().customerWaitTime = 1000;
    }
    const std::vector<Shifts> crowded = work(options, upgrades, calm, cooks);
    for (size_t i = 0; i < subLevels.size(); i++) {
        LevelConfig& level = subLevels[i].level;
        const float needed = float(meanOf(crowded[i], &ShiftReport::seconds)) / float(level.orders.size());
        const size_t most = size_t(LongestLevel / needed);
        if (most < level.orders.size()) level.orders.resize(most);
        calm[i].orders = level.orders;
        calm[i].constraintValue = int(level.orders.size());
        if (level.mainConstraint == MainConstraint::CUSTOMERS) level.constraintValue = int(level.orders.size());
        float pause = needed * usualDemand(level).pause - level.firstCustomerSpawnTime;
        if (level.levelTarget == LevelTarget::LIKES) pause *= 1.25f;  // a like needs quick service
        calm[i].nextCustomerTime = level.nextCustomerTime = pauseOf(level, pause);
    }
    const std::vector<Shifts> steady = work(options, upgrades, calm, cooks);
    for (size_t i = 0; i < subLevels.size(); i++) {
        LevelConfig& level = subLevels[i].level;
        level.customerWaitTime = float(meanOf(steady[i], &ShiftReport::waited)) * usualDemand(level).patience;
        if (level.levelTarget == LevelTarget::LIKES) level.customerWaitTime *= 1.3f;
        if (level.mainConstraint == MainConstraint::TIME)
            level.constraintValue = std::clamp(int(std::round(meanOf(steady[i], &ShiftReport::seconds) / 5)) * 5, 40,
                                               level.GlobleLevel <= 6 ? 75 : 120);
    }
}

/// Returns a shift's score. In a level that counts customers, breaking the special constraint scores 0.
int resultOf(const LevelConfig& level, const ShiftReport& shift) {
    const int violations = level.specialConstraint == SpecialConstraint::NO_BURN            ? shift.burnt
                           : level.specialConstraint == SpecialConstraint::NO_DUSTBIN       ? shift.thrown
                           : level.specialConstraint == SpecialConstraint::NO_CUSTOMER_LEFT ? shift.lost
                                                                                            : 0;
    return violations && level.mainConstraint == MainConstraint::CUSTOMERS ? 0 : shift.achieved;
}

/// Returns the highest fair target where the number of customers limits it: most of the dishes or likes, or the coins
/// that a player can earn without buying a higher price for any ingredient.
int mostFor(const LevelConfig& level, const Course& course) {
    constexpr float Most = .85f;
    if (level.mainConstraint != MainConstraint::CUSTOMERS) return OutOfReach;
    if (level.levelTarget == LevelTarget::LIKES) return int(Most * float(level.constraintValue));
    const auto granted = course.granted.find(level.GlobleLevel);
    int coins = 0, dishes = 0;
    for (int customer = 0; customer < level.constraintValue; customer++)
        for (const OrderItem& item : level.orders[size_t(customer) % level.orders.size()].orderItems) {
            dishes++;
            for (const std::string& id : course.menu.dish(item.code())->items)
                coins += ItemMaster::at(course.menu.item(id)->ItemCost,
                                        granted == course.granted.end() ? 0 : granted->second.at(id));
        }
    return level.levelTarget == LevelTarget::COINS ? coins : int(std::ceil(Most * float(dishes)));
}

/// The cooks who try a sub-level.
struct Panel {
    std::vector<CookSkill> good, judges;
};

Panel panelFor(const TunedLevel& subLevel, const Effort& effort) {
    constexpr float Spread = .3f;  // of the judges' paces, to both sides
    const float pace = paceFor(subLevel);
    const auto cook = [](float reaction) { return CookSkill{reaction, .07f * (reaction - .35f)}; };
    const Crew judges{"judges", effort.judges, cook(pace - Spread), cook(pace + Spread)};
    Panel panel;
    for (int i = 0; i < Crews[Good].size; i++) panel.good.push_back(Crews[Good].member(i));
    for (int i = 0; i < judges.size; i++) panel.judges.push_back(judges.member(i));
    return panel;
}

constexpr CookSkill SlowWithHelp{.reaction = 1.25f, .slips = .05f, .hasAutoServe = true};

/// The cooks who must be able to get on, although they own few upgrades: slow ones with a booster, and normal ones.
std::vector<CookSkill> poorCooks(const TunedLevel& subLevel) {
    if (!subLevel.isOnTheRoad || isPeak(subLevel.level)) return {};
    constexpr CookSkill normal{.75f, .03f};
    return {SlowWithHelp, normal, SlowWithHelp, normal};
}

/// With the usual upgrades, the booster that the game recommends must also bring a slow cook over a peak.
std::vector<CookSkill> cooksWithBooster(const TunedLevel& subLevel) {
    if (!isPeak(subLevel.level)) return {};
    return {4, SlowWithHelp};
}

/// Returns the level with the target at which the intended half of the judges wins.
/// `poor` are those of the cooks who must win.
TunedLevel withTarget(const TunedLevel& draft, const Panel& panel, const Shifts& shifts, const Shifts& poor, int most) {
    LevelConfig level = draft.level;
    const std::span good(shifts.begin(), panel.good.size());
    const std::span judges(good.end(), panel.judges.size());
    const float pace = paceFor(draft);
    // Where a lost customer ends the shift, the judges may achieve next to nothing.
    const float usual =
        std::min(float(most), std::max(float(meanOf(judges.first(judges.size() / 2), &ShiftReport::achieved)),
                                       float(meanOf(good, &ShiftReport::achieved)) / 2));
    const float apart = panel.judges[1].reaction - panel.judges[0].reaction;

    TunedLevel found{.level = level, .isOnTheRoad = draft.isOnTheRoad, .intended = pace, .isTooHard = true};
    const int step = level.levelTarget != LevelTarget::COINS ? 1 : usual < 150 ? 5 : 10;
    for (level.targetValue = step; float(level.targetValue) < std::min(float(most), usual * 1.2f) + 1;
         level.targetValue += step) {
        const auto loses = [&](const ShiftReport& shift) { return float(resultOf(level, shift) < level.targetValue); };
        // The distances of the judges on the wrong side add up to half the square of the pace's error.
        float wrong = 0, tooHard = 0, actual = panel.judges[0].reaction;
        for (size_t i = 0; i < judges.size(); i++) {
            const float distance = pace - panel.judges[i].reaction;  // above 0 if this cook should win
            const bool lost = loses(judges[i]) > 0;
            if (lost == (distance > 0)) wrong += std::abs(distance), tooHard += distance;
            if (!lost) actual += apart;
        }
        const float goodLosses = float(meanOf(good, loses)), poorLosses = poor.empty() ? 0 : float(meanOf(poor, loses));
        const float missing = std::max(0.f, LeastShare - float(level.targetValue) / std::max(usual, 1.f));
        const float deviation = std::sqrt(2 * wrong * apart) + 5 * goodLosses + poorLosses + 2 * missing;
        if (deviation >= found.deviation) continue;
        found.level = level, found.pace = actual, found.deviation = deviation;
        found.isTooHard = missing > 0 || goodLosses > 0 || poorLosses > 0 || tooHard > 0;
    }
    return found;
}

/// Adjusts the customers and the targets until the judges win as intended.
void setTargets(const engine::GameOptions& options, const Course& course, const UpgradeLevels& upgrades,
                std::span<TunedLevel> subLevels, const Effort& effort) {
    UpgradeLevels few = upgrades;
    for (auto& [item, level] : few) level /= 2;
    struct Trial {
        TunedLevel *best, last;
    };
    std::vector<Trial> open;
    for (TunedLevel& subLevel : subLevels) open.push_back({&subLevel, subLevel});

    for (float change : {1.f, 1.3f, 1.2f, 1.2f, 1.1f}) {
        std::vector<LevelConfig> levels;
        std::vector<Panel> panels;
        std::vector<std::vector<CookSkill>> cooks, poor;
        for (const auto& [best, last] : open) {
            LevelConfig& level = levels.emplace_back(last.level);
            const float more = last.isTooHard ? change : 1 / change;
            const bool isCalm =
                level.difficulty == DifficultyType::Easy || level.difficulty == DifficultyType::Entertainment;
            const float least = level.GlobleLevel <= 5 ? 24 : isCalm ? 20 : 15;
            const bool mustBeCalm = level.levelTarget == LevelTarget::LIKES ||
                                    level.specialConstraint == SpecialConstraint::NO_CUSTOMER_LEFT;
            const float most = mustBeCalm ? 70 : 50;
            level.customerWaitTime = std::round(std::clamp(level.customerWaitTime * more, least, most));
            level.nextCustomerTime = pauseOf(level, level.nextCustomerTime * std::sqrt(more));
            panels.push_back(panelFor(last, effort));
            cooks.push_back(panels.back().good);
            cooks.back().insert(cooks.back().end(), panels.back().judges.begin(), panels.back().judges.end());
            const std::vector<CookSkill> helped = cooksWithBooster(last);
            cooks.back().insert(cooks.back().end(), helped.begin(), helped.end());
            poor.push_back(poorCooks(last));
        }
        const std::vector<Shifts> shifts = work(options, upgrades, levels, cooks);
        std::vector<Shifts> poorShifts = work(options, few, levels, poor);
        for (size_t i = 0; i < open.size(); i++) {
            const size_t others = panels[i].good.size() + panels[i].judges.size();
            poorShifts[i].insert(poorShifts[i].end(), shifts[i].begin() + long(others), shifts[i].end());
            open[i].last.level = levels[i];
            open[i].last = withTarget(open[i].last, panels[i], shifts[i], poorShifts[i], mostFor(levels[i], course));
            if (open[i].last.deviation < open[i].best->deviation) *open[i].best = open[i].last;
        }
        std::erase_if(open, [&](const Trial& trial) { return trial.best->deviation < effort.goodFit; });
        if (open.empty()) return;
    }
}

/// Lowers the target by about a sixteenth, or gives more patience to customers whom nobody may lose.
void ease(LevelConfig& level, int leastTarget) {
    constexpr float MostPatience = 90;
    if (level.specialConstraint == SpecialConstraint::NO_CUSTOMER_LEFT && level.customerWaitTime < MostPatience)
        level.customerWaitTime = std::min(MostPatience, std::round(level.customerWaitTime * 1.12f));
    const int step = level.levelTarget == LevelTarget::COINS ? 10 : 1;
    level.targetValue = std::max(leastTarget, level.targetValue - std::max(step, level.targetValue / 16 / step * step));
}

/// Makes the rounds on the road fair. Under a rule about food, it burns as quickly as it may, so that a slip can cost
/// the round: if speed alone decided, the same player would always win it, or never. Where a slow player without
/// boosters would get stuck, the target goes down.
void balance(const engine::GameOptions& options, const UpgradeLevels& upgrades, std::span<TunedLevel> subLevels) {
    constexpr int Quickest = 4, Slowest = 9;  // seconds until food burns
    constexpr int MostChanges = 8;
    struct Player {
        CookSkill skill;
        size_t tries;
        double mostLosses;  // as a share of the tries
    };
    std::vector<TunedLevel*> open;
    std::map<int, int> leastTargets;  // by sub-level
    for (TunedLevel& subLevel : subLevels) {
        if (!subLevel.isOnTheRoad) continue;
        leastTargets[subLevel.level.SubLevel] = int(std::ceil(LeastShare * float(subLevel.level.targetValue)));
        if (asksForCare(subLevel.level) && !subLevel.level.BurnTime) subLevel.level.BurnTime = Quickest;
        open.push_back(&subLevel);
    }
    for (int change = 0; change < MostChanges && !open.empty(); change++) {
        std::vector<LevelConfig> levels;
        std::vector<std::vector<Player>> players;
        std::vector<std::vector<CookSkill>> cooks;
        for (const TunedLevel* subLevel : open) {
            const LevelConfig& level = levels.emplace_back(subLevel->level);
            // In late trucks, a slow player needs the boosters.
            const double most = std::lerp(.5, 1., double(clamp01(float(level.TruckNo - 8) / 6)));
            players.push_back({{{1.25f, .05f}, 10, most}});
            if (asksForCare(level))
                players.back().insert(players.back().end(),
                                      {{{.75f, .03f}, 12, .35}, {SlowWithHelp, 8, .5}, {{.4f, 0}, 3, 0}});
            cooks.emplace_back();
            for (const Player& player : players.back())
                cooks.back().insert(cooks.back().end(), player.tries, player.skill);
        }
        const std::vector<Shifts> shifts = play(options, upgrades, levels, cooks);
        std::vector<TunedLevel*> unfair;
        for (size_t i = 0; i < open.size(); i++) {
            bool isFair = true;
            int lost = 0, lostToFire = 0;
            std::span<const ShiftReport> left = shifts[i];
            for (const Player& player : players[i]) {
                int losses = 0;
                for (const ShiftReport& shift : left.first(player.tries))
                    if (!shift.won) losses++, lostToFire += shift.burnt > 0;
                lost += losses;
                isFair &= losses <= player.mostLosses * double(player.tries);
                left = left.subspan(player.tries);
            }
            if (isFair) continue;
            unfair.push_back(open[i]);
            LevelConfig& level = open[i]->level;
            if (asksForCare(level) && level.BurnTime < Slowest && 2 * lostToFire > lost)
                level.BurnTime++;
            else
                ease(level, leastTargets.at(level.SubLevel));
        }
        open = unfair;
    }
}

/// Lowers a peak's target, so that a slow cook also wins without a booster now and then.
void soften(LevelConfig& peak) {
    constexpr int Percent = 88;
    const int step = peak.levelTarget == LevelTarget::COINS ? 10 : 1;
    peak.targetValue = peak.targetValue * Percent / 100 / step * step;
}

}  // namespace

std::vector<TunedLevel> tune(const engine::GameOptions& options, const Course& course,
                             const std::vector<LevelConfig>& drafts, Career& career, const Effort& effort,
                             const std::function<void(const TunedLevel&)>& report) {
    const size_t count = size_t(course.subLevels);
    std::vector<TunedLevel> tuned;
    for (const LevelConfig& draft : drafts) tuned.push_back({.level = draft});
    for (size_t first = 0; first < tuned.size(); first += count) {
        const std::span<TunedLevel> subLevels(&tuned[first], count);
        const int level = subLevels[0].level.GlobleLevel;
        const auto key = std::ranges::find_if(subLevels, [](const auto& each) { return each.level.Key; });
        for (auto behind = key; behind != subLevels.end() && ++behind != subLevels.end();) behind->isOnTheRoad = false;
        if (course.truck)
            career.prepare(course.menu, level);
        else
            career.owned = course.granted.at(level);
        std::span<TunedLevel> open = subLevels;
        if (effort.onlyBalance) open = {};
        if (effort.onlyPeaks)
            open = key != subLevels.end() && isPeak(key->level) ? std::span(&*key, 1) : std::span<TunedLevel>();
        if (!open.empty()) {
            setTimes(options, career.owned, open);
            setTargets(options, course, career.owned, open, effort);
        }
        for (TunedLevel& subLevel : open)
            if (isPeak(subLevel.level)) soften(subLevel.level);
        balance(options, career.owned, effort.onlyBalance ? subLevels : open);
        for (TunedLevel& subLevel : open) {
            subLevel.upgrades = career.upgrades(), subLevel.coins = career.coins();
            report(subLevel);
        }

        std::vector<LevelConfig> levels;
        for (const TunedLevel& subLevel : subLevels) levels.push_back(subLevel.level);
        career.win(levels);
    }
    return tuned;
}
