/*
 * Swaps the map for the street and back behind a loading screen. Entering creates the street if
 * needed, shows it, and then plays the won moon, the tutorials and the gifts in turn; leaving
 * hides it and restores the map's camera. BuildEventOn records which view is shown and decides how
 * entering ends, while isLoadingProcess keeps the two button actions from starting a second
 * switch. arrivalWaits_ remembers that the automatic panels are still owed after a level.
 */
#include "events/solo/build_up/buildup_event_controller.h"

#include <utility>

#include "core/session/static_game_variables.h"
#include "core/waiting.h"
#include "engine/scene/world.h"
#include "engine/view/canvas.h"
#include "events/solo/build_up/buildup_event_build_area_controller.h"
#include "events/solo/build_up/buildup_event_downloader_script.h"
#include "events/solo/build_up/buildup_event_pack.h"
#include "events/solo/build_up/buildup_event_selection_popup.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "events/solo/build_up/buildup_event_street.h"
#include "events/solo/build_up/buildup_event_truck_data_scriptable.h"
#include "events/solo/build_up/buildup_event_ui.h"
#include "progression/map/main_ui_holder.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/common_panel_handler.h"
#include "ui/popups/open_popup_container.h"
#include "ui/tutorial/tutorial_manager.h"

namespace vantorel {

DEFINE_COMPONENT(BuildupEventController)

namespace {

constexpr double SecondsToCover = .3;     // until the loading screen hides the map
constexpr double SecondsForPictures = 3;  // that the loading screen waits for, at most

BuildupEventBuildAreaController* builtStreet() { return BuildupEventBuildAreaController::Instance.get(); }
BuildupEventUI& ui() { return *BuildupEventUI::instance; }

}  // namespace

void BuildupEventController::onWake() { firstWins(Instance, *this); }

// ---- entering

void BuildupEventController::OnUIButton_Clicked() {
    if (isLoadingProcess || state<StaticGameVariables>().BuildEventOn) return;
    if (!BuildupEventDownloaderScript::IsEventDownloaded())
        return getPopup<BuildupEventDownloaderScript>().OpenDownloadPanel({});
    enter();
}

void BuildupEventController::OpenBuildAreaForcely() {
    // Set before entering, because SetUpBuildArea opens the owed panels at once when the street
    // fails. Otherwise they wait until the player returns to the map.
    arrivalWaits_ = true;
    enter();
}

void BuildupEventController::enter() {
    isLoadingProcess = true;
    Sceneloader::instance->FakeLoadingScreen(SetUpBuildArea(), [self = Ref(this)] {
        if (!self) return;
        // Cleared before the branch, since OnUIButton_Clicked returns at once while it is set and
        // the download would not be offered.
        self->isLoadingProcess = false;
        if (state<StaticGameVariables>().BuildEventOn)
            self->greet();
        else
            self->OnUIButton_Clicked();  // the street can't be built, so this offers the download again
    });
}

Routine BuildupEventController::SetUpBuildArea() {
    co_await realSeconds(SecondsToCover);
    // Runs before showOnMap, which reads the area statuses and the first dusty area from
    // BuildupEventStreet.
    if (BuildupEventTruckDataScriptable::Load()) BuildupEventStreet::update();
    // The answer isn't read here: a created street registers itself as Instance when it wakes, and
    // the test below looks there. Later visits find the same street and skip this step.
    if (!builtStreet()) co_await BuildupEventPack::createBuildArea(*streetParent);
    if (builtStreet()) {
        ShowBuildAreaScreen(true);
        co_await untilPrepared(builtStreet()->object(), SecondsForPictures);
    } else {
        state<StaticGameVariables>().BuildEventOn = false;
        if (std::exchange(arrivalWaits_, false)) UiPanelOpener::Instance->ShowAutoOpenPanels();
    }
}

void BuildupEventController::ShowBuildAreaScreen(bool show) {
    MainUIHolder::instance->UpdatePanelStatus(!show);
    for (const char* path : {"/Map", "/Sky"}) object().need(path).need<Canvas>().setEnabled(!show);
    Object& camera = *MapCamera::instance->cam;
    if (show) {
        // Saved before showOnMap pans the same camera away. On the way back the street's panning
        // is switched off first, and then the position is restored.
        cam_DefaultPos = camera.position;
        builtStreet()->showOnMap(camera);
    } else {
        builtStreet()->mapCamera->setEnabled(false);
        camera.position = cam_DefaultPos;
    }
    UI_Objects->setActive(show);
    builtStreet()->ShowArea(show);
    if (show) ui().refresh();
    state<StaticGameVariables>().BuildEventOn = show;
    auto& entry = object().need<OtherPopup>();
    show ? entry.AddThisPopup(false) : entry.RemoveThisPopup();
}

/// Shows what has happened since the last visit: a won moon, and a gift that is still to be paid.
Routine BuildupEventController::greet() {
    // The flag is cleared as it is read, so one won moon is shown once.
    if (std::exchange(BuildupEventStaticVariables::MoonCollectedOnLevelComplete(), false))
        co_await ui().MoonCollectEffect();
    co_await playTutorials();
    co_await ui().CheckForAvailableGifts();
}

Routine BuildupEventController::playTutorials() {
    auto& tutorials = *TutorialManager::instance;
    if (tutorials.IsTutorialAvailable()) co_return;  // one of the map's, which waits for the map
    UI_Objects->need("Tutorials").need<TutorialGroup>().queue();
    if (!tutorials.IsTutorialAvailable()) co_return;
    // The block lives as long as this routine, so the camera is released when the routine ends, by
    // whichever path.
    const CameraBlock block;
    Answer<bool> over;
    tutorials.StartTutorial([over] { over.give(true); });
    co_await over;
}

// ---- leaving

void BuildupEventController::OnBackToLevelScreen() {
    // A held camera means that a popup, a tutorial or a building animation still needs the street,
    // so the player can't leave until its owner lets go.
    if (isLoadingProcess || !builtStreet() || builtStreet()->mapCamera->blocked.held() || ui().IsSideTabHidden())
        return;
    if (const auto& panels = CommonPanelHandler::instance) panels->MessageRewardInfoPopup->HidePopUp();
    isLoadingProcess = true;
    Sceneloader::instance->FakeLoadingScreen(leave(), [self = Ref(this)] {
        if (!self) return;
        self->isLoadingProcess = false;
        if (std::exchange(self->arrivalWaits_, false)) UiPanelOpener::Instance->ShowAutoOpenPanels();
    });
}

Routine BuildupEventController::leave() {
    co_await realSeconds(SecondsToCover);
    ShowBuildAreaScreen(false);
}

// ---- the camera

void BuildupEventController::BlockCameraMovement(const Mortal& owner) {
    // Without a street the call does nothing, so a block taken before the first visit doesn't hold
    // the street that is created later.
    if (builtStreet()) builtStreet()->mapCamera->blocked.take(owner);
}
void BuildupEventController::UnblockCameraMovement(const Mortal& owner) {
    if (builtStreet()) builtStreet()->mapCamera->blocked.drop(owner);
}

// ---- building

Routine BuildupEventController::showUpgrade(int areaId) {
    // Held until after OpenPopup has taken its own hold, so the player can't pan or leave between
    // the animation and the choice of a model.
    const CameraBlock block;
    ui().ShowUIObjects(false);
    BuildupEventSelectionPopup::instance->lookAt(areaId);
    co_await builtStreet()->model(areaId).RemoveDustyArea();
    builtStreet()->updateThumbs();
    BuildupEventSelectionPopup::instance->OpenPopup(areaId);
}

}  // namespace vantorel
