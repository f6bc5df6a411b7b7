#include "ui/widgets/same_text_size.h"

#include <algorithm>
#include <limits>

namespace vantorel {

DEFINE_COMPONENT(SameTextSize)

void SameTextSize::onUpdate(float) {
    std::vector<std::string> shown;
    for (const Ref<Text>& text : texts) shown.push_back(text->text);
    if (shown == shown_) return;
    shown_ = std::move(shown);
    for (size_t i = wanted_.size(); i < texts.size(); i++) wanted_.push_back(texts[i]->fontSize);
    float smallest = std::numeric_limits<float>::max();
    for (size_t i = 0; i < texts.size(); i++) {
        texts[i]->fontSize = wanted_[i];
        smallest = std::min(smallest, texts[i]->block().fontSize);
    }
    for (const Ref<Text>& text : texts) text->fontSize = smallest;
}

}  // namespace vantorel
