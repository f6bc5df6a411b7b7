// An ordered list of callbacks, with which features join a sequence that an earlier module runs:
//
//     state<LevelWon>().add(LevelWonPlace::DishHarvest, *this, [this](const WonLevel& won) { count(won); });
#pragma once
#include <algorithm>
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/guard.h"
#include "engine/base/ref.h"

namespace vantorel {

/// An exception from a step is reported, and the other steps still run.
template <class Order, class... Args>
class Steps {
public:
    using Step = std::function<void(Args...)>;

    /// The step is removed when its owner dies. Steps of equal order run in the order in which they were added.
    void add(Order order, const Mortal& owner, Step step) { insert({order, true, &owner, std::move(step)}); }
    void add(Order order, Step step) { insert({order, false, nullptr, std::move(step)}); }  // for the whole run

    void run(Args... args) { run(Order{}, Order(~0u >> 1), args...); }
    void run(Order first, Order last, Args... args) {
        for (const Entry& entry : std::vector(entries_)) {
            if (entry.order < first || entry.order > last || (entry.owned && !entry.owner)) continue;
            guard("a feature's step", [&] { entry.step(args...); });
        }
    }

private:
    struct Entry {
        Order order;
        bool owned;
        Ref<const Mortal> owner;
        Step step;
    };
    void insert(Entry entry) {
        std::erase_if(entries_, [](const Entry& each) { return each.owned && !each.owner; });
        entries_.insert(std::ranges::upper_bound(entries_, entry.order, {}, &Entry::order), std::move(entry));
    }
    std::vector<Entry> entries_;
};

}  // namespace vantorel
