// Who may read and write the messages of a team. Each sender has a document. See social_rules.h.
#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <set>

#include "records/access/social_rules.h"
#include "records/chat/chat_payloads.h"
#include "records/chat/message_times.h"
#include "records/documents/document_cascade.h"
#include "records/documents/document_field.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_views.h"
#include "records/documents/messages.h"
#include "records/players/shown_fields.h"
#include "records/teams/team_detail.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;
using Type = MessageType;

constexpr size_t LongestOfSender = 64'000, MostOfSender = 1'000;  // bytes and messages

/// Whoever answers one of these messages gets coins, so a changed game could pay the team without end. Each sender has
/// a few places for them. A message takes one for some time, even if it is deleted.
struct Places {
    int most;
    int64_t seconds;
};
constexpr int64_t Day = 24 * 60 * 60;
const std::map<Type, Places> placesFor{
    {Type::RequestingHeartType, {2, Day}},  // games ask once a day, but their clocks may change
    {Type::CookPassType, {6, 7 * Day}}};    // for three passes on the last day of a month, and three on the next day

/// Returns when all of the sender's places will be free after one more message.
int64_t allFreeAfter(Type type, const Document& taken, Date now) {
    const Data& allFree = taken[nameOf(type)];
    return std::max(now.unixSeconds(), allFree.isInt() ? allFree.asInt() : 0) + placesFor.at(type).seconds;
}

/// The team of the chat, and the member or stranger whose messages the commit changes.
class MessagesChange {
public:
    explicit MessagesChange(const Access& access)
        : access_(access),
          team_(access.names[0]),
          sender_(access.names[1]),
          isOwn_(access.player == sender_),
          wasMember_(isMember(access.otherBefore, sender_, team_)),
          isMember_(isMember(access.other, sender_, team_)),
          isShown_(staysShown(access, sender_)) {}

    bool isAllowed() const {
        const bool isByMember = isMember(access_.otherBefore, access_.player, team_);
        const auto changed = changedFields(access_);
        // Nobody can found a team whose chat has a document, not even an empty one. Games clear one sender's messages
        // after the other's, and the store may have deleted them all before.
        if (changed.empty()) return (isOwn_ || isByMember) && (access_.before.exists() || !access_.after.exists());
        if (!access_.after.exists()) return isOwn_ && !access_.other(Paths::GetLBUserData(sender_)).exists();
        int helps = 0, written = 0;
        for (const std::string& field : changed) {
            const auto before = StoredMessage::read(access_.before[field]),
                       after = StoredMessage::read(access_.after[field]);
            if (access_.after.fields.has(field)) {
                if (!after || !numberIn<int64_t>(field) || !isMessage(access_.after[field].text())) return false;
                written++;
                if (!before) {
                    if (!isShown_ || !mayPost(*after)) return false;
                } else if (isOwn_ || !isByMember || isFinished(*before) || !answers(*before, *after, access_.player)) {
                    return false;  // what was sent stays as it was, because others have answered it
                } else if (after->type == Type::RequestingHeartType) {
                    if (LifeRequest::read(before->text).isHelpedToday(access_.player, access_.now)) return false;
                    helps++;
                }
            } else if ((!isOwn_ || (before && !mayTakeBack(field, *before))) &&
                       (!isByMember || !before || !mayDelete(*before))) {
                return false;
            }
        }
        return written <= 1 && (helps == 0 || helps <= livesGivenTo(access_, sender_));
    }

private:
    /// Games take a text of an unknown type for words, and show only what follows the type.
    static bool isMessage(const std::string& text) {
        return lengthInJson(text) <= LongestMessage && StoredMessage::read(text)->written() == text;
    }
    static bool isFinished(const StoredMessage& message) {
        return message.type == Type::RequestingHeartType && LifeRequest::read(message.text).isCompleteForTeam();
    }

    /// What the chat shows stays, or "Yes" would belong to another question. A request to join would vanish under the
    /// leader's finger.
    bool mayTakeBack(const std::string& time, const StoredMessage& message) const {
        if (message.type == Type::RequestToJoinTeamType)
            return hasRequestToJoinEnded(time, access_.now) || !teamOf(access_.other, sender_).empty() || !isShown_;
        return message.type == Type::HelpType || (message.type == Type::RequestingHeartType && mayDelete(message));
    }

    bool mayPost(const StoredMessage& message) const {
        if (storedNoticeOf(message.type)) return isTrue(message);
        // A team's chat doesn't show these, so nobody would know who fills it.
        if (message.type == Type::HelpType || message.type == Type::Typing ||
            message.type == Type::RequestInviteToJoinTeam)
            return false;
        if (message.type == Type::EmojiType && lengthInJson(message.text) > LongestSticker) return false;
        if (message.type == Type::ChatType && (!areTyped(message.text) || isStored(message))) return false;
        if (!hasPlaceFor(message.type)) return false;
        // Members can't delete gifts, so there are no others than those that games post.
        const PassGift gift{RewardType::Coin, PassGift::MostCoins, {sender_}};
        // Nobody could answer a request that comes with long invented helps, or remove it. Each game in the team
        // deletes one that has all its helps, so nobody may post it, or one that a single help completes.
        return isOwn_ && wasMember_ && (message.type != Type::CookPassType || message.text == gift.text()) &&
               (message.type != Type::RequestingHeartType || message.text == LifeRequest().text());
    }

    /// A game that was killed may send its words again before those of its last connection arrive.
    bool isStored(const StoredMessage& words) const {
        const auto isThis = [text = words.written()](const auto& field) { return field.second == text; };
        return words.id != 0 && access_.before.exists() && std::ranges::any_of(access_.before.fields.map(), isThis);
    }

    bool hasPlaceFor(Type type) const {
        const auto places = placesFor.find(type);
        return places == placesFor.end() ||
               allFreeAfter(type, access_.otherBefore(Paths::getPayingMessages(sender_)), access_.now) <=
                   access_.now.unixSeconds() + places->second.most * places->second.seconds;
    }

    /// A notice says what the same commit does to its sender. Its row shows only the beginning of a long name.
    bool isTrue(const StoredMessage& notice) const {
        constexpr size_t Longest = 300;  // bytes: games write names of 12 letters
        const std::string phrase = storedNoticeOf(notice.type);
        if (notice.text.size() > Longest || !notice.text.ends_with(phrase) ||
            !isNameOf(access_, std::string_view(notice.text).substr(0, notice.text.size() - phrase.size()), sender_))
            return false;
        const Document& before = access_.otherBefore(Paths::GetLBTeamData(team_));
        const Document& after = access_.other(Paths::GetLBTeamData(team_));
        switch (notice.type) {
            case Type::StartNewTeamType:
                return !before.exists() && isMember_;
            case Type::JoinedTeamType:
                return !wasMember_ && isMember_;
            case Type::LeaveType:
                return teamOf(access_.otherBefore, sender_) == team_ && !isMember_;
            case Type::ModifyTeamType:
                return isOwn_ && after["Leader"] == sender_ &&
                       std::ranges::any_of(EditedTeamFields,
                                           [&](const char* field) { return before[field] != after[field]; });
            case Type::PromoteType:
                return before["CoLeader"] != sender_ && after["CoLeader"] == sender_;
            case Type::DemoteType:
                // Earlier games also write it for a leader who has inherited the team as its co-leader.
                return before["CoLeader"] == sender_ && after["CoLeader"] != sender_ && (isMember_ || !wasMember_) &&
                       (after["Leader"] != sender_ || before["Leader"] == sender_) &&
                       staysShown(access_, textOf(after["Leader"]));
            case Type::RequestToJoinTeamType:
                return isOwn_ && mayAskToJoin(access_, sender_, team_) &&
                       std::ranges::count_if(access_.after.fields.map(), [](const auto& field) {
                           return isRequestToJoin(field.second);
                       }) == 1;  // it may replace one that has ended
            default:
                return false;
        }
    }
    /// What a member may delete of another's messages, and of the own talk.
    bool mayDelete(const StoredMessage& message) const {
        const bool leads = isLeader(access_, access_.player, team_);
        switch (message.type) {
            case Type::RequestingHeartType:
                return isFinished(message) || !wasMember_ || !isMember_;
            case Type::CookPassType:
            case Type::StartNewTeamType:
                return leads && !isMember_;
            case Type::ChatType:
            case Type::EmojiType:
            case Type::ModifyTeamType:
            case Type::LeaveType:
            case Type::JoinedTeamType:
            case Type::DemoteType:
            case Type::PromoteType:
            case Type::RequestInviteToJoinTeam:
            case Type::RequestToJoinTeamType:
                return leads;
            default:
                return false;
        }
    }

    const Access& access_;
    const std::string &team_, &sender_;
    const bool isOwn_, wasMember_, isMember_;
    const bool isShown_;
};

bool mayUseChat(const Access& access) {
    if (!access.writes)
        return !access.player.empty() &&
               (access.player == access.names[1] || isMember(access.otherBefore, access.player, access.names[0]));
    return mayWriteToOthers(access) && MessagesChange(access).isAllowed();
}

/// A help from a device whose clock is a day behind counts as given today. Otherwise a member could help once for each
/// day of the past, and nobody else could.
bool correctHelps(Document& messages, const Document& before, Date now) {
    bool isCorrected = false;
    for (auto& [time, text] : messages.fields.map()) {
        const auto message = text == before[time] ? std::nullopt : StoredMessage::read(text);
        if (!message || message->type != Type::RequestingHeartType) continue;
        LifeRequest request = LifeRequest::read(message->text);
        if (request.helps.empty() || Date{request.helps.back().second}.midnight() >= now.midnight()) continue;
        request.helps.back().second = now.ticks;
        text = nameOf(message->type) + ":" + request.text();
        isCorrected = true;
    }
    return isCorrected;
}
/// Strangers who join a public team, claim a gift and leave would fill it, and no member could claim it any more.
bool forgetFormerClaimers(Document& messages, const Document& before, const std::vector<std::string>& members) {
    constexpr size_t Most = 100;  // more than a team has members
    bool isChanged = false;
    for (auto& [time, text] : messages.fields.map()) {
        const auto message = text == before[time] ? std::nullopt : StoredMessage::read(text);
        if (!message || message->type != Type::CookPassType) continue;
        PassGift gift = PassGift::read(message->text);
        if (gift.claimers.size() <= Most) continue;
        std::erase_if(gift.claimers, [&](const std::string& claimer) {
            return claimer != messages.id() && std::ranges::count(members, claimer) == 0;
        });
        text = nameOf(message->type) + ":" + gift.text();
        isChanged = true;
    }
    return isChanged;
}
/// Games ask for lives once a day, and share a gift with each season pass. Each game in the team deletes the finished
/// requests, so thousands would keep it from doing anything else. Gifts would fill the chat, and leaders can't delete
/// those of members. A leader who promotes and demotes a member all the time would push out what the member has
/// written, and a stranger who joins a public team and leaves it again would fill the chat with notices.
bool dropFlood(Data::Map& messages) {
    constexpr int Most = 10;
    std::map<Type, int> kept{{Type::RequestingHeartType, 0}, {Type::CookPassType, 0},   {Type::PromoteType, 0},
                             {Type::DemoteType, 0},          {Type::JoinedTeamType, 0}, {Type::LeaveType, 0},
                             {Type::ModifyTeamType, 0}};
    const size_t before = messages.size();
    for (auto newer = messages.end(); newer != messages.begin();) {
        const auto each = std::prev(newer);
        const auto message = StoredMessage::read(each->second);
        const auto count = message ? kept.find(message->type) : kept.end();
        if (count != kept.end() && ++count->second > Most)
            messages.erase(each);
        else
            newer = each;
    }
    return messages.size() < before;
}

/// Makes room for the newest messages. Of words of the last day, the row stays as "…", or a sender could write so much
/// that the answer to one question seems to belong to another. Stickers of that day, notices and requests for lives
/// stay for the same reason, and gifts for those who haven't claimed them yet.
bool shorten(Data::Map& messages, size_t bytes, Date now) {
    const auto isLong = [&] { return bytes > LongestOfSender || messages.size() > MostOfSender; };
    if (!isLong()) return false;
    const Data left = StoredMessage{Type::ChatType, "…"}.written();
    const size_t leftLength = left.toJson().size();
    const int64_t yesterday = (now - Span::days(1)).unixSeconds();
    for (auto oldest = messages.begin(); oldest != messages.end() && isLong();) {
        const auto message = StoredMessage::read(oldest->second);
        const Type type = message ? message->type : Type::Typing;
        const bool keepsRow =
            numberIn<int64_t>(oldest->first).value_or(0) > yesterday && messages.size() <= MostOfSender;
        const size_t length = oldest->second.toJson().size();
        const bool isNeeded = type == Type::CookPassType || type == Type::RequestingHeartType || storedNoticeOf(type);
        if (isNeeded || (type == Type::EmojiType && keepsRow)) {
            ++oldest;
        } else if (type == Type::ChatType && keepsRow) {
            bytes -= length > leftLength ? std::min(bytes, length - leftLength) : 0;
            (oldest++)->second = left;
        } else {
            bytes -= std::min(bytes, oldest->first.size() + length);
            oldest = messages.erase(oldest);
        }
    }
    return true;
}

constexpr const char* NewestMessage = "NewestMessage";  // its time, in the root of the chat

int64_t newestIn(const Document& root) { return root[NewestMessage].isInt() ? root[NewestMessage].asInt() : 0; }
DocumentPath rootOf(const DocumentPath& messages) {
    const std::string_view chat = messages.collection().text();
    return documentPath(chat.substr(0, chat.rfind('/')));
}

/// Takes out a new request to join. The others' messages don't count for its time: that would tell a stranger when they
/// have written, and members who put the times of their chat ahead would make the request last longer.
Data::Map::node_type takeRequest(Data::Map& messages, const Document& before) {
    const auto request = std::ranges::find_if(
        messages, [&](const auto& each) { return !before.fields.has(each.first) && isRequestToJoin(each.second); });
    return request == messages.end() ? Data::Map::node_type() : messages.extract(request);
}
/// Returns whether it gets another time.
bool putRequest(Data::Map::node_type request, Data::Map& messages, Date now) {
    const int64_t present = now.unixSeconds(), sent = numberIn<int64_t>(request.key()).value_or(0);
    int64_t free = sent < present - AllowedSecondsBehind || sent > present + AllowedSecondsAhead ? present : sent;
    while (messages.contains(std::to_string(free))) free--;
    const std::string time = std::to_string(free);
    const bool isOther = time != request.key();
    request.key() = time;
    messages.insert(std::move(request));
    return isOther;
}

/// Fields are named by the time in seconds, so the oldest come first. Games sort the chat by these times. So what is
/// new gets a later one than all that others have written, or a member could put another question above an answer.
bool tidyMessages(Document& document, size_t bytes, const Caller&, const DocumentLookup& stored, Date now) {
    Data::Map& messages = document.fields.map();
    const Document& before = stored(document.path);
    const int64_t newest = newestIn(stored(rootOf(document.path)));
    const std::vector<std::string> members = listedBy(stored, rootOf(document.path).id());
    Data::Map::node_type request = takeRequest(messages, before);
    const bool isHelpCorrected = correctHelps(document, before, now),
               hasForgotten = forgetFormerClaimers(document, before, members),
               isCorrected = correctTimes(document, before, now, newest), isFlooded = dropFlood(messages);
    if (hasForgotten || isFlooded) bytes = document.fields.toJson().size();
    const bool isShortened = shorten(messages, bytes, now);
    const bool isDated = request && putRequest(std::move(request), messages, now);
    return isHelpCorrected || hasForgotten || isCorrected || isFlooded || isShortened || isDated;
}
const DocumentRule chats("FBLeaderBoardNew/LeaderBoard/LBChat/*/Messages/{player}", mayUseChat, tidyMessages);

std::optional<PassGift> giftIn(const Data& message) {
    constexpr size_t Longest = 20'000;  // bytes; anybody can claim to have read one of any length
    if (textOf(message).size() > Longest) return {};
    const auto stored = StoredMessage::read(message);
    return stored && stored->type == Type::CookPassType ? std::optional(PassGift::read(stored->text)) : std::nullopt;
}
/// Strangers who enter a team, claim a gift and leave, one after the other, can't keep the members from claiming it.
bool mergesClaims(const Document& read, const Document& now, const std::string&) {
    return std::ranges::all_of(read.fields.map(), [&](const auto& field) {
        const auto before = giftIn(field.second), after = giftIn(now[field.first]);
        return field.second == now[field.first] ||
               (before && after && before->type == after->type && before->amount == after->amount);
    });
}
/// Games write the whole list of claimers as they have read it, with the own player.
void mergeClaims(Document& written, const Document& stored, const std::string&, const Document* read) {
    if (!read || !written.exists()) return;
    for (auto& [time, message] : written.fields.map()) {
        const auto before = message == stored[time] ? std::nullopt : giftIn((*read)[time]);
        const auto claimed = before ? giftIn(message) : std::nullopt;
        auto gift = claimed ? giftIn(stored[time]) : std::nullopt;
        if (!gift) continue;
        const std::set<std::string> known(before->claimers.begin(), before->claimers.end());
        std::ranges::copy_if(claimed->claimers, std::back_inserter(gift->claimers),
                             [&](const std::string& claimer) { return !known.contains(claimer); });
        message = nameOf(Type::CookPassType) + ":" + gift->text();
    }
}
const DocumentView gifts(Paths::GetLBTeamChatHistory("*"), {.complete = mergeClaims, .merges = mergesClaims});

/// Writes into the root when the newest message was sent.
std::vector<Document> noteTime(const DocumentCascade::Change& change, const DocumentLookup& committed,
                               StoredDocuments& stored) {
    if (change.isByOperator || !change.after.exists()) return {};
    const DocumentPath path = rootOf(change.after.path);
    const StoredDocument before = stored.lookUp(change.after.path);
    Document messages = change.after, root = committed(path);
    correctTimes(messages, *before, change.time, newestIn(*stored.lookUp(path)));  // as tidyMessages will
    int64_t newest = newestIn(root);
    for (const auto& [time, text] : messages.fields.map())
        if (!before->fields.has(time) && !isRequestToJoin(text))
            newest = std::max(newest, numberIn<int64_t>(time).value_or(0));
    if (newest == newestIn(root)) return {};
    if (!root.exists()) root.fields = Data::Map();
    root.fields[NewestMessage] = newest;
    return {root};
}
const DocumentCascade newMessages(Paths::GetLBTeamChatHistory("*"), noteTime);

/// Everybody reads who leaves, or was removed, also when a game has written only the record.
std::vector<Document> announceLeaving(const DocumentCascade::Change& record, const DocumentLookup& committed,
                                      StoredDocuments& stored) {
    const std::string &player = record.after.id(), team = textOf(record.before["TeamID"]);
    const DocumentPath path = Paths::GetLBTeamData(team);
    if (record.isByOperator || record.after["TeamID"] == team || !path || !isShown(record.after)) return {};
    if (!committed(path).exists() ||
        std::ranges::count(TeamDetail::memberIdsIn(stored.lookUp(path)->fields), player) == 0)
        return {};
    Document messages = committed(Paths::GetChatUserDoc(team, player));
    if (!messages.exists()) messages.fields = Data::Map();
    sayWhoLeaves(messages, *stored.lookUp(messages.path), record.before, record.time);
    return {messages};
}
const DocumentCascade leavings(Paths::GetLBDataPath(), announceLeaving);

std::vector<Document> takePlace(const DocumentCascade::Change& change, const DocumentLookup& committed,
                                StoredDocuments& stored) {
    if (change.isByOperator || !change.after.exists()) return {};
    const StoredDocument before = stored.lookUp(change.after.path);  // a cascade may have put deleted messages back
    for (const auto& [time, text] : change.after.fields.map()) {
        const auto message = before->fields.has(time) ? std::nullopt : StoredMessage::read(text);
        if (!message || !placesFor.contains(message->type)) continue;
        Document taken = committed(Paths::getPayingMessages(change.after.id()));
        if (!taken.exists()) taken.fields = Data::Map();
        taken.fields[nameOf(message->type)] = allFreeAfter(message->type, taken, change.time);
        return {taken};  // a commit writes one message
    }
    return {};
}
const DocumentCascade payingMessages(Paths::GetLBTeamChatHistory("*"), takePlace);

/// Requests to join stay, because games show them below all others. Members could hide them from the leader otherwise.
bool keepNewestMessages(std::vector<Document>& senders, size_t bytes) {
    std::map<int64_t, size_t, std::greater<>> sizes;  // by time, the newest first
    for (const Document& sender : senders)
        for (const auto& [time, text] : sender.fields.map())
            if (!isRequestToJoin(text)) sizes[numberIn<int64_t>(time).value_or(0)] += time.size() + textOf(text).size();
    auto last = sizes.begin();
    for (size_t length = 0; last != sizes.end() && length <= bytes; ++last) length += last->second;
    if (last == sizes.end()) return false;
    for (Document& sender : senders)
        std::erase_if(sender.fields.map(), [&](const auto& message) {
            return numberIn<int64_t>(message.first).value_or(0) <= last->first && !isRequestToJoin(message.second);
        });
    return true;
}
const GrowingCollection growingChats("FBLeaderBoardNew/LeaderBoard/LBChat/*/Messages", keepNewestMessages);

/// Strangers ask to join, and former members leave messages behind.
const SharedCollection chatsOfMembers(
    "FBLeaderBoardNew/LeaderBoard/LBChat/*/Messages",
    [](const std::vector<std::string>& names, const DocumentLookup& look) { return listedBy(look, names[0]); },
    nameOf(Type::RequestToJoinTeamType) + ":");

/// Only the store writes into the root. Games delete it with the team, and the store keeps it.
const DocumentRule chatRoots("FBLeaderBoardNew/LeaderBoard/LBChat/*", [](const Access& access) {
    return access.writes && mayWriteToOthers(access) && !access.after.exists() &&
           !access.other(Paths::GetLBTeamData(access.names[0])).exists();
});
const DocumentCascade rootsOfEndedTeams(Paths::GetLBTeamChatPath(),
                                        [](const DocumentCascade::Change& root, const auto&, auto&) {
                                            const bool isKept = !root.isByOperator && !root.after.exists();
                                            return isKept ? std::vector{root.before} : std::vector<Document>();
                                        });

}  // namespace

void sayWhoLeaves(Document& messages, const Document& before, const Document& player, Date now) {
    Data::Map& fields = messages.fields.map();
    const auto isNotice = [&](const auto& each) {
        const auto message = before.fields.has(each.first) ? std::nullopt : StoredMessage::read(each.second);
        return message && message->type == Type::LeaveType;
    };
    if (std::ranges::any_of(fields, isNotice)) return;
    int64_t time = now.unixSeconds();
    while (fields.contains(std::to_string(time)) || before.fields.has(std::to_string(time))) time++;
    const std::string name = textOf(shownOfPlayer(player.fields.map())["DisplayName"]);
    fields[std::to_string(time)] = nameOf(Type::LeaveType) + ":" + name + storedNoticeOf(Type::LeaveType);
}

}  // namespace vantorel
