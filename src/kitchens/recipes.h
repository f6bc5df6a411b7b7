// Works out which taps make a dish, from the kitchen in the scene and its table. The cook and the hand both use it.
//
//     for (const CookingPlace& place : cookingPlaces())
//         for (const PlateStep* step : place.nextSteps("12", contentOf(plate)))
//             if (Object* button = step->readyButton()) ...
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "kitchens/kitchen_button.h"
#include "levelplay/stations/non_auto_item_script.h"

namespace vantorel {

struct PlateContent {
    std::string state = "Idle";
    std::string code;  // empty for a plate without food, even if it has a bun
    auto operator<=>(const PlateContent&) const = default;
};
PlateContent contentOf(const Animator& plate);

/// One thing that can go on a plate: a topping from a tray, or food from a stove or a machine.
struct PlateStep {
    std::vector<ToppingRow> rows;
    /// The tray, the stove's slots or the machine's holders. A machine that fills the plates itself has none.
    std::vector<Ref<KitchenButton>> buttons;
    Ref<NonAutoItemScript> stove;
    Ref<AutoMachine> machine;
    Ref<Object> supply;  // its tap starts the stove or the machine

    bool needsCooking() const { return stove || machine; }
    /// Returns the object whose tap does the step now, or null while no food is ready.
    Object* readyButton() const;
    /// Returns the supply, or null if the stove or the machine can't start now.
    Object* startButton() const;
    /// Returns how many portions are cooking or wait for a plate.
    int portions() const;
};

/// A row of plates, and every step that can change them.
class CookingPlace {
public:
    /// `server` is the object whose tap serves the plates; without one, the player taps the plates themselves.
    CookingPlace(PlateRow plates, std::vector<PlateStep> steps, Ref<Object> server);

    const PlateRow& plates() const { return plates_; }
    const std::vector<PlateStep>& steps() const { return steps_; }
    /// Returns every content that a plate can get, starting with the empty plate.
    const std::vector<PlateContent>& contents() const { return contents_; }

    /// Returns the number of steps from the content to the dish, or nothing if the dish can't be made from it.
    std::optional<int> stepsTo(const std::string& dish, const PlateContent& from = {}) const;
    /// True if the step brings the content closer to the dish.
    bool advances(const PlateStep&, const std::string& dish, const PlateContent& from) const;
    std::vector<const PlateStep*> nextSteps(const std::string& dish, const PlateContent& from) const;
    /// Returns one of the shortest ways from the content to the dish. It is empty if there is none.
    std::vector<const PlateStep*> pathTo(const std::string& dish, const PlateContent& from = {}) const;

    /// Returns the plate that the step would change now, or null.
    Animator* plateFor(const PlateStep& step) const { return vantorel::plateFor(plates_, step.rows); }
    /// Returns the step that prepares an empty plate for this one, such as a bun for a sausage, or null.
    const PlateStep* bunFor(const PlateStep&) const;
    Object& serveButton(const Animator& plate) const { return server_ ? *server_ : plate.object(); }

private:
    static constexpr int None = -1;
    int indexOf(const PlateContent&) const;
    int after(int content, const PlateStep&) const;
    const std::vector<int>& distancesTo(const std::string& dish) const;

    PlateRow plates_;
    std::vector<PlateStep> steps_;
    Ref<Object> server_;
    std::vector<PlateContent> contents_;
    std::vector<std::vector<int>> next_;                         // by content and step: the content that results
    mutable std::map<std::string, std::vector<int>> distances_;  // by dish and content
};

/// Returns the unlocked rows of plates of the truck in the scene. Call it after the kitchen's first frame.
std::vector<CookingPlace> cookingPlaces();

}  // namespace vantorel
