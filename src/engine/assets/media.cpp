/*
 * Creates the shared pictures, fonts and sounds and keeps the first and last in step with the
 * mounted packs. OwnSounds and PictureLibrary listen to AssetSearch::changed and rebuild their
 * lists of folders or sources. A picture request then goes through sourceOf, which picks the first
 * source that has the file.
 */
#include "engine/assets/media.h"

#include <algorithm>

#include "engine/scene/game.h"

namespace engine {

namespace {
struct OwnFonts {
    Fonts all{(game().options.assets / "fonts").string()};
};
struct OwnSounds : Mortal {
    Sounds all{game().options.sounds.string(), game().options.silent};

    OwnSounds() {
        state<AssetSearch>().changed.listen(*this, [this] { usePacks(); });
        // Packs mounted before the first use of sounds raised their signal too early to be heard
        // here.
        usePacks();
    }
    void usePacks() {
        std::vector<std::filesystem::path> folders;
        for (const AssetSearch::Root& root : state<AssetSearch>().roots())
            if (root->sounds != game().options.sounds) folders.push_back(root->sounds);
        all.setExtraFolders(folders);
    }
};
}  // namespace

PictureLibrary::PictureLibrary() {
    state<AssetSearch>().changed.listen(*this, [this] { updateOrder(); });
    updateOrder();
}

void PictureLibrary::updateOrder() {
    order_.clear();
    for (const AssetSearch::Root& root : state<AssetSearch>().roots()) {
        // A root that is still mounted keeps its Pictures. The lock of a destroyed root is null
        // and matches none of the current ones.
        const auto known = std::ranges::find(sources_, root, [](const Source& each) { return each.root.lock(); });
        // order_ points into sources_, which works because a deque doesn't move its elements when
        // one is added at the end.
        order_.push_back(known != sources_.end() ? &*known
                                                 : &sources_.emplace_back(root, std::make_unique<Pictures>(
                                                                                    (root->folder / "art").string())));
    }
}

Pictures& PictureLibrary::sourceOf(const std::string& name) {
    if (order_.size() > 1) {
        // Only the file part decides the source: "chef#happy|red" is looked up as "chef".
        const std::string file = name.substr(0, name.find_first_of("#|"));
        for (const Source* source : order_) {
            if (!source->pictures->has(file)) continue;
            if (source != order_.front()) state<AssetSearch>().packUsed.raise(*source->root.lock());
            return *source->pictures;
        }
    }
    // With no packs, or when no source has the file, the game's own Pictures deal with the name.
    return builtIn();
}

PictureLibrary& pictures() { return state<PictureLibrary>(); }
Fonts& fonts() { return state<OwnFonts>().all; }
Sounds& sounds() { return state<OwnSounds>().all; }

}  // namespace engine
