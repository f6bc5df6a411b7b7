// The grocery market: the customers of a level bring groceries. The stock that won levels have earned fills orders, and
// each filled order is a point towards the next reward.
#pragma once
#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "events/framework/common_event_timer.h"
#include "rewards/payout.h"
#include "rewards/widgets/milestone_bar.h"

namespace vantorel {

/// The save keeps the foods in this order.
ENUM(FoodType, Brinjal, Can, Egg, Tomato, Milk)

struct GroceryOrder {
    int orderId = 0;
    PictureName picture{};
    std::vector<FoodType> foods{};
    RECORD(GroceryOrder, orderId, picture, foods)
};

class GroceryEvent : public TruckEvent {
public:
    static constexpr size_t Foods = 5, Orders = 4;

    GroceryEvent();

    std::string popup() const override { return "events/grocery/popup"; }
    bool hasPrize() const override { return IsClaimAvailable(); }
    bool wantsToOpen() const override { return false; }
    void StartThisEvent() override;
    void begun() override;

    // ---- the stock
    static PictureName pictureOf(FoodType);
    static int GetFoodValue(FoodType);
    static void addFoods(const std::vector<int>& counts);  // one count for each food

    // ---- the orders, which change at each arrival on the map
    const GroceryOrder& order(size_t card) const { return *orders_.at(card); }
    /// Returns the foods of the order that are not in stock.
    std::vector<FoodType> missing(size_t card) const;
    bool IsClaimAvailable() const;

    struct Sale {
        std::vector<FoodType> foods;
        int score;                         // after the sale
        std::shared_ptr<Payout> reward{};  // of the target that it has reached, to show it afterwards, or null
    };
    /// Pays the order's foods, counts it and replaces it. Returns nothing when a food is missing.
    std::optional<Sale> BuyOrder(size_t card);

    // ---- the score
    static int currentScore();
    static int totalScore();  // the next target
    /// Returns all targets, those that are paid as claimed. After the last one, the score begins again.
    static std::vector<Milestone> targets();

    static bool wasIntroduced();
    static void introduce();  // notes that the player has left the introduction towards the market
    static void StartEvent();
    static void CompletEvent();

    // ---- for testers; they do nothing on other devices
    void ResetEvent();
    static void TestAddItem(FoodType);

private:
    void resetOrders();
    void ResetOrder(size_t card);

    std::array<const GroceryOrder*, Orders> orders_;
};

}  // namespace vantorel
