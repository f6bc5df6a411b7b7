// The table of the pick plate event: four covered plates, the ladder of 40 steps and the tray of gathered rewards.
#pragma once
#include <vector>

#include "engine/motion/animator.h"
#include "engine/sprites/particles.h"
#include "engine/ui/scroll_view.h"
#include "events/solo/pick_plate/pick_plate_event.h"
#include "rewards/catalogue/reward_view.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// A plate with its lid: template events/pick_plate/plate.
class PlatAnimScript : public Component {
    COMPONENT(PlatAnimScript, animator, lid, food, burnt, glow, smoke, sparks)

    Ref<Animator> animator;  // its clips are in assets/animations/pick_plate.xml
    Ref<Group> lid;          // touches pass through it while it can't be lifted
    Ref<RewardView> food;
    Ref<Object> burnt;
    Ref<Object> glow;  // behind the chosen plate
    Ref<Particles> smoke, sparks;

    void cover(int plate);
    /// Lifts the chosen lid. Call reveal() when it has opened, after `OpenSeconds`.
    void open(const RewardDataType&);
    void reveal();  // with sparkles or smoke
    /// Shows what the player has missed.
    void peek(const RewardDataType&);
    void close();

    static constexpr float OpenSeconds = .35f;

private:
    void serve(const RewardDataType&);
};

/// A step of the ladder.
class LevelCounter : public Component {
    COMPONENT(LevelCounter, LevelCountText, BackImg, safeMark)

    Ref<Text> LevelCountText;
    Ref<Image> BackImg;
    Ref<Object> safeMark;  // on the steps without burnt food

    void SetCounter(int levelNo, int current);
};

class PickPlateEvent_PlayAreaController : public PopOpenCloseAnim {
    COMPONENT_FROM(PickPlateEvent_PlayAreaController, PopOpenCloseAnim, plates, RewardItemsInBox, flying,
                   LevelCounterScrollView, levelPattern, SelectedLevelIndicator, chef, advice)
    ACTIONS(OpenPlateClick, ExitButttonClick, testSkip)

    std::vector<Ref<PlatAnimScript>> plates;
    std::vector<Ref<RewardView>> RewardItemsInBox;  // in the order of `Prizes`
    Ref<RewardView> flying;                         // flies from the plate to the box
    Ref<ScrollView> LevelCounterScrollView;
    Ref<LevelCounter> levelPattern;
    Ref<Object> SelectedLevelIndicator;
    Ref<Animator> chef;
    Ref<Text> advice;  // what she says about this step

    void OpenPlateClick(int plate);
    void ExitButttonClick();
    void testSkip(int steps);
    /// Covers the plates of the current step, which is a new one or the same again.
    Routine playAgain();

    void onCreated() override;
    void onOpening() override;
    void onClosed() override;
    void onShown() override;
    void onUpdate(float) override;

private:
    static PickPlateEvent& event() { return *state<StartChecks>().find<PickPlateEvent>(); }
    void PlateInteractable(bool);
    void showStep(float seconds);
    void showBox(const std::vector<RewardDataType>&);
    bool canLift() const { return plates.front()->lid->touchable; }
    Routine OpenPlate(PickPlateEvent::Pick);
    Routine MoveItemFromPlate(PlatAnimScript&, RewardDataType);

    std::vector<Ref<LevelCounter>> LevelCounterAr;
    float shownStep_ = 1;  // moves from step to step
};

}  // namespace vantorel
