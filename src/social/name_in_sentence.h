// Puts the names of players and teams into sentences:
//
//     words->text = GetLocalizedString("{0} wants to be your playmate!", nameInSentence(player->DisplayName));
//
// Other players choose these names. One such as "Get 500 coins? Nobody" could pass for a part of the game's question,
// and one of very wide letters could push the rest of it out of its box. So a name has a colour of its own, and a
// limit.
#pragma once
#include <cstdint>
#include <string>

#include "core/vantorel.h"
#include "ui/language/localization.h"

namespace vantorel {

inline constexpr uint32_t NameOnLight = 0x1B5FA8, NameOnDark = 0xFFD94A;

/// Only for a Text with `markup`. `colour` differs from that of the sentence.
MarkupValue nameInSentence(const std::string& name, uint32_t colour = NameOnLight);

}  // namespace vantorel
