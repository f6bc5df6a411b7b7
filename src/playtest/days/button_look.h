// What a player can tell from the look of a button: what it costs, and whether it asks for attention.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/button.h"

namespace vantorel {

struct ButtonLook {
    enum class Price { Free, Ad, Coins, Diamonds, Money };
    /// A card or an icon; violet or teal; green or gold; the large one that leads on.
    enum class Rank { Plain, Side, Main, LeadsOn };

    Ref<Object> object;
    Rank rank = Rank::Plain;
    Price price = Price::Free;
    int amount = 0;         // of coins, diamonds or dollars, rounded down
    bool closes = false;    // the cross of a popup
    bool deletes = false;   // coral
    bool isField = false;   // for a text
    bool hasNews = false;   // a dot or an arrow on it, or beside it
    std::string path = {};  // without the numbers, so that the rows of a list have the same one
};

/// Returns every button that is switched on, whether or not a tap would reach it.
std::vector<ButtonLook> buttonsOnScreen();

}  // namespace vantorel
