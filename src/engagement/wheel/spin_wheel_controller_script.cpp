/*
 * Lays ten slots around a disc and turns it until a chosen slot is under the pointer. The caller
 * has already decided the result, and only the curve of the turn is random. A flag marks the turn
 * from its start until a second after the stop, and it also drives the pointer's clicks and the
 * speed of the bulbs.
 */
#include "engagement/wheel/spin_wheel_controller_script.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "engagement/wheel/wheel_sounds.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(SpinWheelSlot)
DEFINE_COMPONENT(SpinWheelControllerScript)

namespace {

constexpr float SlotAngle = 360.f / SpinWheelControllerScript::Slots;
constexpr float SpinSeconds = 6;
constexpr int WholeTurns = 6;
constexpr std::array SpinCurves{Ease::OutCubic, Ease::OutQuart, Ease::InOutCubic};

/// The slot that shows a slice. Slot 0 has the jackpot.
int slotOf(int slice) { return slice % SpinWheelControllerScript::Slots; }

}  // namespace

void SpinWheelControllerScript::onWake() {
    for (int i = 0; i < Slots; i++) {
        Object& slot = create("engagement/wheel/slot", *spinObj);
        // Slot 3 sits at -108 degrees, so a disc turned to +108 brings it under the pointer.
        slot.rotation = -SlotAngle * float(i);
        slots_.emplace_back(&slot.need<SpinWheelSlot>());
    }
}

void SpinWheelControllerScript::show(const PictureName& picture, const std::vector<RewardDataType>& slices) {
    disc->picture = picture;
    slices_ = std::min(int(slices.size()), Slots);
    for (int i = 0; i < Slots; i++) {
        // The spare slots repeat the slices from 1 on. With six slices, slot 6 shows slice 1 and
        // slot 9 shows slice 4. This needs at least two slices, because the divisor is their
        // number less one.
        const int slice = i < slices_ ? i : 1 + (i - 1) % (slices_ - 1);
        const RewardDataType& reward = slices[size_t(slice)];
        slots_[size_t(i)]->picture->picture = service<RewardCatalogue>().GetRewardSprite(reward.rewardType);
        slots_[size_t(i)]->amount->text = reward.GetAmountString();
    }
}

void SpinWheelControllerScript::StartSpinner(int slice, std::function<void(bool)> spinsEnd) {
    if (turning_) return spinsEnd(false);
    turning_ = true;
    turn(slotOf(slice), std::move(spinsEnd));
}

Routine SpinWheelControllerScript::turn(int slot, std::function<void(bool)> spinsEnd) {
    state<Input>().locks.take(*this);
    SoundManager::PlayGameplayAudios(WheelSounds::WheelSpin);
    // The turn runs towards smaller angles. From 108 to slot 5 at 180, the rest is -72, which
    // becomes 288, so the end is 108 - 2160 - 288 = -2340, the same position as 180.
    const float start = spinObj->rotation, rest = std::fmod(start - SlotAngle * float(slot), 360.f);
    const float end = start - 360.f * WholeTurns - (rest < 0 ? rest + 360 : rest);
    const Ease curve = SpinCurves[size_t(game().random.range(0, int(SpinCurves.size())))];
    co_await change(*this, spinObj->rotation, end, SpinSeconds).ease(curve);
    spinObj->rotation = SlotAngle * float(slot);  // keeps the angle small
    co_await seconds(1);
    // Cleared before the callback, which may start the next spin at once.
    turning_ = false;
    state<Input>().locks.drop(*this);
    spinsEnd(true);
}

void SpinWheelControllerScript::onDisable() {
    turning_ = false;
    state<Input>().locks.drop(*this);
}

void SpinWheelControllerScript::onUpdate(float seconds) {
    // The half moves the change to the middle between two slots: 17 degrees still count as 0, and
    // 18 as 1.
    const int peg = int(std::floor(spinObj->rotation / SlotAngle + .5f));
    if (std::exchange(lastPeg_, peg) != peg && turning_) pointer->rotation = 16;
    constexpr float PointerReturns = 9;
    // The limit at 0 keeps a frame longer than a ninth of a second from throwing the pointer to
    // the other side.
    pointer->rotation *= std::max(0.f, 1 - seconds * PointerReturns);

    const double blinks = gameClock().realTime * (turning_ ? 6 : 1.6);
    const bool isEven = int64_t(blinks) % 2 == 0;
    evenBulbs->setActive(isEven);
    oddBulbs->setActive(!isEven);
}

}  // namespace vantorel
