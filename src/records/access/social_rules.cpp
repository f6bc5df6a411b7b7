/*
 * Answers the questions that the access rules ask about a single commit, and holds no state of its
 * own. Documents besides the one being written come from two lookups in Access: otherBefore shows
 * them as they were, other as the commit leaves them. Which one a function reads decides whether
 * the commit can fulfil its own condition. The tests for roles and team mates rest on isMember,
 * which compares teamOf with listedBy. Message tests parse the stored value with
 * StoredMessage::read first, and what can't be read fails them.
 */
#include "records/access/social_rules.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <algorithm>

#include "records/access/save_access.h"
#include "records/chat/chat_payloads.h"
#include "records/documents/document_field.h"
#include "records/documents/document_paths.h"
#include "records/players/shown_fields.h"
#include "records/players/won_for_teams.h"
#include "records/teams/team_detail.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

bool hasRole(const Access& access, const char* role, const std::string& player, const std::string& team) {
    // The role is read before the commit, so nobody can take it and use it in one step. A role
    // field that still names a former member gives no rights.
    return textOf(access.otherBefore(Paths::GetLBTeamData(team))[role]) == player &&
           isMember(access.otherBefore, player, team);
}

}  // namespace

bool areTyped(std::string_view words) {
    constexpr int MostLetters = 500, MostNarrow = 50;  // beside two for each other letter, as in Hebrew with accents
    // The flag takes six off and its six unseen letters add six, so a row of such flags leaves the
    // balance as it was.
    constexpr UChar32 BlackFlag = 0x1F3F4;             // six unseen letters make it the flag of Wales
    int letters = 0, narrow = 0;
    // The macro moves i on by a whole letter. Broken bytes come out as U+FFFD, which counts as an
    // ordinary letter. The balance is judged only at the end, so order doesn't matter: 50 ordinary
    // letters carry 150 accents (150 - 100 = 50), but not 151.
    for (size_t i = 0; i < words.size(); letters++) {
        UChar32 letter = 0;
        U8_NEXT_OR_FFFD(words.data(), i, words.size(), letter);
        const bool isMark = (U_GET_GC_MASK(letter) & (U_GC_MN_MASK | U_GC_ME_MASK)) != 0;
        const bool isBlank = letter != ' ' && u_isUWhiteSpace(letter);
        if (isMark || isBlank || u_iscntrl(letter) || u_hasBinaryProperty(letter, UCHAR_DEFAULT_IGNORABLE_CODE_POINT))
            narrow++;
        else
            narrow -= letter == BlackFlag ? 6 : 2;
    }
    return letters <= MostLetters && narrow <= MostNarrow && !oneLine(std::string(words)).empty();
}

// Walks both maps side by side. From {A:1, B:2} to {B:3, C:4}, it returns A, B and C. A missing
// document counts as empty, so creating or deleting one changes each of its fields. Guessed fields
// count even if their values are equal.
std::set<std::string> changedFields(const Access& access) {
    static const Data::Map None;
    const Data::Map& before = access.before.exists() ? access.before.fields.map() : None;
    const Data::Map& after = access.after.exists() ? access.after.fields.map() : None;
    std::set<std::string> changed = access.guessed;
    // Both are in order, and famous players have thousands of visitors.
    for (auto old = before.begin(), now = after.begin(); old != before.end() || now != after.end();) {
        // The smaller name goes first, as the other map can't have it any more. The tests for the
        // end must come before either iterator is read.
        if (now == after.end() || (old != before.end() && old->first < now->first)) {
            changed.insert((old++)->first);
        } else if (old == before.end() || now->first < old->first) {
            changed.insert((now++)->first);
        } else {
            if (old->second != now->second) changed.insert(now->first);
            ++old, ++now;
        }
    }
    return changed;
}
bool changesOnly(const Access& access, std::set<std::string> allowed) {
    const auto changed = changedFields(access);
    allowed.insert("LastUpdateTime");
    // Creating or deleting a document never passes. The search for a subset needs both sides
    // sorted, as sets are.
    return access.before.exists() && access.after.exists() && std::ranges::includes(allowed, changed) &&
           (!changed.contains("LastUpdateTime") || access.after["LastUpdateTime"].isInt());
}
std::string textOf(const Data& value) { return value.isText() ? value.text() : ""; }

bool hasSignedIn(const Caller& caller, const std::string& player, const DocumentLookup& stored) {
    return !caller.needsAccount || listsAccountOf(caller, stored(saveMappings() / player));
}
bool mayWriteToOthers(const Access& access) {
    // The save is read before the commit, so an account that the same commit adds doesn't count
    // yet.
    return !access.player.empty() && hasSignedIn(access.caller, access.player, access.otherBefore);
}

bool isShown(const Document& record) {
    Data::Map shown = record.exists() ? shownOfPlayer(record.fields.map()) : Data::Map();
    // Nobody sees who is in a team without anything else, and the store removes a guest's photo.
    for (const char* name : {"TeamID", "TeamQuestPrefsDatastring", "FBProfilePicUrl", "GoogleProfileUrl"})
        shown.erase(name);
    for (const TeamEventFields& event : TeamEventScores) {  // they end with the team
        shown.erase(event.score);
        shown.erase(event.date);
    }
    return !shown.empty();
}
bool staysShown(const Access& access, const std::string& player) {
    // Both documents are read after the commit. The save matters only for the writer's own record.
    return isShown(access.other(Paths::GetLBUserData(player))) &&
           (player != access.player || hasHolder(access.other(saveMappings() / player)));  // it ends with the save
}

// ---- members

/// Reads the field as games do, which take a number for a text.
std::string teamOf(const DocumentLookup& look, const std::string& player) {
    const Data& named = look(Paths::GetLBUserData(player))["TeamID"];
    std::string team;
    if (!named.isNull()) readField(named, team);
    // Blank counts as no team, so callers need only test for an empty text.
    return isBlank(team) ? "" : team;
}
std::vector<std::string> listedBy(const DocumentLookup& look, const std::string& team) {
    return TeamDetail::memberIdsIn(look(Paths::GetLBTeamData(team)).fields);
}
bool isMember(const DocumentLookup& look, const std::string& player, const std::string& team) {
    // A player without a team has an empty one, which must not match an empty id. areTeamMates
    // relies on this.
    if (player.empty() || team.empty()) return false;
    const std::vector<std::string> listed = listedBy(look, team);  // always, so that a store knows what to read
    return teamOf(look, player) == team && std::ranges::count(listed, player) > 0;
}
bool areTeamMates(const Access& access, const std::string& a, const std::string& b) {
    const std::string team = teamOf(access.otherBefore, a);
    return a != b && isMember(access.otherBefore, a, team) && isMember(access.otherBefore, b, team);
}
bool isLeader(const Access& access, const std::string& player, const std::string& team) {
    return hasRole(access, "Leader", player, team);
}
bool isCoLeader(const Access& access, const std::string& player, const std::string& team) {
    return hasRole(access, "CoLeader", player, team);
}

// ---- lives and messages

bool isTalk(MessageType type) {
    return type == MessageType::ChatType || type == MessageType::EmojiType ||
           type == MessageType::RequestInviteToJoinTeam;
}
bool isTalkIn(const Data& text) {
    const auto message = StoredMessage::read(text);
    return message && isTalk(message->type);
}
bool isRequestToJoin(const Data& text) {
    const auto message = StoredMessage::read(text);
    return message && message->type == MessageType::RequestToJoinTeamType;
}
bool hasRequestToJoin(const Document& messages, Date now) {
    // Whether a request has ended is judged by the name of its field, not by its text.
    return messages.exists() && std::ranges::any_of(messages.fields.map(), [&](const auto& field) {
               return isRequestToJoin(field.second) && !hasRequestToJoinEnded(field.first, now);
           });
}

bool isNameOf(const Access& access, std::string_view text, const std::string& player) {
    std::string name;
    const Data& stored = access.otherBefore(Paths::GetLBUserData(player))["DisplayName"];
    if (!stored.isNull()) readField(stored, name);
    if (name.empty()) name = textOf(stored);  // earlier games take some blanks for a name
    // The text may be shorter than the name, but not longer: "Star" fits "Starfish", not the
    // reverse. An empty text fits every name.
    return name.starts_with(text);
}

// Counts only fields that the mail didn't have before, so overwriting a life adds none. The colon
// ends the giver's id: a life from "123" doesn't count for "12".
int livesGivenTo(const Access& access, const std::string& player) {
    const DocumentPath mail = Paths::GetLBLifeUserData(player);
    const Document &before = access.otherBefore(mail), &after = access.other(mail);
    return !after.exists() ? 0 : int(std::ranges::count_if(after.fields.map(), [&](const auto& life) {
        return !before.fields.has(life.first) && textOf(life.second).starts_with(access.player + ":");
    }));
}

// Builds the only text that the player may write from the old message, and compares it whole. So
// any other change to the message is refused, too.
bool answers(const StoredMessage& before, const StoredMessage& after, const std::string& player) {
    if (before.type != after.type) return false;
    if (before.type == MessageType::RequestingHeartType) {
        LifeRequest expected = LifeRequest::read(before.text);
        const LifeRequest answered = LifeRequest::read(after.text);
        // Without any help in the answer, back() below would have nothing to read.
        if (expected.isFull() || answered.helps.empty()) return false;
        expected.addHelp(player, answered.helps.back().second);
        return after.text == expected.text();
    }
    if (before.type == MessageType::CookPassType) {
        PassGift expected = PassGift::read(before.text);
        // Each player claims once. The new claimer goes last: after a and b, the claim of c must
        // give a, b, c.
        if (std::ranges::count(expected.claimers, player)) return false;
        expected.claimers.push_back(player);
        return after.text == expected.text();
    }
    return false;
}

}  // namespace vantorel
