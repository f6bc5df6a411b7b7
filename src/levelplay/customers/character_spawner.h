// The pool of customer figures, and the spawner that sends them to the counter.
#pragma once
#include <vector>

#include "engine/base/signal.h"
#include "levelplay/customers/customer_master.h"

namespace vantorel {

/// Builds the level's figures from assets/data/people.xml. Early levels use only some of them. One figure always stays
/// in the pool.
class CustomerPoolController : public Component {
    COMPONENT(CustomerPoolController)

    static inline Ref<CustomerPoolController> instance;

    CustomerMaster* EnableOneCharacter();  // returns null if no figure is free
    void DisableOneCharacter(CustomerMaster&);

    void onWake() override;

private:
    std::vector<Ref<CustomerMaster>> CurrentPool;  // the figure that has been unused longest is first
};

/// state<CustomerSetUp>() is raised for each customer before the order is known, with the customer's index in the level
/// and the number of customers.
struct CustomerSetUp : Signal<CustomerMaster&, int, int> {};

class CharacterSpawner : public Component {
    COMPONENT(CharacterSpawner, CustomerParentKeeper, CustomersFoundEmptyPos)

    static inline Ref<CharacterSpawner> instance;

    Ref<Object> CustomerParentKeeper;    // the queue; its first child takes the next free spot
    Ref<Object> CustomersFoundEmptyPos;  // the parent of customers who have a spot

    /// Adds customer `index` of `count` to the queue, and names the last one "LastCustomer". Returns null if that isn't
    /// possible now; retry later.
    CustomerMaster* SpawnCharacter(int index, int count);

    // ---- tutorials stop new customers and freeze the patience of those at the counter
    bool CanSpawnCharacter = true;
    void OnBurnHintTurotialStart();
    void OnBurnHintTurotialOver();
    void OnTutorialComplete();

    void onWake() override;
};

}  // namespace vantorel
