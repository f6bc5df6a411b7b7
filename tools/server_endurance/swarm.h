// Hundreds of connections listen to thousands of queries of their own. Then what these are about changes, and all
// leave.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/base/random.h"
#include "random_requests.h"
#include "server/player_client.h"

/// All guests follow the same plan at the same time, so that their queries and changes add up.
struct SwarmPlan {
    engine::Random random;
    int connections = 45;           // two guests share an address, which may have 100
    int queries = 200;              // of each connection
    double changesAt = 0, end = 0;  // in seconds of the steady clock

    /// Whether each connection is a player of its own, or all are the guest, who may read nothing any more.
    enum class Kind { Players, Guest, SilentGuest };
    Kind kind = Kind(random.range(0, 3));

    std::string describe(const GuestIdentity&) const;
};

/// Returns when all have left. The first of the players is the guest.
void playSwarm(const SwarmPlan&, const std::vector<GuestIdentity>& players, const std::string& server,
               const ProxyWords&, const std::function<bool()>& isOver);
