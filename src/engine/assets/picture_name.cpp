/*
 * Resolves picture names when they are needed and remembers the outcome in the name object.
 * Pictures made at run time come before those from asset files.
 */
#include "engine/assets/picture_name.h"

#include "engine/assets/bitmaps.h"
#include "engine/assets/media.h"
#include "engine/base/guard.h"
#include "engine/scene/game.h"

namespace engine {

const Picture* PictureName::get() const {
    if (searched_ || name_.empty()) return found_;
    // Set before the search, so a name that fails isn't searched and reported again at each draw.
    searched_ = true;
    found_ = state<Bitmaps>().find(name_);
    if (!found_) guard("picture '" + name_ + "'", [&] { found_ = &pictures().get(name_); });
    return found_;
}

PictureName PictureName::in(const std::string& state) const {
    size_t groups = name_.find_first_of("#|"), colours = name_.find('|');
    // Replaces the group and keeps the colours: "button#idle|red" in the state "pressed" becomes
    // "button#pressed|red".
    std::string other = name_.substr(0, groups) + "#" + state;
    if (colours != std::string::npos) other += name_.substr(colours);
    return !name_.empty() && pictures().has(other) ? PictureName(other) : *this;
}

void Codec<PictureName>::read(const Data& data, PictureName& value, const Reading& how) {
    value = data.asText();
    // Only a thorough reading looks the picture up; otherwise an unknown name shows up at the
    // first get().
    if (how.thorough && !value.empty() && !pictures().has(value.name()))
        throw DataError("there is no picture '" + value.name() + "'");
}

}  // namespace engine
