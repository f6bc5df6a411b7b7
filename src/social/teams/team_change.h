// The part that all operations of TeamMembership share.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "records/chat/message_types_class.h"
#include "records/documents/documents.h"
#include "records/players/lb_user_detail.h"
#include "records/teams/team_detail.h"
#include "social/data/document_changes.h"
#include "social/teams/shared_payments.h"

namespace vantorel {

/// Why nothing was changed, in the player's language. It is empty after a success. These values are no texts to show:
using Refusal = std::string;
const Refusal& outdated();         // what was read earlier has changed since, so the paths may be wrong
const Refusal& unconfirmed();      // the write was sent, and nobody knows whether it has happened
const Refusal& unread();           // reading has failed, or taken too long
bool isUndecided(const Refusal&);  // one of the last two
std::string shownText(const Refusal&);
Refusal somethingWentWrong();

/// The documents that a change has read.
class TeamDocuments {
public:
    explicit TeamDocuments(const std::vector<Document>& found) : found_(found) {}

    bool hasTeam(const std::string& id) const;
    TeamDetail team(const std::string& id) const;
    bool hasPlayer(const std::string& id) const;
    LBUserDetail player(const std::string& id) const;
    const Document& record(const std::string& player) const;
    const Document& messages(const std::string& team, const std::string& sender) const;
    const Document& mail(const std::string& player) const;  // the lives for the player

private:
    const Document& at(const DocumentPath&) const;  // throws if it was not read
    const std::vector<Document>& found_;
};

/// Fills the batch, or returns why nothing may be changed.
using DecideTeamChange = std::function<Refusal(const TeamDocuments&, Batch&)>;

/// Reads the documents and commits what `decide` has put into the batch. See changeDocuments.
Answer<Refusal> changeTeams(const char* operation, std::vector<DocumentPath>, DecideTeamChange decide,
                            double timeout = LongestChange);
/// Passes the result to SharedPayments::payFor, and sets `refusal`.
Answer<WriteResult> resultOf(Answer<Refusal>, std::shared_ptr<Refusal> refusal);

/// Returns true, and shows a toast, when the player is offline or a guest.
bool refusesTeamChanges();
/// Runs an operation behind the spinner, and shows its refusal or `success` as a toast.
Answer<bool> performTeamChange(const char* success, std::function<Answer<Refusal>()> operation);

/// Adds the notice that somebody has joined, left and so on. `fields` may remove other messages of the same sender.
void addNotice(Batch&, const Document& messages, MessageType, const LBUserDetail& sender, const std::string& team,
               FieldValues fields = {});
/// Returns the fields that remove the sender's messages of this type.
FieldValues withoutMessages(const Document& messages, MessageType);
/// Returns whether the request to join with this field has ended. Says no while the game isn't sure of the date.
bool hasEnded(const std::string& requestToJoin);

/// Takes a removed player's record out of the team. The game then tells them so.
void addRemoval(Batch&, const TeamDetail&, const std::string& player);

/// Returns the listed players without this one, each of them once. Ids that can't belong to a player are left out.
std::vector<std::string> othersIn(const TeamDetail&, const std::string& id);

}  // namespace vantorel
