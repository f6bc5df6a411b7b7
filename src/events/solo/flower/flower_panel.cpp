/*
 * Shows the plant and the progress bar, and plays the collection of a gift. A tap on the bar or on
 * the close button leads to collect(), which stores the gift first and then starts the routine
 * that paints its stage and shows the rewards. InitFlower() redraws everything from the event's
 * stored state after each change. isRewardCollecting keeps a second collection or a close tap from
 * cutting in until the rewards have been shown.
 */
#include "events/solo/flower/flower_panel.h"

#include <utility>

#include "engine/input/input.h"
#include "engine/sprites/particles.h"
#include "ui/sound/clips.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(FlowerPlant)
DEFINE_COMPONENT(FlowerPanel)

// ---- the plant

void FlowerPlant::show(int paintedStages) {
    for (size_t i = 0; i < stages.size(); i++) {
        const bool isPainted = int(i) < paintedStages;
        Image& colours = stages[i]->need("Painted").need<Image>();
        // A fade or a scaling that still runs would overwrite the values set below.
        killTweens(colours.object());
        colours.colour.a = isPainted ? 1 : 0;
        colours.object().scale = {1, 1};
    }
    showNext(paintedStages);
}

/// The next stage to paint stands out from the later ones.
void FlowerPlant::showNext(int paintedStages) {
    const Colour next = Colour::hex(0xFFFFFF), later = Colour::hex(0x9ADFD8);
    // With 2 stages painted, the sketches 0 to 2 are white and the later ones tinted. Index 2 is
    // the next to paint.
    for (size_t i = 0; i < stages.size(); i++)
        stages[i]->need("Sketch").need<Image>().colour = int(i) > paintedStages ? later : next;
    butterflies->setActive(paintedStages == int(stages.size()));
}

void FlowerPlant::PaintBoard(int stage) {
    constexpr float FadeSeconds = 1, SmallestSize = .7f;
    Object& painted = stages.at(size_t(stage))->need("Painted");
    painted.scale = {SmallestSize, SmallestSize};
    scaleTo(painted, 1, FadeSeconds).ease(Ease::OutBack).realTime();
    fadeTo(painted.need<Image>(), 1, FadeSeconds).realTime();
    stages[size_t(stage)]->need("Sparks").need<Particles>().play();
    showNext(stage + 1);
}

// ---- the popup

void FlowerPanel::onCreated() {
    // The tapped index is ignored, because the event decides which gift is next.
    progress->claimTapped.listen(*this, [this](int) { collect(); });
}

void FlowerPanel::onOpening() {
    // This has to be read before introduce(), which sets the key that it tests.
    const bool isFirst = !event().wasIntroduced();
    if (isFirst) event().introduce();
    showIntroduction(isFirst);
    InitFlower();
}

void FlowerPanel::onClosed() {
    isRewardCollecting = false;
    state<Input>().locks.drop(*this);
}

void FlowerPanel::showIntroduction(bool shown) {
    introduction->setActive(shown);
    progress->object().setActive(!shown);
}

void FlowerPanel::InitFlower() {
    progress->show(event().gifts(), event().flowers());
    // Behind the introduction the plant is shown complete, as a preview. So the introduction must
    // be switched on or off before this runs.
    plant->show(introduction->active() ? int(plant->stages.size()) : event().paintedStages());
}

void FlowerPanel::CloseStartPanel() {
    showIntroduction(false);
    InitFlower();
}

void FlowerPanel::TestFlower(int count) {
    event().TestFlower(count);
    InitFlower();
}

void FlowerPanel::CloseFlowerEventPanel() {
    if (isRewardCollecting) return;
    if (!introduction->active() && event().hasPrize()) return collect();
    ClosePanel();
}

void FlowerPanel::collect() {
    if (isRewardCollecting || event().leaveWhenOver(*this)) return;
    // The index is taken before CollectGift(), after which the event would name the next gift.
    const int gift = event().claimableGift();
    if (gift < 0) return;
    GenerateGiftInfos(gift, event().CollectGift());
}

/// Paints the gift's stage before the rewards arrive.
Routine FlowerPanel::GenerateGiftInfos(int gift, std::shared_ptr<Payout> payout) {
    constexpr double PaintSeconds = 2;
    isRewardCollecting = true;
    state<Input>().locks.take(*this);
    progress->bar->setClaimed(gift);
    plant->PaintBoard(gift);
    SoundManager::PlayGameplayAudios(Clips::UI_OJECT_ADD_SPARKLE);
    // The painting takes 1 second, so the finished stage stays in view for another one before the
    // rewards cover it.
    co_await realSeconds(PaintSeconds);
    state<Input>().locks.drop(*this);
    // The last gift is told by the number of stages, so the plant needs one stage for each gift.
    const bool isLast = gift + 1 == int(plant->stages.size());
    Payout::show(std::exchange(payout, nullptr))->listen(*this, [this, isLast] {
        isRewardCollecting = false;
        if (isLast)
            ClosePanel();
        else
            InitFlower();
    });
}

}  // namespace vantorel
