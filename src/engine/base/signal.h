// A signal calls its listeners when it is raised.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/base/guard.h"
#include "engine/base/ref.h"

namespace engine {

/// A listener is removed when its owner is destroyed. Listeners run in the order in which they were added; one that
/// throws is reported and the rest still run. It is safe to call `listen` and `leave` while the signal is being raised.
template <class... Args>
class Signal {
public:
    using Listener = std::function<void(Args...)>;

    void listen(const Mortal& owner, Listener listener) {
        entries_.push_back(std::make_shared<Entry>(&owner, true, std::move(listener)));
    }
    void listen(Listener listener) { entries_.push_back(std::make_shared<Entry>(nullptr, false, std::move(listener))); }
    void leave(const Mortal& owner) {
        std::erase_if(entries_, [&](const auto& entry) {
            if (!entry->owned || entry->owner != &owner) return false;
            entry->listener = nullptr;
            return true;
        });
    }
    void clear() {
        for (const auto& entry : entries_) entry->listener = nullptr;
        entries_.clear();
    }
    bool hasListeners() const {
        for (const auto& entry : entries_)
            if (!entry->owned || entry->owner) return true;
        return false;
    }

    void raise(Args... args) {
        std::erase_if(entries_, [](const auto& entry) { return entry->owned && !entry->owner; });
        for (const auto& entry : std::vector(entries_)) {
            if (!entry->listener || (entry->owned && !entry->owner)) continue;
            guard("a signal's listener", [&] { Listener(entry->listener)(args...); });
        }
    }

private:
    struct Entry {
        Entry(const Mortal* o, bool isOwned, Listener l) : owner(o), owned(isOwned), listener(std::move(l)) {}
        Ref<const Mortal> owner;
        bool owned;
        Listener listener;
    };
    std::vector<std::shared_ptr<Entry>> entries_;
};

}  // namespace engine
