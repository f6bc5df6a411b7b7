// Lets texts that stand side by side look alike.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Gives all texts the font size of the one that has to shrink most: <SameTextSize texts="First/Words Second/Words"/>
class SameTextSize : public Component {
    COMPONENT(SameTextSize, texts)

    std::vector<Ref<Text>> texts;

    void onUpdate(float) override;

private:
    std::vector<float> wanted_;       // font sizes
    std::vector<std::string> shown_;  // the texts for which the sizes were last chosen
};

}  // namespace vantorel
