// Plates, and what toppings make of them.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/animator.h"
#include "engine/object.h"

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

}  // namespace vantorel
