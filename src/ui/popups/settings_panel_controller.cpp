#include "ui/popups/settings_panel_controller.h"

#include "core/service.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(SettingsPanelController)

void SettingsPanelController::onOpening() { service<MoreAppsPanel>().OpenMoreAppsPanel(); }
void SettingsPanelController::onClosed() { service<MoreAppsPanel>().CloseMoreAppsPanel(); }

}  // namespace vantorel
