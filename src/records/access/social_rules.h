// What is true of players, teams, chats and playmates after each commit. The access rules refuse a commit that would
// break one of these, whoever makes it and whatever it contains. So nobody can do to others what no game does.
//
// query_rules.cpp has the searches that players may make.
//
// **Everything**
// - Rules judge what a commit changes. What others have left there never makes an honest commit fail, and is put right
//   when a game writes the document again.
// - A game starts its change again when what it depends on has changed meanwhile: who is in a team, what that team is,
//   who the playmates are, or a field that it writes (document_changes.cpp). So nobody can change these all the time. A
//   stranger changes a player's documents, and enters each team, only a few times a day.
// - Strangers together can ask a player for friendship and withdraw that all the time, or enter and leave a team, and
//   many playmates can come and go. The store merges this with what the player changes in the same list, and
//   the rules judge the result.
// - What stays as it was keeps its version.
// - No answer tells a player what a hidden list or the visitors of a profile hold, or whether there are any.
// - Who isn't signed in writes only own documents, on a server where players can sign in. Signed in is who has an
//   account in the own save. An account has one save, so nobody becomes a crowd with it. The others have no photo.
//
// **Players and teams** (team_access.cpp)
// - A team lists a player exactly if the player's record names the team. Whoever deletes the record, empties it, or
//   takes the team out of it, leaves the team. On a server of an earlier version, these players stayed listed. Anybody
//   may take them off the list.
// - A player enters a team by founding it, by joining a public one that has room, or when the leader accepts their
//   request within a week, and stays. All of the player's requests are gone then, also those to others. They leave by
//   themselves, or the leader or co-leader removes them. The chat says so, unless the player's record goes, too. Nobody
//   removes the leader. The last one who leaves ends the team. Nobody founds another one with its id, or with one
//   that games don't draw. An operator who deletes a team frees its members.
// - A team has only the fields of TeamDetail, each with its kind and a greatest length. The leader edits it, within
//   the limits of the form. All other fields follow from who enters, leaves, helps and plays. The store adds up the
//   members' levels, and notes when the team has played. The members stay in the same order until somebody enters or
//   leaves.
// - The lead passes on only when the leader is gone: to the co-leader, or else to a member with the highest level. The
//   game of a leader who leaves does it, or the store, if only the record changes. When an operator has deleted the
//   record, any player's game may name a member, but not the own player, unless that is the last. If others' games do
//   it, the co-leader takes the lead all the same.
// - A player's record has few fields, each a number or a text, and room for what others write there. The store corrects
//   the counts of lives, so that others can add to them.
//
// **Team chats** (team_chat_access.cpp)
// - Only members write, and only in their own document. Others may ask to join a private team that could take them,
//   with one request at a time. It stays for a week, unless it is answered, or its sender enters a team or deletes the
//   record.
// - A commit writes one message, as in private chats. So nobody can fill a chat, or the lines of its readers, at once.
// - What has been sent stays as it was, and what is new stands below all others. Players delete only their requests for
//   lives when they leave. All else goes with the account, or with the record of a player who has neither joined a team
//   nor said anything. Leaders clear the chat, and what is sent meanwhile stays.
// - Whoever has joined a team or said something has a record that games show, or they would hide the messages.
// - Leaders find the requests of former members, however much these and others have written.
// - A notice says what the same commit does to the player, in the game's words. There is one at a time.
// - A member's help comes with a life for the player who has asked, once a day. A claim of a gift names the
//   member. The store merges claims, so nobody who claims and leaves holds up another member.
// - A gift is one that the game posts after a purchase, and a request is for five lives. The game of each member
//   deletes a finished one, so nobody can post it. Both pay coins to others, so nobody posts them more often than games
//   do, whatever they delete.
// - Leaders delete talk, notices and requests to join. Gifts, open requests for lives and the notice of the founding
//   stay while their sender is in the team.
//
// **Lives, playmates and private chats** (social_access.cpp)
// - A life comes with the help that answers the player's request for it, and in the name of its giver. Others see
//   only those that they have given.
// - Of another's list, players see only the entries that name them, and whether it is full. What they write there
//   changes only these entries.
// - A request is in the lists of both players, or in none. Both have a record. Whoever asks has at most 49 open ones.
//   Games withdraw the oldest for a new one. Whoever has been asked can accept, but not ask back.
// - A friendship begins and ends in one commit: with an entry in both lists, and a chat between exactly these two. The
//   chat begins empty and has its document's name. Whoever takes somebody off the own list leaves the rest to the
//   store. Whoever deletes the own record, or empties it, ends all friendships, because games show nobody without one.
// - A friendship begins only with a request, which is gone then. Only where no server asks for accounts, friends
//   of the social network need none.
// - Friends write own messages into their chat, but no notices or gifts, and help as in a team. What has been sent
//   stays as it was, and where it was. They ask for a life three times in half an hour at most. A full chat first loses
//   the requests and invitations before the last 50 of each friend, and then its oldest messages.
#pragma once
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "records/chat/message_types_class.h"
#include "records/documents/document_rules.h"

namespace vantorel {

// ---- what a commit changes

std::set<std::string> changedFields(const Access&);
/// Every writer may also set the time of the update.
bool changesOnly(const Access&, std::set<std::string> allowed);
std::string textOf(const Data&);  // empty for a value of another kind

/// Whether the caller has an account in the player's save. Where nobody can sign in, everybody counts as signed in.
bool hasSignedIn(const Caller&, const std::string& player, const DocumentLookup& stored);
/// On a server with accounts, who has none in the own save may not write what belongs to others.
bool mayWriteToOthers(const Access&);

/// Returns whether games show the player. They take a record without anything for others for a missing one. The record
/// stays shown when the store tidies it.
bool isShown(const Document& record);
/// Returns whether games show the player after the commit. Otherwise the store may take the player out of the team.
bool staysShown(const Access&, const std::string& player);

// ---- members. A member is listed by the team, and names it. Roles count only for members.

std::string teamOf(const DocumentLookup&, const std::string& player);
std::vector<std::string> listedBy(const DocumentLookup&, const std::string& team);
bool isMember(const DocumentLookup&, const std::string& player, const std::string& team);
bool areTeamMates(const Access&, const std::string& a, const std::string& b);
// Before the commit:
bool isLeader(const Access&, const std::string& player, const std::string& team);
bool isCoLeader(const Access&, const std::string& player, const std::string& team);

/// Only the leader changes these.
inline constexpr const char* EditedTeamFields[]{"TeamName", "TeamDESC", "TeamType", "RequiredLevel", "TeamIcon"};
/// Whether the leader could accept the player at once.
bool mayAskToJoin(const Access&, const std::string& player, const std::string& team);

// ---- lives and messages

inline constexpr size_t LongestMessage = 2'200;  // bytes as JSON: games write up to 500 letters and the type
inline constexpr size_t LongestSticker = 10;     // games write its index
/// Whether players write such words: 1 to 500 letters, and not mostly blanks, accents and letters that nobody sees.
/// Otherwise, some short rows would fill a chat, and push out what their sender has said before.
bool areTyped(std::string_view words);

/// Words, stickers and invitations. They stay until the account ends, or "Yes" could answer another question.
bool isTalk(MessageType);
bool isTalkIn(const Data& text);
bool isRequestToJoin(const Data& text);
bool hasRequestToJoin(const Document& messages, Date now);  // not if it has ended
/// Adds to the player's messages that she has left the team, unless she has just written it. `before` has the former
/// ones.
void sayWhoLeaves(Document& messages, const Document& before, const Document& player, Date);
/// Whether a text begins as the player's name does. Games see only the first letters of others' names.
bool isNameOf(const Access&, std::string_view text, const std::string& player);
inline const std::string NewLife = "new";  // the field of one that has no time yet
/// Counts the lives that the commit adds to the player's mail.
int livesGivenTo(const Access&, const std::string& player);
/// Whether a member or friend adds only their own help to a request for lives, or their own claim to a gift.
bool answers(const StoredMessage& before, const StoredMessage& after, const std::string& player);

}  // namespace vantorel
