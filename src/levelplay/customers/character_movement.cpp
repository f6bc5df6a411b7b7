#include "levelplay/customers/character_movement.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "core/progress/game_data_save.h"
#include "engine/motion/animator.h"
#include "engine/scene/frame_rate.h"
#include "engine/scene/world.h"
#include "engine/sprites/sprite.h"
#include "levelplay/customers/adjust_character_items.h"
#include "levelplay/customers/character_spawner.h"
#include "levelplay/customers/customer_positions.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {

DEFINE_COMPONENT(CharacterMovement)

namespace {

constexpr int PlacesAtCounter = 4;
// Sorting orders. Walking customers pass behind standing ones.
constexpr int Standing = 10, Passing = 5;

constexpr float HalfStreet = 12.12f;      // half the width of the street that is visible in any window
constexpr float Edge = HalfStreet + 2;    // from the centre to where a customer is out of sight
constexpr float FirstWalkSeconds = 1.1f;  // from where the level's first customer waits for its start

/// Customers who leave walk on the far pavement. Those who walk to the left keep further back, so that two who meet
/// don't melt into one figure.
struct Pavement {
    int order;
    float scale, height, grey;
};
constexpr Pavement Near{Passing, 1, 0, 0}, Far{3, .9f, .28f, .3f}, Farther{2, .87f, .4f, .36f};
constexpr float CrossingSeconds = .45f;  // from the counter to the far pavement
const Pavement& pavementFor(CharacterMovement::Way way, float side) {
    if (way != CharacterMovement::Way::Leaving) return Near;
    return side > 0 ? Farther : Far;
}

// Speeds are in eighths of HalfStreet per second.
constexpr float WalkInSpeeds[] = {1.5f, 1.7f, 2, 2.15f, 2.3f, 2.43f};  // by level; the last one is for all later levels
constexpr float WalkAwaySpeed = 4.5f;

}  // namespace

void CharacterMovement::onEnable() {
    way = Way::Waiting;
    isOnTheWayOut_ = false;
    setDistance(0);
    speed_ = WalkInSpeeds[std::clamp(highestLevelUnlocked(), 1, int(std::size(WalkInSpeeds))) - 1];
    object().tag = "";
    object().setWorldPosition({Edge, 0});
    object().need<CustomerMaster>().show("Walk");  // no hands on the counter yet
    waitForEmptySpot();
}

void CharacterMovement::onDisable() {
    releaseSpot();
    way = Way::Waiting;
    object().tag = "";
}

Routine CharacterMovement::waitForEmptySpot() {
    co_await seconds(.2);
    while (!findEmptySpot()) co_await seconds(1.6);
    way = Way::Coming;
}

bool CharacterMovement::findEmptySpot() {
    Object& atCounter = *CharacterSpawner::instance->CustomersFoundEmptyPos;
    if (object().index() != 0 || atCounter.childCount() >= PlacesAtCounter) return false;
    Object* spot = CustomerPositions::instance->FindEmptySpot();
    if (!spot) return false;

    Emptyspot = spot;
    spot->tag = "";
    side_ = game().random.chance(.5f) ? -1 : 1;
    const bool areOthersComing = std::ranges::any_of(
        findAll<CharacterMovement>(), [](const CharacterMovement* other) { return other->way == Way::Coming; });
    object().setParent(atCounter);
    const float counter = spot->worldPosition().x;
    const bool isFirst = atCounter.childCount() == 1 && Sceneloader::isScreenShown();
    // The shorter way. Customers who arrive together would cross on the longer one.
    if (isFirst || areOthersComing || object().need<CustomerMaster>().IsInTutorial) side_ = counter < 0 ? -1 : 1;
    const float start = isFirst ? counter + side_ * walked(FirstWalkSeconds) : freeEntry();
    object().setWorldPosition({start, 0});
    turn(true);
    if (Sceneloader::isScreenShown()) waiting_ = waitForLevel(isFirst);
    return true;
}

/// Returns where to start so that customers who come from the same side keep apart.
float CharacterMovement::freeEntry() const {
    constexpr float Apart = 2.6f;
    const auto isFree = [&](float x) {
        return std::ranges::none_of(findAll<CharacterMovement>(), [&](const CharacterMovement* other) {
            return other != this && other->way == Way::Coming &&
                   std::abs(other->object().worldPosition().x - x) < Apart;
        });
    };
    float from = Edge;
    while (!isFree(side_ * from)) from += Apart;
    return side_ * from;
}

/// Keeps a customer who comes while the level still loads from walking on before it starts. The first one is in view,
/// and waves in real time, because the intro stops game time.
Routine CharacterMovement::waitForLevel(bool isInView) {
    auto& animator = object().need<CustomerMaster>().figure().need<Animator>();
    if (isInView) animator.play("Hello");
    animator.realTime = isInView;
    co_await until([] { return GameController::instance->isGameStarted; });
    animator.realTime = false;
}

void CharacterMovement::releaseSpot() {
    if (Emptyspot) Emptyspot->tag = "EmptySpot";
    Emptyspot = nullptr;
}

void CharacterMovement::onUpdate(float seconds) {
    const auto& customer = object().need<CustomerMaster>();
    if (way == Way::Coming && !waiting_.running() && !customer.items().empty()) {
        customer.show("Walk");
        stepTo(Emptyspot->worldPosition().x, seconds);
        if (object().worldPosition().x == Emptyspot->worldPosition().x) arrive();
    } else if (isOnTheWayOut_) {
        stepTo(-side_ * Edge, seconds);
        if (object().worldPosition().x == -side_ * Edge)
            CustomerPoolController::instance->DisableOneCharacter(object().need<CustomerMaster>());
    }
    if (way != Way::Waiting) keepToPavement(seconds);
}

/// Follows the spots at the counter, which move when the window changes its size.
void CharacterMovement::keepToPavement(float seconds) {
    const Object& spot = *CustomerPositions::instance->customerPos.front();
    if (isOnTheWayOut_) setDistance(std::min(1.f, distance_ + seconds / CrossingSeconds));
    const Pavement& pavement = pavementFor(way, side_);
    object().scale = spot.scale * lerp(1.f, pavement.scale, distance_);
    object().setWorldPosition({object().worldPosition().x, spot.worldPosition().y + pavement.height * distance_});
}

/// Sets the way from the counter (0) to the far pavement (1), where customers are paler.
void CharacterMovement::setDistance(float distance) {
    if (std::exchange(distance_, distance) == distance) return;
    for (Sprite* part : object().need<CustomerMaster>().figure().allInChildren<Sprite>(true))
        part->grey = pavementFor(way, side_).grey * distance;
}

float CharacterMovement::walked(float seconds) const { return speed_ * HalfStreet / 8 * seconds; }

void CharacterMovement::stepTo(float x, float seconds) {
    if (seconds > 0) keepFullFrameRate();
    Vec2 at = object().worldPosition();
    const float step = walked(seconds);
    at.x = std::abs(x - at.x) <= step ? x : at.x + std::copysign(step, x - at.x);
    object().setWorldPosition(at);
}

/// Mirrors a customer who walks in from the right. At the counter every customer faces forward.
void CharacterMovement::turn(bool toWalk) {
    Object& figure = object().need<CustomerMaster>().figure();
    figure.scale = {toWalk && side_ > 0 ? -1.f : 1.f, 1};
    figure.getInChildren<SortingGroup>()->order = toWalk ? pavementFor(way, side_).order : Standing;
}

void CharacterMovement::arrive() {
    way = Way::AtCounter;
    object().tag = "ActiveCustomer";
    auto& customer = object().need<CustomerMaster>();
    CustomerFoodServeHandle::instance->ActiveCustomers.push_back(&customer);
    turn(false);
    customer.arrive();
}

void CharacterMovement::MoveToDestinationSpot() {
    if (way == Way::Leaving) return;
    bool wasSeen = way != Way::Waiting;
    way = Way::Leaving;
    if (wasSeen)
        walkAway();
    else
        CustomerPoolController::instance->DisableOneCharacter(object().need<CustomerMaster>());
}

Routine CharacterMovement::walkAway() {
    auto& customer = object().need<CustomerMaster>();
    object().tag = "";
    customer.IsRunUpdate = false;
    std::erase(CustomerFoodServeHandle::instance->ActiveCustomers, &customer);
    speed_ = WalkAwaySpeed;
    customer.FoodItemContainer->need<Adjust_Character_Items>().close(.58f);
    co_await seconds(.7);

    releaseSpot();
    object().setParent(CustomerPoolController::instance->object());
    turn(true);
    bool isHappy = customer.IsCustomerSatisfied || GameController::instance->IsGameCompleted;
    customer.show(isHappy ? "WalkHappy" : "Walk2");
    customer.clearOrder();
    isOnTheWayOut_ = true;
    GameController::instance->customerLeaves(customer);
}

}  // namespace vantorel
