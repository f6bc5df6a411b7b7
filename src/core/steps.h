// Features take part in what an earlier room does, each at its place in a fixed order:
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

/// One that throws is reported, and the others still run.
template <class Order, class... Args>
class Steps {
public:
    using Step = std::function<void(Args...)>;

    /// Ends with its owner. At the same place they run in the order in which they came.
    void add(Order place, const Mortal& owner, Step step) { insert({place, true, &owner, std::move(step)}); }
    void add(Order place, Step step) { insert({place, false, nullptr, std::move(step)}); }  // for the whole run

    void run(Args... args) { run(Order{}, Order(~0u >> 1), args...); }
    void run(Order first, Order last, Args... args) {
        for (const Entry& entry : std::vector(entries_)) {
            if (entry.place < first || entry.place > last || (entry.owned && !entry.owner)) continue;
            guard("a feature's step", [&] { entry.step(args...); });
        }
    }

private:
    struct Entry {
        Order place;
        bool owned;
        Ref<const Mortal> owner;
        Step step;
    };
    void insert(Entry entry) {
        std::erase_if(entries_, [](const Entry& each) { return each.owned && !each.owner; });
        entries_.insert(std::ranges::upper_bound(entries_, entry.place, {}, &Entry::place), std::move(entry));
    }
    std::vector<Entry> entries_;
};

}  // namespace vantorel
