/*
 * Runs a customer's order bubble. The dishes are child objects, and their order among the children
 * is their order in the column. add creates a dish, items lists those still to be served, and
 * ResetMyPositionAndScale takes a served one away in steps, so a served dish stays a child for a
 * while. After an addition or such a removal, arrange places the dishes and fits the bubble's
 * height. close only shrinks the bubble; clear empties and deactivates it.
 */
#include "levelplay/customers/adjust_character_items.h"

#include <cmath>

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/sprites/sprite.h"
#include "levelplay/customers/customer_master.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/serving_sounds.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(Adjust_Character_Items)

namespace {

// The layout of the column of dishes, in world units.
constexpr Vec2 FirstDish{1.1f, -.74f};
constexpr float Row = 1.16f, Frame = .44f;

void remove(Object& dish) {
    dish.setActive(false);  // destroy only takes effect at the end of the frame
    destroy(dish);
}

/// The mark outlasts the bubble of a complete order, but is gone before the customer's face passes it.
void showCheckMark(Vec2 where) {
    SoundManager::PlayGameplayAudios(ServingSounds::FoodGiveSparkle);
    Object& mark = create("levelplay/check_mark", world().scene());
    mark.setWorldPosition(where);
    mark.scale = {};
    Sequence(mark)
        .append(scaleTo(mark, 1, .15f).ease(Ease::OutBack))
        .wait(.22f)
        .append(scaleTo(mark, 0, .13f).ease(Ease::InQuad))
        .call([&mark] { destroy(mark); })
        .realTime();
}

}  // namespace

void Adjust_Character_Items::add(const std::string& code, const PictureName& picture, int price) {
    Object& dish = create("levelplay/ordered_dish", object());
    dish.tag = code;
    dish.need<Sprite>().picture = picture;
    auto& item = dish.need<TotalCoinsForFood>();
    item.code = code;
    item.TotalCoins = price;
    arrange(0);
}

std::vector<TotalCoinsForFood*> Adjust_Character_Items::items() const {
    auto items = object().allInChildren<TotalCoinsForFood>(true);
    std::erase_if(items, [](const TotalCoinsForFood* dish) { return dish->isServed; });
    return items;
}

void Adjust_Character_Items::clear() {
    for (auto* dish : object().allInChildren<TotalCoinsForFood>(true)) {
        // Marked as served so that items no longer returns it, although destroy hasn't taken
        // effect yet.
        dish->isServed = true;
        remove(dish->object());
    }
    killTweens(object());
    object().setActive(false);
}

void Adjust_Character_Items::open() {
    object().setActive(true);
    object().scale = {};
    scaleTo(object(), 1, .35f).delay(.1f).ease(Ease::OutBack);
    like->object().setActive(GameController::instance->targetKind == LevelTarget::LIKES);
}

void Adjust_Character_Items::close(float delay) { scaleTo(object(), 0, .12f).delay(delay).ease(Ease::InQuad); }

Vec2 Adjust_Character_Items::above() const { return object().parent()->world()({2.65f, 2.4f}); }

void Adjust_Character_Items::showPatience(float fraction, bool byCandy) {
    patience->amount = fraction;
    patience->picture = fraction >= CustomerMaster::Calm    ? "bar_value#green"
                        : fraction >= CustomerMaster::Angry ? "bar_value#gold"
                                                            : "bar_value#red";
    // Swings from 0 to 1 and back every 1.1 s: it is 0 at 1.1 s, 1 at 1.65 s and 0.5 at 1.925 s.
    float swing = std::abs(std::remainder(float(game().clock.time), 1.1f)) / .55f;
    BlinkerImg->colour.a = fraction < CustomerMaster::Angry ? swing : 0;
    CandyImage->anchorMin.y = CandyImage->anchorMax.y = fraction;
    CandyImage->setActive(byCandy);
    bool likes = fraction >= CustomerMaster::LikesFrom;
    like->grey = !likes;
    like->object().rotation = likes ? 0 : 180;
}

// Counted from the call, the check mark appears at 0.3 s, the dish shrinks from 0.55 to 0.75 s and
// is removed at 1.15 s, and the others then close the gap within 0.2 s.
void Adjust_Character_Items::ResetMyPositionAndScale(TotalCoinsForFood& served) {
    Object& dish = served.object();
    after(*this, .3, [dish = Ref<Object>(&dish)] {
        // clear may have destroyed the dish in the meantime.
        if (!dish) return;
        showCheckMark(dish->worldPosition());
        scaleTo(*dish, 0, .2f).delay(.25f).ease(Ease::InBack);
    });
    after(*this, 1.15, [this, dish = Ref<Object>(&dish)] {
        if (!dish) return;
        // Must come before arrange, which gives every active dish a row.
        remove(*dish);
        arrange(.2f);
    });
}

// Only active children that are dishes take a row; the bubble's other children are skipped. Two
// dishes go to y = -0.74 and -1.9, and the height becomes 0.44 + 2.32 = 2.76.
void Adjust_Character_Items::arrange(float seconds) {
    int row = 0;
    for (Object* dish : object().children())
        if (dish->active() && dish->get<TotalCoinsForFood>())
            moveTo(*dish, FirstDish - Vec2{0, Row * float(row++)}, seconds);
    change(object(), object().size, {object().size.x, Frame + Row * float(row)}, seconds);
}

}  // namespace vantorel
