// Counts a shown number up or down:
//
//     countTo(*text, 0, coins, .7f, [text](double now) { text->text = std::to_string(std::lround(now)); }).realTime();
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/motion/tween.h"

namespace vantorel {

/// Shows each number on the way. It counts with doubles, because floats would round balances above 16 million.
inline Tween countTo(const Mortal& owner, double from, double to, float seconds, std::function<void(double)> show) {
    return change(owner, 0, 1, seconds,
                  [from, to, show = std::move(show)](float part) { show(from + (to - from) * double(part)); });
}

}  // namespace vantorel
