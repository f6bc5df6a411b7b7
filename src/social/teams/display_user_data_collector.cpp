/*
 * Groups players into one list per truck and answers lookups from that table. Each lookup calls
 * FetchData first, which fills the table as soon as the players are loaded and leaves it alone
 * from then on.
 */
#include "social/teams/display_user_data_collector.h"

#include "engine/scene/game.h"
#include "leveldata/trucks_level_maintain.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"

namespace vantorel {
namespace {

/// The first avatar is what a player has who never chose one, and 0 stands for a photo.
bool showsPicture(const LBUserDetail& player) {
    return player.AvtarPic >= 2 || (player.AvtarPic == 0 && !(trimmed(player.FBProfilePicUrl).empty() &&
                                                              trimmed(player.GoogleProfileUrl).empty()));
}

}  // namespace

void DisplayUserDataCollector::FetchData() {
    // A table that has entries counts as filled, so the players are gone through only once.
    if (!truckWiseUsers.empty() || !state<AllUsers>().isUsersLoaded) return;
    truckWiseUsers.resize(size_t(state<TrucksLevelMaintain>().TruckLength()));
    // Trucks count from 1 and the lists from 0, so a player at truck 3 goes into list 2. Numbers
    // outside the table are passed over.
    for (const Player& player : AllUsers::Users().all())
        if (player->ReachTruck >= 1 && player->ReachTruck <= int(truckWiseUsers.size()) && showsPicture(*player) &&
            !CurrentUser::isMe(player->ID))
            truckWiseUsers[size_t(player->ReachTruck) - 1].push_back(player);
}

const std::vector<Player>& DisplayUserDataCollector::GetTruckUserByIndex(int truckID) {
    static const std::vector<Player> nobody;
    FetchData();
    return truckID >= 1 && truckID <= int(truckWiseUsers.size()) ? truckWiseUsers[size_t(truckID) - 1] : nobody;
}

}  // namespace vantorel
