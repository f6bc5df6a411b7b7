// What floats over the build-up event's street: the moons, the bar with the gifts, and the button of the next level.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"
#include "rewards/widgets/milestone_bar.h"
#include "ui/widgets/slides.h"

namespace vantorel {

class BuildupEventUI : public Component {
    COMPONENT(BuildupEventUI, moonIcon, moonText, playButton, levelButtonText, sideProgress, hatIcon, tabTBLRs, finale)
    ACTIONS(OpenCapHint, OnPlayButtonClicked, TestButtonClicked)

    static inline Ref<BuildupEventUI> instance;

    Ref<Object> moonIcon;
    Ref<Text> moonText;         // the moons in hand
    Ref<Object> playButton;     // hidden after the last level
    Ref<Text> levelButtonText;  // the next level
    Ref<MilestoneBar> sideProgress;
    Ref<Object> hatIcon;
    std::vector<Ref<TabTBLRHideShowAnimation>> tabTBLRs;  // the parts that slide away
    Ref<Object> finale;                                   // celebrates the finished street

    /// Shows the stored state.
    void refresh();
    /// Slides everything away while an area is being built or changed, or back.
    void ShowUIObjects(bool show);
    bool IsSideTabHidden() const { return !shown_; }

    /// Updates the moons after an area was paid for. The bar follows when the player sees it again.
    void AreaUpgraded(int areaId);
    /// Lets the moon of a won level arrive.
    Routine MoonCollectEffect();
    /// Pays the gift that the bar has reached.
    Routine CheckForAvailableGifts();

    void OpenCapHint();
    void OnPlayButtonClicked();
    void TestButtonClicked();  // wins a level and its moon

    void onWake() override;
    void onUpdate(float) override;

private:
    void UpdateMoonText(int moons);
    void showProgress();
    Routine showUpgraded(int areaId);

    bool shown_ = true;
    int upgradedArea_ = 0;  // whose cap flies to the bar when it is back
};

}  // namespace vantorel
