// Functions that query plates and add toppings to them.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/object.h"

namespace vantorel {

using PlateRow = std::vector<Ref<Animator>>;

/// False for a plate or slot that is inactive, or whose food is being thrown away.
bool isUsable(const Ref<Animator>& plate);
/// True if the plate is usable and in this state.
bool isIn(const Ref<Animator>& plate, std::string_view state);
/// Returns the plates whose last dish has reached its customer.
PlateRow landed(const PlateRow&);
/// Returns the first plate in this state, or null.
Animator* firstIn(const PlateRow&, std::string_view state);
/// Sets the plate's state and names its object after `code`. An empty code keeps the name.
void put(Animator& plate, const std::string& state, const std::string& code);
void clear(Animator& plate);
/// True if the plate is named after a code. A plate with only a bun on it is not.
bool hasFood(const Animator& plate);

/// A rule for a topping: a plate in one of the states `from` changes to the state `to` and the dish `code`.
struct ToppingRow {
    std::vector<std::string> from;
    std::string to, code;
    std::string sound;  // played when the row is applied
    RECORD(ToppingRow, from, to, code, sound)
};
/// Returns the first row that applies to a plate in this state, or null.
const ToppingRow* rowFor(const std::vector<ToppingRow>&, std::string_view state);
/// Returns the first plate that any row matches, or null.
Animator* plateFor(const PlateRow&, const std::vector<ToppingRow>&);
/// Applies the first matching row to the plate that plateFor returns. Returns that plate, or null.
Animator* addTopping(const PlateRow&, const std::vector<ToppingRow>&);

/// Like addTopping, for food that comes from a slot or a holder. If it is the plate's first food, it is seen hopping
/// over.
Animator* addFoodFrom(const Object& source, const PlateRow&, const std::vector<ToppingRow>&);

/// Returns the rows for `topping`, one of two. `raw` is the state of a plate without toppings. `alone` and `both` are
/// the codes of the dish with only this topping and with both.
std::vector<ToppingRow> oneOfTwoToppings(const std::string& topping, const std::string& raw, const std::string& alone,
                                         const std::string& both);
/// Returns the rows for `topping`, one of three. `first` and `second` are the codes of the dishes that combine it with
/// the first or the second of the other two.
std::vector<ToppingRow> oneOfThreeToppings(const std::string& topping, const std::string& raw, const std::string& alone,
                                           const std::string& first, const std::string& second, const std::string& all);

}  // namespace vantorel
