/*
 * Reads the buttons on the screen the way a player would, from pictures, texts and components
 * rather than from what a tap would do. buttonsOnScreen first collects the places that carry a
 * news mark, then fills in one ButtonLook for each usable button. readColour has to run before
 * readPrice, which needs the rank to recognise the paying button of a checkout.
 */
#include "playtest/days/button_look.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

#include "engine/scene/world.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/text_field.h"
#include "engine/view/hidden.h"
#include "shop/store/checkout_popup.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {
namespace {

// The parameter is unsigned because std::isdigit is undefined for negative values, which a plain
// char can have in text beyond ASCII.
bool isDigit(unsigned char letter) { return std::isdigit(letter); }

bool announcesNews(const Image& image) {
    const std::string& picture = image.picture.name();
    const std::string& id = image.object().id();
    return picture == "icon_hud#badge" || (picture == "panel_badge" && id == "Badge") ||
           (picture == "icon_mark#arrow" && id == "News");
}

/// Returns the first number on the button, or 0.
int numberOn(const Object& button) {
    // Reading stops at the first character that isn't a digit, so "$4.99" gives 4.
    for (const Text* text : button.allInChildren<Text>())
        if (const auto digit = std::ranges::find_if(text->text, isDigit); digit != text->text.end())
            return std::atoi(&*digit);
    return 0;
}

void readColour(ButtonLook& look, const std::string& picture) {
    using Rank = ButtonLook::Rank;
    if (picture.starts_with("button_play")) look.rank = Rank::LeadsOn;
    if (!picture.starts_with("button_primary")) return;
    // A '|' in the name marks a recoloured picture. "button_primary" alone is Main, and so is a
    // version with ">Gold", while one with "|" and ">Coral" is Side and also deletes.
    const bool isRecoloured = picture.find('|') != picture.npos, isGolden = picture.find(">Gold") != picture.npos;
    look.deletes = picture.find(">Coral") != picture.npos;
    look.rank = !isRecoloured || isGolden ? Rank::Main : Rank::Side;
}

void readPrice(ButtonLook& look, const Object& button) {
    using Price = ButtonLook::Price;
    for (const Image* image : button.allInChildren<Image>()) {
        const std::string& picture = image->picture.name();
        // A video icon wins over a coin or diamond found earlier, and counts even as the button's
        // own picture. Coins and diamonds count only on a child, and the first one found stays.
        if (picture.starts_with("icon_video")) look.price = Price::Ad;
        if (look.price != Price::Free || &image->object() == &button) continue;
        if (picture == "icon_diamond") look.price = Price::Diamonds;
        if (picture == "icon_coin") look.price = Price::Coins;
    }
    for (const SetInAppPrice* price : button.allInChildren<SetInAppPrice>())
        if (price->enabled()) look.price = Price::Money;
    // The amount comes from the popup's own price text here, not from the button.
    if (const auto* order = button.getInParents<CheckoutPopup>(); order && look.rank == ButtonLook::Rank::Main) {
        look.price = Price::Money;
        look.amount = numberOn(order->price->object());
        return;
    }
    if (look.price == Price::Free || look.price == Price::Ad) return;
    look.amount = numberOn(button);
    // Money is exempt, since a price of $0.99 also reads as 0.
    if (look.amount == 0 && look.price != Price::Money) look.price = Price::Free;  // it pays this, or costs nothing now
}

}  // namespace

std::vector<ButtonLook> buttonsOnScreen() {
    std::vector<const Object*> news;
    for (const Image* image : findAll<Image>())
        if (announcesNews(*image) && isShown(image->object())) news.push_back(image->object().parent());

    std::vector<ButtonLook> buttons;
    for (const Pressable* pressable : findAll<Pressable>()) {
        Object& object = pressable->object();
        if (!pressable->enabled() || !pressable->interactable || !isShown(object)) continue;
        ButtonLook look{.object = &object};
        look.path = object.path();
        // "Row12/Buy" and "Row3/Buy" both become "Row/Buy".
        std::erase_if(look.path, isDigit);
        look.closes = dynamic_cast<const PopupCloseButton*>(pressable);
        look.isField = dynamic_cast<const TextField*>(pressable);
        if (const Image* image = object.get<Image>()) readColour(look, image->picture.name());
        readPrice(look, object);
        // The test goes both ways: the mark may sit within the button, or next to it under a
        // shared parent. In the second case, every button under that parent has news.
        look.hasNews = std::ranges::any_of(
            news, [&](const Object* place) { return place->isInside(object) || object.isInside(*place); });
        buttons.push_back(std::move(look));
    }
    return buttons;
}

}  // namespace vantorel
