// The questions of one topic in the help popup. A tap on a question unfolds its answer below it.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "ui/faq/faq_reader.h"
#include "ui/language/label.h"

namespace vantorel {

/// The row of a question. Its template is ui/faq/question.
class FAQFieldSection : public Component {
    COMPONENT(FAQFieldSection, arrowImage, defination, unselectedColor, selectedColor)

    Ref<Image> arrowImage;
    Ref<Text> defination;
    Colour unselectedColor = Colour::hex(0x4A2030), selectedColor = Colour::hex(0x0B6F80);  // of the question

    void SetInfo(const std::string& question);
    void SelectThis(const PictureName& arrow);
    void UnSelectThis(const PictureName& arrow);
};

class FAQFieldView : public Component {
    COMPONENT(FAQFieldView, headerText, list, content, answer, textFieldText, arrowUp, arrowDown)

    Ref<MultiLanguage_TextSet> headerText;
    Ref<ScrollView> list;
    Ref<Object> content;  // holds the rows and the answer
    Ref<Object> answer;   // the box around textFieldText
    Ref<MultiLanguage_TextSet> textFieldText;
    PictureName arrowUp, arrowDown;

    void OnViewSelect(const std::string& heading, const FAQReader::Dict& topic);
    void ShowTextField(int index);  // unfolds an answer, or folds it away when it is shown already

private:
    void SetView();
    void SetTextField(int index);
    void HideTextField() { answer->setActive(false); }

    std::vector<std::string> keys, values;  // the questions and answers
    std::vector<Ref<FAQFieldSection>> sections;
    std::optional<int> currentSelected;
};

}  // namespace vantorel
