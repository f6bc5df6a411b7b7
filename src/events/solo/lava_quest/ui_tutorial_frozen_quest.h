// Explains the board of the lava quest at the start of each match.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "ui/tutorial/spotlight.h"

namespace vantorel {

struct FrozenQuestTutorialDataMap {
    std::vector<Ref<Object>> gameObjectsToHighlight;
    std::string messageToShow;    // in English
    Ref<Object> messagePosition;  // the bubble points at it
    RECORD(FrozenQuestTutorialDataMap, gameObjectsToHighlight, messageToShow, messagePosition)
};

/// Each step dims the board except for a few objects, and explains them in a bubble.
class UITutorial_FrozenQuest : public Component {
    COMPONENT(UITutorial_FrozenQuest, frozenQuestTutorialDataMaps, tutorialBGImage, continueButton)
    ACTIONS(OnButtonClick_Continue)

    std::vector<FrozenQuestTutorialDataMap> frozenQuestTutorialDataMaps;
    Ref<Spotlight> tutorialBGImage;
    Ref<Object> continueButton;

    void PlayTutorial(float delay);
    void OnButtonClick_Continue() { canContinue_ = true; }
    bool isPlaying() const { return playing_.running(); }

    void onDisable() override;

private:
    Routine play(float delay);
    Routine stepIn(const FrozenQuestTutorialDataMap&);
    Routine stepOut();
    Routine playing_;
    bool canContinue_ = false;
};

}  // namespace vantorel
