#include "tuner.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "core/progress/game_data_save.h"

using namespace vantorel;

namespace {

/// How many cooks should win, and what their customers are like at first.
struct Demand {
    float slow, normal;  // the part of them who win; good ones always do
    float patience;      // measured by how long customers of a normal cook wait
    float pause;         // between customers, measured by what a normal cook needs for one
};
Demand demandOf(DifficultyType difficulty) {
    switch (difficulty) {
        case DifficultyType::Entertainment:
            return {.95f, 1, 3, 1.2f};
        case DifficultyType::Easy:
            return {.85f, 1, 2.6f, 1.15f};
        case DifficultyType::Medium:
            return {.55f, .95f, 2.3f, 1};
        case DifficultyType::Hard:
            return {.35f, .85f, 2.1f, .9f};
        case DifficultyType::SuperHard:
            return {.25f, .8f, 1.9f, .85f};
    }
    return {};
}

constexpr float LongestEvening = 110;  // for a normal cook
constexpr float LongestPause = 18;     // between customers; then it would become dull
constexpr float LeastShare = .6f;      // of what normal cooks achieve, that a target asks for

constexpr int OutOfReach = 1'000'000;  // for a target

using Shifts = std::vector<ShiftReport>;

/// All parts of a level at once, each worked by these cooks. No target ends their shifts.
std::vector<Shifts> work(const engine::GameOptions& options, const UpgradeLevels& upgrades,
                         std::vector<LevelConfig> parts, const std::vector<CookSkill>& cooks) {
    constexpr uint64_t FirstSeed = 100;  // whoever checks the levels later has other days
    std::vector<Task> tasks;
    for (LevelConfig& part : parts) {
        part.targetValue = OutOfReach;
        for (size_t i = 0; i < cooks.size(); i++)
            tasks.push_back({part.GlobleLevel, part.SubLevel, upgrades, cooks[i], FirstSeed + i, part});
    }
    const Shifts reports = workAll(options, tasks);
    std::vector<Shifts> ofParts;
    for (auto first = reports.begin(); first != reports.end(); first += long(cooks.size()))
        ofParts.emplace_back(first, first + long(cooks.size()));
    return ofParts;
}

/// To half a second.
float pauseOf(float seconds) { return std::round(std::clamp(seconds, 1.f, LongestPause) * 2) / 2; }

/// Customers come as fast as this kitchen can serve them, more or less, and wait as long as that takes.
void setTimes(const engine::GameOptions& options, const UpgradeLevels& upgrades, std::span<TunedLevel> parts) {
    const std::vector<CookSkill> cooks(4, Crews[Normal].member(Crews[Normal].size / 2));
    std::vector<LevelConfig> calm;
    for (const TunedLevel& part : parts) {
        calm.push_back(part.level);
        calm.back().mainConstraint = MainConstraint::CUSTOMERS;
        calm.back().constraintValue = int(part.level.orders.size());
        calm.back().specialConstraint = SpecialConstraint::NO_CONSTRAINT;
        calm.back().customerWaitTime = 1000;
    }
    const std::vector<Shifts> crowded = work(options, upgrades, calm, cooks);
    for (size_t i = 0; i < parts.size(); i++) {
        LevelConfig& level = parts[i].level;
        const float needed = float(meanOf(crowded[i], &ShiftReport::seconds)) / float(level.orders.size());
        const size_t most = size_t(LongestEvening / needed);
        if (most < level.orders.size()) level.orders.resize(most);
        calm[i].orders = level.orders;
        calm[i].constraintValue = int(level.orders.size());
        if (level.mainConstraint == MainConstraint::CUSTOMERS) level.constraintValue = int(level.orders.size());
        float pause = needed * demandOf(level.difficulty).pause - level.firstCustomerSpawnTime;
        if (level.levelTarget == LevelTarget::LIKES) pause *= 1.25f;  // only customers who are served soon give one
        calm[i].nextCustomerTime = level.nextCustomerTime = pauseOf(pause);
    }
    const std::vector<Shifts> steady = work(options, upgrades, calm, cooks);
    for (size_t i = 0; i < parts.size(); i++) {
        LevelConfig& level = parts[i].level;
        level.customerWaitTime = float(meanOf(steady[i], &ShiftReport::waited)) * demandOf(level.difficulty).patience;
        if (level.levelTarget == LevelTarget::LIKES) level.customerWaitTime *= 1.3f;
        if (level.mainConstraint == MainConstraint::TIME)
            level.constraintValue = std::clamp(int(std::round(meanOf(steady[i], &ShiftReport::seconds) / 5)) * 5, 40,
                                               level.GlobleLevel <= 6 ? 75 : 120);
    }
}

/// What a shift brings towards the target. Where customers are counted, a broken rule ends the level before it is won.
int resultOf(const LevelConfig& level, const ShiftReport& shift) {
    const int faults = level.specialConstraint == SpecialConstraint::NO_BURN            ? shift.burnt
                       : level.specialConstraint == SpecialConstraint::NO_DUSTBIN       ? shift.thrown
                       : level.specialConstraint == SpecialConstraint::NO_CUSTOMER_LEFT ? shift.lost
                                                                                        : 0;
    return faults && level.mainConstraint == MainConstraint::CUSTOMERS ? 0 : shift.achieved;
}

/// Of each crew, the part that would win.
std::array<float, Crews.size()> winsWith(int target, const LevelConfig& level, const Shifts& shifts) {
    std::array<float, Crews.size()> wins{};
    auto shift = shifts.begin();
    for (size_t i = 0; i < Crews.size(); i++)
        for (int member = 0; member < Crews[i].size; member++, shift++)
            wins[i] += float(resultOf(level, *shift) >= target) / float(Crews[i].size);
    return wins;
}

/// The highest fair target: whoever has spent everything on machines gets no better prices.
int mostFor(const LevelConfig& level, const TruckMenu& menu) {
    if (level.levelTarget != LevelTarget::COINS || level.mainConstraint != MainConstraint::CUSTOMERS) return OutOfReach;
    int coins = 0;
    for (int customer = 0; customer < level.constraintValue; customer++)
        for (const OrderItem& item : level.orders[size_t(customer) % level.orders.size()].orderItems)
            for (const std::string& id : menu.dish(item.code())->items)
                coins += ItemMaster::at(menu.item(id)->ItemCost, 0);
    return coins;
}

/// With the target with which the crews win as often as they should, as far as that goes.
TunedLevel withTarget(LevelConfig level, const Shifts& shifts, int most) {
    const Demand wish = demandOf(level.difficulty);
    const std::span normal(shifts.begin() + Crews[Good].size, size_t(Crews[Normal].size));
    const float usual = float(meanOf(normal, &ShiftReport::achieved));

    TunedLevel best{.level = level, .isTooHard = true};
    const int step = level.levelTarget != LevelTarget::COINS ? 1 : usual < 120 ? 5 : 10;
    const float end = std::min(usual * 1.2f + float(step), float(most) + 1);
    for (level.targetValue = step; float(level.targetValue) < end; level.targetValue += step) {
        const auto wins = winsWith(level.targetValue, level, shifts);
        const float share = float(level.targetValue) / usual;  // the last customers should matter
        // To slow cooks a level is hopeless sooner than it is dull to the others.
        const float misfit = 1.5f * std::abs(wins[Slow] - wish.slow) + std::abs(wins[Normal] - wish.normal) +
                             5 * (1 - wins[Good]) + .1f * std::abs(share - .85f) + std::max(0.f, LeastShare - share);
        if (misfit >= best.misfit) continue;
        best = {.level = level, .wins = wins, .misfit = misfit};
        best.isTooHard = share < LeastShare || wins[Good] < 1 || wins[Slow] + wins[Normal] < wish.slow + wish.normal;
    }
    return best;
}

/// Customers separate the slow cooks from the quick ones, so these give way until the crews win as they should.
void setTargets(const engine::GameOptions& options, const TruckMenu& menu, const UpgradeLevels& upgrades,
                std::span<TunedLevel> parts) {
    constexpr float GoodFit = .2f;
    std::vector<CookSkill> cooks;
    for (const Crew& crew : Crews)
        for (int i = 0; i < crew.size; i++) cooks.push_back(crew.member(i));
    struct Trial {
        TunedLevel *best, last;
    };
    std::vector<Trial> open;
    for (TunedLevel& part : parts) open.push_back({&part, part});

    for (float change : {1.f, 1.3f, 1.2f, 1.2f, 1.1f}) {
        std::vector<LevelConfig> levels;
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
            level.nextCustomerTime = pauseOf(level.nextCustomerTime * std::sqrt(more));
        }
        const std::vector<Shifts> shifts = work(options, upgrades, levels, cooks);
        for (size_t i = 0; i < open.size(); i++) {
            open[i].last = withTarget(levels[i], shifts[i], mostFor(levels[i], menu));
            if (open[i].last.misfit < open[i].best->misfit) *open[i].best = open[i].last;
        }
        std::erase_if(open, [](const Trial& trial) { return trial.best->misfit < GoodFit; });
        if (open.empty()) return;
    }
}

}  // namespace

std::vector<TunedLevel> tune(const engine::GameOptions& options, const TruckMenu& menu,
                             const std::vector<LevelConfig>& drafts, Career& career) {
    constexpr size_t Parts = TruckData::SubLevels;
    std::vector<TunedLevel> tuned;
    for (const LevelConfig& draft : drafts) tuned.push_back({.level = draft});
    for (size_t first = 0; first < tuned.size(); first += Parts) {
        const std::span<TunedLevel> parts(&tuned[first], Parts);
        career.prepare(menu, parts[0].level.GlobleLevel);
        setTimes(options, career.owned, parts);
        setTargets(options, menu, career.owned, parts);

        std::vector<LevelConfig> levels;
        for (TunedLevel& part : parts) {
            part.upgrades = career.upgrades(), part.coins = career.coins();
            levels.push_back(part.level);
        }
        career.win(levels);
    }
    return tuned;
}
