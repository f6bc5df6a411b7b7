/*
 * Plays a level as a chain of coroutines that share this component's state. onWake copies the
 * level's rules into fields; begin then opens the kitchen, waits for the loading screen, presents
 * boosters and a tutorial if there is one, and calls StartGame. From there the sending of
 * customers and the countdown run side by side, while stations and customers report burns, throws
 * and departures. Those reports and the countdown lead to an extra chance or to a win, and a
 * finished level passes through end. IsGameCompleted stops the loops and makes late reports do
 * nothing.
 */
#include "levelplay/driver/game_controller.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "core/diagnostics/crashlytics_initializer.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/input_button.h"
#include "core/progress/game_data_save.h"
#include "core/services/statistics.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/game_time_record.h"
#include "core/waiting.h"
#include "engine/motion/tween.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/kitchen.h"
#include "leveldata/truck_packs.h"
#include "leveldata/truck_tuning.h"
#include "levelplay/boosters/gameplay_booster_activation.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/customers/character_movement.h"
#include "levelplay/customers/character_spawner.h"
#include "levelplay/customers/customer_positions.h"
#include "levelplay/driver/event_levels.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/driver/level_keys.h"
#include "levelplay/hud/constraint_mover.h"
#include "levelplay/hud/food_hint_canvas_script.h"
#include "levelplay/hud/food_trucks_spawner.h"
#include "levelplay/hud/hud_sounds.h"
#include "levelplay/hud/level_board.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/stations/cook_timer_script.h"
#include "levelplay/tutorial/food_burn_tutorial.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(GameController)

namespace {

constexpr int LevelsWithTwoPlaces = 3;

// An item counts as level 0 if the player has no data for the truck or the stored level is
// negative.
Kitchen kitchenOf(int truck, const TruckMenu& menu) {
    // The kitchen gets the menu's address, so the menu must outlive it.
    Kitchen kitchen{&menu, {}};
    const UpgradeData* player = state<GameDataSave>().GetUpgradeData(truck);
    for (const ItemMaster& item : menu.items)
        kitchen.upgradeLevels[item.ItemID] = player ? std::max(0, player->GetUpgradeStatus(item.ItemID)) : 0;
    return kitchen;
}

/// Gives all that would break the rule next its whole time again, because a chance must not be lost a moment later.
void delayNextMistake(SpecialConstraint rule) {
    if (rule == SpecialConstraint::NO_BURN)
        for (CookTimerScript* food : findAll<CookTimerScript>())
            if (food->isCooked()) food->red = 1;
    if (rule == SpecialConstraint::NO_CUSTOMER_LEFT)
        for (CustomerMaster* customer : findAll<CustomerMaster>()) {
            // Somebody who is already walking away may still be reported to customerLeaves after
            // the chance was accepted. The mark keeps that departure from breaking the rule again.
            // Everybody else is set to false, which clears marks from an earlier chance.
            customer->isForgiven = customer->object().need<CharacterMovement>().way == CharacterMovement::Way::Leaving;
            if (!customer->isActive()) continue;
            customer->ResetFillers();
            customer->show("Idle");
        }
}

bool isHintAboutBurntFoodShown() {
    const auto& hint = FoodBurnTutorial::instance;
    return hint && hint->isFoodBurnHintRunning;
}

bool isDishInFlight() {
    return std::ranges::any_of(CustomerFoodServeHandle::instance->ActiveCustomers,
                               [](const auto& customer) { return customer->isDishInFlight(); });
}

}  // namespace

// ---- before the first customer

void GameController::onWake() {
    instance = this;
    if (enabled()) readLevel();  // it is disabled in the scene that shows a kitchen without a level
}

void GameController::readLevel() {
    service<TruckTuning>().freezeFor(*this);
    AlwaysAliveScript& chosen = *AlwaysAliveScript::instance;
    MyLevel = LevelConfig::Load(chosen.ThiscurrentLevel, chosen.SubLevel);
    chosen.CurrentLevelConfig = MyLevel;
    // Without a level the fields keep their defaults, and begin skips both the attempt and the
    // kitchen.
    if (!MyLevel) return;
    targetKind = MyLevel->_levelTarget();
    TargetValue = MyLevel->_targetValue();
    mainConstraint = MyLevel->_mainConstraint();
    mainconstraintvalue = MyLevel->_constraintValue();
    specialConstraint = MyLevel->_specialConstraint();
}

void GameController::onStart() { begin(); }

Routine GameController::begin() {
    if (MyLevel) {
        recordAttempt();
        co_await openKitchen();
    }
    // The first customer is already in the street when the loading screen opens, and sets out when the level starts.
    if (FoodTrucksSpawner::instance->PrefabGenerated && !service<TutorialState>().IsTutorialAvailable())
        letCustomersCome();
    // This has to come before the wait below. The flag keeps the loading screen up, so the wait
    // would not end while it is true.
    isTruckAwaited = false;
    co_await until([] { return !Sceneloader::instance || !Sceneloader::instance->isSceneLoading; });
    // If no truck was built, begin reports the level and returns before StartGame, so it starts no
    // countdown and raises no Started event.
    if (!FoodTrucksSpawner::instance->PrefabGenerated) {
        const auto [truck, level, subLevel] = AlwaysAliveScript::instance->GetCurrentTruck_Level_SublevelValues();
        CrashlyticsInitializer::ReportCustomKeyException(
            CrashlyticsInitializer::CustomKey::TruckSpec,
            "Level " + std::to_string(level) + "-" + std::to_string(subLevel) + " can't be played");
        const std::string kitchen = MyLevel ? MyLevel->kitchenToOpen() : kitchenName(truck);
        state<PackCache>().removeSourceOf("templates/kitchens/" + kitchen + ".xml");
        service<LevelEnd>().levelUnavailable();
        co_return;
    }
    TurnOnBoostersIfSelected();
    co_await GameplayBoosterActivation::presentChosenBoosters(*this);
    co_await FoodHintCanvasScript::instance->StartAnimation();
    // With a tutorial, letCustomersCome was skipped above. The regular customers then start in
    // StartGame, after those that the tutorial sent.
    if (service<TutorialState>().IsTutorialAvailable()) {
        GameUtilities::HideStartBannerAD();
        service<TutorialState>().StartTutorial();
        co_await until([] { return !service<TutorialState>().IsTutorialRunning(); });
        CharacterSpawner::instance->OnTutorialComplete();
    }
    StartGame();
}

void GameController::recordAttempt() const {
    const AlwaysAliveScript& chosen = *AlwaysAliveScript::instance;
    SPrefs::SetInt(LevelKeys::FirstCheck, 1);
    std::string key = DBKeys::LevelAttemptString(chosen.ThiscurrentLevel, chosen.SubLevel);
    // Counts up before the value is read, so the log and the record include this attempt.
    Statistics::countUp(key);
    DebugClass::DebugNormalMessage("LevelAttempt[" + key + "] : " + std::to_string(SPrefs::GetInt(key)));
    if (!chosen.CurrentLevelProgress) return;
    LevelProgress& record = *chosen.CurrentLevelProgress;
    record.LevelAttempt = SPrefs::GetInt(key);
    record.T1_MC = nameOf(mainConstraint);
    record.T2_MT = nameOf(targetKind);
    record.T3_ST = nameOf(specialConstraint);
    // The starting value must be noted now, because mainconstraintvalue goes down during play.
    record.T1_MC_Value = mainconstraintvalue;
    record.T2_MT_Value = TargetValue;
}

/// Loads the menu before it builds the kitchen, because the stations read their prices and times from the menu.
Routine GameController::openKitchen() {
    const std::string name = MyLevel->kitchenToOpen();
    const bool isOfEvent = AlwaysAliveScript::instance->IsBuildEvent;
    std::optional<Kitchen> kitchen;
    if (isOfEvent) {
        kitchen = co_await service<EventLevels>().openKitchen(*MyLevel);
    } else if (service<TruckPacks>().IsAvailableInLocal(MyLevel->TruckNo)) {
        if (const TruckMenu* menu = TruckMenu::Load(name)) kitchen = kitchenOf(MyLevel->TruckNo, *menu);
    }
    // No truck is spawned then. begin finds out through PrefabGenerated and gives the level up.
    if (!kitchen) co_return;
    state<Kitchen>() = *kitchen;
    co_await FoodTrucksSpawner::instance->SpawnTruck(name);
    const Ref<Object>& truck = FoodTrucksSpawner::instance->Truck;
    if (isOfEvent && truck) co_await service<EventLevels>().addBackdrop(*truck);
    co_await nextFrame();  // the stations must have started before the level does
}

void GameController::StartGame() {
    // A second call does nothing. Otherwise a timed level would get two countdowns, and the
    // booster events would be raised twice.
    if (std::exchange(isGameStarted, true)) return;
    InputManager::RaiseOnSetInputButtonState(true);
    letCustomersCome();
    if (mainConstraint == MainConstraint::TIME) counting_ = MainConstraintTimeCount();
    levelEvents().raise({.kind = LevelEvent::Started});
    for (const PreLevelBooster& booster : PreLevelBoosters)
        if (isChosen(booster)) levelEvents().raise({.kind = LevelEvent::BoosterUsed, .booster = booster.reward});
}

void GameController::SetGameplayIntractable(bool value) { InputManager::RaiseOnSetInputButtonState(value); }

void GameController::OnTutorialSkip() {
    // The member is emptied before the task runs, so the task may set a new one, and a call from
    // inside it can't run it again.
    if (const auto task = std::exchange(OnTutorialSkipTask, nullptr)) task();
}

void GameController::onUpdate(float seconds) {
    // Intro, tutorial and the time after the level's end don't count. end stores the sum as the
    // played time.
    if (isGameStarted && !IsGameCompleted) gameTime += seconds;
}

// ---- boosters

void GameController::TurnOnBoostersIfSelected() {
    for (const PreLevelBooster& booster : PreLevelBoosters)
        if (isChosen(booster)) SetBooster(booster.key, true);
}

void GameController::SetBooster(SelectBoosterKey booster, bool on) {
    switch (booster) {
        case SelectBoosterKey::NoBurnBoosterStorage:
            NoBurnBooster = on;
            break;
        case SelectBoosterKey::TwoXBoosterStorage:
            TwoXBooster = on;
            break;
        case SelectBoosterKey::InstaCookBoosterStorage:
            InstaCookBooster = on;
            break;
        case SelectBoosterKey::AutoServeBoosterStorage:
            AutoServeBooster = on;
            break;
    }
    // Raised even if the value stays the same, so listeners must cope with repeated signals.
    boostersChanged.raise();
}

// ---- sending customers

void GameController::letCustomersCome() {
    // begin may have started the customers behind the loading screen already. StartGame calls this
    // again, and the flag keeps a second stream from starting.
    if (!std::exchange(areCustomersComing_, true)) sendCustomers();
}

/// Sends the level's number of customers or, in a timed level, repeats the orders until the level ends.
Routine GameController::sendCustomers() {
    // The end comes from the level's definition, because mainconstraintvalue shrinks as customers
    // leave. If a tutorial sent 2 of 8 customers, the indices 2 to 7 follow.
    if (mainConstraint == MainConstraint::CUSTOMERS) {
        co_await LoadCustomers(currentCustomerIndex, MyLevel->_constraintValue());  // some may have left already
        co_return;
    }
    // Only the first round skips the customers of the tutorial. With 6 orders and 2 customers
    // sent, the rounds are 2 to 5, then 0 to 5, and so on.
    for (int first = currentCustomerIndex; !IsGameCompleted; first = 0)
        co_await LoadCustomers(first, int(MyLevel->_orders().size()));
}

Routine GameController::LoadCustomers(int first, int end) {
    const std::vector<Order>& orders = MyLevel->_orders();
    const int places = MyLevel->GlobleLevel <= LevelsWithTwoPlaces ? 2 : 4;
    const float wait = MyLevel->_customerWaitTime();
    for (int i = first; i < end && !IsGameCompleted; i++) {
        while (!CustomerPositions::instance->FindEmptySpot(places)) co_await seconds(1);
        if (IsGameCompleted) co_return;  // the spot became free because the level ended
        Ref<CustomerMaster> customer;
        // The spawner may return nothing, so it is asked again after each pause. The pause also
        // follows a successful spawn, before the order appears.
        while (!customer) {
            customer = CharacterSpawner::instance->SpawnCharacter(i, end);
            co_await seconds(currentCustomerIndex == 0 ? MyLevel->_firstCustomerSpawnTime() : .2);
        }
        customer->CustomerWaitTime = wait > 0 ? wait : CustomerMaster::UsualWaitTime;
        // Orders repeat when there are more customers than orders: with 5 orders, customer 7 gets
        // the order at index 2.
        CustomerFoodServeHandle::instance->spawnItemsInCustomerBox(*customer, orders[size_t(i) % orders.size()]);

        bool isLast = i == end - 1;
        // In a timed level the last index only ends a round, so hasLastCustomerCome stays false
        // there. The wait also ends if the customer is gone, or it could last forever.
        if (isLast && mainConstraint == MainConstraint::CUSTOMERS) {
            co_await until([&] { return !customer || customer->isActive(); });
            hasLastCustomerCome = true;
            changed.raise();
        }
        // The first customers follow each other without this pause. If _initialCustomerSpawns is
        // 2, it first comes after the customer with index 2. After the last one there is none, so
        // the next round can begin at once.
        if (!isLast && i >= MyLevel->_initialCustomerSpawns()) co_await seconds(MyLevel->_nextCustomerTime());
    }
}

void GameController::giveCustomers(int count) {
    // Both flags describe the old last customer. Once they are cleared, "Last One" can appear
    // again, and the flag for the last arrival waits for the new one.
    hasWarned_ = hasLastCustomerCome = false;
    mainconstraintvalue += count;
    changed.raise();
    // The extra customers get the level's orders from the beginning: a count of 3 uses the indices
    // 0 to 2.
    LoadCustomers(0, count);
}

// ---- the countdown

/// The first second is free: the clock shows its first value for two seconds.
Routine GameController::MainConstraintTimeCount() {
    co_await seconds(1);
    while (!IsGameCompleted) {
        // The text is raised once, but the sound plays on each pass of the last ten seconds.
        if (isTimeLow()) {
            warn(translatable("Hurry Up"));
            SoundManager::PlayGameplayAudios(HudSounds::SingleTimer);
        }
        changed.raise();
        // The target is tested before the time, so a target reached in the last second still wins.
        if (isTargetReached()) {
            sendEverybodyHome();
            co_return;
        }
        if (mainconstraintvalue <= 0) {
            counting_ = {};  // lets giveTime start a new countdown
            offerChance(ExtraChanceType::Time);
            co_return;
        }
        // Waits at least one second, and goes on while the hint is up. If the hint is gone only
        // after the fourth second, those four seconds cost the player one.
        do co_await seconds(1);
        while (isHintAboutBurntFoodShown());  // the customers wait meanwhile, too
        mainconstraintvalue--;
    }
}

void GameController::giveTime(int seconds) {
    hasWarned_ = false;
    mainconstraintvalue += seconds;
    changed.raise();
    // A countdown that is still running picks up the larger value by itself. A second one beside
    // it would take off two seconds per second.
    if (!counting_.running()) counting_ = MainConstraintTimeCount();
}

void GameController::warn(const std::string& text) {
    if (!std::exchange(hasWarned_, true)) warning.raise(text);
}

// ---- constraints and the end of the level

void GameController::foodBurnt(Object& where) {
    // The burn is counted and announced in every level, but it can only cost the level under
    // NO_BURN. The tutorial hint is for the other levels, hence the return below.
    if (IsGameCompleted) return;
    if (const auto& record = AlwaysAliveScript::instance->CurrentLevelProgress) record->FoodBurns++;
    levelEvents().raise({.kind = LevelEvent::Burn});
    if (specialConstraint == SpecialConstraint::NO_BURN) {
        if (!isAboutToBeWon()) constraintBroken(&where);
        return;
    }
    if (const auto& hint = FoodBurnTutorial::instance; hint && hint->IsFoodBurnHintAvailable())
        hint->StartFoodBurnTutorial(where.getInParents<InputButton>());
}

void GameController::foodThrown(Object& what) {
    if (IsGameCompleted) return;
    if (const auto& record = AlwaysAliveScript::instance->CurrentLevelProgress) record->FoodDiscard++;
    levelEvents().raise({.kind = LevelEvent::Throw});
    // As with burns, the throw is counted first, and it does no harm once the win is certain.
    if (specialConstraint == SpecialConstraint::NO_DUSTBIN && !isAboutToBeWon()) constraintBroken(&what);
}

void GameController::customerLeaves(CustomerMaster& customer) {
    if (IsGameCompleted) return;
    bool countsCustomers = mainConstraint == MainConstraint::CUSTOMERS;
    if (countsCustomers) {
        // Tested before the subtraction: at 2, one customer is leaving now and one remains.
        if (mainconstraintvalue == 2) warn(translatable("Last One"));
        mainconstraintvalue = std::max(0, mainconstraintvalue - 1);
        changed.raise();
        // The value stays at 0 for further departures, so a check that is already running must not
        // be started twice.
        if (mainconstraintvalue == 0 && !checking_.running()) checking_ = checkLastCustomer();
    }
    if (customer.IsCustomerSatisfied) return;
    levelEvents().raise({.kind = LevelEvent::CustomerLost, .customer = &customer});
    // A timed level is won at the countdown's next pass once the target is reached, so a lost
    // customer no longer matters. In a level that counts customers, the rule holds up to the last
    // one, even after the target is reached.
    if (specialConstraint == SpecialConstraint::NO_CUSTOMER_LEFT && !customer.isForgiven &&
        (countsCustomers || !isTargetReached()))
        constraintBroken(&customer.object());
}

/// True in the moment between reaching the target and the level's end. It is too late to lose the level then.
bool GameController::isAboutToBeWon() const {
    // At the target with 3 customers still to leave, the level isn't won yet, and a mistake can
    // still lose it.
    return isTargetReached() && (mainConstraint == MainConstraint::TIME || mainconstraintvalue == 0);
}

/// More customers are offered then. Another chance wouldn't help, and the player would pay for both.
bool GameController::isOutOfCustomers() const {
    return mainConstraint == MainConstraint::CUSTOMERS && mainconstraintvalue == 0 && !isTargetReached();
}

/// Only one violation is handled at a time. Another that happens while it is shown is ignored.
Routine GameController::constraintBroken(Ref<Object> cause) {
    bool wasShown = co_await ConstraintMover::instance->StartMoving(*cause);
    // The level may have ended, or its last customer may have left, while the cause was being
    // shown, so both are tested only after the wait.
    if (wasShown && !IsGameCompleted && !isOutOfCustomers()) offerChance(ExtraChanceType::Constraint);
}

Routine GameController::checkLastCustomer() {
    co_await seconds(1.5);
    // New customers may have been given, or the level may have ended, during the pause.
    if (mainconstraintvalue > 0 || IsGameCompleted) co_return;
    if (isTargetReached())
        end(true);
    else
        offerChance(ExtraChanceType::Customer);
}

/// Ends a timed level whose target was reached.
Routine GameController::sendEverybodyHome() {
    // Set before the first wait, so that no more customers are sent and late reports are ignored
    // while everybody leaves.
    IsGameCompleted = true;
    co_await realSeconds(.2);
    for (CustomerMaster* customer : findAll<CustomerMaster>()) {
        scaleTo(*customer->FoodItemContainer, 0, .15f).realTime();
        customer->object().need<CharacterMovement>().MoveToDestinationSpot();
    }
    co_await realSeconds(1.2);
    end(true);
}

Routine GameController::offerChance(ExtraChanceType kind) {
    // Offers come one at a time. An open offer holds the clock in this controller's name, so
    // another one waits here, and the level may be over when its turn comes.
    co_await until([this] { return !hintShown.held() && !game().clock.holds.heldBy(*this); });
    if (IsGameCompleted) co_return;
    lastChance = kind;
    game().clock.holds.take(*this);
    if (kind == ExtraChanceType::Time) {
        // A dish on its way may still reach the target, so it gets a short time to land before the
        // player is asked for another chance.
        if (isDishInFlight()) co_await untilOrAtMost(1, [] { return !isDishInFlight(); });
        if (isTargetReached()) {
            game().clock.holds.drop(*this);
            sendEverybodyHome();
            co_return;
        }
    }
    // Accepting only resets the mistakes and releases the clock here. Time and customers are added
    // by giveTime and giveCustomers.
    if (co_await service<LevelEnd>().OpenExtraChancePanel(kind)) {
        if (kind == ExtraChanceType::Constraint) delayNextMistake(specialConstraint);
        game().clock.holds.drop(*this);
    } else {  // the clock stays paused, so nothing burns and no customer leaves behind the result popup
        // Declining can still win. With the target reached and no customers left it is a win; with
        // the target reached and 4 customers left, it is a loss.
        end(isWonWithoutChance());
    }
}

void GameController::winNow() {
    if (isGameStarted && !IsGameCompleted) end(true);
}

Routine GameController::end(bool won) {
    // Set before the waits below, which stops the countdown and the sending of customers at once.
    IsGameCompleted = true;
    SoundManager::StopTruckMusic();
    changed.raise();
    co_await until([this] { return !hintShown.held(); });
    SetGameplayIntractable(false);  // only now, because the hint may wait for a tap on a station
    // A win waits until the board reports that everything has landed. Without a board there is
    // nothing to wait for, and a loss doesn't wait.
    if (won) co_await until([] { return !TargetBoard::instance || TargetBoard::instance->hasAllLanded(); });
    state<GameTimeRecord>().SetUserPlayedTime(gameTime);
    // The played time is stored before this, so it is up to date for whoever handles the result.
    levelEvents().raise({.kind = won ? LevelEvent::Won : LevelEvent::Lost});
    service<LevelEnd>().GameCompleted(won);
    GameDelegates::RaiseOnLevelEnd();
}

}  // namespace vantorel
