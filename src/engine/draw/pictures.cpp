/*
 * Turns a picture's name into a Picture whose SVG text shows the chosen groups in the chosen
 * colours. Store::find splits the name at '#' and '|', reads the file once, then passes a copy of
 * its text through withGroups and exchangeColours. Files and finished pictures stay in two maps,
 * so a known name costs one lookup, and a file that couldn't be read isn't tried again. Nothing is
 * rasterised here; the Source carries the finished text, its size and its resolution.
 */
#include "engine/draw/pictures.h"

#include <cctype>
#include <map>
#include <optional>
#include <sstream>
#include <stdexcept>
#include <unordered_map>

#include "engine/base/guard.h"
#include "engine/draw/named_colours.h"
#include "engine/draw/raster.h"
#include "engine/platform/asset_path.h"
#include "engine/platform/storage.h"

namespace engine {

namespace {

struct File {
    std::string svg;
    Vec2 size;
    Box slice;
    bool sliced = false;
    std::string views;  // " name=group+group name=group "
    std::string soft;   // " name name ": the views that look the same at half the resolution
};

// Looks within the root tag alone and returns an empty text for a missing attribute. The space
// before the name keeps "slice" from matching inside "data-slice".
std::string rootAttribute(const std::string& svg, const std::string& name) {
    size_t start = svg.find("<svg"), end = svg.find('>', start), at = svg.find(" " + name + "=\"", start);
    if (start == std::string::npos || at >= end) return "";
    at += name.size() + 3;
    return svg.substr(at, svg.find('"', at) - at);
}

std::optional<File> read(const std::string& path) {
    File file;
    if (!readFile(path, file.svg)) return {};
    float x, y;
    std::istringstream box(rootAttribute(file.svg, "viewBox"));
    if (!(box >> x >> y >> file.size.x >> file.size.y) || file.size.x <= 0 || file.size.y <= 0)
        throw std::runtime_error("picture without a viewBox: " + path);
    float left, top, right, bottom;
    std::istringstream margins(rootAttribute(file.svg, "data-slice"));
    if (margins >> left >> top >> right >> bottom) {
        // The attribute lists left, top, right and bottom, so "10 20 30 40" becomes min (10, 40)
        // and max (30, 20). With fewer than four numbers the picture stays unsliced.
        file.slice = {{left, bottom}, {right, top}};
        file.sliced = true;
    }
    // The spaces at both ends let a search for " idle=" or " idle " match whole names, the first
    // and the last one too.
    file.views = " " + rootAttribute(file.svg, "data-views") + " ";
    file.soft = " " + rootAttribute(file.svg, "data-soft") + " ";
    return file;
}

/// Hides all named groups but those in `wanted`, "a+b". Empty when one of them doesn't exist.
std::string withGroups(const std::string& svg, const std::string& wanted) {
    const std::string group = "<g id=\"", hidden = " display=\"none\"", list = "+" + wanted + "+";
    std::string result;
    // The number of wanted names: "+a+b+" has three plus signs, so two groups are still to be
    // found.
    long missing = std::count(list.begin(), list.end(), '+') - 1;
    size_t done = 0;
    for (size_t at; (at = svg.find(group, done)) != std::string::npos;) {
        size_t name = at + group.size(), quote = svg.find('"', name), end = svg.find('>', quote);
        if (end == std::string::npos) break;
        std::string tag = svg.substr(at, end - at);
        // Removed first, so that a group hidden in the file can be shown and no tag gets the
        // attribute twice.
        if (size_t old = tag.find(hidden); old != std::string::npos) tag.erase(old, hidden.size());
        if (list.find("+" + svg.substr(name, quote - name) + "+") == std::string::npos)
            tag += hidden;
        else
            missing--;
        result.append(svg, done, at - done).append(tag);
        done = end;
    }
    return missing > 0 ? "" : result.append(svg, done);
}

/// "C98A5E>FFE0C0,AE6C42>FBC49A" or "Coral>Violet": replaces all at once, so that two colours can be swapped. A later
/// entry wins.
void exchangeColours(std::string& svg, const std::string& list) {
    std::map<std::string, std::string> exchange;
    std::istringstream pairs(list);
    for (std::string pair; std::getline(pairs, pair, ',');) {
        const size_t arrow = std::min(pair.find('>'), pair.size());
        const std::string from = pair.substr(0, arrow), to = pair.substr(std::min(arrow + 1, pair.size()));
        const auto *row = NamedColours::find(from), *other = NamedColours::find(to);
        // Two known rows are paired entry by entry as far as the shorter one goes. Otherwise both
        // sides have to be six characters long.
        if (row && other)
            for (size_t i = 0; i < std::min(row->size(), other->size()); i++) exchange[(*row)[i]] = (*other)[i];
        else if (from.size() == 6 && to.size() == 6)
            exchange[from] = to;
        else
            throw std::runtime_error("not an exchange of colours: " + pair);
    }
    // Colours are put in upper case for the lookup, so the keys must be in upper case too. One
    // pass looks at each '#' once: with "AAAAAA>BBBBBB,BBBBBB>AAAAAA" an AAAAAA becomes BBBBBB and
    // isn't changed back.
    for (size_t at = 0; (at = svg.find('#', at)) != std::string::npos; at++) {
        std::string colour = svg.substr(at + 1, 6);
        for (char& c : colour) c = char(std::toupper(static_cast<unsigned char>(c)));
        if (auto found = exchange.find(colour); found != exchange.end()) svg.replace(at + 1, 6, found->second);
    }
}

}  // namespace

struct Pictures::Store {
    std::string folder;
    const std::shared_ptr<DrawingTime> slowTime = std::make_shared<DrawingTime>();
    std::unordered_map<std::string, std::optional<File>> files;
    std::unordered_map<std::string, Picture> pictures;

    // Returns null for an unknown file or group. The map's elements stay in place when it grows,
    // so the pointers last as long as the store.
    const Picture* find(const std::string& name) {
        if (auto known = pictures.find(name); known != pictures.end()) return &known->second;
        size_t bar = name.find('|'), hash = name.find('#');
        std::string fileName = name.substr(0, std::min(bar, hash));
        if (!isAssetName(fileName)) return nullptr;
        auto entry = files.find(fileName);
        if (entry == files.end()) {
            // Entered before the read, so that the entry stays empty if the read throws.
            entry = files.emplace(fileName, std::nullopt).first;  // a broken file is missing
            guard("the picture " + fileName, [&] { entry->second = read(folder + "/" + fileName + ".svg"); });
        }
        if (!entry->second) return nullptr;
        const File& file = *entry->second;

        std::string svg = file.svg;
        bool soft = false;
        // A '#' after the bar belongs to the colours. In "customer_man#idle|C98A5E>FFE0C0" hash is
        // 12 and bar is 17, which leaves 17 - 12 - 1 = 4 characters: "idle".
        if (hash < bar) {
            std::string groups = name.substr(hash + 1, bar == std::string::npos ? bar : bar - hash - 1);
            // Looked up under the name as given, before a view is replaced by its groups.
            soft = file.soft.find(" " + groups + " ") != std::string::npos;
            if (size_t view = file.views.find(" " + groups + "="); view != std::string::npos) {
                // Skips the leading space and the equals sign: in " idle=base+arm " the groups
                // start at 0 + 4 + 2 = 6.
                view += groups.size() + 2;
                groups = file.views.substr(view, file.views.find(' ', view) - view);
            }
            svg = withGroups(svg, groups);
            if (svg.empty()) return nullptr;
        }
        if (bar != std::string::npos) exchangeColours(svg, name.substr(bar + 1));

        auto source = std::make_shared<Picture::Source>();
        source->name = name;
        source->svg = std::move(svg);
        source->size = file.size;
        source->sliced = file.sliced;
        source->slowTime = slowTime;
        source->resolution = soft ? .5f : 1;
        return &pictures.emplace(name, Picture{name, file.size, file.slice, file.sliced, source}).first->second;
    }
};

Pictures::Pictures(std::string folder) : store_(std::make_unique<Store>()) { store_->folder = std::move(folder); }

// Defined here because the unique_ptr can delete a Store only where that type is complete.
Pictures::~Pictures() = default;

const Picture& Pictures::get(const std::string& name) {
    if (const Picture* picture = store_->find(name)) return *picture;
    throw std::runtime_error("no picture " + name);
}

bool Pictures::has(const std::string& name) { return store_->find(name) != nullptr; }

}  // namespace engine
