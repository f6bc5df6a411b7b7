// Texts with the numbers of the lava quest.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Shows the pot on its text.
class FrozenQuestGrandPrizeCoinsTextUI : public Component {
    COMPONENT(FrozenQuestGrandPrizeCoinsTextUI, messageFormat)

    std::string messageFormat = "{0}";  // in English
    void onEnable() override;
};

/// Shows how many players join a match.
class FrozenQuestTotalPlayersUIText : public Component {
    COMPONENT(FrozenQuestTotalPlayersUIText, messageFormat)

    std::string messageFormat = "{0}";  // in English
    void onEnable() override;
};

/// Shows how long the match lasts.
class FrozenQuestTimeLeft : public Component {
    COMPONENT(FrozenQuestTimeLeft)
    void onUpdate(float) override;
};

}  // namespace vantorel
