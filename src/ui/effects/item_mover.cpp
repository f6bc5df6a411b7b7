/*
 * Flies the first coin to a target, either with the timing and scales of the caller or as a show
 * of pop, back swing and flight. Both ways start in launch, which first completes a flight still
 * held in flight_, and end in land, which plays the hit effect, resets the coin and then calls
 * back. The lookups and helpers below don't touch flight_, so callers can build their own flights
 * from them.
 */
#include "ui/effects/item_mover.h"

#include <algorithm>
#include <utility>

#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(ItemMover)

namespace {

void playAt(Particles& effect, Vec2 position) {
    effect.object().setWorldPosition(position);
    effect.play();
}

}  // namespace

void ItemMover::onWake() { firstWins(instance, *this); }

// ---- flights

void ItemMover::MoveItem(ItemToMove kind, Vec2 startPos, Vec2 targetPos, std::function<void()> endCall, float duration,
                         float startScale, float endScale, Ease ease) {
    // A kind without an object returns here, and endCall is then not called.
    Object* item = GetMovingItem(kind);
    if (!item) return;
    launch(*item, startPos, startScale);
    // The path bends through the middle of the way, shifted by (-2, 1.5). From (0, 0) to (4, 2)
    // the middle is (2, 1), so the coin passes (0, 2.5).
    flight_ = Sequence(*item)
                  .append(moveAlong(*item, {(startPos + targetPos) / 2 + Vec2{-2, 1.5f}, targetPos}, duration))
                  .join(scaleTo(*item, endScale, duration))
                  .ease(ease)
                  .of(*this)
                  .then([this, item, endCall = std::move(endCall)] { land(*item, endCall); });
}

void ItemMover::SpawnAndMoveStar(Vec2 targetPos, std::function<void()> endCall) {
    Object& coin = *coins.at(0);
    const Vec2 spawn = coinSpawnPosBase->worldPosition();
    const auto showStars = [&coin](bool shown) {
        if (auto* stars = coin.getInChildren<Particles>(true)) stars->object().setActive(shown);
    };
    // With the defaults this is .25 + .4 = .65 seconds, while the flight begins after .001 + .4 +
    // .1 = .501. The coin is therefore already on its way when it starts to spin and shrink.
    const float spinStart = dealyAfterMoving + durationStarToScale;
    launch(coin, spawn, 0);
    flight_ =
        Sequence(coin)
            .wait(.001f)
            .append(scaleTo(coin, spawnScale, durationStarToScale).ease(Ease::OutBounce))
            .append(moveToWorld(coin, spawn + Vec2{-1, -1}, inbackDuration).ease(Ease::InSine))
            .call([showStars] { showStars(true); })
            .append(moveAlong(coin, {(spawn + targetPos) / 2 + Vec2{1.4f, -1.4f}, targetPos}, durationStarTOReach))
            .insert(spinStart, turnBy(coin, 360, durationStarTOReach).ease(Ease::Linear))
            .insert(spinStart, scaleTo(coin, .6f, durationStarToScale).ease(Ease::Linear))
            .of(*this)
            .then([this, &coin, showStars, endCall = std::move(endCall)] {
                // This comes before land, because endCall may launch the same coin again, and its
                // stars have to stay off until the back swing is over.
                showStars(false);
                land(coin, endCall);
            });
}

void ItemMover::launch(Object& item, Vec2 position, float scale) {
    // Completing the old flight runs its land and endCall. It is moved out of flight_ first, so
    // that a launch from within that callback finds no flight to complete a second time.
    std::exchange(flight_, {}).complete();
    item.setWorldPosition(position);
    item.scale = {scale, scale};
    item.setActive(true);
}

/// The callback comes last, so that it can start the next flight with the same coin.
void ItemMover::land(Object& item, const std::function<void()>& endCall) {
    flight_ = {};
    playAt(*hitParticle, item.worldPosition());
    ResetItem(item);
    if (endCall) endCall();
}

void ItemMover::ResetItem(Object& item) {
    item.setActive(false);
    item.scale = {1, 1};
    item.rotation = 0;
}

// ---- lookups

Object* ItemMover::GetMovingItem(ItemToMove kind) const {
    return kind == ItemToMove::Coin ? coins.at(0).get() : nullptr;
}

// With three coins, the calls return 0, 1, 2 and then 0 again. The coin is handed out as it is,
// without a look at whether it is still in use, and coins must not be empty.
Object* ItemMover::GetRewardItem(RewardType type) {
    if (type != RewardType::Coin) return nullptr;
    Object* coin = coins.at(nextCoin_).get();
    nextCoin_ = (nextCoin_ + 1) % coins.size();
    return coin;
}

// The first entry of a kind counts. The position is read at the time of the call, so ask again if
// the target can move.
std::optional<Vec2> ItemMover::GetItemMovePosition(ItemToMove kind) const {
    const auto entry = std::ranges::find(ItemAndPosition, kind, &MoveTypeAndTransform::moveType);
    if (entry == ItemAndPosition.end()) return {};
    return entry->transformToMove->worldPosition();
}

ClickAnimation* ItemMover::GetItemClickAnimation(ItemToMove kind) const {
    const auto entry = std::ranges::find(ItemAndClickAnimation, kind, &MoveTypeAndClickAnimation::moveType);
    return entry == ItemAndClickAnimation.end() ? nullptr : entry->itemClickAnim.get();
}

// ---- helpers for callers' own flights

Vec2 ItemMover::GetRandomPos(Vec2 pos) {
    // For pos (2, 3), x falls between .5 and 1.5 or between 2.5 and 3.5, and y between 2.5 and 3.
    Random& random = game().random;
    const float side = random.chance(.5f) ? 1 : -1;
    return pos + Vec2{side * random.range(.5f, 1.5f), random.range(-.5f, 0.f)};
}

// 105 gives 1, 0, 5 and 0 gives a single 0. The sign is dropped, so -42 gives 4, 2.
std::vector<int> ItemMover::DigitArr(int number) {
    std::vector<int> digits;
    for (const char digit : std::to_string(number))
        if (digit != '-') digits.push_back(digit - '0');
    return digits;
}

void ItemMover::PlayHitParticle(Vec2 pos) {
    if (splashParticale.empty()) return;
    playAt(*splashParticale[nextSplash_++ % splashParticale.size()], pos);
}

void ItemMover::AddTrailPartilce(Object& parent, int sortingOrder) const {
    // The order is set before the trail is switched on. It reaches the direct children that have
    // particles, not the trail object itself or anything deeper.
    Object& trail = create(TrailParticale, parent);
    for (const Object* part : trail.children())
        if (auto* particles = part->get<Particles>()) particles->order = sortingOrder;
    trail.setActive(true);
}

}  // namespace vantorel
