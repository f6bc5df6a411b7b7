/*
 * Plays the lock, tick, claim button and progress animations of reward cells. For a single reward,
 * the unlocking and the tick switch their object on first, since play() ignores inactive ones. For
 * the whole cell, appearing and disappearing are one show() run in opposite directions. Those two,
 * the progress fill and the claim button keep their sequence in running_, while the icon's runs on
 * its own.
 */
#include "ui/widgets/reward_cell_animations.h"

#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(IndividualRewardCellUIAnimation)
DEFINE_COMPONENT(MainRewardCellUIAnimation)

namespace {
constexpr float Glow = .3f;  // alpha of a cell that is lit

// Starts the state from its beginning, so a repeated call replays it.
void play(const Ref<Animator>& animator, const std::string& name) {
    if (animator && animator->object().activeInTree()) animator->playFrom(name, 0);
}
}  // namespace

void IndividualRewardCellUIAnimation::onWake() {
    if (!targetCellRectTransform) targetCellRectTransform = &object();
}

void IndividualRewardCellUIAnimation::label(const std::string& key) {
    if (ClaimBtnText) ClaimBtnText->text = GetLocalizedString(key);
}

void IndividualRewardCellUIAnimation::OnResetBurstParticleAnimations() {
    if (burstParticles) burstParticles->setActive(false);
}
void IndividualRewardCellUIAnimation::OnPlayBurstParticles() {
    if (burstParticles) burstParticles->setActive(true);
}

void IndividualRewardCellUIAnimation::OnResetLockObjectAnimation(bool IsForceFullyOnObject) {
    label(IsForceFullyOnObject ? translatable("Buy") : translatable("Claim"));
    if (!lockObjAnimator) return;
    Object& lock = lockObjAnimator->object();
    // Ends an unlocking in progress, which would go on shrinking the lock. The scale is restored
    // because unlocking leaves it at 0.
    killTweens(lock);
    lock.scale = {1, 1};
    lock.setActive(IsForceFullyOnObject);
}

void IndividualRewardCellUIAnimation::OnPlayLockObjectAnimation() { play(lockObjAnimator, lockObjAnimationID); }

void IndividualRewardCellUIAnimation::OnPlayLockObjectOutAnimation() {
    label(translatable("Claim"));
    if (!lockObjAnimator) return;
    Object& lock = lockObjAnimator->object();
    // Must precede the animation, which an inactive lock would skip. Afterwards the lock stays
    // active at scale 0 until OnResetLockObjectAnimation.
    lock.setActive(true);
    OnPlayLockObjectAnimation();
    Sequence(lock).append(scaleTo(lock, 1.1f, .5f)).append(scaleTo(lock, 0, .5f));
}

void IndividualRewardCellUIAnimation::OnPlayTickObjectAnimation() {
    if (!tickObjAnimator) return;
    tickObjAnimator->object().setActive(true);
    play(tickObjAnimator, tickAnimationID);
}

void IndividualRewardCellUIAnimation::OnPlayTargetScaleAnimation() {
    Object& cell = *targetCellRectTransform;
    // Dips, overshoots and settles at the normal size within 0.25 s.
    Sequence(cell).append(scaleTo(cell, .9f, .1f)).append(scaleTo(cell, 1.1f, .1f)).append(scaleTo(cell, 1, .05f));
}

void MainRewardCellUIAnimation::ResetUIAnimations() {
    glowImage->colour.a = Glow;
    // LockImages needs at least two entries; at() throws std::out_of_range otherwise.
    LockImages.at(0)->colour.a = 1;
    LockImages.at(1)->object().scale = {1, 1};
}

// Moves from one state to the other, where 0 is hidden and 1 is shown. From 0 to 1 the glow's
// alpha rises from 0 to 0.3 and the second image grows in height only. The first image's fade
// starts at a fixed 1 s, so with the default time it follows the other two and the whole takes 2
// s.
void MainRewardCellUIAnimation::show(float from, float to, std::function<void()> over) {
    Image &fading = *LockImages.at(0), &growing = *LockImages.at(1);
    float seconds = targetInAnimationTime;
    // Comes before the start values below, which the old animation's end values would otherwise
    // overwrite.
    running_.complete();  // runs the callback of the previous animation
    glowImage->colour.a = from * Glow;
    fading.colour.a = from;
    growing.object().scale = {1, from};
    Sequence steps(*this);
    steps.append(fadeTo(*glowImage, to * Glow, seconds))
        .join(scaleTo(growing.object(), {1, to}, seconds))
        .insert(1, fadeTo(fading, to, seconds));
    if (over) steps.then(std::move(over));
    running_ = steps;
}

void MainRewardCellUIAnimation::OnPlayTargetInAnimation(std::function<void()> actionToCallOnAnimationOver) {
    LockImagesParent->setActive(true);
    show(0, 1, std::move(actionToCallOnAnimationOver));
}

void MainRewardCellUIAnimation::OnPlayTargetOutAnimation(std::function<void()> actionToCallOnAnimationOver) {
    show(1, 0, std::move(actionToCallOnAnimationOver));
    if (!DiamondIcon) return;
    Object& icon = *DiamondIcon;
    // Grows while tilting, swings to the other side, pauses, then returns to rest: 0.6 s in all.
    Sequence(icon)
        .append(scaleTo(icon, 1.2f, .2f))
        .join(turnTo(icon, 20, .2f))
        .append(turnTo(icon, -20, .2f))
        .wait(.05f)
        .append(turnTo(icon, 0, .15f))
        .join(scaleTo(icon, 1, .15f));
}

void MainRewardCellUIAnimation::OnPlayProgressFillAnimation(std::function<void()> refreshTargetCount) {
    // The fill takes one second, and the callback comes after a third of it.
    running_ =
        Sequence(*this).append(fillTo(*progressBarFillImage, 1, 1)).callAt(1 / 3.f, std::move(refreshTargetCount));
}

void MainRewardCellUIAnimation::OnResetClaimButtonAnimation(Button& button) {
    // Scaled to nothing before it is switched on, so the button doesn't flash at full size.
    button.object().scale = {0, 0};
    button.object().setActive(true);
}

void MainRewardCellUIAnimation::OnPlayClaimButtonPopAnimation(Button& button, std::function<bool()> canBeClaimed,
                                                              float delay) {
    // Held as a Ref and tested after the delay, when the button may be gone.
    Ref<Button> wanted = &button;
    running_ = Sequence(*this).wait(delay).call([wanted, canBeClaimed = std::move(canBeClaimed)] {
        if (!wanted || !canBeClaimed()) return;
        OnResetClaimButtonAnimation(*wanted);
        wanted->interactable = true;
        scaleTo(wanted->object(), 1, .5f);
    });
}

}  // namespace vantorel
