/*
 * Lets every text shrink on its own, then gives all of them the smallest result.
 */
#include "ui/widgets/same_text_size.h"

#include <algorithm>
#include <limits>

namespace vantorel {

DEFINE_COMPONENT(SameTextSize)

void SameTextSize::onUpdate(float) {
    // Compares only the strings, so a change of size alone doesn't trigger a new choice.
    if (std::ranges::equal(texts, shown_, {}, [](const Ref<Text>& text) -> const std::string& { return text->text; }))
        return;
    shown_.clear();
    for (const Ref<Text>& text : texts) shown_.push_back(text->text);
    // Remembers each original size before it is overwritten; without it the sizes could shrink but
    // never grow back.
    for (size_t i = wanted_.size(); i < texts.size(); i++) wanted_.push_back(texts[i]->fontSize);
    float smallest = std::numeric_limits<float>::max();
    for (size_t i = 0; i < texts.size(); i++) {
        // Measured at its original size: if two texts of 40 fit at 40 and 31, both get 31.
        texts[i]->fontSize = wanted_[i];
        smallest = std::min(smallest, texts[i]->block().fontSize);
    }
    for (const Ref<Text>& text : texts) text->fontSize = smallest;
}

}  // namespace vantorel
