/*
 * Shows an area's button according to the street's stored status, where 0 means not yet built. The
 * button doesn't listen for changes, so UpdateButtonStatus() has to be called after moons or the
 * area change.
 */
#include "events/solo/build_up/build_event_thumb_script.h"

#include "events/solo/build_up/buildup_event_selection_popup.h"
#include "events/solo/build_up/buildup_event_street.h"
#include "events/solo/build_up/buildup_event_upgrade_popup.h"

namespace vantorel {

DEFINE_COMPONENT(BuildEventThumbScript)

BuildEventThumbScript::AreaStatus BuildEventThumbScript::status() const {
    return BuildupEventStreet::GetStatus(taskIndex) > 0 ? AreaStatus::InSelection : AreaStatus::NeedToUpgrade;
}

void BuildEventThumbScript::UpdateButtonStatus() {
    costText->text = std::to_string(BuildupEventStreet::GetAreaCost(taskIndex));
    affordable->setActive(BuildupEventStreet::isAffordable(taskIndex));
    needToUpgradeBox->setActive(status() == AreaStatus::NeedToUpgrade);
    upgradedBox->setActive(status() == AreaStatus::InSelection);
}

void BuildEventThumbScript::OnButtonClicked() {
    // Decided by the status and not by the price, so the upgrade popup opens even when the player
    // has too few moons.
    if (status() == AreaStatus::NeedToUpgrade)
        getPopup<BuildupEventUpgradePopup>().OpenPanel(taskIndex);
    else
        BuildupEventSelectionPopup::instance->OpenPopup(taskIndex);
}

}  // namespace vantorel
