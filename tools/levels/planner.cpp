#include "planner.h"

#include <algorithm>
#include <cmath>

#include "engine/game.h"
#include "leveldata/trucks_level_maintain.h"

using namespace vantorel;
using engine::Random;

namespace {

/// Where the target lies between what a slow, a normal and a good cook earn, and how long a guest waits, measured by
/// what a normal cook needs.
struct Demand {
    float slow, normal, good;
    float patience;
    float pause;  // between guests, measured by what a normal cook needs for one
};
Demand demandOf(DifficultyType difficulty) {
    switch (difficulty) {
        case DifficultyType::Entertainment:
            return {.8f, 0, 0, 3, 1};
        case DifficultyType::Easy:
            return {.6f, .3f, 0, 2.8f, 1.1f};
        case DifficultyType::Medium:
            return {.2f, .65f, 0, 2.4f, 1};
        case DifficultyType::Hard:
            return {0, .75f, .12f, 2.1f, .9f};
        case DifficultyType::SuperHard:
            return {0, .6f, .3f, 1.9f, .85f};
    }
    return {};
}

/// The lessons up to a level, the later ones over the earlier.
Lesson lessonAt(const Intentions& intentions, int level) {
    Lesson now;
    auto take = [](auto& mine, const auto& said) {
        if (!said.empty()) mine = said;
    };
    for (const Lesson& lesson : intentions.lessons) {
        if (lesson.level > level) continue;
        now.level = lesson.level;
        take(now.targets, lesson.targets);
        take(now.constraints, lesson.constraints);
        take(now.rules, lesson.rules);
        if (lesson.dishes) now.dishes = lesson.dishes;
        if (lesson.guests) now.guests = lesson.guests;
    }
    return now;
}

/// What has just been learnt is ordered most; the rest in turn, so that nothing is forgotten.
std::vector<Order> ordersFor(const TruckMenu& menu, int level, int guests, int most, Random& random) {
    std::vector<std::string> known, fresh;
    for (const FoodItem& dish : menu.dishes) {
        int since = level - menu.unlockLevel(dish);
        if (since < 0) continue;
        known.push_back(dish.ItemCode);
        if (since < 2) fresh.push_back(dish.ItemCode);
    }
    std::vector<std::string> turn;
    auto next = [&] {
        if (!fresh.empty() && random.chance(.45f)) return random.pick(fresh);
        if (turn.empty()) turn = known, random.shuffle(turn);
        std::string code = turn.back();
        turn.pop_back();
        return code;
    };
    std::vector<Order> orders;
    for (int guest = 0; guest < guests; guest++) {
        int dishes = 1;
        if (most > 1 && random.chance(.55f)) dishes = 2;
        if (most > 2 && random.chance(.3f)) dishes = 3;
        Order order;
        for (int i = 0; i < dishes; i++) order.orderItems.emplace_back(next());
        orders.push_back(order);
    }
    return orders;
}

int rounded(float value, int step) { return std::max(step, int(std::floor(value / float(step))) * step); }

RecommandedBooster boosterFor(const LevelConfig& level) {
    if (level.difficulty != DifficultyType::Hard && level.difficulty != DifficultyType::SuperHard)
        return RecommandedBooster::None;
    if (level.specialConstraint == SpecialConstraint::NO_BURN) return RecommandedBooster::NoBurn;
    if (level.mainConstraint == MainConstraint::TIME) return RecommandedBooster::InstaCook;
    return level.levelTarget == LevelTarget::COINS ? RecommandedBooster::TwoXCoin : RecommandedBooster::AutoServe;
}

/// The first keys come with the first victories, the others from all over the levels.
int partWithKey(int level) { return level <= 2 ? 1 : 1 + level % 3; }

/// Nothing ends these shifts early, neither a target nor a broken rule.
std::vector<Takings> work(const engine::GameOptions& options, const PlannedLevel& plan, LevelConfig level,
                          const std::vector<CookSkill>& cooks) {
    constexpr int Shifts = 4;
    level.targetValue = 1'000'000;
    level.specialConstraint = SpecialConstraint::NO_CONSTRAINT;
    std::vector<Task> tasks;
    for (const CookSkill& cook : cooks)
        for (int shift = 1; shift <= Shifts; shift++)
            tasks.push_back({level.GlobleLevel, level.SubLevel, plan.upgrades, cook, uint64_t(shift), level});
    const std::vector<ShiftReport> reports = workAll(options, tasks);
    std::vector<Takings> means(cooks.size());
    for (size_t i = 0; i < reports.size(); i++) {
        Takings& mean = means[i / Shifts];
        mean.achieved += float(reports[i].achieved) / Shifts;
        mean.lost += float(reports[i].lost) / Shifts;
        mean.waited += reports[i].waited / Shifts;
        mean.seconds += reports[i].seconds / Shifts;
    }
    return means;
}

int targetFor(const LevelConfig& level, const PlannedLevel& plan, const Demand& demand) {
    float slow = plan.slow.achieved, normal = plan.normal.achieved, good = plan.good.achieved;
    float aim = std::clamp(demand.slow * slow + demand.normal * normal + demand.good * good, normal * .4f, good * .85f);
    return level.levelTarget == LevelTarget::COINS ? rounded(aim, aim < 100 ? 5 : 10) : rounded(aim, 1);
}

}  // namespace

std::vector<PlannedLevel> draftTruck(int truck, const Intentions& intentions) {
    const auto& trucks = engine::state<TrucksLevelMaintain>();
    const TruckMenu& menu = *TruckMenu::Load(truck);
    Random random(intentions.seed);
    std::vector<PlannedLevel> planned;
    size_t turn = 0, ruled = 0;
    int first = trucks.CurrentTruckStart(truck) + 1;

    for (int number = first; number <= trucks.CurrentTruckLevelsEnd(truck); number++) {
        Lesson lesson = lessonAt(intentions, number), before = lessonAt(intentions, number - 1);
        bool newRule = lesson.rules.size() > before.rules.size() && number > first;
        for (int part = 1; part <= 3; part++, turn++) {
            LevelConfig level;
            level.TruckNo = truck, level.GlobleLevel = number, level.SubLevel = part;
            level.difficulty = intentions.wave[size_t(number - first) % intentions.wave.size()];
            level.Key = part == partWithKey(number);
            level.levelTarget = lesson.targets[(turn + size_t(number)) % lesson.targets.size()];
            level.mainConstraint = lesson.constraints[turn % lesson.constraints.size()];
            bool strict = level.difficulty != DifficultyType::Easy && level.difficulty != DifficultyType::Entertainment;
            if (newRule && part == 2)
                level.specialConstraint = lesson.rules.back();
            else if (strict && part == 3 && !lesson.rules.empty())
                level.specialConstraint = lesson.rules[ruled++ % lesson.rules.size()];

            int guests = std::max(3, lesson.guests + part - 2 + (strict ? 1 : 0));
            level.orders = ordersFor(menu, number, guests, lesson.dishes, random);
            if (number <= 3) level.initialCustomerSpawns = 1;
            level.targetValue = level.constraintValue = guests;
            level.gemsReward = level.difficulty == DifficultyType::SuperHard ? 2 : 1;
            level.Booster_Recommandation = boosterFor(level);
            planned.push_back({.level = level});
        }
    }
    return planned;
}

void tune(const engine::GameOptions& options, const TruckMenu& menu, std::vector<PlannedLevel>& planned,
          Career& career) {
    career.owned.clear();
    for (PlannedLevel& plan : planned) {
        LevelConfig& level = plan.level;
        const Demand demand = demandOf(level.difficulty);
        career.buyUpgrades(menu, level.GlobleLevel);
        plan.upgrades = career.owned;
        plan.coins = career.coins;

        // Guests come as fast as this kitchen can serve them, more or less, and wait as long as that takes.
        const int guests = int(level.orders.size());
        LevelConfig calm = level;
        calm.mainConstraint = MainConstraint::CUSTOMERS, calm.constraintValue = guests;
        calm.customerWaitTime = 1000;
        float needed = work(options, plan, calm, {NormalCook})[0].seconds / float(guests);
        level.nextCustomerTime =
            std::round(std::clamp(needed * demand.pause - level.firstCustomerSpawnTime, 1.f, 12.f) * 2) / 2;
        calm.nextCustomerTime = level.nextCustomerTime;
        const Takings unhurried = work(options, plan, calm, {NormalCook})[0];
        level.customerWaitTime =
            std::round(std::clamp(unhurried.waited * demand.patience, level.GlobleLevel <= 5 ? 24.f : 18.f, 45.f));
        if (level.mainConstraint == MainConstraint::TIME)
            level.constraintValue =
                std::clamp(int(std::round(unhurried.seconds / 5)) * 5, 40, level.GlobleLevel <= 6 ? 75 : 120);

        auto estimate = [&] {
            const auto cooks = work(options, plan, level, {SlowCook, NormalCook, GoodCook});
            plan.slow = cooks[0], plan.normal = cooks[1], plan.good = cooks[2];
        };
        estimate();
        // Nobody may leave here, so a good cook must be able to keep everyone.
        while (level.specialConstraint == SpecialConstraint::NO_CUSTOMER_LEFT &&
               plan.good.lost + plan.normal.lost > .2f && level.customerWaitTime < 90) {
            level.customerWaitTime += 4;
            estimate();
        }
        level.targetValue = targetFor(level, plan, demand);
        career.coins += payOf(level);
    }
}
