#include "levelplay/serving/serve_boosters.h"

#include "core/service.h"
#include "core/session/always_alive_script.h"
#include "core/store/my_db.h"
#include "engine/scene.h"
#include "engine/tween.h"
#include "engine/world.h"
#include "engine/world2d/sprite.h"
#include "levelplay/customers/adjust_character_items.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/serving/combo_handler.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {
namespace {

constexpr float FlightSeconds = .45f;

/// Swings down from its button and up to a guest, where it bursts.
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
    CustomerMaster* guest = CustomerFoodServeHandle::instance->GetCustomerWithLowestFillAmount();
    if (!guest) return;

    SoundManager::PlayGameplayAudios(SoundManager::SINGLE_CUSTOMER_MAGIC_BOOSTER_SPARKLE);
    fly("icon_hud#bell", InstaServeOBJ, guest->chest());
    after(*this, FlightSeconds, [] { SoundManager::PlayGameplayAudios(SoundManager::CommonTap); });
    for (TotalCoinsForFood* dish : CustomerFoodServeHandle::MissingItems(*guest)) {
        ComboHandler::instance->StartBooster(dish->object());
        guest->serve(*dish, true);
    }
    spend(RewardType::InstaServe, useOfInstaServeBooster, &LevelProgress::B_InstaServe);
}

void ServeBoosters::MagicBooster() {
    if (!BoosterTapValidation()) return;
    if (MyDB::GetRewardData(RewardType::MagicBooster) < 1)
        return service<OutOfBooster>().OpenPanel(RewardType::MagicBooster);

    // All dishes together count as combos of five; a rest of three or four is one too.
    constexpr int Full = 5, Least = 3;
    int chain = 0;
    Ref<Object> last;
    for (const auto& guest : std::vector(CustomerFoodServeHandle::instance->ActiveCustomers)) {
        const auto dishes = CustomerFoodServeHandle::MissingItems(*guest);
        if (dishes.empty()) continue;
        fly("icon_hud#wand", MagicBoosterOBJ, guest->chest());
        for (TotalCoinsForFood* dish : dishes) {
            last = &dish->object();
            guest->serve(*dish, true);
            if (++chain < Full) continue;
            ComboHandler::instance->GiveComboPrize(Full, *last);
            chain = 0;
        }
    }
    if (!last) return;
    if (chain >= Least) ComboHandler::instance->GiveComboPrize(chain, *last);
    SoundManager::PlayGameplayAudios(SoundManager::ALL_CUSTOMER_MAGIC_BOOSTER_SPARKLE);
    spend(RewardType::MagicBooster, useOfMagicServeBooster, &LevelProgress::B_MagicDish);
}

void ServeBoosters::CandyBooster() {
    if (!isPlayOn() || MyDB::GetRewardData(RewardType::CandyBooster) < 1) return;
    CustomerMaster* guest = nullptr;
    for (const auto& each : CustomerFoodServeHandle::instance->ActiveCustomers)
        if (each->isActive() && !each->ApplyCandyBooster && each->MyFillAmount < (guest ? guest->MyFillAmount : 1) &&
            !CustomerFoodServeHandle::MissingItems(*each).empty())  // else a dish is quicker there than the candy
            guest = each.get();
    if (!guest) return;

    SoundManager::PlayGameplayAudios(SoundManager::SINGLE_CUSTOMER_MAGIC_BOOSTER_SPARKLE);
    auto& bubble = guest->FoodItemContainer->need<Adjust_Character_Items>();
    fly("icon_hud#candy", CandyStartPos, bubble.CandyImage->worldPosition());
    refill(guest);
    spend(RewardType::CandyBooster, useOfCandyBooster, &LevelProgress::B_Candy);
}

/// Patience stands still from the tap on, and grows again when the candy has arrived.
Routine ServeBoosters::refill(Ref<CustomerMaster> guest) {
    constexpr float PartPerSecond = 1;
    guest->ApplyCandyBooster = true;
    co_await seconds(FlightSeconds);
    while (guest && guest->ApplyCandyBooster && guest->isActive() && guest->MyFillAmount < 1) {
        guest->MyFillAmount = std::min(1.f, guest->MyFillAmount + PartPerSecond * gameClock().delta);
        guest->FoodItemContainer->need<Adjust_Character_Items>().showPatience(guest->MyFillAmount, true);
        co_await nextFrame();
    }
    if (!guest || !guest->ApplyCandyBooster) co_return;
    guest->ApplyCandyBooster = false;
    if (!guest->isActive()) co_return;
    guest->ResetFillers();
    guest->show("Idle");
}

}  // namespace vantorel
