// The level's intro, which shows the goals and then moves them to the board above the counter.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "levelplay/hud/level_target_mover.h"

namespace vantorel {

class FoodHintCanvasScript : public Component {
    COMPONENT(FoodHintCanvasScript, WelcomeScreen, WelcomeText, TapDetectObject, TargetHint, mainTargetText,
              mainTargetImage, mainConstraintText, mainConstraintImage, specialConstraint, specailConstraintText,
              specialConstraintImage, mover)
    ACTIONS(StartGame)

    static inline Ref<FoodHintCanvasScript> instance;

    Ref<Object> WelcomeScreen;  // shown on the first visit to each of the first four trucks
    Ref<Text> WelcomeText;
    Ref<Object> TapDetectObject;  // a tap on it closes the welcome
    Ref<Object> TargetHint;       // the panel with up to three lines
    Ref<Text> mainTargetText, mainConstraintText, specailConstraintText;
    Ref<Image> mainTargetImage, mainConstraintImage, specialConstraintImage;
    Ref<Object> specialConstraint;
    Ref<LevelTargetMover> mover;

    /// Pauses the level and shows the intro. It answers half a second after the goals have reached the board. It waits
    /// while the window lacks the focus.
    Answer<bool> StartAnimation();
    static bool isSkipped();  // true for a new player
    void StartGame();         // closes the welcome
    bool isOver() const { return over_.given(); }

    void onWake() override;

private:
    Routine play();
    Routine greet(const std::string& text, const char* key);
    void fillPanel() const;
    Answer<bool> over_;
    bool hasBegun_ = false, isWelcomed_ = false;
};

}  // namespace vantorel
