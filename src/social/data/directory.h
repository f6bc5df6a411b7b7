// The players or teams that the game has loaded, by id and in an order.
#pragma once
#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/vantorel.h"

namespace vantorel {

/// Sorts by an integer, the highest first. Equal items keep their order.
template <class Item>
void sortBestFirst(std::vector<Item>& items, const auto& score) {
    std::vector<std::pair<int64_t, size_t>> order;
    for (size_t i = 0; i < items.size(); i++) order.emplace_back(-int64_t(score(items[i])), i);
    std::ranges::sort(order);
    std::vector<Item> sorted;
    for (const auto& [negative, i] : order) sorted.push_back(std::move(items[i]));
    items = std::move(sorted);
}

/// Puts those who are shown first, in the order of `shown`. Otherwise a player could change the own level or time when
/// somebody is about to tap a row, and another one would be under the finger.
template <class Record>
void keepPlaces(std::vector<std::shared_ptr<Record>>& fresh, const std::vector<std::shared_ptr<Record>>& shown) {
    sortBestFirst(fresh, [&](const auto& record) {
        return shown.end() - std::ranges::find(shown, record->ID, [](const auto& each) { return each->ID; });
    });
}

template <class Record>
class Directory {
public:
    using Shared = std::shared_ptr<Record>;

    /// Returns null if the id isn't loaded.
    Shared find(const std::string& id) const {
        const auto found = places_.find(id);
        return found == places_.end() ? nullptr : entries_[found->second].record;
    }
    bool has(const std::string& id) const { return places_.contains(id); }
    size_t size() const { return entries_.size(); }

    /// A known id keeps its place, and a new one comes last.
    void put(const std::string& id, Shared record) {
        const auto [place, isNew] = places_.try_emplace(id, entries_.size());
        if (isNew)
            entries_.push_back({id, std::move(record)});
        else
            entries_[place->second].record = std::move(record);
    }
    void remove(const std::string& id) {
        if (std::erase_if(entries_, [&](const Entry& entry) { return entry.id == id; })) indexPlaces();
    }
    void sortDescending(int Record::* number) {
        sortBestFirst(entries_, [&](const Entry& entry) { return entry.record.get()->*number; });
        indexPlaces();
    }

    /// Returns the records in order. The copy stays valid while players and teams arrive.
    std::vector<Shared> all() const {
        std::vector<Shared> records;
        for (const Entry& entry : entries_) records.push_back(entry.record);
        return records;
    }

private:
    struct Entry {
        std::string id;
        Shared record;
    };
    void indexPlaces() {
        places_.clear();
        for (size_t i = 0; i < entries_.size(); i++) places_[entries_[i].id] = i;
    }

    std::vector<Entry> entries_;
    std::unordered_map<std::string, size_t> places_;
};

}  // namespace vantorel
