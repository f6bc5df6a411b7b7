/*
 * Sells an area and leads on to what follows. OnUpgradeButtonClicked lets the street store the
 * sale, then pay shows it, and the controller's showUpgrade takes over once the popup has closed.
 * Both popups leave their next step in CloseAction before they call ClosePanel, and both block the
 * camera in onOpening and release it in onClosed.
 */
#include "events/solo/build_up/buildup_event_upgrade_popup.h"

#include "engine/assets/media.h"
#include "events/solo/build_up/buildup_event_controller.h"
#include "events/solo/build_up/buildup_event_street.h"
#include "events/solo/build_up/buildup_event_tick_controller.h"
#include "events/solo/build_up/buildup_event_ui.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(BuildupEventUpgradePopup)
DEFINE_COMPONENT(BuildupEventInSufficientMoon)

// ---- building

void BuildupEventUpgradePopup::OpenPanel(int areaID) {
    // Set before the base class opens the popup, because onOpening looks the area up by it.
    lastAreaId = areaID;
    PopOpenCloseAnim::OpenPanel();
}

void BuildupEventUpgradePopup::onOpening() {
    const auto& task = BuildupEventStreet::areas().at(size_t(lastAreaId - 1));
    headerText->text = GetLocalizedString(task.taskDefination);
    // The arrow is mirrored for languages that are written from right to left.
    arrow->scale.x = fonts().isRightToLeft() ? -1 : 1;
    dustyImage->picture = task.dustyIcon;
    // This is model 1, the one that build stores. An area without icons throws here.
    image->picture = task.uiIcons.at(0);
    buttonText->text = GetLocalizedString("Cost", task.taskCost);
    BuildupEventController::Instance->BlockCameraMovement(*this);
}

void BuildupEventUpgradePopup::onClosed() { BuildupEventController::Instance->UnblockCameraMovement(*this); }

void BuildupEventUpgradePopup::OnUpgradeButtonClicked() {
    if (BuildupEventStreet::build(lastAreaId)) {
        // Comes after build, so the moon text shows what is left after the payment.
        BuildupEventUI::instance->AreaUpgraded(lastAreaId);
        pay();
        return;
    }
    // build also refuses an area that is built already; then the popup just closes.
    if (BuildupEventStreet::GetStatus(lastAreaId) == 0) CloseAction = [] { openPopup<BuildupEventInSufficientMoon>(); };
    ClosePanel();
}

/// Shows the payment, which is stored already.
Routine BuildupEventUpgradePopup::pay() {
    using Tick = BuildupEventTickController;
    co_await Tick::Instance->MoveAnimation(Tick::BuildTickType::Moon, BuildupEventUI::instance->moonIcon, moonIcon);
    // The id is copied, so the action doesn't depend on lastAreaId when it runs.
    CloseAction = [area = lastAreaId] { BuildupEventController::Instance->showUpgrade(area); };
    ClosePanel();
}

// ---- too few moons

void BuildupEventInSufficientMoon::onOpening() {
    arrow->scale.x = fonts().isRightToLeft() ? -1 : 1;
    BuildupEventController::Instance->BlockCameraMovement(*this);
}

void BuildupEventInSufficientMoon::onClosed() { BuildupEventController::Instance->UnblockCameraMovement(*this); }

void BuildupEventInSufficientMoon::play() {
    // OnPlayButtonClicked makes its own checks, so nothing opens after the last level.
    CloseAction = [] { BuildupEventUI::instance->OnPlayButtonClicked(); };
    ClosePanel();
}

}  // namespace vantorel
