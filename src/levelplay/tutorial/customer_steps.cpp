/*
 * Sends the customers of a tutorial to the counter and aims the view's second circle at their
 * orders. Both sending steps go through sendCustomer, which spawns a customer, fills the order box
 * and moves the level's currentCustomerIndex on. circleCurrentCustomer later reads that index to
 * find the customer sent last, so a step that points at a customer belongs after the one that
 * sends them.
 */
#include "levelplay/tutorial/customer_steps.h"

#include <stdexcept>
#include <string>
#include <utility>

#include "levelplay/customers/adjust_character_items.h"
#include "levelplay/customers/character_movement.h"
#include "levelplay/customers/character_spawner.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/pause_script.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "ui/widgets/button_click_event.h"

namespace vantorel {

DEFINE_COMPONENT(GenerateSingleCustomer)
DEFINE_COMPONENT(GenerateMultipleCustomer)
DEFINE_COMPONENT(WaitForTapStepCustomer)
DEFINE_COMPONENT(PauseBtnClickStep)
DEFINE_COMPONENT(StepUIButtonClickEvent)

namespace {

constexpr float LowPatience = .2f;

void circleCustomer(TutorialViewData& data, int position) {
    if (!data.showSecondaryCircle || !CustomerFoodServeHandle::instance) return;
    const auto& customers = CustomerFoodServeHandle::instance->ActiveCustomers;
    // cmp_less compares by value, so -1 would count as less than the size and turn into a huge
    // index; the sign test prevents that. A position out of range leaves the target as it was.
    if (position >= 0 && std::cmp_less(position, customers.size()))
        data.transformSecondaryCircleTarget = customers[size_t(position)]->FoodItemContainer.get();
}

// Needs a running level and a spawner. Both exceptions leave before currentCustomerIndex changes,
// so a failed call isn't counted as a customer.
CustomerMaster& sendCustomer(int number, int orderIndex) {
    GameController& level = *GameController::instance;
    const std::vector<Order>& orders = level.MyLevel->_orders();
    // With three orders, 0 to 2 are accepted, and -1 or 3 throws before anyone is spawned.
    if (orderIndex < 0 || std::cmp_greater_equal(orderIndex, orders.size()))
        throw DataError("the level has no order " + std::to_string(orderIndex));
    const int count =
        level.mainConstraint == MainConstraint::TIME ? int(orders.size()) : level.MyLevel->_constraintValue();
    CustomerMaster* customer = CharacterSpawner::instance->SpawnCharacter(number, count);
    if (!customer) throw std::runtime_error("no customer can come now");

    customer->IsInTutorial = true;
    const float patience = level.MyLevel->customerWaitTime;  // without the server's tuning
    // A wait time of zero or less falls back to the usual one: 0 becomes UsualWaitTime, while 12
    // stays 12.
    customer->CustomerWaitTime = patience > 0 ? patience : CustomerMaster::UsualWaitTime;
    CustomerFoodServeHandle::instance->spawnItemsInCustomerBox(*customer, orders[size_t(orderIndex)]);
    // Has to go up once per customer: the next GenerateSingleCustomer uses it as its number, and
    // circleCurrentCustomer subtracts one from it.
    level.currentCustomerIndex++;
    return *customer;
}

}  // namespace

void circleCurrentCustomer(TutorialViewData& data) {
    // An index of 2 puts the circle on position 1. An index of 0 gives -1, which circleCustomer
    // ignores.
    circleCustomer(data, GameController::instance->currentCustomerIndex - 1);
}

Routine GenerateSingleCustomer::play() {
    const Ref<CustomerMaster> customer = &sendCustomer(GameController::instance->currentCustomerIndex, orderIndex);
    if (walksIn) {
        OnStepComplete();
        co_return;
    }
    // Polls every tenth of a second. The comparison relies on the order of the Way values: any
    // value from AtCounter on ends the wait.
    customer->object().need<CharacterMovement>().skipWalkIn();
    while (customer->object().need<CharacterMovement>().way < CharacterMovement::Way::AtCounter) co_await seconds(.1);
    OnStepComplete();
}

Routine GenerateMultipleCustomer::play() {
    state<Input>().locks.take(*this);  // else the player could use up the booster that the next step points at
    for (int i = 0; i < customerCount; i++) {
        // Customer i gets order i, so customerCount must not exceed the number of orders. With
        // three orders, a fourth customer makes sendCustomer throw.
        CustomerMaster& customer = sendCustomer(i, i);
        customer.object().need<CharacterMovement>().skipWalkIn();
        Used.emplace_back(&customer);
        if (!dropFiller) continue;
        // The customer's own amount and the display on the order box are set separately, and have
        // to get the same value.
        customer.MyFillAmount = LowPatience;
        customer.FoodItemContainer->need<Adjust_Character_Items>().showPatience(LowPatience);
    }
    co_await realSeconds(.5);
    OnStepComplete();
}

// play never drops its lock itself, so the input stays locked after OnStepComplete until this
// runs.
void GenerateMultipleCustomer::cleanUp() { state<Input>().locks.drop(*this); }

void GenerateMultipleCustomer::OnSkipBtnClickForBoosterHints() {
    for (const auto& customer : Used) {
        // A customer may be gone by the time the player skips the hint. One that exists but is
        // inactive gets the patience back without the animation.
        if (!customer) continue;
        customer->ResetFillers();
        if (customer->isActive()) customer->show("Idle");
    }
}

Routine WaitForTapStepCustomer::play() {
    circleCurrentCustomer(viewData);
    co_await WaitForTapStep::play();
}

Routine PauseBtnClickStep::play() {
    const Answer<bool> tapped;
    circleCurrentCustomer(viewData);
    // The callback holds its own copy of the answer, so it doesn't depend on this routine's frame.
    showView(PauseScript::instance->PauseBtn.get(), [tapped] { tapped.give(true); });
    co_await tapped;
    PauseScript::instance->ForcedPauseGamePlay();
    OnStepComplete();
}

Routine StepUIButtonClickEvent::play() {
    co_await begin();
    // Position 0 is the first of the active customers, however many have been sent.
    circleCustomer(viewData, 0);
    co_await waitForClick();
}

void StepUIButtonClickEvent::AddListener(Object& button, const Mortal& owner, std::function<void()> clicked) {
    button.need<ButtonClickEvent>().SetAction(owner, std::move(clicked));
}

}  // namespace vantorel
