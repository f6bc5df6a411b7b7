/*
 * Fills a label with the community address and opens that address on a tap. The text is rebuilt on
 * enabling and on a language change.
 */
#include "ui/widgets/live_support_link.h"

#include "ui/language/localization.h"
#include "ui/outside_pages.h"

namespace vantorel {

DEFINE_COMPONENT(LiveSupportLink)

void LiveSupportLink::onWake() {
    state<LocalizationManager>().LanguageChanged.listen(*this, [this] { refresh(); });
    // The tapped link's own value is ignored; each link opens the same address.
    textUI->linkTapped.listen(*this, [this](const std::string&) { OnClickLink(); });
}

void LiveSupportLink::refresh() { textUI->text = GetLocalizedString(textString, ExtentionMethods::getCommunityLink()); }

void LiveSupportLink::OnClickLink() { service<OutsidePages>().open(ExtentionMethods::getCommunityLink()); }

}  // namespace vantorel
