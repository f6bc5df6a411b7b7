/*
 * Keeps pictures made at run time under names derived from a digest of their content, so equal
 * content is found again instead of being stored twice. add decodes on the thread pool and answers
 * later, addSvg registers its text at once, and both fill the map that find reads.
 */
#include "engine/assets/bitmaps.h"

#include <memory>
#include <optional>
#include <utility>

#include "engine/base/digest.h"
#include "engine/base/thread_pool.h"
#include "engine/draw/bitmap.h"
#include "engine/draw/raster.h"
#include "engine/scene/game.h"

namespace engine {

namespace {

std::string nameOf(const std::string& bytes) { return "bitmap:" + sha256(bytes); }

}  // namespace

Answer<PictureName> Bitmaps::add(std::string bytes, int longestSide, int longestKept) {
    // The kept size is part of the name, because the same bytes kept at 256 and at 1024 pixels are
    // different pictures.
    const std::string name = nameOf(bytes) + " " + std::to_string(longestKept);
    if (pictures_.contains(name)) return Answer<PictureName>(name);
    const Answer<PictureName> answer;
    // Shared by both calls below: the first fills it on the pool, the second reads the result.
    const auto picture = std::make_shared<std::optional<Picture>>();
    state<ThreadPool>().run(
        [=, file = std::move(bytes)] { *picture = bitmapPicture(name, file, longestSide, longestKept); },
        [=, this] {
            // If two equal calls were decoding at once, emplace keeps the first picture, so
            // pointers from find() stay valid.
            if (*picture) pictures_.emplace(name, **picture);
            answer.give(*picture ? name : "");
        });
    return answer;
}

PictureName Bitmaps::addSvg(const std::string& svg, Vec2 size) {
    const std::string name = nameOf(svg);
    if (pictures_.contains(name)) return name;
    auto source = std::make_shared<Picture::Source>();
    source->name = name;
    source->svg = svg;
    source->size = size;
    source->sliced = false;
    pictures_.emplace(name, Picture{name, size, {}, false, source});
    return name;
}

const Picture* Bitmaps::find(const std::string& name) const {
    const auto found = pictures_.find(name);
    return found == pictures_.end() ? nullptr : &found->second;
}

}  // namespace engine
