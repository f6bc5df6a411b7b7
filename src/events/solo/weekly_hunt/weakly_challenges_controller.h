// The popup of the weekly hunt.
#pragma once
#include <functional>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/framework/next_prize.h"
#include "events/solo/weekly_hunt/weekly_hunt_event.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class WeaklyChallengesController : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(WeaklyChallengesController, PopOpenCloseAnim, HuntName, HuntHintText, PanelHuntImage,
                   ProgressHuntSprite, chests, next, CollectButton, ContinueButton, ContinueButtonText)
    ACTIONS(CloseWeeklyHuntPanel, GiveGiftOnClaimClick, AddOne, nextDay)

    Ref<Text> HuntName, HuntHintText;
    Ref<Image> PanelHuntImage, ProgressHuntSprite;
    Ref<MilestoneBar> chests;
    Ref<NextPrize> next;
    Ref<Object> CollectButton, ContinueButton;
    Ref<Text> ContinueButtonText;

    /// Pays a chest that is reached instead, and closes only when there is none.
    void CloseWeeklyHuntPanel();
    void GiveGiftOnClaimClick();
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;

    // For testers. They do nothing on other devices.
    void AddOne();
    void nextDay();

    void onOpening() override;
    void onClosed() override;
    void onUpdate(float) override;

private:
    static WeeklyHuntEvent& event() { return *state<StartChecks>().find<WeeklyHuntEvent>(); }
    bool give(int chest);
    void refresh();
    bool canCollect(const std::vector<Milestone>&) const;

    const HuntData* shown_ = nullptr;
    std::function<void()> closeCallback_;
};

}  // namespace vantorel
