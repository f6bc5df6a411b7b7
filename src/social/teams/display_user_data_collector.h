// Groups the loaded players who show a picture by the truck that they have reached.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {

/// state<DisplayUserDataCollector>()
class DisplayUserDataCollector {
public:
    /// Returns the players of this truck, the first of which is 1. Nobody is grouped before the players are loaded, and
    /// later ones aren't added.
    const std::vector<Player>& GetTruckUserByIndex(int truckID);

private:
    void FetchData();

    std::vector<std::vector<Player>> truckWiseUsers;
};

}  // namespace vantorel
