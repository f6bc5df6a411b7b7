// A name for bytes from outside. Nobody can find other bytes with the same one, as anybody can for std::hash.
#pragma once
#include <string>
#include <string_view>

namespace engine {

std::string sha256(std::string_view bytes);  // as 64 lower-case digits

}  // namespace engine
