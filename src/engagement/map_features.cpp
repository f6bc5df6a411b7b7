/*
 * Holds the table of map features and lets each button follow its entry. Features are added under
 * unique names; on the map, a MapFeatureButton looks its entry up on every update, so lock, label
 * and dot follow the entry's functions without signals.
 */
#include "engagement/map_features.h"

#include <stdexcept>
#include <utility>

#include "engine/scene/game.h"
#include "engine/ui/text.h"
#include "progression/map/level_screen_bottom_notification_setter.h"

namespace vantorel {

DEFINE_COMPONENT(MapFeatureButton)

void MapFeatures::add(const std::string& name, MapFeature feature) {
    if (!features_.emplace(name, std::move(feature)).second)
        throw std::logic_error("the map already has the feature " + name);
}

const MapFeature* MapFeatures::find(const std::string& name) const {
    const auto found = features_.find(name);
    return found == features_.end() ? nullptr : &found->second;
}

void MapFeatureButton::onStart() {
    dot_ = button->find("Dot");
    if (const auto& dots = LevelScreenBottomNotificationSetter::instance; dots && dot_) dots->watch(*dot_);
    // arrived runs before the first update, so that the dot already reflects what it has changed.
    if (const MapFeature* entry = state<MapFeatures>().find(feature); entry && entry->arrived) entry->arrived();
    onUpdate(0);
}

void MapFeatureButton::onUpdate(float) {
    const MapFeature* entry = state<MapFeatures>().find(feature);
    const bool isUnlocked = entry && (!entry->isUnlocked || entry->isUnlocked());
    button->setActive(isUnlocked);
    if (!isUnlocked) return;
    if (entry->label)
        if (Object* label = button->find("Slot/Label")) label->need<Text>().text = entry->label();
    const bool hasPrize = entry->hasPrize && entry->hasPrize();
    // The notifications are checked again only when the dot switches, not on every update.
    if (!dot_ || dot_->active() == hasPrize) return;
    dot_->setActive(hasPrize);
    if (const auto& dots = LevelScreenBottomNotificationSetter::instance) dots->CheckForNotification();
}

}  // namespace vantorel
