// The game's pictures, fonts and sounds. Each is created on first use. Pictures and sounds also come from packs.
#pragma once
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "engine/assets/asset_search.h"
#include "engine/draw/pictures.h"
#include "engine/draw/text.h"
#include "engine/sound/sounds.h"

namespace engine {

/// The Pictures of all asset roots, in the order of the search. A Picture is valid as long as the Game.
class PictureLibrary : Mortal {
public:
    PictureLibrary();

    const Picture& get(const std::string& name) { return sourceOf(name).get(name); }
    bool has(const std::string& name) { return sourceOf(name).has(name); }
    Pictures& builtIn() { return *order_.front()->pictures; }  // without those of packs

private:
    Pictures& sourceOf(const std::string& name);
    void updateOrder();

    struct Source {
        std::weak_ptr<const AssetRoot> root;
        std::unique_ptr<Pictures> pictures;
    };
    std::deque<Source> sources_;  // also those of replaced packs, whose pictures may still be shown
    std::vector<const Source*> order_;
};

PictureLibrary& pictures();
Fonts& fonts();
Sounds& sounds();

}  // namespace engine
