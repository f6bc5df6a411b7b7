// Plates, and what toppings make of them.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/object.h"

namespace vantorel {

using PlateRow = std::vector<Ref<Animator>>;

/// One that is switched off, or about to be thrown away, is in no state.
bool isIn(const Ref<Animator>& plate, std::string_view state);
/// The first in this state; null: none is.
Animator* firstIn(const PlateRow&, std::string_view state);
/// An empty code leaves the plate's name.
void put(Animator& plate, const std::string& state, const std::string& code);
void clear(Animator& plate);

/// A plate in one of the states `from` becomes `to` and holds the dish `code`.
struct ToppingRow {
    std::vector<std::string> from;
    std::string to, code;
    std::string sound;  // a clip
    RECORD(ToppingRow, from, to, code, sound)
};
/// The first plate that a row fits takes the topping; its first fitting row counts. Null: no plate takes it.
Animator* addTopping(const PlateRow&, const std::vector<ToppingRow>&);

/// What `topping`, one of two, does to a plate whose food without any is in the state `raw`.
std::vector<ToppingRow> oneOfTwoToppings(const std::string& topping, const std::string& raw, const std::string& alone,
                                         const std::string& both);
/// The same for one of three. `first` and `second` are the dishes with one of the two others, in their order.
std::vector<ToppingRow> oneOfThreeToppings(const std::string& topping, const std::string& raw, const std::string& alone,
                                           const std::string& first, const std::string& second, const std::string& all);

}  // namespace vantorel
