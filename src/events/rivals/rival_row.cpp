/*
 * Turns the participants of a race into the players, prizes and rows that the shared lists show.
 * standingsOf takes the order from the event and asks asPlayer and prizeOf about each participant.
 * Nothing here changes the group.
 */
#include "events/rivals/rival_row.h"

#include "accounts/identity/identity.h"
#include "core/diagnostics/debug_class.h"
#include "social/data/current_user.h"

namespace vantorel {

// Until the signed-in player's record is loaded, the player is built from the group's copy, like a
// rival.
Player asPlayer(const Rival& rival) {
    if (rival.isPlayer() && Identity::isSignedIn() && CurrentUser::IsCurrentUserLoaded()) return CurrentUser::User();
    auto player = std::make_shared<LBUserDetail>();
    player->ID = rival.UserID;
    player->DisplayName = rival.DisplayName;
    player->AvtarPic = rival.Avtar;
    player->AvtarFrame = rival.Frame;
    player->IsSelectFBPhoto = rival.IsSelectedFBPhoto;
    player->FBProfilePicUrl = rival.FBProfileLink;
    player->GoogleProfileUrl = rival.GoogleProfileLink;
    return player;
}

std::vector<RewardDataType> prizeOf(const RivalEvent& event, const Rival& rival, int place) {
    const std::vector<EventsCommonRewardData> ranks = event.rewards().ranks;
    // A place alone isn't enough: a standing of 0 wins nothing. With three prizes, places 0 to 2
    // are paid, while 3 and -1 get an empty list.
    const bool isPaid = place >= 0 && place < int(ranks.size()) && event.standing(rival) > 0;
    return isPaid ? ranks[size_t(place)].givenRewards : std::vector<RewardDataType>{};
}

std::vector<RankedEntry> standingsOf(const RivalEvent& event, const RivalGroup& group) {
    std::vector<RankedEntry> entries;
    for (const Rival* rival : event.GetSortedParticipantDatas(group)) {
        // The player's LevelTime is 0, so testers see the group's usual time instead.
        const int secondsForAPoint = rival->LevelTime ? rival->LevelTime : group.PlayTimeAtStartTime;
        // entries.size() is read before the row is added, so it is this row's place from 0.
        entries.push_back({.id = rival->UserID,
                           .player = asPlayer(*rival),
                           .score = event.standing(*rival),
                           .isOwn = rival->isPlayer(),
                           .isPaid = event.standing(*rival) > 0,
                           .prize = prizeOf(event, *rival, int(entries.size())),
                           .note = CheckQNL_STORE::IsTester() ? std::to_string(secondsForAPoint) + " s" : ""});
    }
    return entries;
}

}  // namespace vantorel
