/*
 * Builds a button for each topic of the help text and shows the selected topic in the field view.
 * The first opening loads the text, creates the buttons and selects the first topic. Later taps go
 * through ShowField, which moves the highlight and passes the button's stored heading and topic
 * on.
 */
#include "ui/faq/faq_panel.h"

#include <utility>

#include "core/game_utilities.h"
#include "core/service.h"
#include "engine/loading/scenes.h"
#include "engine/ui/button.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(FAQSelectionButton)
DEFINE_COMPONENT(FAQPanelController)

void FAQSelectionButton::Initialize(const std::string& topicHeading, const FAQReader::Dict& topic,
                                    const PictureName& icon) {
    heading = topicHeading;
    plistElement = topic;
    text->SetLocalizationTextKey(heading);
    Icon->picture = icon;
}

void FAQPanelController::onOpening() {
    // The flag is set before loading, so later openings keep the buttons and the selection.
    if (!std::exchange(IsInitlized, true)) LoadDataFromXML();
}

void FAQPanelController::onOpened() {
    GameUtilities::HideBannerAD();
    service<MoreAppsPanel>().CloseMoreAppsPanel();
}

void FAQPanelController::LoadDataFromXML() {
    const FAQReader reader(textAsset);
    const FAQReader::Dict& top = reader.plist;
    for (size_t i = 0; i < top.Key.size(); i++) {
        Object& made = create("ui/faq/topic", *SelectionContent, "Topic-" + std::to_string(i + 1));
        auto& button = made.need<FAQSelectionButton>();
        // Key and Dict2 run in parallel, so Dict2 needs an entry for each key.
        button.Initialize(top.Key[i], top.Dict2[i], GetSprite(i));
        button.baseImage->picture = unselect_Sprite;
        made.need<Button>().click.add(*this, [this, &button] { ShowField(button); });
        if (i == 0) ShowField(button);
    }
}

PictureName FAQPanelController::GetSprite(size_t index) const {
    if (sprites.empty()) return {};
    // Topics beyond the list share the first picture: with three sprites, index 4 gives sprite 0.
    return sprites[index < sprites.size() ? index : 0];
}

void FAQPanelController::ShowField(FAQSelectionButton& button) {
    // A tap on the current topic changes nothing, so an unfolded answer and the scroll position
    // stay as they are.
    if (currentSelection == &button) return;
    if (currentSelection) currentSelection->baseImage->picture = unselect_Sprite;
    currentSelection = &button;
    button.baseImage->picture = select_Sprite;
    fAQFieldView->OnViewSelect(button.heading, button.plistElement);
}

}  // namespace vantorel
