// The promo button, which other popups show through the service PromoButton.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/motion/tween.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/arrival/level_panel_promos.h"
#include "ui/colour_row.h"

namespace vantorel {

/// One thing that the button can advertise. All are in assets/data/shop/promos.xml.
struct PanelRopePackButtonData {
    LevelPanelButtonType levelPanelButtonType = LevelPanelButtonType::NONE;
    PictureName picture;
    ColourRow colour = ColourRow::Violet;
    std::string Name;  // in English
    RECORD(PanelRopePackButtonData, levelPanelButtonType, picture, colour, Name)
};

class PanelRopePackButtonController : public Component {
    COMPONENT(PanelRopePackButtonController, levelButtonObject, stage, offerImage, headerText)
    ACTIONS(OnClick, _TestOpenBoosterHarvest, _TestOpenSpoonHarvest)

    Ref<Object> levelButtonObject;  // what is seen of the button
    Ref<Image> stage, offerImage;
    Ref<Text> headerText;

    /// Shows an offer that is available now, and another one every 5 seconds. Without any, the button hides.
    /// `OnClickPanelAction` is called after a tap has opened the offer.
    void SetButton(std::function<void()> OnClickPanelAction);
    void OnClick();

    // For testers: these open a paid track of the dish harvest.
    void _TestOpenBoosterHarvest();
    void _TestOpenSpoonHarvest();

    void onWake() override;
    void onEnable() override;
    void onDisable() override;

private:
    bool showRandomOffer();
    Routine switchOffers();
    void popIn();
    template <class Opener>
    void openHarvest();

    LevelPanelButtonType shown_ = LevelPanelButtonType::NONE;
    std::function<void()> OnClickPanelAction_;
    Routine switching_;
    Tween popping_;
    bool isPoppedIn_ = false;
};

void providePromoButton();

}  // namespace vantorel
