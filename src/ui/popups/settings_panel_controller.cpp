/*
 * Prepares the settings popup and carries out its buttons. The base class drives it through the
 * hooks: the version is written once, each opening starts on the options page, and the panel with
 * more apps opens and closes along with the popup. The other buttons lead to further popups or,
 * through one shared connection check, to pages outside the game.
 */
#include "ui/popups/settings_panel_controller.h"

#include "core/online/internet.h"
#include "core/platform.h"
#include "core/service.h"
#include "ui/faq/faq_panel.h"
#include "ui/language/language_panel.h"
#include "ui/outside_pages.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/open_popup_container.h"
#include "ui/prompts/rate_us_script.h"

namespace vantorel {

DEFINE_COMPONENT(SettingsPanelController)

namespace {

// When promptIfOffline returns true, the player has been told, and the address is dropped.
void openPageIfOnline(const std::string& address) {
    if (!InternetConnection::promptIfOffline()) service<OutsidePages>().open(address);
}

}  // namespace

void SettingsPanelController::onCreated() { versionText->text = "V:" + platform().appVersion; }
void SettingsPanelController::showPage(bool isMore) {
    options->setActive(!isMore);
    more->setActive(isMore);
    // The button names the page that it leads to, not the one on view.
    turn->SetLocalizationTextKey(isMore ? "Settings" : "More");
}
// This runs again whenever the popup comes back from being covered, but onClosed runs once for
// each opening. Being covered doesn't close the apps panel from here.
void SettingsPanelController::onShown() { service<MoreAppsPanel>().OpenMoreAppsPanel(); }
void SettingsPanelController::onClosed() { service<MoreAppsPanel>().CloseMoreAppsPanel(); }

void SettingsPanelController::OpenMultiLangPanelFromMainScene() { openPopup<MultiLangPanelController>(); }
void SettingsPanelController::openHelp() { openPopup<FAQPanelController>(); }
void SettingsPanelController::OpenRateUsCallFromMainScene() { RateUsScript::instance->OpenRateusPanel(); }

void SettingsPanelController::OpenFacebookLink() { openPageIfOnline(ExtentionMethods::Facebook()); }
void SettingsPanelController::OpenInstagramLink() { openPageIfOnline(ExtentionMethods::Instagram()); }
void SettingsPanelController::OpenYoutubeLink() { openPageIfOnline(ExtentionMethods::YouTube()); }
void SettingsPanelController::OpenTwitterLink() { openPageIfOnline(ExtentionMethods::Twitter()); }
void SettingsPanelController::OpenDiscordLink() { openPageIfOnline(ExtentionMethods::getCommunityLink()); }
void SettingsPanelController::MoreApps() { openPageIfOnline(ExtentionMethods::MoreApps()); }
void SettingsPanelController::PrivacyPolicy() { openPageIfOnline(ExtentionMethods::PrivacyPolicy()); }
void SettingsPanelController::TermsAndServices() { openPageIfOnline(ExtentionMethods::TermsOfService()); }

}  // namespace vantorel
