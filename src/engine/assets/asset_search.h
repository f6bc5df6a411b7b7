// The order in which assets are searched: the game's own files, then the mounted packs by name.
#pragma once
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/signal.h"
#include "engine/scene/game.h"

namespace engine {

/// A place that assets come from. A pack's root is destroyed when the pack is replaced or unmounted.
struct AssetRoot {
    std::filesystem::path folder;  // laid out like assets/
    std::filesystem::path sounds;  // the rendered sound files

    bool has(const std::string& file) const;
};

/// Returns whether this is the folder of a pack, whose files may be hostile.
inline bool isPack(const std::filesystem::path& folder) { return folder != game().options.assets; }

/// Get it with state<AssetSearch>(). File names are relative paths such as "art/chef.svg".
class AssetSearch {
public:
    using Root = std::shared_ptr<const AssetRoot>;

    AssetSearch();

    /// Adds a pack, or replaces the one of that name. What was cached from the old one is read again when it is next
    /// asked for, and references to the old values stay valid.
    void mount(const std::string& pack, AssetRoot);
    void unmount(const std::string& pack);
    Signal<> changed;                           // raised after both
    mutable Signal<const AssetRoot&> packUsed;  // raised before a file of a pack is read

    Root pack(const std::string& name) const;  // null when it is not mounted
    std::vector<Root> roots() const;           // in the order of the search
    /// Returns the first root that has the file or the other one, or the game's own when none has. Scenes come only
    /// from there, because one that can't be built keeps the game from starting.
    Root rootOf(const std::string& file, const std::string& other = {}) const;
    bool has(const std::string& file) const { return rootOf(file)->has(file); }

private:
    Root own_;
    std::map<std::string, Root> packs_;
};

/// Caches what was made from asset files, for as long as their root is mounted.
template <class T>
class AssetCache {
public:
    /// Returns the cached value, or that of `load(folder)` for the folder that has the file. The reference stays valid
    /// as long as the cache.
    template <class Load>
    const T& get(const std::string& file, Load load) {
        if (const T* known = find(file)) return *known;
        const AssetSearch::Root root = state<AssetSearch>().rootOf(file);
        const T& value = *values_.emplace_back(std::make_unique<T>(load(root->folder)));
        entries_[file] = {root, &value};
        return value;
    }
    const T* find(const std::string& file) const {
        const auto found = entries_.find(file);
        return found == entries_.end() || found->second.root.expired() ? nullptr : found->second.value;
    }

private:
    struct Entry {
        std::weak_ptr<const AssetRoot> root;
        const T* value = nullptr;
    };
    std::map<std::string, Entry> entries_;
    std::vector<std::unique_ptr<T>> values_;
};

}  // namespace engine
