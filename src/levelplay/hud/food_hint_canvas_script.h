// The intro: what the level asks for, shown and then flown to the board above the counter.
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

    Ref<Object> WelcomeScreen;  // on the first visit of each of the first trucks
    Ref<Text> WelcomeText;
    Ref<Object> TapDetectObject;  // its tap leads on
    Ref<Object> TargetHint;       // the panel with up to three lines
    Ref<Text> mainTargetText, mainConstraintText, specailConstraintText;
    Ref<Image> mainTargetImage, mainConstraintImage, specialConstraintImage;
    Ref<Object> specialConstraint;
    Ref<LevelTargetMover> mover;

    /// Time stands still until it is given; then the goals fly to the board while the driver starts the level.
    Answer<bool> StartAnimation();
    void StartGame();  // the player has read the welcome

    void onWake() override;

private:
    Routine play();
    Routine greet(const std::string& text, const char* key);
    void fillPanel() const;
    Answer<bool> over_;
    bool hasBegun_ = false, isWelcomed_ = false;
};

}  // namespace vantorel
