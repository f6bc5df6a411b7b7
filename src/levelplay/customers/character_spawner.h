// Where customers come from, and where they return to.
#pragma once
#include <vector>

#include "levelplay/customers/customer_master.h"

namespace vantorel {

/// The figures of a level, from assets/data/people.xml: some at first, all of them later in the game. One always stays
/// in reserve.
class CustomerPoolController : public Component {
    COMPONENT(CustomerPoolController)

    static inline Ref<CustomerPoolController> instance;

    CustomerMaster* EnableOneCharacter();  // null: nobody is free
    void DisableOneCharacter(CustomerMaster&);

    void onWake() override;

private:
    std::vector<Ref<CustomerMaster>> CurrentPool;  // who has waited longest comes first
};

class CharacterSpawner : public Component {
    COMPONENT(CharacterSpawner, CustomerParentKeeper, CustomersFoundEmptyPos)

    static inline Ref<CharacterSpawner> instance;

    Ref<Object> CustomerParentKeeper;    // the queue: its first child goes to the next free place
    Ref<Object> CustomersFoundEmptyPos;  // those who have a place

    /// Customer `index` of `count` joins the queue; the last one is named "LastCustomer". Null: ask again later.
    CustomerMaster* SpawnCharacter(int index, int count);

    // ---- tutorials stop new customers and freeze the patience of those at the counter
    bool CanSpawnCharacter = true;
    void OnBurnHintTurotialStart();
    void OnBurnHintTurotialOver();
    void OnTutorialComplete();

    void onWake() override;
};

}  // namespace vantorel
