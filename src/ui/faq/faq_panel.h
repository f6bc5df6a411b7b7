// The help popup: topics at its side, and the questions of the chosen one. Its texts are in assets/data/ui/faq.xml.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "ui/faq/faq_field_view.h"
#include "ui/faq/faq_reader.h"
#include "ui/language/label.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The button of a topic. Its template is ui/faq/topic.
class FAQSelectionButton : public Component {
    COMPONENT(FAQSelectionButton, baseImage, text, Icon)

    Ref<Image> baseImage, Icon;
    Ref<MultiLanguage_TextSet> text;

    std::string heading;
    FAQReader::Dict plistElement;  // the topic

    void Initialize(const std::string& heading, const FAQReader::Dict& topic, const PictureName& icon);
};

/// Its template is ui/faq/panel. It keeps the chosen topic from one opening to the next.
class FAQPanelController : public PopOpenCloseAnim {
    COMPONENT_FROM(FAQPanelController, PopOpenCloseAnim, textAsset, select_Sprite, unselect_Sprite, SelectionContent,
                   sprites, fAQFieldView)

    std::string textAsset = "ui/faq";            // a file in assets/data
    PictureName select_Sprite, unselect_Sprite;  // the backgrounds of the topics' buttons
    Ref<Object> SelectionContent;                // holds these buttons
    std::vector<PictureName> sprites;            // their icons; a topic without one has the first
    Ref<FAQFieldView> fAQFieldView;

    void onOpening() override;
    void onOpened() override;

private:
    void LoadDataFromXML();
    void ShowField(FAQSelectionButton&);
    PictureName GetSprite(size_t index) const;

    bool IsInitlized = false;  // true from the first opening on, also when the file couldn't be read
    Ref<FAQSelectionButton> currentSelection;
};

}  // namespace vantorel
