// The player's own team.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "records/players/lb_user_detail.h"
#include "records/teams/team_detail.h"

namespace vantorel {

class CurrentTeam {
public:
    /// Never returns null: without a team it is an empty record.
    static const vantorel::Team& Team();
    static bool IsInitialized();
    static void Initialize();  // starts again with an empty record
    /// These do nothing while offline.
    static void UpdateTeamWithGivenTeamDetails(vantorel::Team);
    static void UpdateTeam();  // takes the loaded record of the player's TeamID
    /// Stores the id for the events. Those of an earlier team first pay what was won there, and then forget it, whoever
    /// has ended the membership, but not when the member only signs out.
    static void storeTeamId(const std::string&);
    /// True while the events are still those of the last team.
    static bool isLeaving();
    /// Whether the save still has what the player has won in another team than this one.
    static bool hasEventsOfOther(const std::string& team);
    /// Puts aside what belongs to another player of this device, before the current one's document is merged.
    static void changePlayer();

    static bool I_Am_TeamLeader();
    static bool I_Am_CoTeamLeader();
    /// Returns the loaded members of the team whose events the player takes part in, but nobody who only names it.
    static std::vector<Player> GetMembers();

private:
    static Routine leave(const Mortal&, std::string member);

    std::string nextTeam_;
    bool isLeaving_ = false;
    vantorel::Team CurrentTeamDetails;
};

}  // namespace vantorel
