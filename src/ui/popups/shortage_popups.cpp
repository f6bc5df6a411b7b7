/*
 * Opens and closes the two shortage popups, each through a separate PopOpenCloseAnim, and tells
 * the shop by a signal when diamonds are wanted.
 */
#include "ui/popups/shortage_popups.h"

#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(NotEnoughCoinsController)
DEFINE_COMPONENT(NotEnoughDiamondsPop)

void NotEnoughCoinsController::InitPanelData(int CurrentCoins, int CoinsNeeded, int DiamondsRequired) {
    CoinsIHaveText->text = std::to_string(CurrentCoins);
    // This second text is optional; the other three must be set.
    if (CoinsIHaveTextDownside) CoinsIHaveTextDownside->text = CoinsIHaveText->text;
    CoinsNeededText->text = std::to_string(CoinsNeeded);
    DiamondsNeededText->text = std::to_string(DiamondsRequired);
}

void NotEnoughCoinsController::OpenPanel(PopOpenCloseAnim* pop) {
    if (pop) pop->ClosePanel();
    // Set before the opening, so that the popup lies above the others instead of covering them.
    PopOpenCloseAnimInstance->IsAutoClose = false;
    PopOpenCloseAnimInstance->OpenPanel();
}

void NotEnoughCoinsController::ClosePanel() { PopOpenCloseAnimInstance->ClosePanel(); }

Signal<>& NotEnoughDiamondsPop::diamondsWanted() {
    // A type of its own gives this signal its own entry in the state.
    struct Wanted : Signal<> {};
    return state<Wanted>();
}

void NotEnoughDiamondsPop::OpenNotEnoughDiamondsPop() {
    PopOpenCloseAnimInstance->IsAutoClose = false;
    PopOpenCloseAnimInstance->OpenPanel();
}

void NotEnoughDiamondsPop::CloseNotEnoughDiamondPanel() {
    OpenPurchaseStore();
    PopOpenCloseAnimInstance->ClosePanel();
}

}  // namespace vantorel
