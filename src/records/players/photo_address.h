// Which addresses may stand in a player's record as a photo.
#pragma once
#include <string_view>

#include "core/vantorel.h"

namespace vantorel {

/// Returns whether the photo lies with a sign-in provider. Any other host would learn the network address of everybody
/// who sees the player.
bool isPhotoAddress(std::string_view url);

}  // namespace vantorel
