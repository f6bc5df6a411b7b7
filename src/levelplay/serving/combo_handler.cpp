/*
 * Keeps a chain of served dishes alive against a countdown and turns it into coins. StartBooster
 * lengthens the chain and marks a prize as due, and onUpdate pays it on the next frame through
 * giveComboPrize, so dishes served within one frame share a payment. Displays follow through the
 * signals changed and prizePaid.
 */
#include "levelplay/serving/combo_handler.h"

#include "core/session/always_alive_script.h"
#include "engine/scene/world.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/serving/serving_sounds.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(ComboHandler)

static constexpr int LongestChain = 5;

void ComboHandler::onWake() { firstWins(instance, *this); }

void ComboHandler::StartBooster() {
    // A sixth dish starts a new chain at 1. The prize for 5 may still be due, and has to be paid
    // before the count is lost.
    if (boostCount == LongestChain) {
        payWhatIsDue();  // a booster serves several dishes in one frame
        boostCount = 0;
    }
    boostCount++;
    isPrizeDue_ = boostCount >= 3;
    progressValue = ComboSpeed;
    if (boostCount == 2) SoundManager::PlayGameplayAudios("combo_begins");
    changed.raise();
}

void ComboHandler::onUpdate(float seconds) {
    if (boostCount == 0) return;
    // Comes before the countdown, so a chain that breaks in this frame still gets its prize.
    payWhatIsDue();
    if (isForTutorial) return;
    progressValue -= seconds;
    if (progressValue > 0) return;
    progressValue = 0;
    boostCount = 0;
    changed.raise();
}

void ComboHandler::payWhatIsDue() {
    if (!isPrizeDue_) return;
    isPrizeDue_ = false;
    giveComboPrize(boostCount);
}

// Accepts 3 to 5 dishes. The smaller combos are paid again each time: a chain that reaches 3 and 4
// in separate frames gets 10, and then 10 + 15 = 25.
void ComboHandler::giveComboPrize(int dishes) {
    if (dishes >= boostCount) isPrizeDue_ = false;  // this one includes it
    // A prize for 5 that is given from outside fills a shorter chain, but doesn't start one.
    if (dishes == LongestChain && boostCount > 0 && boostCount < LongestChain) {
        boostCount = LongestChain;
        changed.raise();
    }
    struct Prize {
        int dishes, coins;
        int& created;
        int LevelProgress::* counted;
    };
    const Prize prizes[] = {{3, Combo3Prize, total3XComboCreated, &LevelProgress::Combo3},
                            {4, Combo4Prize, total4XComboCreated, &LevelProgress::Combo4},
                            {5, Combo5Prize, total5XComboCreated, &LevelProgress::Combo5}};
    // Without a progress record the coins are still paid.
    LevelProgress* record =
        AlwaysAliveScript::instance ? AlwaysAliveScript::instance->CurrentLevelProgress.get() : nullptr;
    int coins = 0;
    for (const Prize& prize : prizes) {
        if (prize.dishes > dishes) break;
        coins += prize.coins;
        prize.created++;
        if (record) (record->*prize.counted)++;
        levelEvents().raise({.kind = LevelEvent::Combo, .amount = prize.dishes, .coins = prize.coins});
    }
    if (record) record->ComboCoins += coins;
    TotalComboCoins += coins;
    // From here on, coins is the amount that AddCoinsToPocket returned, and listeners get that
    // one.
    coins = GameController::instance->AddCoinsToPocket(coins);

    const std::string sounds[] = {ServingSounds::Combo1, ServingSounds::Combo2, ServingSounds::Combo3};
    SoundManager::PlayGameplayAudios(sounds[dishes - 3]);
    // Set before the signal, because ComboPrize reads it while handling prizePaid.
    MaxComboReach = dishes;
    prizePaid.raise(coins);
}

}  // namespace vantorel
