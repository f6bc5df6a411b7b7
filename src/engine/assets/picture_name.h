// The name of a picture, looked up when it is first drawn.
#pragma once
#include <string>

#include "engine/data/describe.h"
#include "engine/draw/pictures.h"

namespace engine {

/// Use it like a text: `image.picture = "icon_coin"`. See Pictures::get for what a name can say.
class PictureName {
public:
    PictureName() = default;
    PictureName(const char* name) : name_(name) {}
    PictureName(std::string name) : name_(std::move(name)) {}

    const std::string& name() const { return name_; }
    bool empty() const { return name_.empty(); }
    bool operator==(const PictureName& other) const { return name_ == other.name_; }

    /// Null without a name; a name that no picture has is reported once.
    const Picture* get() const;
    /// The same picture in another state, when it has a group of that name: "pressed".
    PictureName in(const std::string& state) const;

private:
    std::string name_;
    mutable const Picture* found_ = nullptr;
    mutable bool searched_ = false;
};

template <>
struct Codec<PictureName> {
    static void read(const Data&, PictureName&, const Reading&);
    static Data write(const PictureName& value, Enums) { return value.name(); }
};

}  // namespace engine
