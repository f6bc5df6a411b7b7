#include "planner.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <utility>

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

/// When each dish is first ordered, by its code. A town opens with all dishes that it can make. Later, an item often
/// unlocks several recipes at once: they come one by one until the next item does, each in a calm level.
std::map<std::string, int> firstOrders(const Course& course, const TruckDesign& design) {
    std::map<int, std::vector<const FoodItem*>> unlocked;
    for (const FoodItem& dish : course.menu.dishes)
        unlocked[std::max(course.first, course.menu.unlockLevel(dish))].push_back(&dish);
    std::map<std::string, int> levels;
    for (auto now = unlocked.begin(); now != unlocked.end(); ++now) {
        auto& [level, dishes] = *now;
        std::ranges::sort(dishes, {},
                          [](const FoodItem* dish) { return std::pair(dish->items.size(), dish->ItemCode); });
        const auto next = std::next(now);
        const int end = next == unlocked.end() ? course.last : next->first;
        for (size_t i = 0; i < dishes.size(); i++) {
            int start = level == course.first ? level : level + int(i) * (end - level) / int(dishes.size());
            while (start > level && design.isHardAt(start - course.first)) start--;
            levels[dishes[i]->ItemCode] = start;
        }
    }
    return levels;
}

/// Returns the dishes on offer that suit the appetite.
std::vector<std::string> dishesFor(const TruckMenu& menu, const std::map<std::string, int>& starts, int level,
                                   Appetite appetite, Random& random) {
    std::vector<FoodItem> dishes = menu.dishes;
    std::erase_if(dishes, [&](const FoodItem& dish) { return starts.at(dish.ItemCode) > level; });
    const auto foodOf = [](const FoodItem& dish) { return OrderItem(dish.ItemCode).foodID; };
    if (appetite == Appetite::OneStation) {
        const int food = foodOf(random.pick(dishes));
        std::erase_if(dishes, [&](const FoodItem& dish) { return foodOf(dish) != food; });
    } else if (appetite == Appetite::LongestRecipes) {
        std::map<int, size_t> longest;  // of each food
        for (const FoodItem& dish : dishes) longest[foodOf(dish)] = std::max(longest[foodOf(dish)], dish.items.size());
        std::erase_if(dishes, [&](const FoodItem& dish) { return dish.items.size() + 1 < longest[foodOf(dish)]; });
    }
    std::vector<std::string> codes;
    for (const FoodItem& dish : dishes) codes.push_back(dish.ItemCode);
    return codes;
}

/// Customers order new dishes most often, and the older ones in turn, so that all stay in use.
std::vector<Order> ordersFor(const std::vector<std::string>& known, const std::vector<std::string>& fresh,
                             int customers, int most, Random& random) {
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

/// Lets every third customer order a second food, because one pan after the other is dull.
void mix(std::vector<Order>& orders, const std::vector<std::string>& known) {
    for (size_t i = 2; i < orders.size(); i += 3) {
        std::vector<OrderItem>& dishes = orders[i].orderItems;
        const auto other = std::ranges::find_if(
            known, [&](const std::string& code) { return OrderItem(code).foodID != dishes.front().foodID; });
        if (other != known.end()) dishes.emplace_back(*other);
    }
}

/// Recommends what wins the most levels of this kind. In later trucks, those who lose are too slow.
RecommandedBooster boosterFor(const LevelConfig& level) {
    constexpr int FirstHurriedTruck = 9;
    if (level.difficulty == DifficultyType::SuperHard || (level.TruckNo >= FirstHurriedTruck && !isCalm(level)))
        return RecommandedBooster::AutoServe;
    if (level.specialConstraint == SpecialConstraint::NO_BURN) return RecommandedBooster::NoBurn;
    return level.isHard() ? RecommandedBooster::InstaCook : RecommandedBooster::None;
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

bool isCalm(const LevelConfig& level) {
    return level.difficulty == DifficultyType::Easy || level.difficulty == DifficultyType::Entertainment;
}

bool isPeak(const LevelConfig& level) {
    return level.TruckNo && level.Key && level.difficulty == DifficultyType::SuperHard;
}

bool asksForCare(const LevelConfig& level) {
    return level.specialConstraint == SpecialConstraint::NO_BURN ||
           level.specialConstraint == SpecialConstraint::NO_DUSTBIN;
}

std::vector<LevelConfig> draftLevels(const Course& course, const TruckDesign& design) {
    constexpr int Rush = 4;                   // customers at the start
    constexpr int FirstLevelWithCompany = 5;  // earlier, a new player serves one customer at a time
    constexpr int FirstTruckWithMixedOpening = 13;
    const std::map<std::string, int> starts = firstOrders(course, design);
    Random random(design.seed);
    std::vector<LevelConfig> drafts;
    size_t turn = 0, ruled = 0, strictRounds = 0;
    const int first = course.first;

    for (int number = first; number <= course.last; number++) {
        Lesson lesson = lessonAt(design, number), before = lessonAt(design, number - 1);
        const bool hasNewRule = lesson.rules.size() > before.rules.size() && number > first;
        const bool hasNewDish = std::ranges::any_of(starts, [&](const auto& start) { return start.second == number; });
        const Appetite appetite =
            hasNewDish ? Appetite::Everything : design.appetites.at(size_t(number - first) % design.appetites.size());
        for (int subLevel = 1; subLevel <= course.subLevels; subLevel++, turn++) {
            LevelConfig level;
            level.TruckNo = course.truck, level.GlobleLevel = number, level.SubLevel = subLevel;
            level.kitchen = course.kitchen;
            level.difficulty = design.difficultyAt(number - first);
            level.Key = course.truck && subLevel == subLevelWithKey(number, first);
            level.levelTarget = lesson.targets[(turn + size_t(number)) % lesson.targets.size()];
            level.mainConstraint = lesson.constraints[turn % lesson.constraints.size()];
            const bool isStrict =
                level.difficulty != DifficultyType::Easy && level.difficulty != DifficultyType::Entertainment;
            // The number of customers limits the coins, so a strict target would ask for higher prices, not for quick
            // hands. A peak is a race against the clock, whatever its target is.
            if (isPeak(level) || (isStrict && level.levelTarget == LevelTarget::COINS))
                level.mainConstraint = MainConstraint::TIME;
            // Everybody plays the round with the key. An event's levels have no other round.
            if (level.Key || !course.truck) {
                if (hasNewRule)
                    level.specialConstraint = lesson.rules.back();
                else if (isStrict && !lesson.rules.empty())
                    level.specialConstraint = lesson.rules[ruled++ % lesson.rules.size()];
            } else if (isStrict && subLevel == 1 && lesson.rules.size() > 1) {
                // The first round on the way to the key has a rule too: another than the round with the key.
                const bool isBurningNext = lesson.rules[ruled % lesson.rules.size()] == SpecialConstraint::NO_BURN;
                level.specialConstraint = isBurningNext ? SpecialConstraint::NO_DUSTBIN : SpecialConstraint::NO_BURN;
            }
            int customers = std::max(3, lesson.customers + subLevel - 2 + (isStrict ? 1 : 0));
            int most = lesson.dishes;
            if (appetite == Appetite::ManySmallOrders) {
                customers += most > 1 ? customers / 2 : 0;
                most = 1;
            }
            auto known = dishesFor(course.menu, starts, number, appetite, random);
            auto fresh = known;
            std::erase_if(fresh, [&](const std::string& code) { return number - starts.at(code) >= 2; });
            const bool isOpening = number == first && known.size() > 1;
            if (isOpening) {
                // The kitchen has no upgrades yet, and cooks the town's first food most quickly. If the others were
                // ordered as often, everybody would only wait for them.
                known.push_back(course.menu.dishes.front().ItemCode);
                fresh.clear();
            }
            level.orders = ordersFor(known, fresh, customers, most, random);
            if (isOpening && course.truck >= FirstTruckWithMixedOpening) mix(level.orders, known);
            if (!isStrict)
                level.initialCustomerSpawns = number < FirstLevelWithCompany ? 1 : 2;
            else if (strictRounds++ % 2 == 0)
                level.initialCustomerSpawns = Rush;
            level.targetValue = level.constraintValue = int(level.orders.size());
            level.gemsReward = level.difficulty == DifficultyType::SuperHard ? 2 : 1;
            level.Booster_Recommandation = boosterFor(level);
            drafts.push_back(level);
        }
    }
    return drafts;
}
