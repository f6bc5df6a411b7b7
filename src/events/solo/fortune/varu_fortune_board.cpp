/*
 * Draws one board of chests from the event's stored record and animates its chests and balloon.
 * OnInitialized fills the holders, then UpdateProgress sets the bar and UpdateButtonStatus picks
 * the button, the offer and the chests that hop. Nothing here spends caps or pays rewards: a tap
 * on the collect button only raises a signal, and the listener stores the result before it asks
 * for openChests and flyOn.
 */
#include "events/solo/fortune/varu_fortune_board.h"

#include <algorithm>

#include "engine/motion/animator.h"
#include "events/solo/fortune/fortune_sounds.h"
#include "rewards/bubble/reward_pop_controller.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(VaruFortuneChestHolder)
DEFINE_COMPONENT(VaruFortuneEventController)

// ---- a chest

void VaruFortuneChestHolder::onWake() { restingHeight_ = chestImage->object().position.y; }

void VaruFortuneChestHolder::show(const std::vector<RewardDataType>& rewards, int caps) {
    rewardDatas = rewards;
    price->text = std::to_string(caps);
    prizes->show(rewards);
}

void VaruFortuneChestHolder::SetChestStatus(bool isOpen) {
    isChestOpen = isOpen;
    chestImage->picture = isOpen ? chestOpenSprite : chestCloseSprite;
    price->object().parent()->setActive(!isOpen);
    check->setActive(isOpen);
}

void VaruFortuneChestHolder::setDue(bool isDue) {
    rays->setActive(isDue);
    chestImage->object().need<Animator>().play(isDue ? "Hop" : "Still");
}

// The hop is stopped first, since it moves the same picture as the jump. The picture changes on
// landing, after .3 seconds, and the punch follows, so a chest takes about .7 seconds. Heights
// count from restingHeight_, not from where the hop left the picture.
Tween VaruFortuneChestHolder::open() {
    constexpr float JumpHeight = 50, JumpSeconds = .15f, Punch = .3f, PunchSeconds = .4f;
    Object& chest = chestImage->object();
    setDue(false);
    Sequence steps(*this);
    steps.call([] { SoundManager::PlayGameplayAudios(FortuneSounds::FortuneChestOpens); })
        .append(moveToY(chest, restingHeight_ + JumpHeight, JumpSeconds))
        .append(moveToY(chest, restingHeight_, JumpSeconds).ease(Ease::InQuad))
        .call([this] {
            SetChestStatus(true);
            sparks->play();
        })
        .append(punch(chest, chest.scale, {Punch, Punch}, PunchSeconds, 4));
    return steps.realTime();
}

void VaruFortuneChestHolder::ShowRewards() {
    if (!isChestOpen)
        RewardPopController::ViewRewardsInfo(rewardDatas, chestImage->object(), CommonRewardPop::SetAnchor::Bottom);
}

// ---- the board

void VaruFortuneEventController::OnInitialized() {
    const std::vector<VaruFortuneChest> chests = VaruFortuneEvent::board(panel).chests;
    // Chests open in order, so a count is enough: with 3 opened, holders 0 to 2 show as open. The
    // board needs at least as many chests as there are holders, or at() throws.
    const int opened = VaruFortuneEvent::record().opened(panel);
    for (size_t i = 0; i < chestHolders.size(); i++) {
        chestHolders[i]->show(chests.at(i).rewards, VaruFortuneEvent::GetCapNeededAsPerChestCounter(panel, int(i)));
        chestHolders[i]->SetChestStatus(int(i) < opened);
    }
    MoveAirBallon(nextChest().Position(), false);
    UpdateProgress(false);
}

VaruFortuneChestHolder& VaruFortuneEventController::nextChest() const {
    // The count on the furthest board is also the index of the next chest. With 7 of 7 open it
    // would point past the end, so the clamp stays on the last holder.
    return *chestHolders.at(size_t(std::clamp(VaruFortuneEvent::record().front(), 0, int(chestHolders.size()) - 1)));
}

Tween VaruFortuneEventController::MoveAirBallon(Vec2 endPos, bool animation) {
    constexpr float Height = 350, Seconds = 1;
    // A flight still under way would pull the balloon away from its new place.
    killTweens(*airBalloonRectTransform);
    const Vec2 place = endPos + Vec2{0, Height};
    if (animation) {
        balloonTrail->play();
        SoundManager::PlayGameplayAudios(FortuneSounds::FortuneBalloonFlies);
        return moveTo(*airBalloonRectTransform, place, Seconds).ease(Ease::InOutSine).realTime().finally(*this, [this] {
            balloonTrail->stop();
        });
    }
    airBalloonRectTransform->position = place;
    return {};
}

void VaruFortuneEventController::UpdateProgress(bool animation) {
    constexpr float Seconds = .2f;
    const int caps = VaruFortuneEvent::record().CapCounter, needed = VaruFortuneEvent::target(panel);
    // Surplus caps don't overfill the bar: 45 of 30 gives 1, while the text still shows both
    // numbers.
    const float share = std::min(float(caps) / float(needed), 1.f);
    progressText->text = GetLocalizedString("{0} / {1}", caps, needed);
    killTweens(*progressSlider);
    if (animation) {
        // The collect button appears only once the bar has filled.
        fillTo(*progressSlider, share, Seconds).realTime().of(*this).then([this] { UpdateButtonStatus(); });
    } else {
        progressSlider->amount = share;
        UpdateButtonStatus();
    }
}

void VaruFortuneEventController::UpdateButtonStatus() {
    const bool isUnlocked = VaruFortuneEvent::record().isUnlocked(panel), canCollect = event().canOpenChests(panel);
    const bool isComplete = VaruFortuneEvent::IsCurrentPanelRewardsCollected(panel);
    const bool isMainComplete = VaruFortuneEvent::IsCurrentPanelRewardsCollected(SidePanels::MainPanel);
    collectButton->setActive(canCollect);
    RewardCollectCompleted->setActive(isComplete);
    progressField->setActive(!isMainComplete && !canCollect && !isComplete);
    BuyBtn->setActive(!isUnlocked);
    goal->setActive(progressField->active() && isUnlocked);
    airBalloonRectTransform->setActive(isUnlocked);  // else the prizes need its place

    // This is -1 when nothing can be opened, and then no chest hops.
    const int lastDue = event().lastDueChest(panel);
    for (size_t i = 0; i < chestHolders.size(); i++) {
        chestHolders[i]->setDue(!chestHolders[i]->isChestOpen && int(i) <= lastDue);
        chestHolders[i]->prizes->object().setActive(!isUnlocked);
    }
}

Tween VaruFortuneEventController::openChests(int first, int last) {
    constexpr float Stagger = .3f;
    // IsMainClaimAvailableOnClosed reads this button, so it must not stay active for chests that
    // are already paid.
    collectButton->setActive(false);
    Sequence steps(*this);
    // Chests 2 to 4 start at 0, .3 and .6 seconds, so their animations overlap.
    for (int i = first; i <= last; i++) steps.insert(Stagger * float(i - first), chestHolders.at(size_t(i))->open());
    return steps.realTime();
}

void VaruFortuneEventController::ProgressBox_Clicked() {
    if (!VaruFortuneEvent::IsCurrentPanelRewardsCollected(panel)) nextChest().ShowRewards();
}

}  // namespace vantorel
