#include "levelplay/customers/payment.h"

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/sprites/particles.h"
#include "engine/sprites/sprite.h"
#include "levelplay/customers/character_spawner.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/serving_sounds.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(Payment)

namespace {

/// Returns the board's icon for the level's target.
Object* targetIcon() {
    switch (GameController::instance->targetKind) {
        case LevelTarget::COINS:
            return findByName("Coin");
        case LevelTarget::DISHES:
            return findByName("Dishes");
        case LevelTarget::LIKES:
            return findByName("Likes");
    }
    return nullptr;
}

void fly(Object& thing, Object& to, float delay) {
    constexpr float Seconds = .45f;
    Vec2 from = thing.worldPosition(), there = to.worldPosition(), way = there - from;
    moveAlong(thing, {from + way * Vec2{.2f, .6f}, there}, Seconds)
        .ease(Ease::InSine)
        .delay(delay)
        .then([&thing, on = Ref<Object>(&to)] {
            destroy(thing);
            SoundManager::PlayGameplayAudios(ServingSounds::TipCoins);
            if (!on) return;
            if (auto* sparks = on->getInParents<Particles>()) sparks->play();
            killTweens(*on);
            on->scale = {1, 1};
            punch(*on, on->scale, {.18f, .18f}, .3f, 2);
        });
}

}  // namespace

void Payment::add(int coins) {
    coins_ += coins;
    sum->text = "+" + std::to_string(coins_);
}

void showCoins(const Object& customer, int coins) {
    Object& counter = CharacterSpawner::instance->object();
    for (Payment* present : counter.allInChildren<Payment>())
        if (present->customer == &customer && present->isOnCounter) return present->add(coins);

    Object& payment = create("levelplay/payment", counter);
    payment.need<Payment>().customer = &customer;
    payment.need<Payment>().add(coins);
    payment.setWorldPosition(customer.worldPosition() + Vec2{2.1f, -1.36f});
    payment.scale = {};
    Ref<Object> to = GameController::instance->targetKind == LevelTarget::COINS ? targetIcon() : nullptr;
    Sequence(payment)
        .append(scaleTo(payment, 1, .25f).ease(Ease::OutBack))
        .wait(.4f)
        .call([&payment, to] {
            payment.need<Payment>().isOnCounter = false;
            if (!to) return;
            SoundManager::PlayGameplayAudios(SoundManager::COIN_ADD_SPARKLE);
            float delay = 0;
            for (Object* coin : payment.need("Coins").children()) fly(*coin, *to, delay += .06f);
        })
        .wait(.7f)
        .append(scaleTo(payment, 0, .2f).ease(Ease::InBack))
        .call([&payment] { destroy(payment); });
}

void flyToBoard(const PictureName& picture, Vec2 from) {
    Object* to = targetIcon();
    if (!to) return;
    Object& thing = create("levelplay/flying_thanks", CharacterSpawner::instance->object());
    thing.need<Sprite>().picture = picture;
    thing.setWorldPosition(from);
    fly(thing, *to, .3f);
}

}  // namespace vantorel
