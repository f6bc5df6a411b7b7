/*
 * Shows a button for one random available promo in the places that popups provide, and changes the
 * promo every five seconds. A host reaches it through the PromoButton service, whose show finds or
 * creates the button and hands it the host's callback. SetButton and onEnable both start the
 * switching, depending on whether the host is already active, and onDisable stops it. A tap opens
 * the promo and then calls the host back.
 */
#include "shop/promo/panel_rope_pack_button_controller.h"

#include <memory>
#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/progress/game_data_save.h"
#include "core/services/promo_button.h"
#include "engine/assets/resource.h"
#include "engine/loading/scenes.h"
#include "events/solo/harvest/harvest_controller.h"
#include "progression/start/level_start.h"
#include "progression/start/new_level_panel.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/top_panel_objects.h"

namespace vantorel {

DEFINE_COMPONENT(PanelRopePackButtonController)

namespace {

constexpr int FirstLevel = 11;

struct PromoTable {
    std::vector<PanelRopePackButtonData> promos;
    RECORD(PromoTable, promos)
};

const LevelPanelPromo* availablePromo(LevelPanelButtonType type) {
    // Null stands both for a type that nobody registered and for a promo that isn't available now.
    const LevelPanelPromo* promo = state<LevelPanelPromos>().find(type);
    return promo && promo->isAvailable() ? promo : nullptr;
}

/// Keeps one button in each place that a popup gives it.
struct PromoButtons : PromoButton {
    void show(Object& place, std::function<void()> tapped) override {
        // Looks for an existing button first, so that showing it again in the same place replaces
        // the callback instead of stacking a second button.
        auto* button = place.getInChildren<PanelRopePackButtonController>(true);
        if (!button) button = &create("shop/promo/button", place).need<PanelRopePackButtonController>();
        button->SetButton(std::move(tapped));
    }
};

}  // namespace

void providePromoButton() {
    provide<PromoButton>(std::make_unique<PromoButtons>());
    state<StartBanners>().add(StartBannerPlace::Offer, [](Object& banners) {
        if (NewLevelPanel::numberOfOpenSidePanels() > 0) return;
        Object& place = banners.add("Promo");
        place.size = {300, 236};
        place.position = {967, 0};
        service<PromoButton>().show(place, [] { NewLevelPanel::instance->PopAnimInstance->Back(); });
    });
}

void PanelRopePackButtonController::onWake() { levelButtonObject->scale = {}; }

void PanelRopePackButtonController::onDisable() {
    // Besides stopping the routine and the animation, this returns the button to its state after
    // onWake, so the next enabling can pop it in afresh.
    switching_.stop();
    popping_.kill();
    levelButtonObject->scale = {};
    isPoppedIn_ = false;
}

void PanelRopePackButtonController::SetButton(std::function<void()> OnClickPanelAction) {
    OnClickPanelAction_ = std::move(OnClickPanelAction);
    // The old routine must stop first, or two of them would change the offer in turns. While the
    // host is inactive none starts here; onEnable does it later.
    switching_.stop();
    const bool isShown = showRandomOffer();
    if (isShown && object().activeInTree()) switching_ = switchOffers();
}

/// A host may call SetButton just before it is switched on, and it may come back after another popup has covered it.
void PanelRopePackButtonController::onEnable() {
    isPoppedIn_ = false;
    // Without a callback the button hasn't been set up yet, and a running routine means that
    // SetButton came first.
    if (OnClickPanelAction_ && !switching_.running() && showRandomOffer()) switching_ = switchOffers();
}

Routine PanelRopePackButtonController::switchOffers() {
    // Waits before choosing because the callers have just shown an offer. The routine ends when no
    // offer is left, and a later SetButton or enabling starts it again.
    do co_await seconds(5);
    while (showRandomOffer());
}

bool PanelRopePackButtonController::showRandomOffer() {
    std::vector<PanelRopePackButtonData> offers = resource<PromoTable>("shop/promos").promos;
    // The table is filtered anew at each change, so an offer that has ended drops out within one
    // turn.
    std::erase_if(offers, [](const auto& offer) { return !availablePromo(offer.levelPanelButtonType); });
    const bool isShown = !offers.empty() && highestLevelUnlocked() >= FirstLevel;
    levelButtonObject->setActive(isShown);
    if (!isShown) return false;

    // The upper bound is excluded: three offers give an index from 0 to 2. The same offer may be
    // drawn twice in a row.
    const PanelRopePackButtonData& offer = offers[size_t(game().random.range(0, int(offers.size())))];
    shown_ = offer.levelPanelButtonType;
    headerText->text = GetLocalizedString(offer.Name);
    offerImage->picture = offer.picture;
    stage->picture = inColours("panel_stage", offer.colour);
    popIn();
    return true;
}

void PanelRopePackButtonController::popIn() {
    // Only the first offer after an enabling pops in; later ones just change the text and
    // pictures.
    if (std::exchange(isPoppedIn_, true)) return;
    constexpr float Pace = .9f;
    Object& button = *levelButtonObject;
    button.scale = {};
    popping_.kill();
    // After the wait of 0.3 the steps take 0.225, 0.135 and 0.09 seconds, so the button settles at
    // full size after 0.75, having gone slightly over and under it.
    popping_ = Sequence(button)
                   .wait(.3f)
                   .append(scaleTo(button, 1.03f, Pace * .25f).ease(Ease::Linear))
                   .append(scaleTo(button, .99f, Pace * .15f).ease(Ease::Linear))
                   .append(scaleTo(button, 1, Pace * .1f).ease(Ease::Linear))
                   .realTime();
}

void PanelRopePackButtonController::OnClick() {
    // The offer may have ended since the button last changed.
    const LevelPanelPromo* promo = availablePromo(shown_);
    // A promo that has ended isn't opened: the button turns to another one or hides, and the host
    // stays open because its callback isn't called.
    if (!promo) return void(showRandomOffer());
    promo->open();
    if (OnClickPanelAction_) OnClickPanelAction_();
    if (TopPanelObjects::instance) TopPanelObjects::instance->PlayOutAnimation();
}

template <class Opener>
void PanelRopePackButtonController::openHarvest() {
    // Does nothing for players who aren't testers, or where the harvest popup doesn't exist.
    // Opener decides which harvest is shown, and the null callback means that nothing waits for it
    // to close.
    if (!CheckQNL_STORE::IsTester() || !hasPopup<HarvestController>()) return;
    Opener(getPopup<HarvestController>()).InitialPanelOpenCall(nullptr);
    if (OnClickPanelAction_) OnClickPanelAction_();
}
void PanelRopePackButtonController::_TestOpenBoosterHarvest() { openHarvest<BoosterHarvestAutoOpener>(); }
void PanelRopePackButtonController::_TestOpenSpoonHarvest() { openHarvest<SpoonHarvestAutoOpener>(); }

}  // namespace vantorel
