#include "social/teams/chat/chat_outbox.h"

#include <algorithm>
#include <utility>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/game_utilities.h"
#include "core/session/player_state.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "records/chat/message_times.h"
#include "records/documents/document_field.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/user_manager.h"
#include "social/friends/game_friends_manager.h"
#include "social/teams/chat/life_request_pause.h"
#include "social/teams/current_team_chat_manager.h"
#include "social/teams/team_chat_operations.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

SAVE_KEYS(UnsentChatMessages)

constexpr size_t MostKept = 20, MostWaiting = 10;
/// In seconds, between the clocks of a server and of a device with a sure date. It's less than the pause between two
/// requests for lives.
constexpr int64_t LongestDifference = 25 * 60;
constexpr int MostTries = 3;  // while the store can be reached
// In real seconds.
constexpr double LongestSnapshot = 60;  // from a message's confirmation until the chat has it
constexpr double RetryInterval = 2;
constexpr double LongestOutage = 120;  // from sending until the player must do it again

struct Saved {
    std::vector<UnsentMessage> messages;
    RECORD(Saved, messages)
};

/// Words and stickers wait to be sent again. The button for a request returns when the request has failed.
bool isLifeRequest(const UnsentMessage& unsent) { return unsent.message.type() == MessageType::RequestingHeartType; }

/// Several players may share the device. What one of them has left there waits until that one returns.
bool isOwn(const UnsentMessage& unsent) { return unsent.message.UserID == Identity::saveId(); }

/// A message to the team keeps its time, unless others have written since. So it isn't taken for an equal one that was
/// sent earlier. The store corrects the times of a wrong clock, and private messages get a new time.
bool keepsTime(const UnsentMessage& unsent) {
    const int64_t ahead = UserManager::unixNow() - GameUtilities::Now().unixSeconds();
    return !unsent.isPrivate && ahead < AllowedSecondsAhead && -ahead < AllowedSecondsBehind;
}

/// A store of an earlier version would put it among old ones. The device may have slept.
bool isLate(const UnsentMessage& unsent) {
    return UserManager::unixNow() - unsent.message.Messagetime > AllowedSecondsBehind / 2;
}

/// Words to a team have an id. Whatever has none is recognised by its text and its time. Answers change the text of a
/// request. After a failure, the player may have sent an equal message that isn't this one.
int equalsIn(const std::vector<ChatMessage>& messages, const UnsentMessage& unsent, bool hasFailed = false) {
    constexpr int64_t MostMoved = 2;
    const MessageTypesClass& message = unsent.message;
    if (message.id != 0) return int(std::ranges::count(messages, message.id, &MessageTypesClass::id));
    const bool isExact = hasFailed && unsent.since == message.Messagetime;
    return int(std::ranges::count_if(messages, [&](const ChatMessage& each) {
        return each->id == 0 && each->Messagetime >= unsent.since &&
               (!isExact || each->Messagetime <= unsent.since + MostMoved) &&
               std::ranges::count(unsent.known, each->Messagetime) == 0 && each->UserID == message.UserID &&
               each->type() == message.type() &&
               (isLifeRequest(unsent) || oneLine(each->Message) == oneLine(message.Message));
    }));
}

/// The store gives a new message a later time than those before it, perhaps of a clock that is ahead. One that has such
/// a time already keeps it. Earlier versions may have stored times that are hours ahead, which don't count. The
/// device's clock may be minutes behind.
int64_t timeAfter(const std::vector<ChatMessage>& shown, const MessageTypesClass& message) {
    const int64_t latest = GameUtilities::Now().unixSeconds() + AllowedSecondsAhead;
    int64_t newest = state<CurrentTeam_ChatManager>().newestTime(message.TeamID, latest);
    for (const ChatMessage& each : shown)
        if (each->Messagetime <= latest) newest = std::max(newest, each->Messagetime);
    return std::max(message.Messagetime, newest + 1);
}

/// Differs from those of the player's other messages, also of earlier runs and other devices.
int newId() { return Random(game().random.bits() + uint64_t(gameClock().utc.ticks)).range(1, 1'000'000'000); }

ChatKind kindOf(const UnsentMessage& unsent) { return unsent.isPrivate ? ChatKind::Private : ChatKind::Team; }

std::vector<ChatMessage> messagesIn(const Document& document, const UnsentMessage& unsent) {
    std::vector<ChatMessage> messages;
    if (unsent.isPrivate) {
        if (const auto chat = FriendDocuments::friendship(document))
            for (const GameFriendChatData& each : chat->gameFriendChatDatas) messages.push_back(messageOf(each));
    } else if (document.exists()) {
        for (const auto& [field, value] : document.fields.map())
            if (const auto message = readMessage(field, value, unsent.chat, unsent.message.UserID, ""))
                messages.push_back(std::make_shared<MessageTypesClass>(*message));
    }
    return messages;
}

/// Answers with the messages among which the store has this one, or with nothing if it can't be asked.
Answer<std::optional<std::vector<ChatMessage>>> messagesInStore(const UnsentMessage& unsent) {
    Answer<std::optional<std::vector<ChatMessage>>> answer;
    if (isSocialOff()) {
        answer.give({});
        return answer;
    }
    const DocumentPath path = unsent.isPrivate
                                  ? FriendDocuments::UserGameFriendshipDataBase() / unsent.chat
                                  : FirebaseDocumentPaths::GetChatUserDoc(unsent.chat, unsent.message.UserID);
    documents()->get(lastingHost(), path, [answer, unsent](const Reply& reply, const Document& document) {
        const bool isKnown = reply || reply.error == Reply::Error::Denied || reply.error == Reply::Error::BadPath;
        answer.give(isKnown ? std::optional(messagesIn(document, unsent)) : std::nullopt);
    });
    return answer;
}

Answer<bool> commit(const UnsentMessage& unsent, const std::shared_ptr<Reply>& reply) {
    const MessageTypesClass& message = unsent.message;
    if (!unsent.isPrivate) return Team_Chat_Operations::PostMessage(message, reply);
    return state<GameFriendsManager>().SendChatToGameFriend(unsent.chat, message.type(), message.Message,
                                                            unsent.playmate, unsent.seen);
}

}  // namespace

ChatOutbox::ChatOutbox() {
    const std::string text = SPrefs::GetString(UnsentChatMessages);
    if (text.empty()) return;
    guard("unsent messages", [&] {
        for (const UnsentMessage& unsent : fromData<Saved>(Data::fromJson(text)).messages) {
            const auto message = std::make_shared<MessageTypesClass>(unsent.message);
            entries_.push_back({unsent, message, isLifeRequest(unsent) ? State::Sending : State::Failed});
            if (isLifeRequest(unsent)) settle(lastingHost(), message, unsent, Attempt::None, {});
        }
    });
}

void ChatOutbox::store() const {
    Saved saved;
    for (const Entry& entry : entries_)
        if (entry.state != State::Stored) saved.messages.push_back(entry.unsent);
    if (saved.messages.size() > MostKept) saved.messages.erase(saved.messages.begin(), saved.messages.end() - MostKept);
    if (saved.messages.empty())
        SPrefs::DeleteKey(UnsentChatMessages);
    else
        SPrefs::SetString(UnsentChatMessages, toData(saved).toJson());
}

void ChatOutbox::compare(UnsentMessage& unsent, const std::vector<ChatMessage>& shown) const {
    // The clocks of players and servers differ a little, and the device's may be hours ahead.
    const int64_t sent = std::min(unsent.message.Messagetime, GameUtilities::Now().unixSeconds());
    unsent.since = sent - 60;
    for (const ChatMessage& message : shown) unsent.since = std::min(unsent.since, message->Messagetime);
    if (keepsTime(unsent)) {
        // The pause after a request for lives begins at its time.
        if (!isLifeRequest(unsent)) unsent.message.Messagetime = timeAfter(shown, unsent.message);
        unsent.since = unsent.message.Messagetime;
    }
    unsent.equals = 0;
    unsent.known.clear();
    std::vector<int64_t> known;
    for (const ChatMessage& message : shown) {
        if (equalsIn({message}, unsent) == 0) continue;
        if (std::ranges::count(entries_, message, &Entry::shown) > 0)
            unsent.equals++;
        else
            known.push_back(message->Messagetime);
    }
    unsent.known = std::move(known);
    // The player may have sent an equal message with another device, which this one doesn't show yet. So an older one
    // in the store doesn't count, unless the date may be wrong, or an equal one still waits here and may be stored.
    if (ServerTimeCheckController::isDateSure() && unsent.equals == 0)
        unsent.since = std::max(unsent.since, sent - LongestDifference);
}

Answer<bool> ChatOutbox::send(UnsentMessage unsent, const std::vector<ChatMessage>& shown) {
    if (!unsent.isPrivate && unsent.message.type() == MessageType::ChatType) unsent.message.id = newId();
    compare(unsent, shown);
    if (isLifeRequest(unsent) && !unsent.isPrivate) noteLivesOfTeam();
    const auto message = std::make_shared<MessageTypesClass>(unsent.message);
    entries_.push_back({std::move(unsent), message, State::Sending});
    return post(message, Attempt::First);
}

void ChatOutbox::sendAgain(const ChatMessage& message) {
    if (stateOf(message) == State::Failed) post(message, Attempt::Next);
}

bool ChatOutbox::refusesMore() const {
    if (std::ranges::count(entries_, State::Sending, &Entry::state) < std::ptrdiff_t(MostWaiting)) return false;
    ToastMessageController::ShowToastMessage("Please wait!");
    return true;
}

void ChatOutbox::forget(const std::string& player) {
    std::erase_if(entries_, [&](const Entry& entry) { return entry.unsent.message.UserID == player; });
    store();
}

Answer<bool> ChatOutbox::post(const ChatMessage& message, Attempt attempt) {
    Entry& entry = *std::ranges::find(entries_, message, &Entry::shown);
    entry.state = State::Sending;
    Answer<bool> done;
    settle(lastingHost(), message, entry.unsent, attempt, done);
    store();
    state<Changed>().signal.raise();
    return done;
}

Routine ChatOutbox::settle(const Mortal& /*host*/, ChatMessage message, UnsentMessage unsent, Attempt attempt,
                           Answer<bool> done) {
    const auto canGoOn = [end = gameClock().realTime + LongestOutage] {
        return !isSocialOff() || gameClock().realTime > end;
    };
    const auto isItsTurn = [=] { return !isOwn(unsent) || playerState<ChatOutbox>().isFirstInChat(message); };
    const auto isGone = [message] { return playerState<ChatOutbox>().stateOf(message) == State::Stored; };
    if (attempt != Attempt::None && !isItsTurn()) co_await until(isItsTurn);
    bool isStored = false, isRefused = false;
    for (int tries = 1;; tries++) {
        // Only the answer to the last attempt may have got lost.
        std::optional<bool> known = false;
        const bool hasFailed = attempt == Attempt::Next && tries == 1;
        const bool isOld = hasFailed || (attempt != Attempt::None && isLate(unsent));
        if (tries > 1 || attempt != Attempt::First || isOld) {
            const auto stored = co_await messagesInStore(unsent);
            known = stored ? std::optional(equalsIn(*stored, unsent, hasFailed) > unsent.equals) : std::nullopt;
            if (known == false && isRefused) unsent.message.id = 0;
            if (known == false && (isOld || isRefused)) playerState<ChatOutbox>().renew(message, unsent, *stored);
        }
        if (known == false && attempt != Attempt::None && tries <= MostTries && isOwn(unsent)) {
            const auto reply = std::make_shared<Reply>();
            known = co_await commit(unsent, reply) ? std::optional(true) : std::nullopt;
            // Servers of some earlier versions refuse words with an id. Later ones refuse those that they have.
            isRefused = unsent.message.id != 0 && reply->error == Reply::Error::Denied;
        }
        isStored = known == true;
        // A request that has failed may be made again at once, so that must be sure.
        if (isLifeRequest(unsent) ? known.has_value() && isOwn(unsent) : isStored || tries >= MostTries) break;
        if (!isRefused) co_await realSeconds(RetryInterval);
        if (!canGoOn()) co_await until(canGoOn);
        if (!isOwn(unsent) && !isLifeRequest(unsent)) break;
        if (!isOwn(unsent)) {
            attempt = Attempt::None;  // by then, the sender may not want it any more
            co_await until([=] { return isOwn(unsent) || isGone(); });
        }
        if (isGone()) {  // its chat has it, or the save was reset
            done.give(true);
            co_return;
        }
        if (isSocialOff() && !isLifeRequest(unsent)) break;
    }
    playerState<ChatOutbox>().finish(message, isStored);
    done.give(isStored);
    if (!isStored) co_return;
    co_await realSeconds(LongestSnapshot);
    std::erase_if(playerState<ChatOutbox>().entries_, [&](const Entry& each) { return each.shown == message; });
}

void ChatOutbox::renew(const ChatMessage& message, UnsentMessage& unsent, const std::vector<ChatMessage>& stored) {
    unsent.message.Messagetime = UserManager::unixNow();
    compare(unsent, stored);
    message->Messagetime = unsent.message.Messagetime;
    for (Entry& entry : entries_)
        if (entry.shown == message) entry.unsent = unsent;
    store();
}

void ChatOutbox::finish(const ChatMessage& message, bool isStored) {
    const auto entry = std::ranges::find(entries_, message, &Entry::shown);
    if (entry == entries_.end()) return;  // the chat has it already
    const UnsentMessage unsent = entry->unsent;
    entry->state = isStored ? State::Stored : State::Failed;
    if (!isStored && isLifeRequest(unsent)) entries_.erase(entry);
    store();
    if (isStored && isLifeRequest(unsent)) beginPause(kindOf(unsent), unsent.message.Messagetime);
    state<Changed>().signal.raise();
}

void ChatOutbox::addTo(std::vector<ChatMessage>& stored, const std::string& chat, const std::string& playmate) {
    const auto hasArrived = [&](const Entry& entry) {
        return entry.unsent.isIn(chat, playmate) &&
               equalsIn(stored, entry.unsent, entry.state == State::Failed) > entry.unsent.equals;
    };
    // A request stays until its answer, which begins the pause.
    const auto arrived = std::erase_if(entries_, [&](const Entry& entry) {
        return hasArrived(entry) && (entry.state == State::Stored || !isLifeRequest(entry.unsent));
    });
    if (arrived) store();
    std::vector<ChatMessage> waiting;
    for (const Entry& entry : entries_)
        if (entry.unsent.isIn(chat, playmate) && !hasArrived(entry) && CurrentUser::isMe(entry.unsent.message.UserID))
            waiting.push_back(entry.shown);
    stored.insert(stored.end(), waiting.begin(), waiting.end());
}

std::optional<int64_t> ChatOutbox::lifeRequestOnItsWay(ChatKind chat) const {
    for (const Entry& entry : entries_)
        if (entry.state == State::Sending && isLifeRequest(entry.unsent) && kindOf(entry.unsent) == chat &&
            isOwn(entry.unsent))
            return entry.unsent.message.Messagetime;
    return {};
}

bool ChatOutbox::isFirstInChat(const ChatMessage& message) const {
    const auto entry = std::ranges::find(entries_, message, &Entry::shown);
    return entry == entries_.end() || std::none_of(entries_.begin(), entry, [&](const Entry& earlier) {
               return earlier.state == State::Sending &&
                      earlier.unsent.message.UserID == entry->unsent.message.UserID &&
                      earlier.unsent.isIn(entry->unsent.chat, entry->unsent.playmate);
           });
}

ChatOutbox::State ChatOutbox::stateOf(const ChatMessage& message) const {
    const auto entry = std::ranges::find(entries_, message, &Entry::shown);
    return entry == entries_.end() ? State::Stored : entry->state;
}

}  // namespace vantorel
