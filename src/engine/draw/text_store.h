// The caches of Fonts, shared by text layout and text drawing.
#pragma once
#include "engine/base/recent_cache.h"
#include "engine/draw/atlas.h"
#include "engine/draw/font_library.h"
#include "engine/draw/markup.h"
#include "engine/draw/text.h"
#include "engine/draw/word_breaks.h"

namespace engine {

struct TextBlock::Glyphs {
    struct Glyph {
        SharedCluster cluster;
        Vec2 pen;  // on the baseline, from the upper left corner of the box, y down
        float size;
        Colour colour;
    };
    struct Sprite {
        std::string name;
        Box area;  // y down
    };
    std::vector<Glyph> glyphs;
    std::vector<Sprite> sprites;
    Colour outline, shadowColour;
    float outlineWidth = 0;
    Vec2 shadow;
};

struct Fonts::Store {
    struct LayoutKey {
        std::string text;
        TextStyle style;
        Vec2 box;
        bool operator==(const LayoutKey&) const = default;
    };
    struct Hash {
        size_t operator()(const LayoutKey&) const;
    };

    /// A cluster in the atlas, at one size and outline width.
    struct Drawn {
        AtlasRegion region;
        Vec2 offset, size;  // in pixels
    };

    explicit Store(const std::string& folder)
        : library(folder), wordBreaks(std::filesystem::path(folder) / "whole_words") {}

    FontLibrary library;
    WordBreaks wordBreaks;
    RecentCache<LayoutKey, TextBlock, Hash> layouts{1000};
    RecentCache<uint64_t, Drawn> drawn{50'000};
    Markup markup;
};

}  // namespace engine
