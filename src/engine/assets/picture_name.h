// The name of a picture, looked up when it is first drawn.
#pragma once
#include <string>

#include "engine/data/describe.h"
#include "engine/draw/pictures.h"

namespace engine {

/// Use it like a string: `image.picture = "icon_coin"`. See Pictures::get for the syntax of names.
class PictureName {
public:
    PictureName() = default;
    PictureName(const char* name) : name_(name) {}
    PictureName(std::string name) : name_(std::move(name)) {}

    const std::string& name() const { return name_; }
    bool empty() const { return name_.empty(); }
    bool operator==(const PictureName& other) const { return name_ == other.name_; }

    /// Returns null for an empty or unknown name. An unknown name is reported once.
    const Picture* get() const;
    /// Returns the picture in a state such as "pressed", or this name if the picture has no such group.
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
