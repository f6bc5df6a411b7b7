// The daily features on the map. Each has a button beside it, and a dot shows when something waits. A feature enters
// itself in its start function:
//
//     state<MapFeatures>().add("DailyGift", {.hasPrize = isGiftWaiting, .label = [] { return timeToNextGift(); }});
//
// An additions file has the button, and connects it with the entry:
//
//     <add to="LevelScene/Hud/Right">
//         <object id="DailyGift" template="ui/side_button"><SideButton order="4" colour="Gold"/>...</object>
//     </add>
//     <add to="LevelScene"><object id="DailyGiftEntry"><MapFeatureButton feature="DailyGift"
//     button="/Hud/Right/DailyGift"/></object></add>
#pragma once
#include <functional>
#include <map>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

struct MapFeature {
    std::function<bool()> isUnlocked{};    // without it, the feature is always there
    std::function<bool()> hasPrize{};      // switches the dot on
    std::function<std::string()> label{};  // the translated text below the button
    std::function<void()> arrived{};       // called on each arrival on the map, also while the feature is locked
};

/// state<MapFeatures>()
class MapFeatures {
public:
    /// Throws std::logic_error when the name is taken.
    void add(const std::string& name, MapFeature);
    const MapFeature* find(const std::string& name) const;  // null for an unknown name

private:
    std::map<std::string, MapFeature> features_;
};

/// Keeps a feature's button up to date, and hides it when the feature is locked or missing. It can't be on the button
/// itself, which it switches off.
class MapFeatureButton : public Component {
    COMPONENT(MapFeatureButton, feature, button)

    std::string feature;
    Ref<Object> button;  // based on ui/side_button, or with objects of the same names: Dot and Slot/Label

    void onStart() override;
    void onUpdate(float) override;

private:
    Ref<Object> dot_;
};

}  // namespace vantorel
