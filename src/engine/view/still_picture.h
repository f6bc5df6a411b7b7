// Turns what an object and its children show into one picture, for a background that doesn't change any more. One large
// picture is drawn much faster than many that overlap.
//
//     sprite.picture = stillPicture(street, {{-12.12f, -5.4f}, {12.12f, 5.4f}});
#pragma once
#include "engine/assets/picture_name.h"
#include "engine/base/math.h"

namespace engine {

class Object;

/// Records this area of the world. Texts, particles, clips and the tint of pictures are left out, except for their
/// opacity. What a picture file draws beyond its viewBox becomes visible. The result lasts for the run.
PictureName stillPicture(Object& top, const Box& area);

}  // namespace engine
