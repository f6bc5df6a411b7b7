/*
 * Builds a level's customer figures once, lends them to the queue and takes them back after their
 * visit. The pool builds and shuffles them when it wakes; SpawnCharacter takes one out, puts it
 * under the queue's parent, activates it and then announces it through CustomerSetUp.
 * DisableOneCharacter closes the circle by returning a figure to the end of the pool. The tutorial
 * methods work on customers who are already out, through the flag that pauses their patience.
 */
#include "levelplay/customers/character_spawner.h"

#include <algorithm>

#include "core/session/always_alive_script.h"
#include "engine/assets/resource.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "levelplay/customers/person.h"

namespace vantorel {

DEFINE_COMPONENT(CustomerPoolController)
DEFINE_COMPONENT(CharacterSpawner)

namespace {

struct PersonLook {
    std::string figure = "levelplay/figure";  // a template
    std::string drawing, colours;
    std::vector<std::string> wears;
    RECORD(PersonLook, figure, drawing, colours, wears)
};
struct People {
    std::vector<PersonLook> customers;
    RECORD(People, customers)
};

// The first row whose lastLevel is not below the level decides, so the rows must stay in ascending
// order. Level 10 gets everybody, level 11 drops to 7, and levels after 90 get everybody again. No
// result exceeds `all`, so the caller can index the list with it.
size_t customersIn(int level, size_t all) {
    struct Limit {
        int lastLevel;
        size_t customers;
    };
    const Limit limits[] = {{9, 6}, {10, all}, {15, 7}, {20, 8}, {30, all}, {45, 9}, {60, 10}, {75, 11}, {90, 12}};
    for (const Limit& limit : limits)
        if (level <= limit.lastLevel) return std::min(limit.customers, all);
    return all;
}

CustomerMaster& build(const PersonLook& look, Object& parent) {
    Object& customer = create("levelplay/customer", parent);
    auto& person = create(look.figure, customer, "Figure").need<Person>();
    person.drawing = look.drawing;
    person.colours = look.colours;
    person.wears = look.wears;
    person.dress();
    return customer.need<CustomerMaster>();
}

const std::string& drawingOf(const CustomerMaster& customer) { return customer.figure().need<Person>().drawing; }

}  // namespace

void CustomerPoolController::onWake() {
    firstWins(instance, *this);
    // Only the first `count` entries are built, so the order in the data decides who appears in
    // early levels. The shuffle changes just the order of their visits.
    const auto& people = resource<People>("people").customers;
    size_t count = customersIn(AlwaysAliveScript::instance->ThiscurrentLevel, people.size());
    for (size_t i = 0; i < count; i++) CurrentPool.push_back(&build(people[i], object()));
    game().random.shuffle(CurrentPool);
}

CustomerMaster* CustomerPoolController::EnableOneCharacter() {
    // Refusing at one figure also means that the pool is not empty below, so begin() is a valid
    // choice when every drawing has a double.
    if (CurrentPool.size() <= 1) return nullptr;
    // Prefer a figure whose drawing is not already on screen in other colours.
    auto hasNoDouble = [&](const Ref<CustomerMaster>& customer) {
        return std::ranges::none_of(findAll<CustomerMaster>(), [&](const CustomerMaster* other) {
            return drawingOf(*other) == drawingOf(*customer);
        });
    };
    auto next = std::ranges::find_if(CurrentPool, hasNoDouble);
    if (next == CurrentPool.end()) next = CurrentPool.begin();
    // The pointer is taken before the erase, which invalidates `next`.
    CustomerMaster* customer = next->get();
    CurrentPool.erase(next);
    return customer;
}

void CustomerPoolController::DisableOneCharacter(CustomerMaster& customer) {
    customer.object().setActive(false);
    CurrentPool.push_back(&customer);
}

void CharacterSpawner::onWake() { firstWins(instance, *this); }

CustomerMaster* CharacterSpawner::SpawnCharacter(int index, int count) {
    CustomerMaster* customer = CanSpawnCharacter ? CustomerPoolController::instance->EnableOneCharacter() : nullptr;
    // Nothing has changed yet at this point, so the caller can retry with the same index.
    if (!customer) return nullptr;
    Object& arrival = customer->object();
    // With a count of 10, index 3 gets its id followed by "3", and index 9 becomes "LastCustomer".
    // CustomerMaster::onDisable restores the plain id.
    arrival.name = index == count - 1 ? "LastCustomer" : arrival.id() + std::to_string(index);
    arrival.setParent(*CustomerParentKeeper);
    arrival.setActive(true);
    state<CustomerSetUp>().raise(*customer, index, count);
    return customer;
}

void CharacterSpawner::OnBurnHintTurotialStart() {
    CanSpawnCharacter = false;
    for (auto* customer : CustomersFoundEmptyPos->allInChildren<CustomerMaster>()) customer->IsInTutorial = true;
}

void CharacterSpawner::OnBurnHintTurotialOver() {
    CanSpawnCharacter = true;
    for (auto* customer : CustomersFoundEmptyPos->allInChildren<CustomerMaster>()) customer->IsInTutorial = false;
}

void CharacterSpawner::OnTutorialComplete() {
    constexpr float SetByTutorial = .2f;  // a tutorial sets this patience to show an impatient customer; keep it
    for (auto* customer : findAll<CustomerMaster>()) {  // after a skip, some may still be in the queue
        if (!customer->IsInTutorial) continue;
        // A wait time of 0 would empty the patience in the first update after the flag is cleared.
        if (customer->CustomerWaitTime == 0) customer->CustomerWaitTime = CustomerMaster::UsualWaitTime;
        if (customer->MyFillAmount != SetByTutorial) customer->ResetFillers();
        customer->IsInTutorial = false;
    }
}

}  // namespace vantorel
