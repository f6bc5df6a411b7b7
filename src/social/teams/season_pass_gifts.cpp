/*
 * Posts a season pass gift to the team's chat, and keeps it in the save until that is done or has
 * become pointless. SendCookPassMessage() adds the gift to the list with its team and a write ID,
 * and sendWaitingGifts() takes the player's gifts from the front, one by one. Each round reads the
 * save and the player's record anew. A failed request ends the run and leaves the gift for a later
 * call. Calls that come during a run get the answer of that run from state<Sending>.
 */
#include "social/teams/season_pass_gifts.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "records/chat/chat_payloads.h"
#include "records/documents/document_paths.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/document_changes.h"
#include "social/data/user_manager.h"
#include "social/data/write_ids.h"
#include "social/teams/team_chat_operations.h"

namespace vantorel {
namespace {

SAVE_KEYS(WaitingPassGifts)

struct WaitingGift {
    std::string player, text;
    std::string team = {};  // the player's at the purchase, or the first that is seen later if unknown
    std::string id = {};    // of the write, see WriteIds
    RECORD(WaitingGift, player, text, team, id)
};

std::vector<WaitingGift> waiting() {
    try {
        return fromJson<std::vector<WaitingGift>>(SPrefs::GetString(keyForStore(WaitingPassGifts), "[]"));
    } catch (const DataError&) {
        return {};
    }
}
void store(const std::vector<WaitingGift>& gifts) { SPrefs::SetString(keyForStore(WaitingPassGifts), toJson(gifts)); }

/// A player's gifts are sent in turn.
std::optional<WaitingGift> firstOf(const std::string& player) {
    const auto gifts = waiting();
    const auto first = std::ranges::find(gifts, player, &WaitingGift::player);
    return first == gifts.end() ? std::nullopt : std::optional(*first);
}
/// Without another one in its place, it is removed.
void replaceFirstOf(const std::string& player, const std::optional<WaitingGift>& gift) {
    // The save is read again, because gifts may have been added while the caller waited. They come
    // at the end, so the first one is still the one that firstOf() returned.
    auto gifts = waiting();
    const auto first = std::ranges::find(gifts, player, &WaitingGift::player);
    if (first == gifts.end()) return;
    if (gift)
        *first = *gift;
    else
        gifts.erase(first);
    store(gifts);
}

/// Answers whether the team has the gift.
Answer<bool> post(const WaitingGift& gift, const LBUserDetail& player) {
    MessageTypesClass message = MessageSendHalper::notice(MessageType::CookPassType, player, gift.team);
    message.Message = gift.text;
    const auto isStored = std::make_shared<bool>(false);  // by an attempt whose answer got lost
    const auto add = [=](const std::vector<Document>& found) -> std::optional<Batch> {
        const Document &chat = found[0], &record = found[1];
        // There are three cases: true means that an earlier attempt stored the message, an empty
        // value that the record can't tell, and only a plain false lets it be written.
        const std::optional<bool> isKnown = WriteIds::has(record, gift.id);
        *isStored = isKnown == true;
        if (isKnown != false) return {};
        Batch batch;
        Team_Chat_Operations::add(batch, chat, message);
        // The ID is noted in the same batch as the message, so that the next attempt can tell
        // whether the message was stored.
        batch.update(record.path, {WriteIds::noted(record, gift.id)});
        return batch;
    };
    Answer<bool> done;
    run(lastingHost(), [=]() -> Routine {
        const std::vector paths{FirebaseDocumentPaths::GetChatUserDoc(gift.team, gift.player),
                                FirebaseDocumentPaths::GetLBUserData(gift.player)};
        const bool isPosted = co_await changeDocuments("SendCookPassMessage", paths, add);
        done.give(isPosted || *isStored);
    });
    return done;
}

/// Other players see a golden name.
Answer<bool> showPurchase(const LBUserDetail& player) {
    if (CurrentUser::isMe(player.ID)) CurrentUser::User()->IsPurchasedCookPass = true;
    if (player.IsPurchasedCookPass) return Answer(true);
    return UserManager::updateUserFields(player.ID, {{"IsPurchasedCookPass", true}});
}

/// state<Sending>()
struct Sending {
    bool isRunning = false;
    Answer<bool> answer;
};

}  // namespace

Answer<bool> ChatHandler::SendCookPassMessage(RewardType type, int Amount) {
    if (!Identity::isSignedIn()) return Answer(false);
    const std::string me = Identity::saveId();
    // While the player's record isn't loaded the team stays empty, and the sending fills it in
    // later. A loaded record without a team means that there is nobody to give to.
    const std::string team = CurrentUser::isMe(me) ? CurrentUser::User()->TeamID : "";
    if (CurrentUser::isMe(me) && isBlank(team)) return Answer(false);
    auto gifts = waiting();
    gifts.push_back({me, PassGift{type, Amount, {me}}.text(), team, WriteIds::create()});
    store(gifts);
    return sendWaitingGifts();
}

Answer<bool> ChatHandler::sendWaitingGifts() {
    auto& sending = state<Sending>();
    if (sending.isRunning) return sending.answer;
    const std::string me = Identity::saveId();
    if (isSocialOff() || !Identity::isSignedIn() || !firstOf(me)) return Answer(false);
    // Each run needs a new answer, as that of the last run has been given already.
    sending = {true, {}};
    run(lastingHost(), [me, &sending]() -> Routine {
        co_await nextFrame();  // a purchase that can't be saved takes its gift back
        bool isGiven = false;
        while (auto gift = firstOf(me)) {
            const auto [reply, player] = co_await UserManager::FetchUser(me);
            // Waiting for the fetch leaves time to change accounts; the gift then stays for its
            // own player.
            if (!player || Identity::saveId() != me) break;
            const bool hasTeam = !isBlank(player->TeamID);
            if (hasTeam && gift->team.empty()) {
                gift->team = player->TeamID;
                replaceFirstOf(me, gift);
            }
            if (!gift->team.empty() && !co_await showPurchase(*player)) break;
            if (!hasTeam && !gift->team.empty()) break;  // a leader may have removed her, and she may come back
            // A gift for team "T1" is posted and removed while the player is in "T1". In "T2" it
            // is removed without a post, and `isGiven` stays as it was.
            const bool isInTeam = hasTeam && gift->team == player->TeamID;
            if (isInTeam && !co_await post(*gift, *player)) break;
            replaceFirstOf(me, {});
            isGiven |= isInTeam;
        }
        // Cleared before the answer is given, so that whoever acts on it can start a new run.
        sending.isRunning = false;
        sending.answer.give(isGiven);
    });
    return sending.answer;
}

}  // namespace vantorel
