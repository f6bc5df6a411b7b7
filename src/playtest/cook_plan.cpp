#include "playtest/cook_plan.h"

#include <algorithm>

#include "levelplay/stations/states.h"

namespace vantorel {
namespace {

void keepFirst(Object*& move, Object* candidate) {
    if (!move) move = candidate;
}

class Plan {
public:
    Plan(const CookingPlace& place, const std::vector<std::string>& wanted) : place_(place) {
        for (const auto& plate : place.plates())
            if (isUsable(plate)) spare_.push_back(plate.get());
        for (const std::string& dish : wanted)
            if (place.stepsTo(dish)) orders_.push_back({dish, takeClosestPlate(dish)});
    }

    CookMoves moves(bool cooksAhead) {
        for (const Order& order : orders_)
            if (order.plate) advance(order);

        const auto unwanted = std::ranges::find_if(spare_, [](const Animator* plate) { return hasFood(*plate); });
        if (unwanted != spare_.end() && std::ranges::count(orders_, nullptr, &Order::plate))
            moves_.throwAway = &(*unwanted)->object();

        // With two kinds of food for one plate, it is unknown which the next customer needs.
        const bool hasOneFood =
            std::ranges::count_if(place_.steps(), [this](const PlateStep& step) { return isBase(step); }) == 1;
        const bool needsExtra = cooksAhead && hasOneFood && unwanted == spare_.end() && !spare_.empty();
        for (const PlateStep& step : place_.steps())
            if (step.needsCooking()) tend(step, needsExtra);
        if (!moves_.serve && !moves_.plate) keepFirst(moves_.top, inTheWay_);
        return moves_;
    }

private:
    struct Order {
        std::string dish;
        const Animator* plate;  // null if every plate that could become the dish is taken
    };

    const Animator* takeClosestPlate(const std::string& dish) {
        const Animator* best = nullptr;
        int fewest = 0;
        for (const Animator* plate : spare_)
            if (auto steps = place_.stepsTo(dish, contentOf(*plate)); steps && (!best || *steps < fewest)) {
                best = plate;
                fewest = *steps;
            }
        std::erase(spare_, best);
        return best;
    }

    /// True for cooked food that a dish can begin with.
    bool isBase(const PlateStep& step) const {
        return step.needsCooking() && (rowFor(step.rows, States::Idle) || place_.bunFor(step));
    }

    const Order* orderOn(const Animator* plate) const {
        auto found = std::ranges::find(orders_, plate, &Order::plate);
        return found == orders_.end() ? nullptr : &*found;
    }

    /// A step goes to the first plate that fits, which is not always the order's own.
    void advance(const Order& order) {
        const PlateContent content = contentOf(*order.plate);
        if (content.code == order.dish) return keepFirst(moves_.serve, &place_.serveButton(*order.plate));
        for (const PlateStep* step : place_.nextSteps(order.dish, content)) {
            Object* button = step->readyButton();
            const Animator* target = place_.plateFor(*step);
            if (!button || !target) continue;
            Object*& move = step->stove ? moves_.plate : moves_.top;
            if (contentOf(*target) == content) {
                keepFirst(move, button);
            } else if (!orderOn(target)) {
                // An unwanted plate is in the way. It stops being so when it has taken the step too.
                keepFirst(inTheWay_, button);
            }
        }
    }

    /// Returns how many portions of this food the orders still need.
    int needed(const PlateStep& food) const {
        // Food without a plate to go to would block a shared row.
        const bool needsPlate = food.stove && food.stove->sharesRowWith;
        return int(std::ranges::count_if(orders_, [&](const Order& order) {
            if (!order.plate && needsPlate) return false;
            const PlateContent from = order.plate ? contentOf(*order.plate) : PlateContent{};
            return std::ranges::count(place_.pathTo(order.dish, from), &food) > 0;
        }));
    }

    /// Starts the food if more is needed, and gets it out of its slots.
    void tend(const PlateStep& food, bool needsExtra) {
        const bool isShared = food.stove && food.stove->sharesRowWith;
        if (food.portions() < needed(food) + (needsExtra && isBase(food) && !isShared))
            keepFirst(moves_.cook, food.startButton());
        if (!food.stove) return;

        for (const auto& slot : food.stove->Fryers)
            if (isUsable(slot) && slot->object().getInChildren<CookTimerScript>(true)->IsBurned)
                moves_.throwAway = &slot->object();
        const Animator* target = place_.plateFor(food);
        if (target && !hasFood(*target) && !orderOn(target)) keepFirst(moves_.plate, food.readyButton());
        const PlateStep* bun = !target && food.portions() > 0 ? place_.bunFor(food) : nullptr;
        if (bun && place_.plateFor(*bun)) keepFirst(moves_.top, bun->readyButton());
    }

    const CookingPlace& place_;
    std::vector<Order> orders_;
    std::vector<const Animator*> spare_;  // the plates that no order needs
    Object* inTheWay_ = nullptr;
    CookMoves moves_;
};

}  // namespace

CookMoves planMoves(const CookingPlace& place, const std::vector<std::string>& wanted, bool cooksAhead) {
    return Plan(place, wanted).moves(cooksAhead);
}

}  // namespace vantorel
