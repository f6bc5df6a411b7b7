/*
 * Shows a topic's questions as rows and moves a single shared answer box below the tapped one.
 * OnViewSelect stores the topic and SetView fills the rows, which are kept and reused for later
 * topics. A tap calls ShowTextField, which tracks the open row in currentSelected and lets
 * SetTextField place and fill the box.
 */
#include "ui/faq/faq_field_view.h"

#include <utility>

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/view/layout.h"

namespace vantorel {

DEFINE_COMPONENT(FAQFieldSection)
DEFINE_COMPONENT(FAQFieldView)

void FAQFieldSection::SetInfo(const std::string& question) {
    defination->object().need<MultiLanguage_TextSet>().SetLocalizationTextKey(question);
}

void FAQFieldSection::SelectThis(const PictureName& arrow) {
    arrowImage->picture = arrow;
    defination->colour = selectedColor;
}

void FAQFieldSection::UnSelectThis(const PictureName& arrow) {
    arrowImage->picture = arrow;
    defination->colour = unselectedColor;
}

void FAQFieldView::OnViewSelect(const std::string& heading, const FAQReader::Dict& topic) {
    // The two lists run in parallel: values[i] answers keys[i], so values needs at least as many
    // entries.
    keys = topic.Key;
    values = topic.String;
    headerText->SetLocalizationTextKey(heading);
    SetView();
}

void FAQFieldView::SetView() {
    while (sections.size() < keys.size()) {
        Object& row = create("ui/faq/question", *content, "Question-" + std::to_string(sections.size() + 1));
        // The index is the row's place in sections, which doesn't change, so the handler also fits
        // the topics shown later.
        row.need<Button>().click.add(*this, [this, index = int(sections.size())] { ShowTextField(index); });
        sections.push_back(&row.need<FAQFieldSection>());
    }
    currentSelected.reset();
    HideTextField();
    for (size_t i = 0; i < sections.size(); i++) {
        const bool isUsed = i < keys.size();
        sections[i]->object().setActive(isUsed);
        if (!isUsed) continue;
        sections[i]->SetInfo(keys[i]);
        sections[i]->UnSelectThis(arrowDown);
    }
    list->scrollTo({0, 0});
}

void FAQFieldView::ShowTextField(int index) {
    const auto previous = std::exchange(currentSelected, std::nullopt);
    if (previous) sections[size_t(*previous)]->UnSelectThis(arrowDown);
    // The row was folded above and currentSelected is empty by now, so another tap unfolds it
    // again.
    if (previous == index) return HideTextField();
    currentSelected = index;
    sections[size_t(index)]->SelectThis(arrowUp);
    SetTextField(index);
}

void FAQFieldView::SetTextField(int index) {
    HideTextField();
    // Say the answer is below row A and B is tapped. B is at 2, but at 1 once the answer has gone
    // to the end, so the answer gets 2. Without this step it would get 3, below row C.
    answer->setIndex(content->childCount() - 1);  // so that the row's index doesn't depend on where it was
    answer->setIndex(sections[size_t(index)]->object().index() + 1);
    textFieldText->SetLocalizationTextKey(values[size_t(index)]);
    answer->setActive(true);
    // The list can scroll to the answer only when its new place and size are known.
    layoutNow(*content);
    list->reveal(*answer, .25f);
    answer->scale = {1, .6f};
    scaleTo(*answer, 1, .15f).realTime();
}

}  // namespace vantorel
