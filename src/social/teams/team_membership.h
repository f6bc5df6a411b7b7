// Founds, joins, changes and leaves teams.
//
//     if (co_await TeamMembership::join(team)) showChat();
//
// Each operation checks the stored documents again and changes them in one commit with its notices in the chats, so it
// happens completely or not at all. It shows the spinner, and a toast that says what has happened or why not. When it
// answers true for the player's own team, CurrentUser and CurrentTeam are up to date.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "records/chat/message_types_class.h"
#include "records/documents/documents.h"
#include "records/teams/team_detail.h"
#include "social/teams/team_form.h"

namespace vantorel {

class TeamMembership {
public:
    static constexpr int FoundingFee = 5;  // diamonds
    static constexpr int LevelRequireToCreateTeam = 10;

    // ---- the player's own team

    /// Founds a team with the player as its leader, and pays the fee.
    static Answer<bool> create(const TeamForm&);
    /// Joins a public team, and leaves the player's present one.
    static Answer<bool> join(const Team&);
    /// Asks the leader of a private team. The player must not be in a team.
    static Answer<bool> ask(const Team&);
    /// Calls back with whether the player has asked to join this team and has no answer yet, and whenever that changes.
    [[nodiscard]] static Listening followRequest(const std::string& teamId, std::function<void(bool hasAsked)>);
    /// The last member deletes the team.
    static Answer<bool> leave();
    /// Deletes the note about a removal, which the player has read.
    static Answer<bool> forgetRemoval();
    /// Does the same without a word on the screen, and deletes the player's messages, because the account ends.
    static Routine leaveForGood(std::string playerId);

    // ---- for leaders. Co-leaders may remove members too.

    /// Changes what differs from `last`, which the leader has seen. Another device may have changed the rest since.
    static Answer<bool> edit(const TeamForm&, const std::optional<TeamForm>& last = {});
    /// `request` is the message of a player who asks to join.
    static Answer<bool> accept(const MessageTypesClass& request);
    static Answer<bool> refuse(const MessageTypesClass& request);
    static Answer<bool> remove(const std::string& playerId);
    /// Makes the member the only co-leader.
    static Answer<bool> promote(const std::string& playerId);
    static Answer<bool> demote(const std::string& playerId);

    /// Removes whoever has left, gives the team another leader if its own is gone, and adds up the members' levels
    /// again. Call it when the player looks at the team. It shows nothing.
    static Answer<bool> repair(const std::string& teamId);
};

}  // namespace vantorel
