/*
 * Sells packs of spoons and brings the bought ones to the player. sellSpoons() registers a grant
 * for each pack, Buy() only asks for the purchase, and the grant then adds the spoons to the dice
 * event and shows them. One index joins everything: it picks the pack in the list, its count text
 * and the point its spoons fly from, so the three must keep the same order.
 */
#include "events/solo/dice/spoon_pack.h"

#include "core/services/purchases.h"
#include "engine/assets/resource.h"
#include "events/solo/dice/dice_panel.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(DiceEvent_SpoonPack)

namespace {

struct SpoonPacks {
    std::vector<SpoonPack> packs;
    RECORD(SpoonPacks, packs)
};
const std::vector<SpoonPack>& spoonPacks() { return resource<SpoonPacks>("events/solo/dice_spoons").packs; }

/// Lets the spoons fly to the open board, or shows them in a box elsewhere.
void showSpoons(size_t pack, int spoons) {
    auto* board = builtPopup<DiceEventPlayScript>();
    auto* offer = builtPopup<DiceEvent_SpoonPack>();
    if (!board || !board->isOpen()) {
        showStored({.header = translatable("Dice Event Rewards")}, {{RewardType::Spoon, spoons}});
        return;
    }
    // The offer may be closed when a grant runs. The spoons then start from the board's own
    // position.
    const bool isOffered = offer && offer->isOpen();
    board->PlaySpoonMoveAnimation(
        spoons, isOffered ? offer->PackSpawnPoint.at(pack)->worldPosition() : board->object().worldPosition());
    if (isOffered) offer->ClosePanel();
}

}  // namespace

void DiceEvent_SpoonPack::onCreated() {
    object().need<Image>().picture =
        inColours("panel_popup", state<GameCalendar>().row("Dice").colour, ColourRow::Coral);
    for (size_t i = 0; i < PackCountText.size(); i++)
        PackCountText[i]->text = std::to_string(spoonPacks().at(i).rewards.front().Amount);
}

/// The offer ends with the event.
void DiceEvent_SpoonPack::onUpdate(float) {
    if (isPopupOn && !isOpenClose && !state<StartChecks>().find<DiceEvent>()->isOn()) ClosePanel();
}

void DiceEvent_SpoonPack::Buy(int pack) { state<Purchases>().buy(spoonPacks().at(size_t(pack)).product); }

void sellSpoons() {
    for (size_t i = 0; i < spoonPacks().size(); i++) {
        const SpoonPack& pack = spoonPacks()[i];
        // The grant holds a reference into the loaded list, so that list has to outlive the
        // registration. Spoons are stored before they are shown, because the flight only animates
        // a stored number. A pack of 50 bought twice in one purchase adds 100.
        state<Purchases>().add(pack.product, {.grant = [i, &pack](const Purchase& purchase) {
                                   const int spoons = pack.rewards.front().Amount * purchase.quantity;
                                   state<StartChecks>().find<DiceEvent>()->addSpoons(purchase.transaction, spoons);
                                   showSpoons(i, spoons);
                                   return pack.rewards;
                               }});
    }
}

}  // namespace vantorel
