// The caches of Fonts, shared by text layout and text drawing.
#pragma once
#include <unordered_map>

#include "engine/draw/atlas.h"
#include "engine/draw/font_library.h"
#include "engine/draw/markup.h"
#include "engine/draw/text.h"
#include "engine/draw/word_breaks.h"

namespace engine {

struct TextBlock::Glyphs {
    struct Glyph {
        const Cluster* cluster;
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
    using LayoutCache = std::unordered_map<LayoutKey, TextBlock, Hash>;

    /// A cluster in the atlas, at one size and outline width.
    struct Drawn {
        AtlasRegion region;
        Vec2 offset, size;  // in pixels
    };

    explicit Store(const std::string& folder)
        : library(folder), wordBreaks(std::filesystem::path(folder) / "whole_words") {}

    FontLibrary library;
    WordBreaks wordBreaks;
    LayoutCache recent, older;  // when `recent` is full it replaces `older`, which evicts unused layouts
    std::unordered_map<uint64_t, Drawn> drawn;
    Markup markup;
};

}  // namespace engine
