#include "levelplay/serving/serve_boosters.h"

#include "core/service.h"
#include "core/session/always_alive_script.h"
#include "core/store/my_db.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/sprites/sprite.h"
#include "levelplay/boosters/booster_sounds.h"
#include "levelplay/customers/adjust_character_items.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/serving/combo_handler.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(ServeBoosters)

namespace {

constexpr float FlightSeconds = .45f;

/// Makes a booster's picture fly in a curve from its button to a customer, where it bursts.
void fly(const char* picture, const Ref<Object>& from, Vec2 to) {
    Object& flying = create("levelplay/booster_flight", CustomerFoodServeHandle::instance->object());
    flying.need<Sprite>().picture = picture;
    Vec2 start = from ? from->worldPosition() : to;
    flying.setWorldPosition(start);
    auto way = moveAlong(flying, {{(start.x + to.x) / 2, std::min(start.y, to.y) - .8f}, to}, FlightSeconds);
    Sequence(flying)
        .append(way.ease(Ease::InOutSine))
        .call([&flying] {
            flying.need<Sprite>().setEnabled(false);
            flying.need("Trail").setActive(false);
            flying.need("Burst").setActive(true);
        })
        .wait(1)
        .call([&flying] { destroy(flying); });
}

}  // namespace

void ServeBoosters::onWake() { firstWins(instance, *this); }

bool ServeBoosters::isPlayOn() const { return !gameClock().stopped() && !GameController::instance->IsGameCompleted; }

bool ServeBoosters::BoosterTapValidation() {
    double now = gameClock().time;
    if (!isPlayOn() || now < tapTime_) return false;
    tapTime_ = now + .5;
    return true;
}

void ServeBoosters::spend(RewardType booster, int& uses, int LevelProgress::* counted) {
    MyDB::SaveRewardData(booster, -1);
    uses++;
    if (const auto& record = AlwaysAliveScript::instance->CurrentLevelProgress) (*record.*counted)++;
    levelEvents().raise({.kind = LevelEvent::BoosterUsed, .booster = booster});
}

void ServeBoosters::InstaServeBooster() {
    if (!BoosterTapValidation()) return;
    if (MyDB::GetRewardData(RewardType::InstaServe) < 1)
        return service<OutOfBooster>().OpenPanel(RewardType::InstaServe);
    CustomerMaster* customer = CustomerFoodServeHandle::instance->GetCustomerWithLowestFillAmount();
    if (!customer) return;

    SoundManager::PlayGameplayAudios(BoosterSounds::SINGLE_CUSTOMER_MAGIC_BOOSTER_SPARKLE);
    fly("icon_hud#bell", InstaServeOBJ, customer->chest());
    after(*this, FlightSeconds, [] { SoundManager::PlayGameplayAudios(SoundManager::CommonTap); });
    for (TotalCoinsForFood* dish : CustomerFoodServeHandle::MissingItems(*customer)) {
        ComboHandler::instance->StartBooster(dish->object());
        customer->serve(*dish, CustomerMaster::ServedBy::InstaServe);
    }
    spend(RewardType::InstaServe, useOfInstaServeBooster, &LevelProgress::B_InstaServe);
}

void ServeBoosters::MagicBooster() {
    if (!BoosterTapValidation()) return;
    if (MyDB::GetRewardData(RewardType::MagicBooster) < 1)
        return service<OutOfBooster>().OpenPanel(RewardType::MagicBooster);

    // Every five dishes count as one combo. A remainder of three or four is a combo too.
    constexpr int Full = 5, Least = 3;
    int chain = 0;
    Ref<Object> last;
    for (const auto& customer : std::vector(CustomerFoodServeHandle::instance->ActiveCustomers)) {
        const auto dishes = CustomerFoodServeHandle::MissingItems(*customer);
        if (dishes.empty()) continue;
        fly("icon_hud#wand", MagicBoosterOBJ, customer->chest());
        for (TotalCoinsForFood* dish : dishes) {
            last = &dish->object();
            customer->serve(*dish, CustomerMaster::ServedBy::Magic);
            if (++chain < Full) continue;
            ComboHandler::instance->GiveComboPrize(Full, *last);
            chain = 0;
        }
    }
    if (!last) return;
    if (chain >= Least) ComboHandler::instance->GiveComboPrize(chain, *last);
    SoundManager::PlayGameplayAudios(BoosterSounds::ALL_CUSTOMER_MAGIC_BOOSTER_SPARKLE);
    spend(RewardType::MagicBooster, useOfMagicServeBooster, &LevelProgress::B_MagicDish);
}

void ServeBoosters::CandyBooster() {
    if (!isPlayOn() || MyDB::GetRewardData(RewardType::CandyBooster) < 1) return;
    CustomerMaster* customer = nullptr;
    for (const auto& each : CustomerFoodServeHandle::instance->ActiveCustomers)
        if (each->isActive() && !each->ApplyCandyBooster &&
            each->MyFillAmount < (customer ? customer->MyFillAmount : 1) &&
            !CustomerFoodServeHandle::MissingItems(*each).empty())  // otherwise the customer is about to leave
            customer = each.get();
    if (!customer) return;

    SoundManager::PlayGameplayAudios(BoosterSounds::SINGLE_CUSTOMER_MAGIC_BOOSTER_SPARKLE);
    auto& bubble = customer->FoodItemContainer->need<Adjust_Character_Items>();
    fly("icon_hud#candy", CandyStartPos, bubble.CandyImage->worldPosition());
    refill(customer);
    spend(RewardType::CandyBooster, useOfCandyBooster, &LevelProgress::B_Candy);
}

/// Freezes the patience at once, and refills it when the candy has arrived.
Routine ServeBoosters::refill(Ref<CustomerMaster> customer) {
    constexpr float RefillPerSecond = 1;
    customer->ApplyCandyBooster = true;
    co_await seconds(FlightSeconds);
    while (customer && customer->ApplyCandyBooster && customer->isActive() && customer->MyFillAmount < 1) {
        customer->MyFillAmount = std::min(1.f, customer->MyFillAmount + RefillPerSecond * gameClock().delta);
        customer->FoodItemContainer->need<Adjust_Character_Items>().showPatience(customer->MyFillAmount, true);
        co_await nextFrame();
    }
    if (!customer || !customer->ApplyCandyBooster) co_return;
    customer->ApplyCandyBooster = false;
    if (!customer->isActive()) co_return;
    customer->ResetFillers();
    customer->show("Idle");
}

}  // namespace vantorel
