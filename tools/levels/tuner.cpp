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

/// Lets the cooks of each sub-level play it, with a target out of reach, so that no shift ends early.
std::vector<Shifts> work(const engine::GameOptions& options, const std::vector<UpgradeLevels>& upgrades,
                         const std::vector<LevelConfig>& subLevels, const std::vector<std::vector<CookSkill>>& cooks) {
    constexpr uint64_t FirstSeed = 100;  // differs from the seeds that later check the levels
    std::vector<Task> tasks;
    for (size_t i = 0; i < subLevels.size(); i++) {
        LevelConfig subLevel = subLevels[i];
        subLevel.targetValue = OutOfReach;
        for (size_t cook = 0; cook < cooks[i].size(); cook++)
            tasks.push_back(
                {subLevel.GlobleLevel, subLevel.SubLevel, upgrades[i], cooks[i][cook], FirstSeed + cook, subLevel});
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

/// The same for sub-levels of one level, which have the same upgrades.
std::vector<Shifts> work(const engine::GameOptions& options, const UpgradeLevels& upgrades,
                         const std::vector<LevelConfig>& subLevels, const std::vector<std::vector<CookSkill>>& cooks) {
    return work(options, std::vector(subLevels.size(), upgrades), subLevels, cooks);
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

/// True if a slow player needs the booster to win.
bool needsBooster(const LevelConfig& level) { return level.isHard() && level.TruckNo >= 14; }

/// Returns the highest fair target where the number of customers limits it: most of the dishes or likes, or the coins
/// that a player can earn without buying a higher price for any ingredient.
int mostFor(const LevelConfig& level, const Course& course) {
    const float most = needsBooster(level) ? .9f : .85f;
    if (level.mainConstraint != MainConstraint::CUSTOMERS) return OutOfReach;
    if (level.levelTarget == LevelTarget::LIKES) return int(most * float(level.constraintValue));
    const auto granted = course.granted.find(level.GlobleLevel);
    int coins = 0, dishes = 0;
    for (int customer = 0; customer < level.constraintValue; customer++)
        for (const OrderItem& item : level.orders[size_t(customer) % level.orders.size()].orderItems) {
            dishes++;
            for (const std::string& id : course.menu.dish(item.code())->items)
                coins += ItemMaster::at(course.menu.item(id)->ItemCost,
                                        granted == course.granted.end() ? 0 : granted->second.at(id));
        }
    return level.levelTarget == LevelTarget::COINS ? coins : int(std::ceil(most * float(dishes)));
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

constexpr CookSkill GoodPlayer{.4f, .005f}, NormalPlayer{.75f, .03f}, SlowPlayer{1.25f, .05f};
constexpr CookSkill SlowWithHelp{.reaction = 1.25f, .slips = .05f, .hasAutoServe = true};

/// The cooks who must be able to get on, although they own few upgrades: slow ones with a booster, and normal ones.
std::vector<CookSkill> poorCooks(const TunedLevel& subLevel) {
    if (!subLevel.isOnTheRoad || isPeak(subLevel.level)) return {};
    return {SlowWithHelp, NormalPlayer, SlowWithHelp, NormalPlayer};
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

UpgradeLevels halfOf(UpgradeLevels upgrades) {
    for (auto& [item, level] : upgrades) level /= 2;
    return upgrades;
}

/// Adjusts the customers and the targets until the judges win as intended.
void setTargets(const engine::GameOptions& options, const Course& course, const UpgradeLevels& upgrades,
                std::span<TunedLevel> subLevels, const Effort& effort) {
    const UpgradeLevels few = halfOf(upgrades);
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
            const float least = level.GlobleLevel <= 5 ? 24 : isCalm(level) ? 20 : 15;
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

/// A player who tries a sub-level again and again.
struct Player {
    CookSkill skill;
    size_t tries;
    double mostLosses;      // the share of the tries that it may lose
    double easyLosses = 0;  // the share up to which a target may rise
    bool isPoor = false;    // owns half of the usual upgrades
};

/// Returns who tries a hard round of a late truck. Half of those at the intended pace win it. A slow player needs the
/// booster, but only in the level's first round, because an ad gives it once in each level.
std::vector<Player> playersOfLateHardRound(const TunedLevel& subLevel) {
    const float pace = usualDemand(subLevel.level).pace;
    std::vector<Player> players{{{pace, .04f * pace}, 9, .5, .5}, {GoodPlayer, 4, 0}};
    if (!subLevel.isOnTheRoad) return players;
    players.push_back({NormalPlayer, 12, .34, .34});
    if (subLevel.level.SubLevel == 1)
        players.push_back({SlowWithHelp, 32, .4, .4});
    else
        players.insert(players.end(), {{SlowWithHelp, 16, .26, .26}, {SlowPlayer, 16, .82, .82}});
    return players;
}

std::vector<Player> playersOf(const TunedLevel& subLevel) {
    const LevelConfig& level = subLevel.level;
    if (needsBooster(level)) return playersOfLateHardRound(subLevel);
    // Later trucks ask more of a slow player.
    const double way = double(clamp01(float(level.TruckNo - 8) / 6));
    std::vector<Player> players{{SlowWithHelp, 4, .5},
                                {SlowPlayer, 7, isCalm(level) ? .4 : std::lerp(.5, level.isHard() ? 1 : .8, way), .3}};
    if (asksForCare(level)) players.insert(players.end(), {{NormalPlayer, 6, .35}, {GoodPlayer, 4, 0}});
    if (way > 0) players.push_back({NormalPlayer, 4, level.isHard() ? .75 : .5, .25, true});
    if (way > 0 && !level.isHard()) players.push_back({SlowWithHelp, 4, .75, .25, true});
    return players;
}

/// Returns the highest target that a player misses in no more than this share of the tries.
int targetFor(const LevelConfig& level, std::span<const ShiftReport> tries, double losses) {
    std::vector<int> results;
    for (const ShiftReport& shift : tries) results.push_back(resultOf(level, shift));
    std::ranges::sort(results);
    return results[size_t(losses * double(tries.size()) + .001)];
}

/// Returns a target as players expect it: coins in tens.
int rounded(const LevelConfig& level, double target) {
    const int step = level.levelTarget == LevelTarget::COINS ? 10 : 1;
    return int(target) / step * step;
}

struct Verdict {
    int fair, easy;     // the highest targets that don't stop anybody, and that hardly anybody misses
    bool isLostToFire;  // most of those who lost had burnt food
};

Verdict judge(const TunedLevel& subLevel, const Course& course, std::span<const ShiftReport> shifts) {
    const LevelConfig& level = subLevel.level;
    constexpr float MostCoins = .9f;  // leaves room for a lost customer
    Verdict verdict{.fair = OutOfReach, .easy = mostFor(level, course), .isLostToFire = false};
    if (level.levelTarget == LevelTarget::COINS) verdict.easy = int(MostCoins * float(verdict.easy));
    int lost = 0, lostToFire = 0;
    for (const Player& player : playersOf(subLevel)) {
        const auto tries = shifts.first(player.tries);
        verdict.fair = std::min(verdict.fair, targetFor(level, tries, player.mostLosses));
        verdict.easy = std::min(verdict.easy, targetFor(level, tries, player.easyLosses));
        for (const ShiftReport& shift : tries)
            if (!player.isPoor && resultOf(level, shift) < level.targetValue) lost++, lostToFire += shift.burnt > 0;
        shifts = shifts.subspan(player.tries);
    }
    verdict.fair = rounded(level, verdict.fair);
    verdict.easy = rounded(level, verdict.easy);
    verdict.isLostToFire = 2 * lostToFire > lost;
    return verdict;
}

/// Makes the rounds on the road fair:
/// - Under a rule about food, it burns as quickly as it may, so that a slip can cost the round: if speed alone decided,
///   the same player would always win it, or never.
/// - Customers whom nobody may lose get the patience that this takes, and so do those who would hardly leave a like.
/// - Where a player would still get stuck, the target goes down.
/// - In a calm round that everybody wins, the customers come a little faster.
/// - A target that everybody reaches long before the last customer has left goes up, and so does that of a hard round
///   that cooks slower than intended win.
void balance(const engine::GameOptions& options, const Course& course, std::vector<TunedLevel*> open) {
    constexpr int Quickest = 4, Slowest = 9;  // seconds until food burns
    constexpr int FewestLikes = 3;
    constexpr float MostPatience = 90, ShortestPause = 2, MostEased = .55f;
    constexpr int MostChanges = 8, MostTimesFaster = 2;  // a calm round stays one
    std::map<const TunedLevel*, LevelConfig> slower;     // the last form of a level that everybody won
    std::erase_if(open,
                  [](const TunedLevel* subLevel) { return !subLevel->isOnTheRoad && !needsBooster(subLevel->level); });
    for (TunedLevel* subLevel : open)
        if (subLevel->level.levelTarget == LevelTarget::LIKES)
            subLevel->level.targetValue = std::max(subLevel->level.targetValue, FewestLikes);
    for (TunedLevel* subLevel : open)
        if (asksForCare(subLevel->level) && !subLevel->level.BurnTime) subLevel->level.BurnTime = Quickest;
    for (int change = 1; change <= MostChanges && !open.empty(); change++) {
        std::vector<LevelConfig> levels;
        std::vector<UpgradeLevels> upgrades, few;
        std::vector<std::vector<CookSkill>> cooks, poor;
        for (const TunedLevel* subLevel : open) {
            levels.push_back(subLevel->level);
            upgrades.push_back(subLevel->owned), few.push_back(halfOf(subLevel->owned));
            cooks.emplace_back(), poor.emplace_back();
            for (const Player& player : playersOf(*subLevel)) {
                std::vector<CookSkill>& team = player.isPoor ? poor.back() : cooks.back();
                team.insert(team.end(), player.tries, player.skill);
            }
        }
        std::vector<Shifts> shifts = work(options, upgrades, levels, cooks);
        const std::vector<Shifts> ofPoor = work(options, few, levels, poor);
        for (size_t i = 0; i < shifts.size(); i++)
            shifts[i].insert(shifts[i].end(), ofPoor[i].begin(), ofPoor[i].end());
        const auto isDone = [&](size_t i) {
            LevelConfig& level = open[i]->level;
            const Verdict verdict = judge(*open[i], course, shifts[i]);
            if (const auto before = slower.find(open[i]); before != slower.end() && verdict.easy < level.targetValue) {
                level = before->second;
                return true;
            }
            if (verdict.fair < level.targetValue) {
                if (asksForCare(level) && level.BurnTime < Slowest && verdict.isLostToFire) {
                    level.BurnTime++;
                    return false;
                }
                const bool hasFewLikes = level.levelTarget == LevelTarget::LIKES && verdict.fair < FewestLikes;
                if ((level.specialConstraint == SpecialConstraint::NO_CUSTOMER_LEFT || hasFewLikes) &&
                    level.customerWaitTime < MostPatience) {
                    level.customerWaitTime = std::min(MostPatience, std::round(level.customerWaitTime * 1.12f));
                    return false;
                }
                level.targetValue = std::max(verdict.fair, std::max(1, rounded(level, MostEased * level.targetValue)));
                return true;
            }
            LevelConfig faster = level;
            if (level.mainConstraint == MainConstraint::CUSTOMERS || needsBooster(level))
                level.targetValue = std::max(level.targetValue, verdict.easy);
            if (!isCalm(level) || verdict.easy < faster.targetValue || level.nextCustomerTime <= ShortestPause ||
                change > MostTimesFaster)
                return true;
            slower[open[i]] = level;
            faster.nextCustomerTime = std::max(ShortestPause, pauseOf(level, level.nextCustomerTime * .8f - .25f));
            level = faster;
            return false;
        };
        std::vector<TunedLevel*> changed;
        for (size_t i = 0; i < open.size(); i++)
            if (!isDone(i)) changed.push_back(open[i]);
        open = changed;
    }
}

/// Lowers a peak's target, so that a slow cook also wins without a booster now and then.
void soften(LevelConfig& peak) {
    constexpr double Share = .88;
    peak.targetValue = rounded(peak, Share * peak.targetValue);
}

}  // namespace

std::vector<TunedLevel> tune(const engine::GameOptions& options, const Course& course,
                             const std::vector<LevelConfig>& drafts, Career& career, const Effort& effort,
                             const std::function<void(const TunedLevel&)>& report) {
    const size_t count = size_t(course.subLevels);
    std::vector<TunedLevel> tuned;
    std::vector<TunedLevel*> changed;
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
        for (TunedLevel& subLevel : effort.onlyBalance ? subLevels : open) {
            subLevel.owned = career.owned;
            subLevel.upgrades = career.upgrades(), subLevel.coins = career.coins();
            changed.push_back(&subLevel);
        }

        std::vector<LevelConfig> levels;
        for (const TunedLevel& subLevel : subLevels) levels.push_back(subLevel.level);
        career.win(levels);
    }
    balance(options, course, changed);
    for (const TunedLevel* subLevel : changed) report(*subLevel);
    return tuned;
}
