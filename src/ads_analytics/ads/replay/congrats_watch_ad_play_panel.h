// After a lost level, a sign drops in beside the start popup. It offers the level's recommended booster for an ad.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "levelplay/boosters/select_booster_key.h"

namespace vantorel {

/// The start popup gets a new sign each time that it opens. A level is offered once, and the ad starts it at once.
class CongratsWatchAdPlayPanel : public Component {
    COMPONENT(CongratsWatchAdPlayPanel, RopePanel, BoosterImage, boosterName, AdImage)
    ACTIONS(WatchAdNow, OpenCongrateInfoPanel, ResetOff)

    Ref<Object> RopePanel;  // it starts above the screen, and drops to a height of 0
    Ref<Image> BoosterImage;
    Ref<Text> boosterName;
    Ref<Object> AdImage;  // hidden while a watched ad has yet to be used

    static void addToStartPopup();

    /// Plays the ad, or starts the level if the ad has been watched already.
    void WatchAdNow();
    void OpenCongrateInfoPanel();
    void ResetOff();  // forgets a watched ad and pulls the sign up

    void onStart() override;

private:
    static void OpenCongratesRopePanel(Object& banners);

    SelectBoosterKey booster_ = SelectBoosterKey::NoBurnBoosterStorage;
    float hiddenHeight_ = 0;
};

}  // namespace vantorel
