#include "progression/map/new_truck_gift_spawner.h"

#include "core/game_delegates.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/input/input.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "leveldata/truck_packs.h"
#include "progression/keys/truck_unlock.h"
#include "progression/map/all_truck_tab_initializer.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "rewards/gifts/gift_open_panel.h"
#include "rewards/popups/truck_complete_new_script.h"
#include "ui/arrival/ui_panel_opener.h"

namespace vantorel {

DEFINE_COMPONENT(NewTruckGiftSpawner)

namespace {

constexpr int FirstTruckOnTheList = 3;  // the second truck skips the list and goes straight to its map
constexpr double SecondsToDriveIn = 2.1;
constexpr double SecondsForTown = 2.5;  // for a look at the new town, before the start panel covers it

int newTruck() { return SPrefs::GetInt(DBKeys::LastTruckUnlocked); }

}  // namespace

void NewTruckGiftSpawner::onWake() { firstWins(instance, *this); }

void NewTruckGiftSpawner::onStart() {
    CheckForMissingKeys();
    if (CheckForNewTruckUnlock()) UiPanelOpener::Instance->InsertInQueue(this);
}

void NewTruckGiftSpawner::InitialPanelOpenCall(std::function<void()> closeCallback) {
    celebration_ = run(std::move(closeCallback));
}

/// Releases the input lock and the arrival queue even if the celebration fails or is cut short.
Routine NewTruckGiftSpawner::run(std::function<void()> closeCallback) {
    if (CheckForNewTruckUnlock()) co_await celebrate();
    state<Input>().locks.drop(*this);
    closeCallback();
}

Routine NewTruckGiftSpawner::celebrate() {
    state<Input>().locks.take(*this);
    co_await countKeys();
    co_await giveGifts();
    if (newTruck() >= FirstTruckOnTheList) co_await showOnList();
    if (service<TruckPacks>().IsAvailableInLocal(newTruck()))
        LevelsAndTruckViewController::instance->StartLoadingLevelSelection(newTruck());
    else
        co_await offerDownload();
    GameDelegates::RaiseOnTruckFinished();
    co_await untilOrAtMost(SecondsForTown, [] { return state<Input>().pressed(); });
}

/// Leaves the list open, where the new truck's card has a download button.
Routine NewTruckGiftSpawner::offerDownload() {
    state<Input>().locks.drop(*this);
    AllTruckTabInitializer::instance->list->refresh();  // ends the sparkles
    co_await AllTruckTabInitializer::instance->untilClosed();
}

Routine NewTruckGiftSpawner::countKeys() {
    co_await realSeconds(.7);
    co_await Sequence(*keys).append(scaleTo(*keys, 1.5f, .2f)).append(scaleTo(*keys, 1, .2f)).realTime();
}

Routine NewTruckGiftSpawner::giveGifts() {
    Answer<bool> taken;
    auto gifts = unlockNextTruck();
    // The player goes on there, even if a launcher shortcut reloads the map meanwhile.
    AlwaysAliveScript::instance->ChanceCurrentTruckIndex(newTruck());
    state<Input>().locks.drop(*this);  // the player has to tap to collect the gifts
    const auto closed = [taken] { taken.give(true); };
    if (ChestOfNewTruck.get())
        GiftOpenPAnel::instance->openForNewTruck(std::move(gifts), closed);
    else
        TruckCompleteNewScript::instance->Open(std::move(gifts), closed);
    if (newTruck() < FirstTruckOnTheList) {  // changes the map behind the popup, which then fades into the new town
        co_await untilOrAtMost(SecondsToDriveIn, [taken] { return taken.given(); });
        LevelsAndTruckViewController::instance->StartLoadingLevelSelection(newTruck());
    }
    co_await taken;
    state<Input>().locks.take(*this);
}

Routine NewTruckGiftSpawner::showOnList() {
    AllTruckTabInitializer& trucks = *AllTruckTabInitializer::instance;
    hasShownList_ = true;
    trucks.openBeforeUnlocking();
    co_await realSeconds(1.4);
    trucks.showUnlocked();
    co_await realSeconds(1.8);
}

}  // namespace vantorel
