/*
 * Shows the community address as text and opens that same address on a click, both through
 * ExtentionMethods.
 */
#include "ui/popups/discord_pop_controller.h"

#include "ui/outside_pages.h"

namespace vantorel {

DEFINE_COMPONENT(DiscordPopController)

void DiscordPopController::onStart() { discordTxt->text = ExtentionMethods::getCommunityLink(); }

void DiscordPopController::OpenDiscordLinkClick() {
    service<OutsidePages>().open(ExtentionMethods::getCommunityLink());
}

}  // namespace vantorel
