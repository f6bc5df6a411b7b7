// A cache that forgets what was not used lately, because other players can write new texts without end:
//
//     const auto [height, isNew] = heights.findOrAdd(text);
//     if (isNew) height = measure(text);
#pragma once
#include <cstddef>
#include <functional>
#include <unordered_map>
#include <utility>

namespace engine {

/// Keeps the last `most` keys that were asked for, and up to as many older ones.
template <class Key, class Value, class Hash = std::hash<Key>>
class RecentCache {
public:
    explicit RecentCache(size_t most) : most_(most) {}

    /// Returns the key's value, and whether the key is new. The value stays valid during the next `most` calls.
    std::pair<Value&, bool> findOrAdd(Key key) {
        if (const auto known = recent_.find(key); known != recent_.end()) return {known->second, false};
        auto known = older_.extract(key);
        if (recent_.size() >= most_) older_ = std::exchange(recent_, {});
        if (known) return {recent_.insert(std::move(known)).position->second, false};
        return {recent_[std::move(key)], true};
    }
    void clear() { recent_.clear(), older_.clear(); }

private:
    using Entries = std::unordered_map<Key, Value, Hash>;
    size_t most_;
    Entries recent_, older_;  // when `recent_` is full, it replaces `older_`
};

}  // namespace engine
