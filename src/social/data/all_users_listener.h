// Keeps the loaded players up to date. It follows the best 100 by level, day and week, worldwide and in the player's
// country, and the player, the team-mates and the friends. The changes of all others never reach the device.
#pragma once
#include <set>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "records/documents/documents.h"
#include "records/players/lb_user_detail.h"
#include "records/teams/team_detail.h"
#include "social/data/live_documents.h"

namespace vantorel {

/// state<AllUsersListener>()
class AllUsersListener : LiveDocuments::Handler, public Mortal {
public:
    /// Follows the best players by level, the player and the team-mates, or another player or team than before.
    void followFirst();
    /// Also follows the other lists, and replaces those for another day, week or country.
    void follow();
    void followFriends(const std::vector<std::string>& ids);
    /// Call it when these have been read. Whoever has no record, or has emptied it, stays in the directory, because a
    /// playmate who isn't shown could not be removed.
    void keepHiddenFriends();
    /// Stops following the player, the team-mates and the friends.
    void stopPersonal();
    bool hasLoaded() const { return live_.hasLoaded(); }
    /// Takes the player's own record from an answer of the store, which may come before the live one.
    void takeOwn(const Document&);

    Signal<const Team&> onUpdateCurrentTeam;  // the player's team was found or replaced
    Signal<> onRemoveCurrentTeam;             // the player is no longer in a team

private:
    void apply(const DocumentChange&) override;
    bool ignores(const std::string& query, const Document&) const override;
    void applied() override;
    void setCurrentUser(const Player&);
    Routine updateCurrentTeam(std::string teamId);

    LiveDocuments live_{*this};
    Document own_;  // the player's newest record, without its fields
    std::vector<std::string> friends_;
    std::set<std::string> hidden_;  // those of them whose records show nothing
};

}  // namespace vantorel
