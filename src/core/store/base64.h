// Encodes bytes as text.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace vantorel {

std::string toBase64(std::string_view bytes);
std::optional<std::string> fromBase64(std::string_view text);  // nullopt when the text is not valid

// The variant for URLs and web tokens, without padding.
std::string toBase64Url(std::string_view bytes);
std::optional<std::string> fromBase64Url(std::string_view text);

}  // namespace vantorel
