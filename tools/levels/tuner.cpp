#include "tuner.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "core/progress/game_data_save.h"

using namespace vantorel;

namespace {

/// The intended win rates of a difficulty, and the starting values for its customers.
struct Demand {
    float slow, normal;  // the win rates of these crews; good cooks always win
    float patience;      // a multiple of how long a normal cook's customers wait
    float pause;         // between customers, as a multiple of a normal cook's time for one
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

constexpr float LongestLevel = 110;  // the most seconds that a normal cook may need
constexpr float LeastShare = .6f;    // the lowest target, as a fraction of what normal cooks achieve

constexpr int OutOfReach = 1'000'000;  // a target that no cook reaches

using Shifts = std::vector<ShiftReport>;

/// Lets each cook play each sub-level. The target is out of reach, so that no shift ends early.
std::vector<Shifts> work(const engine::GameOptions& options, const UpgradeLevels& upgrades,
                         std::vector<LevelConfig> subLevels, const std::vector<CookSkill>& cooks) {
    constexpr uint64_t FirstSeed = 100;  // differs from the seeds that later check the levels
    std::vector<Task> tasks;
    for (LevelConfig& subLevel : subLevels) {
        subLevel.targetValue = OutOfReach;
        for (size_t i = 0; i < cooks.size(); i++)
            tasks.push_back({subLevel.GlobleLevel, subLevel.SubLevel, upgrades, cooks[i], FirstSeed + i, subLevel});
    }
    const Shifts reports = workAll(options, tasks);
    std::vector<Shifts> ofParts;
    for (auto first = reports.begin(); first != reports.end(); first += long(cooks.size()))
        ofParts.emplace_back(first, first + long(cooks.size()));
    return ofParts;
}

/// Clamps the pause between two customers, and rounds it to half a second. An empty street is dull, most of all for a
/// new player.
float pauseOf(const LevelConfig& level, float seconds) {
    const float longest = level.GlobleLevel <= 4 ? 5 : level.GlobleLevel <= 10 ? 9 : 18;
    return std::round(std::clamp(seconds, 1.f, longest) * 2) / 2;
}

/// Sets the customers' pace to about what the kitchen can serve, and their patience to how long they then wait.
void setTimes(const engine::GameOptions& options, const UpgradeLevels& upgrades, std::span<TunedLevel> subLevels) {
    const std::vector<CookSkill> cooks(4, Crews[Normal].member(Crews[Normal].size / 2));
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
        float pause = needed * demandOf(level.difficulty).pause - level.firstCustomerSpawnTime;
        if (level.levelTarget == LevelTarget::LIKES) pause *= 1.25f;  // a like needs quick service
        calm[i].nextCustomerTime = level.nextCustomerTime = pauseOf(level, pause);
    }
    const std::vector<Shifts> steady = work(options, upgrades, calm, cooks);
    for (size_t i = 0; i < subLevels.size(); i++) {
        LevelConfig& level = subLevels[i].level;
        level.customerWaitTime = float(meanOf(steady[i], &ShiftReport::waited)) * demandOf(level.difficulty).patience;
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

/// Returns each crew's win rate for this target.
std::array<float, Crews.size()> winsWith(int target, const LevelConfig& level, const Shifts& shifts,
                                         const Effort& effort) {
    std::array<float, Crews.size()> wins{};
    auto shift = shifts.begin();
    for (size_t i = 0; i < Crews.size(); i++) {
        const int size = effort.crews[i].size;
        for (int member = 0; member < size; member++, shift++)
            wins[i] += float(resultOf(level, *shift) >= target) / float(size);
    }
    return wins;
}

/// Returns the highest fair target, which a player can reach without buying a higher price for any ingredient.
int mostFor(const LevelConfig& level, const Course& course) {
    if (level.levelTarget != LevelTarget::COINS || level.mainConstraint != MainConstraint::CUSTOMERS) return OutOfReach;
    const auto granted = course.granted.find(level.GlobleLevel);
    int coins = 0;
    for (int customer = 0; customer < level.constraintValue; customer++)
        for (const OrderItem& item : level.orders[size_t(customer) % level.orders.size()].orderItems)
            for (const std::string& id : course.menu.dish(item.code())->items)
                coins += ItemMaster::at(course.menu.item(id)->ItemCost,
                                        granted == course.granted.end() ? 0 : granted->second.at(id));
    return coins;
}

/// Returns the level with the target whose win rates are closest to the intended ones.
TunedLevel withTarget(LevelConfig level, const Shifts& shifts, int most, const Effort& effort) {
    const Demand wish = demandOf(level.difficulty);
    const std::span normal(shifts.begin() + effort.crews[Good].size, size_t(effort.crews[Normal].size));
    const float usual = float(meanOf(normal, &ShiftReport::achieved));

    TunedLevel best{.level = level, .isTooHard = true};
    const int step = level.levelTarget != LevelTarget::COINS ? 1 : usual < 120 ? 5 : 10;
    const float end = std::min(usual * 1.2f + float(step), float(most) + 1);
    for (level.targetValue = step; float(level.targetValue) < end; level.targetValue += step) {
        const auto wins = winsWith(level.targetValue, level, shifts, effort);
        const float share = float(level.targetValue) / usual;  // the last customers should matter
        // The slow crew weighs more, because a hopeless level is worse than an easy one.
        const float deviation = 1.5f * std::abs(wins[Slow] - wish.slow) + std::abs(wins[Normal] - wish.normal) +
                                5 * (1 - wins[Good]) + .1f * std::abs(share - .85f) + std::max(0.f, LeastShare - share);
        if (deviation >= best.deviation) continue;
        best = {.level = level, .wins = wins, .deviation = deviation};
        best.isTooHard = share < LeastShare || wins[Good] < 1 || wins[Slow] + wins[Normal] < wish.slow + wish.normal;
    }
    return best;
}

/// Adjusts the customers and the targets until the crews win as often as intended.
void setTargets(const engine::GameOptions& options, const Course& course, const UpgradeLevels& upgrades,
                std::span<TunedLevel> subLevels, const Effort& effort) {
    std::vector<CookSkill> cooks;
    for (const Crew& crew : effort.crews)
        for (int i = 0; i < crew.size; i++) cooks.push_back(crew.member(i));
    struct Trial {
        TunedLevel *best, last;
    };
    std::vector<Trial> open;
    for (TunedLevel& subLevel : subLevels) open.push_back({&subLevel, subLevel});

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
            level.nextCustomerTime = pauseOf(level, level.nextCustomerTime * std::sqrt(more));
        }
        const std::vector<Shifts> shifts = work(options, upgrades, levels, cooks);
        for (size_t i = 0; i < open.size(); i++) {
            open[i].last = withTarget(levels[i], shifts[i], mostFor(levels[i], course), effort);
            if (open[i].last.deviation < open[i].best->deviation) *open[i].best = open[i].last;
        }
        std::erase_if(open, [&](const Trial& trial) { return trial.best->deviation < effort.goodFit; });
        if (open.empty()) return;
    }
}

}  // namespace

Effort Effort::quick() {
    Effort effort{.goodFit = .4f};
    for (Crew& crew : effort.crews) crew.size = crew.size / 3 + 1;
    return effort;
}

std::vector<TunedLevel> tune(const engine::GameOptions& options, const Course& course,
                             const std::vector<LevelConfig>& drafts, Career& career, const Effort& effort) {
    const size_t count = size_t(course.subLevels);
    std::vector<TunedLevel> tuned;
    for (const LevelConfig& draft : drafts) tuned.push_back({.level = draft});
    for (size_t first = 0; first < tuned.size(); first += count) {
        const std::span<TunedLevel> subLevels(&tuned[first], count);
        const int level = subLevels[0].level.GlobleLevel;
        if (course.truck)
            career.prepare(course.menu, level);
        else
            career.owned = course.granted.at(level);
        setTimes(options, career.owned, subLevels);
        setTargets(options, course, career.owned, subLevels, effort);

        std::vector<LevelConfig> levels;
        for (TunedLevel& subLevel : subLevels) {
            subLevel.upgrades = career.upgrades(), subLevel.coins = career.coins();
            levels.push_back(subLevel.level);
        }
        career.win(levels);
    }
    return tuned;
}
