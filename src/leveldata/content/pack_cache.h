// The packs on this device. Their files are found like the game's own assets. docs/content.md describes packs.
//
//     if (!state<PackCache>().has("buildevent") && !co_await state<PackCache>().download("buildevent")) co_return;
#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>

#include "engine/base/signal.h"
#include "engine/scene/setting.h"
#include "leveldata/content/content_server.h"
#include "leveldata/content/pack_archive.h"

namespace vantorel {

inline const Setting<bool> IsLoadBundleFromLocal("content.IsLoadBundleFromLocal", false,
                                                 "Reads packs from content/packs instead of downloading them.");

/// Returns the name of the pack at this address.
inline std::string packAt(const std::string& url) { return url.substr(url.rfind('/') + 1); }

/// Get it with state<PackCache>().
class PackCache : public Mortal {
public:
    /// Mounts the cached packs, after it has repaired what a killed process left. Call it before any download.
    void mountAll();

    bool has(const std::string& name) const;
    /// Returns size and hash of a pack that the build made, or null. It needs no network.
    const PackInfo* published(const std::string& name);

    /// Downloads, checks and mounts a pack. A cached one stays in use until the new one is complete. A second call for
    /// a pack that is on its way returns the same transfer.
    Transfer download(const std::string& name);
    /// Raised with the pack's name in the frame in which a download is mounted.
    Signal<const std::string&> installed;
    /// Deletes a cached pack. An update does not need this.
    void remove(const std::string& name);
    /// Deletes the pack that a broken file comes from, if any. The player is then offered the download again.
    void removeSourceOf(const std::string& file);
    void clear();

private:
    Routine install(std::string name, Transfer);

    std::map<std::string, Transfer> running_;
    std::optional<std::string> listBase_;  // the base for which list_ was read
    PackList list_;
};

/// Mounts the sources of all packs, for tools and checks that work on every truck.
void usePackSources();

}  // namespace vantorel
