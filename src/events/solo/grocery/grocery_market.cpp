/*
 * Shows the state of the grocery event and plays a sale on screen. A tapped card raises its
 * signal, which leads to pick(): that shakes the missing foods or lets the event store the sale,
 * and BuyOrder then replays the stored sale with the trolley. The save is therefore ahead of the
 * screen while the trolley drives, and input stays locked until the bar has caught up. showMarket
 * redraws the shelf, the bar and the cards from the event.
 */
#include "events/solo/grocery/grocery_market.h"

#include <algorithm>
#include <utility>

#include "engine/input/input.h"
#include "engine/motion/tween.h"
#include "events/solo/grocery/grocery_sounds.h"
#include "progression/map/auto_open_level_panel.h"
#include "ui/popups/common_panel_handler.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(GroceryShelf)
DEFINE_COMPONENT(GrossaryEventOrderScript)
DEFINE_COMPONENT(GrossaryTrollyScript)
DEFINE_COMPONENT(GrossaryEventPlayScript)

// ---- the shelf

void GroceryShelf::show(FoodType food) {
    const int stock = GroceryEvent::GetFoodValue(food);
    count->text = std::to_string(stock);
    constexpr float Pale = .4f;
    for (size_t i = 0; i < pictures.size(); i++) {
        pictures[i]->picture = GroceryEvent::pictureOf(food);
        // With three pictures, a stock of 2 shows two and hides the third, a stock of 7 shows
        // three beside the count, and a stock of 0 leaves the first one pale.
        const bool isThere = int(i) < stock, standsForAll = stock == 0 && i == 0;
        pictures[i]->colour.a = isThere ? 1 : standsForAll ? Pale : 0;
    }
}

void GroceryShelf::AnimateFoodNotAvailable() {
    constexpr float Strength = .1f, Seconds = .5f;
    // Restores the size first, so that a shake cut short by another tap does not become the size
    // that the next one starts from.
    object().scale = {1, 1};
    shake(object(), object().scale, Strength, Seconds).realTime();
}

// ---- the orders

void GrossaryEventOrderScript::show(const GroceryOrder& order, const std::vector<FoodType>& missing) {
    card->picture = missing.empty() ? "panel_card#selected" : "panel_card#normal";
    comboImg->picture = order.picture;
    for (size_t i = 0; i < icons.size(); i++) {
        icons[i]->setActive(i < order.foods.size());
        if (i >= order.foods.size()) continue;
        const bool isThere = !std::ranges::count(missing, order.foods[i]);
        Image& picture = icons[i]->need("Picture").need<Image>();
        picture.picture = GroceryEvent::pictureOf(order.foods[i]);
        picture.colour.a = isThere ? 1 : .5f;
        icons[i]->need("Check").setActive(isThere);
    }
}

void GrossaryEventOrderScript::ResetOrder(const GroceryOrder& order, const std::vector<FoodType>& missing) {
    constexpr float Seconds = .35f;
    show(order, missing);
    comboImg->object().scale = {};
    scaleTo(comboImg->object(), 1, Seconds).ease(Ease::OutBack).realTime();
}

// ---- the trolley

void GrossaryTrollyScript::ResetFoodItems() {
    // Undoes the filling, the drive and the shrinking by StartAnimation. The parking place is
    // taken in onWake, so the trolley has to be awake before.
    for (const auto& food : foods) food->setActive(false);
    object().position = home_;
    object().scale = {1, 1};
}

Routine GrossaryTrollyScript::StartAnimation(std::vector<FoodType> carried, std::vector<Ref<GroceryShelf>> shelf,
                                             Ref<Object> order, std::function<void(FoodType)> taken,
                                             std::function<void()> arrived) {
    constexpr float Middle = -32, DriveSeconds = .3f, BetweenFoods = .1f, BeforeTheJump = .5f;
    constexpr float JumpHeight = 1, JumpSeconds = .5f, SizeAtTheOrder = .5f;
    SoundManager::PlayGameplayAudios(GrocerySounds::TROLLY_IN);
    co_await moveToX(object(), Middle, DriveSeconds).ease(Ease::InQuart).realTime();
    for (const FoodType food : carried) {
        // The jump is not awaited, so the foods overlap: the next one starts after .1 seconds,
        // while a flight takes .5. The last food lands .1 seconds before the trolley leaves, since
        // .1 and then .5 seconds pass after its start.
        DoJumpAnimation(food, &shelf.at(size_t(food))->object());
        taken(food);
        co_await realSeconds(BetweenFoods);
    }
    co_await realSeconds(BeforeTheJump);
    scaleTo(object(), SizeAtTheOrder, JumpSeconds).ease(Ease::InOutSine).realTime();
    co_await jumpTo(object(), order->worldPosition(), JumpHeight, JumpSeconds).ease(Ease::InOutSine).realTime();
    ResetFoodItems();
    arrived();
}

/// Lets one food jump from the shelf into the trolley.
Routine GrossaryTrollyScript::DoJumpAnimation(FoodType food, Ref<Object> from) {
    constexpr float Height = 1.6f, Seconds = .5f, HopHeight = .25f, HopSeconds = .15f;
    Object& place = *foods.at(size_t(food));
    Object& item = copy(*flying, object());
    item.need<Image>().picture = GroceryEvent::pictureOf(food);
    item.setActive(true);
    item.setWorldPosition(from->worldPosition());
    punch(item, item.scale, {.4f, .4f}, 1, 1, .5f).realTime();
    // The place inside the trolley stays hidden until the copy has landed, or the food would be
    // seen twice.
    co_await jumpTo(item, place.worldPosition(), Height, Seconds).ease(Ease::InOutQuad).realTime();
    destroy(item);
    place.setActive(true);
    jumpTo(place, place.worldPosition(), HopHeight, HopSeconds).realTime();
    SoundManager::PlayGameplayAudios(GrocerySounds::TROLLY_OBJECT_PLACE);
}

// ---- the popup

void GrossaryEventPlayScript::onCreated() {
    for (size_t card = 0; card < grossaryEventOrders.size(); card++)
        grossaryEventOrders[card]->picked.listen(*this, [this, card] { pick(card); });
}

void GrossaryEventPlayScript::onOpening() {
    const bool isFirst = !GroceryEvent::wasIntroduced();
    introduction->setActive(isFirst);
    market->setActive(!isFirst);
    if (isFirst) {
        GroceryEvent::CompletEvent();
        GroceryEvent::StartEvent();
    }
    trolley->ResetFoodItems();
    // Also fills the market while the introduction hides it, so CloseStartPanel just has to switch
    // between the two.
    showMarket();
}

// Frees the input if the popup closes before BuyOrder gets to its own drop.
void GrossaryEventPlayScript::onClosed() { state<Input>().locks.drop(*this); }

void GrossaryEventPlayScript::CloseStartPanel(bool openEventPanel) {
    // The introduction is not noted as seen on this way out, so it appears again at the next
    // opening.
    if (!openEventPanel) return ClosePanel();
    GroceryEvent::introduce();
    introduction->setActive(false);
    market->setActive(true);
}

void GrossaryEventPlayScript::Play() {
    ClosePanel();
    if (AutoOpenLevelPanel::instance) AutoOpenLevelPanel::instance->Play();
}

void GrossaryEventPlayScript::ResetEvent() {
    event().ResetEvent();
    showMarket();
}

void GrossaryEventPlayScript::TestAddItem(int foodType) {
    // The number is the position in FoodType, so 2 adds an egg.
    GroceryEvent::TestAddItem(FoodType(foodType));
    showMarket();
}

void GrossaryEventPlayScript::showMarket() {
    for (size_t food = 0; food < shelf.size(); food++) shelf[food]->show(FoodType(food));
    bar->show(GroceryEvent::targets(), GroceryEvent::currentScore());
    showOrders();
}

void GrossaryEventPlayScript::showOrders() {
    for (size_t card = 0; card < grossaryEventOrders.size(); card++)
        grossaryEventOrders[card]->show(event().order(card), event().missing(card));
}

void GrossaryEventPlayScript::pick(size_t card) {
    if (event().leaveWhenOver(*this)) return;
    // A card with missing foods shakes them here and gets no sale below.
    for (const FoodType food : event().missing(card)) shelf.at(size_t(food))->AnimateFoodNotAvailable();
    if (auto sale = event().BuyOrder(card)) BuyOrder(card, std::move(*sale));
}

/// Shows a sale that is already stored.
Routine GrossaryEventPlayScript::BuyOrder(size_t card, GroceryEvent::Sale sale) {
    state<Input>().locks.take(*this);
    // The event has already drawn the replacement, so the card keeps its old picture until the
    // trolley arrives.
    co_await trolley->StartAnimation(
        sale.foods, shelf, &grossaryEventOrders[card]->comboImg->object(),
        [this](FoodType food) { shelf.at(size_t(food))->show(food); },
        [this, card] { grossaryEventOrders[card]->ResetOrder(event().order(card), event().missing(card)); });
    // The sale may have used up foods that other cards need.
    showOrders();
    // Takes the score from the sale, because after the last target the stored one is already 0.
    co_await bar->animateTo(sale.score);
    state<Input>().locks.drop(*this);
    if (sale.reward) Payout::show(std::move(sale.reward))->listen(*this, [this] { showMarket(); });
}

}  // namespace vantorel
