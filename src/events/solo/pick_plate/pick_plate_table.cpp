/*
 * Draws the table and plays each step of a run as a timed routine. A tap goes to the event, which
 * decides the pick and hands back what lay under all lids; OpenPlate then shows the lift, the look
 * at the other plates and the flight to the tray, and playAgain covers the plates for the next
 * step. The touch state of the lids is the lock for all of this: it goes off when a step starts to
 * play, and comes back when playAgain ends or the popup opens anew.
 */
#include "events/solo/pick_plate/pick_plate_table.h"

#include <algorithm>
#include <array>
#include <string>

#include "core/services/launch_intent.h"
#include "engine/scene/world.h"
#include "events/solo/pick_plate/pick_plate_popups.h"
#include "events/solo/pick_plate/pick_plate_sounds.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "levelplay/stations/station_sounds.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/sound/clips.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(PlatAnimScript)
DEFINE_COMPONENT(LevelCounter)
DEFINE_COMPONENT(PickPlateEvent_PlayAreaController)

namespace {

/// What a plate can hold. Each has its place on the tray.
constexpr std::array Prizes{
    RewardType::Coin,   RewardType::Diamond,   RewardType::MagicBooster,    RewardType::InstaServe,
    RewardType::NoBurn, RewardType::InstaCook, RewardType::AutoServeBooster};

SoundClip soundOf(RewardType type) {
    if (type == RewardType::Coin) return SoundManager::COIN_ADD_SPARKLE;
    return type == RewardType::Diamond ? SoundManager::DIAMOND_ADD_SPARKLE : StationSounds::ExtraItemAdd;
}

}  // namespace

// ---- a plate

void PlatAnimScript::cover(int plate) {
    constexpr float Offset = .27f;  // so that the four lids don't move in step
    food->object().setActive(false);
    burnt->setActive(false);
    glow->setActive(false);
    smoke->stop();
    animator->playFrom("Idle", Offset * float(plate));
}

// Also sets the state of burnt, which reveal and peek read to choose their effects, so it has to
// run before them.
void PlatAnimScript::serve(const RewardDataType& reward) {
    const bool isBurnt = reward.rewardType == RewardType::BadFood;
    burnt->setActive(isBurnt);
    food->object().setActive(!isBurnt);
    food->Show(reward);
}

void PlatAnimScript::open(const RewardDataType& reward) {
    serve(reward);
    animator->play("OpenPlate");
}

void PlatAnimScript::reveal() {
    glow->setActive(!burnt->active());
    (burnt->active() ? smoke : sparks)->play();
}

void PlatAnimScript::peek(const RewardDataType& reward) {
    serve(reward);
    animator->play("PlateUpPart");
    if (burnt->active()) smoke->play();
}

// The food stays active while the lid comes down over it; the next serve or cover replaces or
// hides it.
void PlatAnimScript::close() {
    glow->setActive(false);
    smoke->stop();
    animator->play("PlateDownPart");
}

// ---- the ladder

void LevelCounter::SetCounter(int levelNo, int current) {
    // Must agree with the constant in PickPlateRun::deal, or the ladder would mark steps that can
    // hold burnt food.
    constexpr int StepsToTheNextSafeOne = 5;
    const bool isCurrent = levelNo == current, isSafe = levelNo % StepsToTheNextSafeOne == 0;
    // The current step takes precedence over a safe one. When step 10 is current, it has the
    // current picture but keeps its safe mark.
    BackImg->picture = isCurrent ? "event_plate_step#current"
                       : isSafe  ? "event_plate_step#safe"
                                 : "event_plate_step#usual";
    LevelCountText->text = std::to_string(levelNo);
    safeMark->setActive(isSafe);
}

void PickPlateEvent_PlayAreaController::showStep(float seconds) {
    const PickPlateRun* run = event().run();
    if (!run) return;
    const int current = run->LevelIncCounter();
    for (size_t i = 0; i < LevelCounterAr.size(); i++) LevelCounterAr[i]->SetCounter(int(i) + 1, current);
    // Runs from 0 at step 1 to 1 at step 40, and the scroll position runs the other way. Step 14
    // gives 13 / 39, a third of the climb, and so scrolls to about .67.
    const float climbed = float(current - 1) / float(PickPlateRun::Steps - 1);
    LevelCounterScrollView->scrollTo({0, 1 - climbed}, seconds);
    // Only the number is animated. The pointer follows because onUpdate turns it into a position.
    change(*this, shownStep_, float(current), seconds).ease(Ease::InOutSine).realTime();
    const std::vector<RewardDataType>& dealt = run->plates();
    // Judged by the dealt plates and not by the step number, so a step that is dealt again after a
    // continue counts as safe too.
    const bool isSafe = !std::ranges::count(dealt, RewardType::BadFood, &RewardDataType::rewardType);
    advice->text =
        GetLocalizedString(current == 1 ? translatable("Lift one of the four lids and keep what lies under it")
                           : isSafe     ? translatable("The blue steps of the ladder have no burnt food")
                                        : translatable("Lift a lid, but mind the burnt food"));
}

/// When the table returns from being covered, the popup about burnt food must not stay behind it.
void PickPlateEvent_PlayAreaController::onShown() {
    afterReal(*this, 0, [] {
        auto* gameOver = builtPopup<PickPlateEvent_GameOverController>();
        if (gameOver && gameOver->isOpen() && event().isBurnt()) gameOver->OpenPanel();
    });
}

/// Keeps the pointer between the steps that it moves from and to.
void PickPlateEvent_PlayAreaController::onUpdate(float) {
    // At 3.25 the pointer is a quarter of the way from step 3 (index 2) to step 4 (index 3). At 40
    // both ends are the last marker. The value must not fall below 1, since the index would then
    // wrap around and at() would throw.
    const auto step = size_t(shownStep_);
    const Vec2 from = LevelCounterAr.at(step - 1)->object().worldPosition();
    const Vec2 to = LevelCounterAr.at(std::min(step, LevelCounterAr.size() - 1))->object().worldPosition();
    SelectedLevelIndicator->setWorldPosition(from + (to - from) * (shownStep_ - float(step)));
}

// ---- the popup

void PickPlateEvent_PlayAreaController::onCreated() {
    // A prize has the same index in Prizes and on the tray; showBox and MoveItemFromPlate rely on
    // this.
    for (size_t i = 0; i < Prizes.size(); i++)
        RewardItemsInBox.at(i)->object().parent()->find("Missing")->need<Image>().picture =
            service<RewardCatalogue>().GetRewardSprite(Prizes[i]);
    Object& pattern = levelPattern->object();
    // The markers are made from step 40 down to 1, but each goes to the front of the list, so that
    // index 0 is step 1 as showStep and onUpdate expect.
    for (int step = PickPlateRun::Steps; step > 0; step--) {
        Object& marker = copy(pattern, *pattern.parent(), "Step" + std::to_string(step));
        marker.setActive(true);
        LevelCounterAr.insert(LevelCounterAr.begin(), &marker.need<LevelCounter>());
    }
}

// Resets what an interrupted step can have left behind, such as an icon in flight or locked lids.
// Without a run, the tray is emptied and the popup closes again.
void PickPlateEvent_PlayAreaController::onOpening() {
    flying->object().setActive(false);
    for (size_t i = 0; i < plates.size(); i++) plates[i]->cover(int(i));
    chef->play("Idle");
    PlateInteractable(true);
    const PickPlateRun* current = event().run();
    showBox(current ? current->CollectedRewardsList() : std::vector<RewardDataType>());
    if (!current) return ClosePanel();
    state<LaunchIntent>().isPlaying.take(*this);
    // Sets the markers, the pointer and the advice for the first frame. The scroll position needs
    // the second call below.
    showStep(0);
    run(*this, [this]() -> Routine {
        co_await nextFrame();  // the ladder now has its length
        showStep(0);
    });
}

void PickPlateEvent_PlayAreaController::onClosed() { state<LaunchIntent>().isPlaying.drop(*this); }

// Sets all plates alike, which is why canLift needs to ask only the first.
void PickPlateEvent_PlayAreaController::PlateInteractable(bool action) {
    for (const auto& plate : plates) plate->lid->touchable = action;
}

void PickPlateEvent_PlayAreaController::showBox(const std::vector<RewardDataType>& gathered) {
    for (size_t i = 0; i < Prizes.size(); i++) {
        // Looks up by type, so the order of gathering doesn't matter. Only the first match is
        // shown, which is enough as the run keeps one entry for each type.
        const auto reward = std::ranges::find(gathered, Prizes[i], &RewardDataType::rewardType);
        const bool isSet = reward != gathered.end();
        Object& place = RewardItemsInBox[i]->object();
        place.setActive(isSet);
        place.parent()->find("Missing")->setActive(!isSet);
        if (isSet) RewardItemsInBox[i]->Show(*reward);
    }
}

void PickPlateEvent_PlayAreaController::ExitButttonClick() {
    const PickPlateRun* run = event().run();
    if (run && run->state() == PickPlateRun::State::Picking)  // else another popup is about to open
        getPopup<PickPlateEvent_ExitPopupController>().OpenExitPopup(!run->CollectedRewardsList().empty());
}

void PickPlateEvent_PlayAreaController::testSkip(int steps) {
    if (!canLift()) return;
    // The plates need no redraw after a skip, because their contents are set only when a lid is
    // lifted.
    event().testSkip(steps);
    showStep(0);
}

// ---- a step

void PickPlateEvent_PlayAreaController::OpenPlateClick(int plate) {
    if (!canLift()) return;
    // The event can refuse the pick, and then nothing moves.
    if (auto pick = event().OpenPlateClick(plate)) OpenPlate(*pick);
}

/// Shows a step that the rules have already decided.
Routine PickPlateEvent_PlayAreaController::OpenPlate(PickPlateEvent::Pick pick) {
    // A won step takes about 2.1 seconds until the next lift: .35 to open, .25 and .45 for the
    // look around, .2 and .4 for the flight, and .45 for the climb. Burnt food brings its popup
    // after about 1.95.
    constexpr double PeekAfter = .25, LookSeconds = .45, SmokeSeconds = .9;
    // Locked before the first wait, so that canLift turns down further taps and skips while the
    // step plays.
    PlateInteractable(false);
    PlatAnimScript& chosen = *plates.at(size_t(pick.plate));
    // Taken from the pick, since the run may already hold the plates of the next step.
    const RewardDataType reward = pick.plates.at(size_t(pick.plate));
    SoundManager::PlayGameplayAudios(PickPlateSounds::PICKPLATE_LID_TAP_1);
    chosen.open(reward);
    co_await realSeconds(PlatAnimScript::OpenSeconds);
    SoundManager::PlayGameplayAudios(PickPlateSounds::PICKPLATE_LID_OPEN);
    chosen.reveal();
    chef->play(pick.isBadFood() ? "Sad" : "Clap");
    co_await realSeconds(PeekAfter);
    for (size_t i = 0; i < plates.size(); i++)
        if (int(i) != pick.plate) plates[i]->peek(pick.plates.at(i));
    co_await realSeconds(LookSeconds);
    // The lids stay locked on this path, as the run can't take another pick before a continue.
    if (pick.isBadFood()) {
        co_await realSeconds(SmokeSeconds);
        openPopup<PickPlateEvent_GameOverController>();
        co_return;
    }
    co_await MoveItemFromPlate(chosen, reward);
    const PickPlateRun* run = event().run();
    if (!run) co_return;  // the player has left meanwhile
    // The run has counted the reward since the pick, but the tray shows the new sum only once the
    // icon has landed.
    showBox(run->CollectedRewardsList());
    if (run->state() == PickPlateRun::State::Cleared)
        getPopup<PickPlatEvent_WinController>().OpenGameWinPopup();
    else
        playAgain();
}

Routine PickPlateEvent_PlayAreaController::MoveItemFromPlate(PlatAnimScript& plate, RewardDataType reward) {
    constexpr float PopSeconds = .2f, FlightSeconds = .4f, JumpHeight = .6f;
    // The reward must be one of Prizes, or the index would lie past the last of them. Burnt food
    // doesn't get here, as OpenPlate returns before.
    const auto place = std::ranges::find(Prizes, reward.rewardType) - Prizes.begin();
    // For the first reward of its type this place is still hidden; only its position is needed.
    const Vec2 target = RewardItemsInBox.at(size_t(place))->object().worldPosition();

    Object& icon = flying->object();
    flying->Show(reward);
    icon.setActive(true);
    icon.setWorldPosition(plate.food->object().worldPosition());
    icon.scale = {.8f, .8f};
    // The flying icon now stands in the same spot, so the plate's own one would show twice.
    plate.food->object().setActive(false);
    SoundManager::PlayGameplayAudios(Clips::CoinEffectMoveSound);
    co_await scaleTo(icon, 1.1f, PopSeconds).realTime();
    // Not awaited, so the icon shrinks during the jump; both take the same time.
    scaleTo(icon, .5f, FlightSeconds).realTime();
    co_await jumpTo(icon, target, JumpHeight, FlightSeconds).realTime();
    icon.setActive(false);
    SoundManager::PlayGameplayAudios(soundOf(reward.rewardType));
}

// The ladder moves while the lids come down, and lifting is allowed only after both. After a
// continue the step is the same, so the pointer stays where it is.
Routine PickPlateEvent_PlayAreaController::playAgain() {
    constexpr float ClimbSeconds = .45f;
    showStep(ClimbSeconds);
    for (const auto& plate : plates) plate->close();
    co_await realSeconds(ClimbSeconds);
    chef->play("Idle");
    PlateInteractable(true);
}

}  // namespace vantorel
