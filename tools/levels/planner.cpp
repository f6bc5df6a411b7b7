#include "planner.h"

#include <algorithm>
#include <stdexcept>

#include "core/progress/game_data_save.h"
#include "engine/scene/game.h"
#include "events/solo/build_up/buildup_event_truck_data_scriptable.h"
#include "leveldata/trucks_level_maintain.h"

using namespace vantorel;
using engine::Random;

namespace {

/// Merges the lessons up to a level. Later ones override earlier ones.
Lesson lessonAt(const TruckDesign& design, int level) {
    Lesson now;
    auto take = [](auto& mine, const auto& said) {
        if (!said.empty()) mine = said;
    };
    for (const Lesson& lesson : design.lessons) {
        if (lesson.level > level) continue;
        now.level = lesson.level;
        take(now.targets, lesson.targets);
        take(now.constraints, lesson.constraints);
        take(now.rules, lesson.rules);
        if (lesson.dishes) now.dishes = lesson.dishes;
        if (lesson.customers) now.customers = lesson.customers;
    }
    return now;
}

/// Returns the unlocked dishes that suit the appetite.
std::vector<FoodItem> dishesFor(const TruckMenu& menu, int level, Appetite appetite, Random& random) {
    std::vector<FoodItem> dishes = menu.dishes;
    std::erase_if(dishes, [&](const FoodItem& dish) { return menu.unlockLevel(dish) > level; });
    if (appetite == Appetite::OneStation) {
        const int food = OrderItem(random.pick(dishes).ItemCode).foodID;
        std::erase_if(dishes, [&](const FoodItem& dish) { return OrderItem(dish.ItemCode).foodID != food; });
    } else if (appetite == Appetite::LongestRecipes) {
        size_t longest = 0;
        for (const FoodItem& dish : dishes) longest = std::max(longest, dish.items.size());
        std::erase_if(dishes, [&](const FoodItem& dish) { return dish.items.size() + 1 < longest; });
    }
    return dishes;
}

Appetite appetiteAt(const TruckDesign& design, const TruckMenu& menu, int level, int first) {
    const auto isNew = [&](const FoodItem& dish) { return menu.unlockLevel(dish) == level; };
    if (std::ranges::any_of(menu.dishes, isNew)) return Appetite::Everything;
    return design.appetites.at(size_t(level - first) % design.appetites.size());
}

/// Customers order new dishes most often, and the older ones in turn, so that all stay in use.
std::vector<Order> ordersFor(const TruckMenu& menu, int level, Appetite appetite, int customers, int most,
                             Random& random) {
    if (appetite == Appetite::ManySmallOrders) {
        customers += most > 1 ? customers / 2 : 0;
        most = 1;
    }
    std::vector<std::string> known, fresh;
    for (const FoodItem& dish : dishesFor(menu, level, appetite, random)) {
        known.push_back(dish.ItemCode);
        if (level - menu.unlockLevel(dish) < 2) fresh.push_back(dish.ItemCode);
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
    for (int customer = 0; customer < customers; customer++) {
        int dishes = 1;
        if (most > 1 && random.chance(.55f)) dishes = 2;
        if (most > 2 && random.chance(.3f)) dishes = 3;
        Order order;
        for (int i = 0; i < dishes; i++) order.orderItems.emplace_back(next());
        orders.push_back(order);
    }
    return orders;
}

RecommandedBooster boosterFor(const LevelConfig& level) {
    if (!level.isHard()) return RecommandedBooster::None;
    if (level.specialConstraint == SpecialConstraint::NO_BURN) return RecommandedBooster::NoBurn;
    if (level.mainConstraint == MainConstraint::TIME) return RecommandedBooster::InstaCook;
    return level.levelTarget == LevelTarget::COINS ? RecommandedBooster::TwoXCoin : RecommandedBooster::AutoServe;
}

/// The first two levels and each truck's first level give the key in sub-level 1, so that the player soon gets past a
/// kitchen without upgrades. The other levels vary it.
int subLevelWithKey(int level, int first) { return level <= 2 || level == first ? 1 : 1 + level % 3; }

}  // namespace

Course courseOfTruck(int truck) {
    const auto& trucks = engine::state<TrucksLevelMaintain>();
    const TruckMenu* menu = TruckMenu::Load(truck);
    if (!menu) throw std::runtime_error("truck " + std::to_string(truck) + " has no menu");
    return {.truck = truck,
            .menu = *menu,
            .first = trucks.CurrentTruckStart(truck) + 1,
            .last = trucks.CurrentTruckLevelsEnd(truck),
            .subLevels = TruckData::SubLevels};
}

Course courseOfBuildUpEvent() {
    Course course{.kitchen = "ramadan"};
    const auto* table = BuildupEventTruckDataScriptable::Load();
    const TruckMenu* menu = TruckMenu::Load(course.kitchen);
    if (!table || !menu) throw std::runtime_error("the build-up event has no kitchen");
    course.menu = *menu;
    course.first = table->startingGameLevel + 1;
    course.last = table->startingGameLevel + BuildupEventStaticVariables::Levels;
    for (ItemMaster& item : course.menu.items) {
        const auto entry =
            std::ranges::find(table->Upgrades, item.ItemID, &BuildupEventTruckDataScriptable::ItemUpgrades::ItemID);
        if (entry == table->Upgrades.end()) throw std::runtime_error("the unlock table lacks " + item.ItemID);
        item.MinimumLevelRequiredForUpgrade = table->startingGameLevel + entry->UnlockAtLevel;
    }
    for (int level = course.first; level <= course.last; level++)
        course.granted[level] = table->GetBuildEventTruckUpgradeData(level - table->startingGameLevel).upgradesInfo;
    return course;
}

std::vector<LevelConfig> draftLevels(const Course& course, const TruckDesign& design) {
    const TruckMenu& menu = course.menu;
    Random random(design.seed);
    std::vector<LevelConfig> drafts;
    size_t turn = 0, ruled = 0;
    const int first = course.first;

    for (int number = first; number <= course.last; number++) {
        Lesson lesson = lessonAt(design, number), before = lessonAt(design, number - 1);
        bool newRule = lesson.rules.size() > before.rules.size() && number > first;
        for (int subLevel = 1; subLevel <= course.subLevels; subLevel++, turn++) {
            LevelConfig level;
            level.TruckNo = course.truck, level.GlobleLevel = number, level.SubLevel = subLevel;
            level.kitchen = course.kitchen;
            level.difficulty = design.wave[size_t(number - first) % design.wave.size()];
            level.Key = course.truck && subLevel == subLevelWithKey(number, first);
            level.levelTarget = lesson.targets[(turn + size_t(number)) % lesson.targets.size()];
            level.mainConstraint = lesson.constraints[turn % lesson.constraints.size()];
            bool strict = level.difficulty != DifficultyType::Easy && level.difficulty != DifficultyType::Entertainment;
            if (newRule && subLevel == 2)
                level.specialConstraint = lesson.rules.back();
            else if (strict && subLevel == course.subLevels && !lesson.rules.empty())
                level.specialConstraint = lesson.rules[ruled++ % lesson.rules.size()];

            int customers = std::max(3, lesson.customers + subLevel - 2 + (strict ? 1 : 0));
            level.orders =
                ordersFor(menu, number, appetiteAt(design, menu, number, first), customers, lesson.dishes, random);
            if (!strict) level.initialCustomerSpawns = 1;  // a calm start
            level.targetValue = level.constraintValue = int(level.orders.size());
            level.gemsReward = level.difficulty == DifficultyType::SuperHard ? 2 : 1;
            level.Booster_Recommandation = boosterFor(level);
            drafts.push_back(level);
        }
    }
    return drafts;
}
