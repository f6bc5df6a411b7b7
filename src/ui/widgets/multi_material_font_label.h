// A label whose words have different looks, with the tags kept apart from the sentence:
//
//     <MultiMaterialFontLabel stringTargetText="." targetTextStringFormat="Win {0}double{1} coins">
//         <richTextTagData richTextStartTag="&lt;color=#338F25>" richTextEndTag="&lt;/color>"/>
//     </MultiMaterialFontLabel>
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/text.h"

namespace vantorel {

struct RichTextTagData {
    std::string richTextStartTag, richTextEndTag;
    RECORD(RichTextTagData, richTextStartTag, richTextEndTag)
};

class MultiMaterialFontLabel : public Component {
    COMPONENT(MultiMaterialFontLabel, targetTextStringFormat, richTextTagDatas, stringTargetText)
    ACTIONS(SetText)

    std::string targetTextStringFormat;  // {0} and {1} stand for the first pair of tags, {2} and {3} for the second
    std::vector<RichTextTagData> richTextTagDatas;
    Ref<Text> stringTargetText;

    void SetText();
    void onEnable() override { SetText(); }
};

}  // namespace vantorel
