// The popup of the dish harvest: a row of market crates, and a tab for each track.
#pragma once
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/sprites/particles.h"
#include "engine/ui/scroll_view.h"
#include "events/solo/harvest/harvesh_progress.h"
#include "events/solo/harvest/harvest_cell.h"
#include "events/solo/harvest/harvest_event.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The tab of a track, with the look that the popup has while the track is on show.
class HarvestTab : public Component {
    COMPONENT(HarvestTab, visualType, frame, ribbon, headerName, buttonHighlight, buttonText, notification)

    HarvestTrack visualType{};
    ColourRow frame{}, ribbon{};
    std::string headerName;  // in English
    Ref<Object> buttonHighlight;
    Ref<Text> buttonText;
    Ref<Object> notification;  // shown while the track is locked
};

/// Opens the reached crates one after another, whenever it is open.
class HarvestController : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(HarvestController, PopOpenCloseAnim, RewardCellsGroup, MyscrollRect, UnlockedParticle,
                   DishHarvestUserProgressInPanel, myPanelThemes, backImage, ribbon, headerText, stall, captionText,
                   boosterHarvestBuyBtn, spoonHarvestBuyBtn, playButton)
    ACTIONS(SwitchSubHarvestType, ClickOnTargetImage, Play, TestIncreaseDishHarvest, RemoveDate, _cheatAddData)

    Ref<Object> RewardCellsGroup;  // gets a crate for each cell
    Ref<ScrollView> MyscrollRect;
    Ref<Particles> UnlockedParticle;
    Ref<HarveshProgress> DishHarvestUserProgressInPanel;
    std::vector<Ref<HarvestTab>> myPanelThemes;
    Ref<Image> backImage, ribbon, stall;
    Ref<Text> headerText, captionText;
    Ref<Object> boosterHarvestBuyBtn, spoonHarvestBuyBtn;  // the offers of the locked tracks
    Ref<Object> playButton;                                // shown in their place on an open track

    /// Opens with this track on show. The callback is called when the popup has closed.
    void openOn(HarvestTrack, std::function<void()> closeCallback);
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    /// Shows that a track was bought while the popup is open.
    void showUnlocked();

    void SwitchSubHarvestType(HarvestTrack);
    void ClickOnTargetImage();  // shows what a chest on the progress widget holds
    void Play();                // leaves for the next level

    // For testers. They do nothing on other devices.
    void TestIncreaseDishHarvest(int IncreaseVal);
    void RemoveDate();
    void _cheatAddData(int cell, int dishes);

    void onCreated() override;
    void onOpening() override;
    void onOpened() override;
    void onClosed() override;
    void onUpdate(float) override;

private:
    static HarvestEvent& event() { return *state<StartChecks>().find<HarvestEvent>(); }
    void show(HarvestTrack, float scrollSeconds = .5f);
    void UpdateDesign();
    std::string caption() const;
    void drawCells();
    void ScrollToCurrentCell(float seconds);
    Routine switchTo(HarvestTrack);
    Routine claimReachedCells();
    Routine PlayUnlockAnimation(HarvestTrack);

    std::vector<Ref<HarvestCell>> cells_;
    std::vector<Ref<HarvestRoundBlock>> numbers_;
    HarvestTrack currentOpenHarvest_{}, openOn_{};
    bool isPlayingAnimation_ = false;  // it is changing to another track
    std::string shownWeek_;
    Routine claiming_;
    std::function<void()> closeCallback_;
};

/// Entries of the arrival queue that open the popup on a paid track.
template <HarvestTrack Track>
struct HarvestAutoOpener : IBasePanelOpenConditionInterface {
    explicit HarvestAutoOpener(HarvestController& controller) : myHarvestController(controller) {}
    void InitialPanelOpenCall(std::function<void()> closeCallback) override {
        myHarvestController.openOn(Track, std::move(closeCallback));
    }
    HarvestController& myHarvestController;
};
using BoosterHarvestAutoOpener = HarvestAutoOpener<HarvestTrack::BoosterHarvest>;
using SpoonHarvestAutoOpener = HarvestAutoOpener<HarvestTrack::DiamondHarvest>;

}  // namespace vantorel
