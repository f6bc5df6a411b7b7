/*
 * Fills a sentence's placeholders with tags and shows it as markup.
 */
#include "ui/widgets/multi_material_font_label.h"

#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(MultiMaterialFontLabel)

void MultiMaterialFontLabel::SetText() {
    if (!stringTargetText) return;
    std::vector<std::string> tags;
    // Flattens the pairs in order, so the pair at index 1 supplies arguments 2 and 3.
    for (const RichTextTagData& pair : richTextTagDatas)
        tags.insert(tags.end(), {pair.richTextStartTag, pair.richTextEndTag});
    stringTargetText->markup = true;
    stringTargetText->text = filledIn(targetTextStringFormat, tags);
}

}  // namespace vantorel
