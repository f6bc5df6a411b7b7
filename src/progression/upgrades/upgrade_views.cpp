/*
 * Fills scene objects from an item's data and an upgrade level that counts from 0. Both Show
 * methods clamp a level past the end to the last entry, so a fully upgraded item keeps its final
 * picture and value. Neither stores the level, so callers must call Show again when it changes.
 */
#include "progression/upgrades/upgrade_views.h"

#include <algorithm>

#include "engine/loading/scenes.h"
#include "engine/ui/text.h"
#include "leveldata/truck_menu.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(UpgradePicture)
DEFINE_COMPONENT(UpgradeValue)

namespace {

const Colour Owned = Colour::hex(0x4A2030), Later = Colour::hex(0x8A4A3A), NextOutline = Colour::hex(0x1C5420);
constexpr float UsualSize = 52, NextSize = 66;

/// Returns the first dish that is served on the item, or null if the item is no plate.
const FoodItem* dishOn(const ItemMaster& item) {
    const TruckMenu* menu = item.type == UpgradeType::PLATE ? TruckMenu::Load(item.TruckNo) : nullptr;
    if (!menu) return nullptr;
    for (const FoodItem& dish : menu->dishes)
        if (std::ranges::count(dish.items, item.ItemID)) return &dish;
    return nullptr;
}

}  // namespace

void UpgradePicture::Show(const ItemMaster& item, int level, float alpha) {
    const auto& pictures = item.ItemUpgradeSprite;
    // An empty list needs its own case, because size() - 1 would wrap around.
    picture->picture = pictures.empty() ? PictureName() : pictures[std::min(size_t(level), pictures.size() - 1)];
    const FoodItem* served = dishOn(item);
    dish->object().setActive(served);
    if (served) dish->picture = served->picture;
    picture->colour.a = dish->colour.a = alpha;
}

void UpgradeValue::Show(const std::vector<int>& values, int level, const std::string& format) {
    const int last = int(values.size()) - 1;
    level = std::min(level, last);
    // Without values, last and level are both -1, so nothing is indexed here, and the return below
    // comes before the divisions by count.
    const bool isImproved = level < last && values[size_t(level)] != values[size_t(level) + 1];
    const bool isShown = last >= 0 && (isImproved || !onlyNext || level == last);
    object().setActive(isShown);
    if (!isShown) return;
    // For the values 6, 4, 2 at level 1, the full row has first 0 and count 3, while onlyNext has
    // first 1 and count 2.
    const int first = onlyNext ? level : 0, count = (onlyNext ? std::min(level + 1, last) : last) - first + 1;
    while (steps->childCount() < count)
        create("progression/upgrade_step", *steps, "Step-" + std::to_string(steps->childCount() + 1));

    // Steps are reused, so those left over from a longer list are switched off.
    for (int i = 0; i < steps->childCount(); i++) {
        Object& step = steps->child(i);
        step.setActive(i < count);
        if (i >= count) continue;
        const int shown = first + i;
        const bool isNext = isImproved && shown == level + 1;
        step.anchorMin.x = float(i) / float(count);
        step.anchorMax.x = float(i + 1) / float(count);
        step.need("Arrow").setActive(isNext);
        Text& amount = step.need("Amount").need<Text>();
        amount.text = filledIn(format, {std::to_string(values[size_t(shown)])});
        amount.fontSize = isNext ? NextSize : UsualSize;
        amount.colour = isNext ? Colour{} : shown <= level ? Owned : Later;
        amount.outline = isNext ? NextOutline : Colour{0, 0, 0, 0};
    }
    // Ends behind the current level's step: at 2/3 of the full row in the example above, or at 1/2
    // with onlyNext.
    fill->anchorMax.x = float(level - first + 1) / float(count);
}

}  // namespace vantorel
