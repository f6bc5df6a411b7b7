/*
 * Shows bought rewards as items that jump into a cart, which rolls in from the left and leaves to
 * the right. Cart::show() wraps the rewards in a shared payout and queues the show; rollIn() waits
 * for other reward boxes and creates the effect. Activate() takes hold of the balances and starts
 * play(), which runs the steps in order and destroys the object at the end. That destruction tells
 * the opener that the show is over, so the object must not outlive it.
 */
#include "shop/cart/offer_purchase_effect.h"

#include <algorithm>
#include <utility>

#include "core/services/purchase_cart.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "events/solo/grocery/grocery_sounds.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "rewards/box/reward_boxes.h"
#include "rewards/catalogue/reward_view.h"
#include "ui/popups/common_pop_up_opener.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(OfferPurchaseEffect)

namespace {

constexpr float Away = 2000;  // how far the cart is to the side while it isn't on the screen
constexpr float RollSeconds = 1;
constexpr float ItemWidth = 250, RowWidth = 1320;  // where the items appear
constexpr size_t RowInCart = 3;                    // a fourth item begins a second row

/// The items of a row of `count`, `width` apart, around 0.
float placeInRow(size_t index, size_t count, float width) { return (float(index) - (float(count) - 1) / 2) * width; }

struct Cart : PurchaseCart {
    void show(const std::vector<RewardDataType>& stored, std::function<void()> done) override {
        auto payout = std::make_shared<Payout>(RewardSource{}, stored, false);
        // Attached before the show is queued, so that the signal can't come before its listener.
        if (done) payout->shown()->listen(std::move(done));
        state<CommonPopUpOpener>().GiveRewardsWithPanel([payout] { rollIn(world().scene(), payout); });
    }

    /// Waits for the boxes of other rewards.
    static Routine rollIn(Object& scene, std::shared_ptr<Payout> payout) {
        // The payout is a parameter by value, so the coroutine keeps it alive during this wait.
        co_await until([] { return !RewardBoxes::instance || !RewardBoxes::instance->isShowing(); });
        create("shop/cart/effect", scene).need<OfferPurchaseEffect>().Activate(payout);
    }
};

}  // namespace

void provideCart() { provide<PurchaseCart>(std::make_unique<Cart>()); }

void OfferPurchaseEffect::Activate(std::shared_ptr<Payout> payout) {
    if (SideDiamondCoinPanel::instance) SideDiamondCoinPanel::instance->holdBalances(payout->rewards(), *this);
    if (RewardBoxes::instance) RewardBoxes::instance->otherShows.take(*this);
    // The steps of the show use real time, so they don't depend on the clock that stops here.
    stopLevelClock(*this);
    play(std::move(payout));
}

// Reports from the destructor step, not from the end of play(), so the opener also hears of it
// when the object is destroyed early.
void OfferPurchaseEffect::onDestroy() { state<CommonPopUpOpener>().OnRewardGiveActionComplete(); }

Routine OfferPurchaseEffect::play(std::shared_ptr<Payout> payout) {
    const std::vector<RewardDataType> rewards = payout->rewards();
    const size_t count = rewards.size();
    cart->position.x = -Away;
    std::vector<Ref<Object>> shown;
    for (size_t i = 0; i < count; i++) shown.emplace_back(&present(rewards[i], i, count));
    co_await realSeconds(1);

    SoundManager::PlayGameplayAudios(GrocerySounds::TROLLY_IN);
    co_await roll(0, Ease::OutCubic);
    for (size_t i = 0; i < count; i++) {
        drop(*shown[i], i, count);
        // Sounds for every second item and the last one: of four items the first, third and
        // fourth.
        if (i % 2 == 0 || i + 1 == count) SoundManager::PlayGameplayAudios(GrocerySounds::TROLLY_OBJECT_PLACE);
        co_await realSeconds(.2);
    }
    // The last jump takes half a second, so every item has landed in the cart before the first one
    // is taken out.
    co_await realSeconds(1);

    for (size_t i = 0; i < count; i++) {
        // Each reward flies from where its item lies in the cart, so this comes before the item
        // shrinks.
        if (SideDiamondCoinPanel::instance)
            SideDiamondCoinPanel::instance->Move(payout, rewards[i], shown[i]->worldPosition());
        scaleTo(*shown[i], 0, .2f).realTime();
        co_await realSeconds(.2);
    }
    co_await realSeconds(.7);
    co_await roll(Away, Ease::InCubic);
    destroy(object());
}

Object& OfferPurchaseEffect::present(const RewardDataType& reward, size_t index, size_t count) {
    Object& item = create("rewards/reward", *items);
    item.need<RewardView>().Show(reward);
    // Up to five items stand 250 apart. Six would be wider than the row, so they stand 1320 / 6 =
    // 220 apart.
    item.position = {placeInRow(index, count, std::min(ItemWidth, RowWidth / float(count))), 0};
    item.scale = {};
    scaleTo(item, .9f, .3f).ease(Ease::OutBack).delay(.1f * float(index)).realTime();
    return item;
}

void OfferPurchaseEffect::drop(Object& item, size_t index, size_t count) {
    // Of five items, the one with index 3 opens row 1, where 5 - 3 = 2 items lie. It lands at x =
    // -0.5 * 190 = -95 and y = 140.
    const size_t row = index / RowInCart, inRow = std::min(RowInCart, count - row * RowInCart);
    const Vec2 slot{placeInRow(index % RowInCart, inRow, 190), 40 + 100 * float(row)};
    // The item still belongs to another parent while it jumps, so the slot is converted to world
    // coordinates. Once landed it becomes a child of the cart's inside and moves along with it.
    jumpTo(item, inside->world()(slot), .5f, 1).realTime().then([this, &item] {
        item.setParent(*inside);
        item.setIndex(0);  // the upper row lies behind the lower one
    });
    scaleTo(item, .8f, 1).realTime();
}

Tween OfferPurchaseEffect::roll(float x, Ease ease) {
    constexpr float PixelsPerTurn = 264;  // the circumference of a wheel
    // Both ways lead to the right over the same 2000 units, so the wheels turn about 7.6 times in
    // the same direction. They share the cart's duration and ease, or they would seem to slip.
    for (const auto& wheel : wheels)
        change(*wheel, wheel->rotation, wheel->rotation - 360 * (Away / PixelsPerTurn), RollSeconds)
            .ease(ease)
            .realTime();
    return moveToX(*cart, x, RollSeconds).ease(ease).realTime();
}

}  // namespace vantorel
