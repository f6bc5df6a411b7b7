/*
 * Keeps the stock, the score and the next target in the save, while the orders on the cards live
 * in memory and are drawn anew when the event starts. Ordinary won levels raise the stock through
 * the callback that the constructor registers. BuyOrder turns the foods of a card into a point
 * and, at a target, into a payout and the next target. The thresholds come from the sheet, but the
 * stored target decides when a reward is due, so a new sheet does not move the target that the
 * player is working towards.
 */
#include "events/solo/grocery/grocery_event.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/service.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "events/framework/event_reports.h"
#include "events/framework/events_index_generator_on_customer.h"
#include "events/framework/sheet_targets.h"
#include "events/solo/grocery/grocery_keys.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "progression/ending/level_won.h"
#include "rewards/tickets/event_tickets.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using Keys = GroceryKeys;

constexpr int FirstTarget = 20;

// The thresholds must ascend, because targetAt and BuyOrder search them by bisection. The orders
// must not be empty, because the constructor takes the first one.
struct Market {
    std::vector<Milestone> targets;
    std::vector<GroceryOrder> orders;
    RECORD(Market, targets, orders)
};
const Market& market() { return resource<Market>("events/solo/grocery"); }

std::vector<Milestone> targetsOfTheSheet() { return withSheet(EventCalenderName::Grocery, market().targets); }
/// Returns the target whose rewards are paid at this score. A new sheet may not have the score itself.
size_t targetAt(const std::vector<Milestone>& all, int score) {
    // Finds the last threshold that is not above the score. With 20, 50 and 90, a score of 50 or
    // 60 gives index 1, and a score of 10 gives 0 because no threshold is that low.
    const auto next = std::ranges::upper_bound(all, score, {}, &Milestone::threshold);
    return next == all.begin() ? 0 : size_t(next - all.begin() - 1);
}

std::string stockKey(FoodType food) { return Keys::GrossaryFood + std::to_string(int(food) + 1); }
// Relies on RewardType listing the five foods in a row, in the order of FoodType.
RewardType rewardOf(FoodType food) { return RewardType(int(RewardType::GrossaryFood1) + int(food)); }
void addToStock(FoodType food, int amount) {
    SPrefs::SetInt(stockKey(food), GroceryEvent::GetFoodValue(food) + amount);
}

EventReports reports() {
    return {.feature = ByteBrewEventsHeader::GroceryEvent,
            .start = {Keys::GroceryStartKey, ReportPeriod::Day},
            .completion = {Keys::GroceryCompleteKey, ReportPeriod::Day}};
}

}  // namespace

GroceryEvent::GroceryEvent()
    : TruckEvent("Grocery", {.EventDateKey = Keys::StartDateForGrossaryEvent,
                             .EventActiveStateKey = Keys::IsCurretlyRunningGrossaryEvent,
                             .EventFreshUnlockedKey = Keys::GrossaryEventFreshUnlockedKey}) {
    // The pointers refer to entries of the market, not to copies. Filling them here lets order()
    // be called before the first draw.
    orders_.fill(&market().orders.front());
    std::vector<PictureName> pictures;
    for (size_t food = 0; food < Foods; food++) pictures.push_back(pictureOf(FoodType(food)));
    auto& icons = state<EventsIndexGeneratorOnCustomer>();
    icons.add({.event = "Grocery",
               .isRunning = [this] { return isOn(); },
               .pictures = pictures,
               .badge = "icon_event_grocery",
               .isForAll = true});
    state<EventStrip>().add(EventStripPlace::Groceries, *this, [this, &icons](Object&, const WonLevel& won) {
        if (!isOn() || !won.isOrdinary()) return;
        const std::vector<int> earned = icons.collected("Grocery");
        addFoods(earned);
        // A ticket stands for a kind of food, however many were earned: counts of 0, 2, 0, 1, 0
        // add three foods to the stock but call AddTicket twice.
        for (size_t food = 0; food < Foods; food++) {
            if (earned[food] == 0) continue;
            state<EventTickets>().AddTicket(rewardOf(FoodType(food)));
        }
    });
}

void GroceryEvent::StartThisEvent() {
    TruckEvent::StartThisEvent();
    if (isOn()) resetOrders();
}

void GroceryEvent::begun() {
    TruckEvent::begun();
    resetOrders();
}

// ---- the stock

PictureName GroceryEvent::pictureOf(FoodType food) {
    return service<RewardCatalogue>().GetRewardSprite(rewardOf(food));
}
int GroceryEvent::GetFoodValue(FoodType food) { return SPrefs::GetInt(stockKey(food)); }

void GroceryEvent::addFoods(const std::vector<int>& counts) {
    for (size_t food = 0; food < Foods; food++)
        if (counts.at(food) > 0) addToStock(FoodType(food), counts[food]);
}

// ---- the orders

void GroceryEvent::resetOrders() {
    for (size_t card = 0; card < Orders; card++) ResetOrder(card);
}

// Draws from the whole list, so a card can get the same order again and two cards can match.
void GroceryEvent::ResetOrder(size_t card) { orders_.at(card) = &game().random.pick(market().orders); }

std::vector<FoodType> GroceryEvent::missing(size_t card) const {
    std::vector<FoodType> foods;
    std::ranges::copy_if(order(card).foods, std::back_inserter(foods),
                         [](FoodType food) { return GetFoodValue(food) < 1; });
    return foods;
}

bool GroceryEvent::IsClaimAvailable() const {
    if (!isOn()) return false;
    for (size_t card = 0; card < Orders; card++)
        if (missing(card).empty()) return true;
    return false;
}

std::optional<GroceryEvent::Sale> GroceryEvent::BuyOrder(size_t card) {
    if (!isOn() || !missing(card).empty()) return {};
    // The foods are copied because ResetOrder below points the card at another order before pay()
    // runs.
    Sale sale{.foods = order(card).foods, .score = currentScore() + 1};
    const auto pay = [&] {
        for (const FoodType food : sale.foods) addToStock(food, -1);
        SPrefs::SetInt(Keys::GrossaryEventCurrentScore, sale.score);
    };
    ResetOrder(card);
    if (sale.score < totalScore()) {
        pay();
        return sale;
    }

    const std::vector<Milestone> all = targetsOfTheSheet();
    // This iterator and the rewards below point into the local list, which has to outlive them.
    // With targets 20 and 50 and a stored target of 20, reached is 0 and next is the 50; with a
    // stored target of 50, reached is 1 and next is the end.
    const auto next = std::ranges::upper_bound(all, totalScore(), {}, &Milestone::threshold);
    const size_t reached = targetAt(all, totalScore());
    const std::vector<RewardDataType>& rewards = all.at(reached).rewards;
    sale.reward = claimWithoutShowing(
        {.header = translatable("Grocery Event Rewards!"), .box = RewardBoxType::None, .onEachDevice = true}, rewards,
        [&] {
            // The score goes on after a target and returns to 0 with the last one. That 0 has to
            // be written after pay(), which stores sale.score.
            pay();
            SPrefs::SetInt(Keys::GrossaryEventTotalScore, next == all.end() ? all.front().threshold : next->threshold);
            if (next == all.end()) SPrefs::SetInt(Keys::GrossaryEventCurrentScore, 0);
        });
    reports().paid("Target_" + std::to_string(reached + 1), rewards);
    if (next == all.end()) CompletEvent();
    return sale;
}

// ---- the score

int GroceryEvent::currentScore() { return SPrefs::GetInt(Keys::GrossaryEventCurrentScore); }

int GroceryEvent::totalScore() {
    const int stored = SPrefs::GetInt(Keys::GrossaryEventTotalScore);
    return stored < 1 ? FirstTarget : stored;
}

std::vector<Milestone> GroceryEvent::targets() {
    std::vector<Milestone> all = targetsOfTheSheet();
    const size_t next = targetAt(all, totalScore());
    // Shows the stored target even if the sheet lacks it: 60 among 20, 50 and 90 gives 20, 60, 90
    // with the first one claimed.
    all[next].threshold = totalScore();
    for (size_t i = 0; i < next; i++) all[i].claimed = true;
    return all;
}

// ---- the introduction and the reports

bool GroceryEvent::wasIntroduced() { return SPrefs::HasKey(Keys::GrossaryFirstTimeOpen); }
// wasIntroduced looks for the key, not for its text, so ResetEvent has to delete the key.
void GroceryEvent::introduce() { SPrefs::SetString(Keys::GrossaryFirstTimeOpen, "done"); }
void GroceryEvent::StartEvent() { reports().started(); }
void GroceryEvent::CompletEvent() { reports().completed(); }

// ---- for testers

void GroceryEvent::ResetEvent() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    SPrefs::SetInt(Keys::GrossaryEventCurrentScore, 0);
    SPrefs::SetInt(Keys::GrossaryEventTotalScore, FirstTarget);
    SPrefs::DeleteKey(Keys::GrossaryFirstTimeOpen);
    for (size_t food = 0; food < Foods; food++) SPrefs::SetInt(stockKey(FoodType(food)), 0);
}

void GroceryEvent::TestAddItem(FoodType food) {
    if (CheckQNL_STORE::CheckIsTester()) addToStock(food, 1);
}

}  // namespace vantorel
