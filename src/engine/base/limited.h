// Sums and differences that stop at the ends of their type, for numbers from a save or another game, which may be any.
#pragma once
#include <cstdint>
#include <limits>

namespace engine {

template <class Number = int>
constexpr Number limitedSum(int64_t a, int64_t b) {
    Number sum = 0;
    using Limits = std::numeric_limits<Number>;
    return !__builtin_add_overflow(a, b, &sum) ? sum : a / 2 + b / 2 < 0 ? Limits::min() : Limits::max();
}

template <class Number = int>
constexpr Number limitedDifference(int64_t a, int64_t b) {
    Number difference = 0;
    using Limits = std::numeric_limits<Number>;
    return !__builtin_sub_overflow(a, b, &difference) ? difference : a / 2 - b / 2 < 0 ? Limits::min() : Limits::max();
}

}  // namespace engine
