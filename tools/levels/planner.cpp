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

/// Buys what is cheapest, as players do, and keeps something back.
int buyUpgrades(const TruckMenu& menu, int level, UpgradeLevels& owned, Wallet& wallet) {
    for (;;) {
        const ItemMaster* best = nullptr;
        int price = 0;
        for (const ItemMaster& item : menu.items) {
            size_t next = size_t(owned[item.ItemID]) + 1;
            if (item.MinimumLevelRequiredForUpgrade > level || next >= item.UpgradeCost.size()) continue;
            if (!best || item.UpgradeCost[next] < price) best = &item, price = item.UpgradeCost[next];
        }
        if (!best || float(price) > wallet.coins * .7f) break;
        wallet.coins -= float(price);
        owned[best->ItemID]++;
    }
    int count = 0;
    for (const auto& [id, upgrades] : owned) count += upgrades;
    return count;
}

RecommandedBooster boosterFor(const LevelConfig& level) {
    if (level.difficulty != DifficultyType::Hard && level.difficulty != DifficultyType::SuperHard)
        return RecommandedBooster::None;
    if (level.specialConstraint == SpecialConstraint::NO_BURN) return RecommandedBooster::NoBurn;
    if (level.mainConstraint == MainConstraint::TIME) return RecommandedBooster::InstaCook;
    return level.levelTarget == LevelTarget::COINS ? RecommandedBooster::TwoXCoin : RecommandedBooster::AutoServe;
}

/// The first keys come with the first victories, the others from all over the levels.
int partWithKey(int level) { return level <= 2 ? 1 : 1 + level % 3; }

float payOf(const LevelConfig& level, const Earnings& earned) {
    return level.levelTarget == LevelTarget::COINS ? earned.coins
                                                   : earned.of(level.levelTarget) * 10 + earned.served / 2;
}

}  // namespace

std::vector<PlannedLevel> planTruck(int truck, const Intentions& intentions, Wallet& wallet) {
    const auto& trucks = engine::state<TrucksLevelMaintain>();
    const TruckMenu& menu = *TruckMenu::Load(truck);
    Random random(intentions.seed);
    UpgradeLevels owned;
    std::vector<PlannedLevel> planned;
    size_t turn = 0, ruled = 0;
    int first = trucks.CurrentTruckStart(truck) + 1;

    for (int number = first; number <= trucks.CurrentTruckLevelsEnd(truck); number++) {
        Lesson lesson = lessonAt(intentions, number), before = lessonAt(intentions, number - 1);
        bool newRule = lesson.rules.size() > before.rules.size() && number > first;
        for (int part = 1; part <= 3; part++, turn++) {
            PlannedLevel plan;
            LevelConfig& level = plan.level;
            level.TruckNo = truck, level.GlobleLevel = number, level.SubLevel = part;
            level.difficulty = intentions.wave[size_t(number - first) % intentions.wave.size()];
            level.Key = part == partWithKey(number);
            Demand demand = demandOf(level.difficulty);

            level.levelTarget = lesson.targets[(turn + size_t(number)) % lesson.targets.size()];
            level.mainConstraint = lesson.constraints[turn % lesson.constraints.size()];
            bool strict = level.difficulty != DifficultyType::Easy && level.difficulty != DifficultyType::Entertainment;
            if (newRule && part == 2)
                level.specialConstraint = lesson.rules.back();
            else if (strict && part == 3 && !lesson.rules.empty())
                level.specialConstraint = lesson.rules[ruled++ % lesson.rules.size()];

            int guests = lesson.guests + part - 2 + (strict ? 1 : 0);
            level.orders = ordersFor(menu, number, std::max(3, guests), lesson.dishes, random);
            if (number <= 3) level.initialCustomerSpawns = 1;
            bool timed = level.mainConstraint == MainConstraint::TIME;
            level.constraintValue = timed ? 600 : guests;
            plan.upgrades = buyUpgrades(menu, number, owned, wallet);
            plan.coins = wallet.coins;

            // Guests come as fast as this kitchen can serve them, more or less, and wait as long as that takes.
            LevelConfig calm = level;
            calm.mainConstraint = MainConstraint::CUSTOMERS, calm.constraintValue = guests;
            calm.customerWaitTime = 1000;
            float needed = expect(calm, menu, owned, NormalCook, random).seconds / float(guests);
            level.nextCustomerTime =
                std::round(std::clamp(needed * demand.pause - level.firstCustomerSpawnTime, 1.f, 12.f) * 2) / 2;
            calm.nextCustomerTime = level.nextCustomerTime;
            Earnings unhurried = expect(calm, menu, owned, NormalCook, random);
            level.customerWaitTime =
                std::round(std::clamp(unhurried.waited * demand.patience, number <= 5 ? 24.f : 18.f, 45.f));
            if (timed) level.constraintValue = std::clamp(int(std::round(unhurried.seconds / 5)) * 5, 40, 120);

            auto estimate = [&] {
                plan.slow = expect(level, menu, owned, SlowCook, random);
                plan.normal = expect(level, menu, owned, NormalCook, random);
                plan.good = expect(level, menu, owned, GoodCook, random);
            };
            estimate();
            // Nobody may leave here, so a good cook must be able to keep everyone.
            while (level.specialConstraint == SpecialConstraint::NO_CUSTOMER_LEFT &&
                   plan.good.lost + plan.normal.lost > .2f && level.customerWaitTime < 90) {
                level.customerWaitTime += 4;
                estimate();
            }

            LevelTarget what = level.levelTarget;
            float aim = demand.slow * plan.slow.of(what) + demand.normal * plan.normal.of(what) +
                        demand.good * plan.good.of(what);
            aim = std::clamp(aim, plan.normal.of(what) * .4f, plan.good.of(what) * .85f);
            level.targetValue = what == LevelTarget::COINS ? rounded(aim, aim < 100 ? 5 : 10) : rounded(aim, 1);
            level.gemsReward = level.difficulty == DifficultyType::SuperHard ? 2 : 1;
            level.Booster_Recommandation = boosterFor(level);
            wallet.coins += payOf(level, plan.normal);
            planned.push_back(std::move(plan));
        }
    }
    return planned;
}
