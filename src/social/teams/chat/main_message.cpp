/*
 * Fills the row of one message and keeps it up to date. UpdateData stores the message, switches on
 * the one block that fits its type and writes its content there. For types with a bubble it ends
 * in showBubble, which measures what the row shows by then and lays it out. The height the row
 * needs comes from heightFor, which measures with the same limit, widestText, so that lines break
 * alike in both. The buttons act on the stored message_: those that wait for an answer go grey
 * first, and run fills the row anew if the answer is no.
 */
#include "social/teams/chat/main_message.h"

#include <algorithm>
#include <functional>

#include "core/game_utilities.h"
#include "core/session/player_state.h"
#include "engine/view/canvas.h"
#include "records/chat/chat_payloads.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "social/data/sent_time.h"
#include "social/data/team_module_scriptable.h"
#include "social/name_in_sentence.h"
#include "social/teams/chat/chat_answers.h"
#include "social/teams/chat/chat_outbox.h"
#include "social/teams/current_team_chat_manager.h"
#include "social/teams/leaderboard_rows.h"
#include "social/teams/popup_manager.h"
#include "social/teams/team_membership.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(MainMessage)

namespace {

// BesideAvatar is kept free at both sides of the row, so bubbles of either side get the same
// limit.
constexpr float Widest = 900, BesideAvatar = 122, LeastTimeWidth = 190;
constexpr float Tail = 28, CrownWidth = 32, MarkWidth = 44, TextLeft = 50, TextRight = 36;  // inside the bubble
constexpr float Gap = 14;  // below the bubble, and a part of the row's height
constexpr float TextTop = 52, TextBottom = 36;
constexpr float TallestText = 3500;  // 500 of the widest usual letters; some take ten times as much
constexpr int MostLives = 5;         // that a request asks for
constexpr const char *Good = "338F25", *Bad = "A8243A";
constexpr const char *PlainCard = "bar_value#card", *JoinedCard = "bar_value#card|D9A468>6CCB2E,FADDAE>FFF3DA",
                     *LeftCard = "bar_value#card|D9A468>F4574A,FADDAE>FFF3DA";

/// Returns a record for a player who isn't loaded.
Player senderOf(const MessageTypesClass& message) {
    if (const Player known = AllUsers::GetUserDetail(message.UserID)) return known;
    const auto stranger = std::make_shared<LBUserDetail>();
    stranger->ID = message.UserID;
    stranger->DisplayName = message.Username;
    stranger->AvtarPic = stranger->AvtarFrame = stranger->ReachTruck = 1;
    stranger->ReachLevel = 10;
    return stranger;
}

/// How long ago a message was sent, such as "1h 30m ago".
std::string GetPassedTime(int64_t unixTime) {
    // A sent time ahead of this clock counts as now. For 5430 seconds there are 90 minutes and 1
    // hour, which gives "1h 30m ago"; 90000 seconds give "1d 1h ago".
    const int64_t seconds = std::max<int64_t>(0, timeForAges() - unixTime), minutes = seconds / 60,
                  hours = minutes / 60;
    if (hours >= 24) return GetLocalizedString("{0}d {1}h ago", hours / 24, hours % 24);
    if (hours > 0) return GetLocalizedString("{0}h {1}m ago", hours, minutes % 60);
    if (minutes > 0) return GetLocalizedString("{0}m {1}s ago", minutes, seconds % 60);
    // Counts from 1 to 60, so a message just sent is "1s ago" and never "0s ago".
    return GetLocalizedString("{0}s ago", seconds + 1);
}

/// Types that look alike share an entry of the table.
MessageType typeInTable(MessageType type) {
    // Only heightFor looks types up this way. UpdateData goes by the message's own type, so the
    // wording and colours of these notices still differ.
    switch (type) {
        case MessageType::ModifyTeamType:
        case MessageType::PromoteType:
        case MessageType::DemoteType:
            return MessageType::StartNewTeamType;
        case MessageType::LeaveType:
            return MessageType::JoinedTeamType;
        default:
            return type;
    }
}

}  // namespace

// In a row 1080 wide, 1080 - 244 = 836 is below Widest, and 836 - 86 leaves 750 for text. In one
// 1200 wide, Widest counts: 900 - 86 = 814. The result follows the row's present width, so heights
// measured at another width don't hold any more.
float MainMessage::widestText() const {
    return std::min(Widest, object().box().size().x - 2 * BesideAvatar) - TextLeft - TextRight;
}

// Measures with the row's own label and leaves the text of the given message in it. A row that
// shows another text message needs UpdateData afterwards. A type without an entry in the table
// gets 0.
float MainMessage::heightFor(const MessageTypesClass& message) {
    const auto row =
        std::ranges::find(chatMessageHeightMaps, typeInTable(message.type()), &ChatMessageHeightMap::chatMessageType);
    const float height = row == chatMessageHeightMaps.end() ? 0 : row->height;
    if (message.type() != MessageType::ChatType) return height;
    words->text = message.Message;
    // The entry holds the room around the text. The cap keeps a text of very tall letters from
    // making an endless row.
    return height + std::min(words->wantedSize(widestText()).y, TallestText);
}

void MainMessage::UpdateData(const ChatMessage& message) {
    using enum MessageType;
    // Comes first, because showHeart, showTeam, showCookPass and showDelivery read message_
    // instead of taking the message. It must not be null.
    message_ = message;
    const Player sender = senderOf(*message);
    const std::string& name = sender->DisplayName;
    const bool isMine = CurrentUser::isMe(sender->ID);
    const MessageType type = message->type();
    const bool isRequest = type == RequestToJoinTeamType;
    // A type is in a bubble, a request to join, or else a notice, so one of the three blocks is
    // on. A new type with a bubble has to be added here as well as to the switch below.
    const bool hasBubble = type == ChatType || type == EmojiType || type == RequestingHeartType ||
                           type == CookPassType || type == RequestInviteToJoinTeam;

    notice->need<Image>().picture = type == JoinedTeamType ? JoinedCard : type == LeaveType ? LeftCard : PlainCard;
    // Each block is set on or off every time, since the row may have shown a message of another
    // type before.
    bubble->setActive(hasBubble);
    avatar->object().setActive(hasBubble);
    joinRequest->setActive(isRequest);
    notice->setActive(!hasBubble && !isRequest);
    words->object().setActive(type == ChatType);
    sticker->object().setActive(type == EmojiType);
    heart->setActive(type == RequestingHeartType);
    team->setActive(type == RequestInviteToJoinTeam);
    cookPass->setActive(type == CookPassType);

    switch (type) {
        case StartNewTeamType:
            return showNotice(translatable("has started a new Team"), Good, name);
        case ModifyTeamType:
            return showNotice(translatable("has modified the Team"), Bad, name);
        case PromoteType:
            return showNotice(translatable("has been promoted by the Leader"), Good, name);
        case DemoteType:
            return showNotice(translatable("has been demoted by the Leader"), Bad, name);
        case JoinedTeamType:
            return showNotice(translatable("has joined the Team"), Good, name);
        case LeaveType:
            return showNotice(translatable("left the Team"), Bad, name);
        case RequestToJoinTeamType:
            joinText->text = GetLocalizedString("wants to joined the Team", nameInSentence(name));
            // RequestToJoinYesClick turns the button off. When the answer is no, run comes back
            // through here and it works again.
            YesBtn->interactable = true;
            return;
        case ChatType:
            // The label needs its text before the next line measures it.
            words->text = message->Message;
            return showBubble(sender, isMine, words->wantedSize(widestText()).x);
        case EmojiType: {
            const auto& pictures = socialScreens();
            // The text of a sticker message is the sticker's index. If no number can be read from
            // it, the first picture is taken.
            sticker->picture = pictures.pick(pictures.EmojiList, numberIn<int>(message->Message).value_or(0));
            return showBubble(sender, isMine, 190);
        }
        case RequestingHeartType:
            showHeart(isMine);
            // The player's own request has HeartInbox in place of the help button and needs less
            // width.
            return showBubble(sender, isMine, isMine ? 610 : 760);
        case RequestInviteToJoinTeam:
            showTeam(*sender);
            return showBubble(sender, isMine, 764);
        case CookPassType:
            showCookPass(isMine, name);
            return showBubble(sender, isMine, 764);
        default:
            // Neither a bubble nor a request, so the notice was switched on above. There is no
            // sentence for such a type, and the notice would keep the one of an earlier message.
            return notice->setActive(false);
    }
}

/// Returns the room for the time, which grows while the message is shown.
float MainMessage::widestAge() {
    constexpr float GapBeforeTime = 20;
    // Puts a long sample into the label, measures it and restores the real text. showAge later
    // changes the text without laying out the bubble again, so room for "1s ago" alone would soon
    // be too small.
    const std::string text = std::exchange(passedTime->text, GetLocalizedString("{0}h {1}m ago", 23, 59));
    const float width = passedTime->wantedSize(widestText()).x;
    passedTime->text = text;
    return width + GapBeforeTime;
}

/// Fits the bubble to the width of its content, and puts it beside the portrait.
void MainMessage::showBubble(const Player& sender, bool isMine, float content) {
    avatar->SetData(sender);
    const std::string name = isMine ? GetLocalizedString("You") : sender->DisplayName;
    const bool isGolden = sender->IsPurchasedCookPass;
    Text& shown = isGolden ? *goldenName : *playerName;
    playerName->object().setActive(!isGolden);
    goldenName->object().setActive(isGolden);
    shown.text = name;
    // Has to run before the widths are taken: it decides whether the mark and the time are
    // visible, and writes the text of the time.
    showDelivery();

    const float crown = sender->IsVIP ? CrownWidth : 0;
    // Only a failed message shows both. While a message is being sent the time is hidden, and the
    // mark uses its room.
    const float markWidth = mark->object().active() && passedTime->object().active() ? MarkWidth : 0;
    const float timeWidth = std::max(LeastTimeWidth, widestAge()) + markWidth;
    const float firstLine = shown.wantedSize(widestText()).x + crown + timeWidth;
    // With a name of 200, a crown and a time of 190, the first line takes 200 + 32 + 190 = 422. A
    // text of 150 is narrower, so the bubble becomes 422 + 86 = 508 wide. A long name can't widen
    // it beyond widestText.
    const float inside = std::max(content, std::min(firstLine, widestText()));
    // The fixed widths of the cards aren't held to widestText, so they are cut here: 764 + 86 =
    // 850 becomes 836 in a row 1080 wide.
    const float width = std::min(inside + TextLeft + TextRight, object().box().size().x - 2 * BesideAvatar);
    bubble->need<Image>().picture = std::string("panel_bubble#") + (sender->IsVIP ? isMine ? "vip_own" : "vip"
                                                                    : isMine      ? "own"
                                                                                  : "other");
    // Anchor and pivot go to the same upper corner, so the distance counts from the row's edge,
    // and a bubble grows away from the portrait and downwards.
    const auto putAtSide = [isMine](Object& object, float distance) {
        object.anchorMin = object.anchorMax = object.pivot = {isMine ? 1.f : 0.f, 1};
        object.position = {isMine ? -distance : distance, 0};
    };
    // Half of the tail, 14, reaches into the room beside the portrait, so the bubble starts at
    // 108.
    putAtSide(*bubble, BesideAvatar - Tail / 2);
    putAtSide(avatar->object(), 8);
    // heightFor includes the gap. As the bubble hangs from the top of the row, what is taken off
    // here stays free below it.
    bubble->size = {width, heightFor(*message_) - Gap};

    // The tail takes room at the side of the portrait, and a crown at the other end of the first line.
    const float left = isMine ? TextRight : TextLeft, right = isMine ? TextLeft : TextRight;
    const float crownLeft = isMine ? crown : 0, crownRight = crown - crownLeft;
    // The size is relative to the bubble's width, hence negative. With 50 at the left and 36 at
    // the right, the line is 86 narrower and its middle moves by 7, which leaves just these
    // margins.
    const auto fit = [](const Text& line, float fromLeft, float fromRight) {
        line.object().size.x = -fromLeft - fromRight;
        line.object().position.x = (fromLeft - fromRight) / 2;
    };
    // The name and the time share the first line. The name ends before the room for the time,
    // while the time's own box spans the line up to the mark.
    fit(shown, left + crownLeft, right + crownRight + timeWidth);
    fit(*passedTime, left, right + crownRight + markWidth);
    mark->object().position.x = -right - crownRight;
    fit(*words, left, right);
    words->object().size.y = -TextTop - TextBottom;
    words->object().position.y = (TextBottom - TextTop) / 2;
    // The tail of the player's own bubble is at the other side, so the cards move by 36 - 50 = -14
    // to stay in the middle of the visible part.
    for (Object* card : {&*heart, &*team, &*cookPass}) card->position.x = isMine ? TextRight - TextLeft : 0;
    sticker->object().position.x = isMine ? -Tail / 2 : Tail / 2;
}

/// Fades a message that is on its way, and offers to send it again if it couldn't be stored.
void MainMessage::showDelivery() {
    // The state comes from the outbox and isn't kept in the row, so a change there shows only when
    // the row is filled again.
    const ChatOutbox::State delivery = playerState<ChatOutbox>().stateOf(message_);
    const bool isSending = delivery == ChatOutbox::State::Sending, hasFailed = delivery == ChatOutbox::State::Failed;
    bubble->need<Group>().alpha = isSending ? .6f : 1;
    bubble->need<Button>().setEnabled(hasFailed);  // one that can't be pressed would be grey
    mark->object().setActive(isSending || hasFailed);
    mark->picture = hasFailed ? "icon_retry" : "icon_hud#clock";
    passedTime->object().setActive(!isSending);
    showAge();
}

void MainMessage::showAge() {
    // The label of the time doubles as the invitation to press a failed bubble. The row may not
    // have a message yet, which leaves the label empty.
    if (message_ && playerState<ChatOutbox>().stateOf(message_) == ChatOutbox::State::Failed) {
        passedTime->text = GetLocalizedString("Try again");
        return;
    }
    passedTime->text = message_ ? GetPassedTime(sentTime(message_->UserID, message_->Messagetime)) : "";
}

void MainMessage::showNotice(const char* sentence, const char* colour, const std::string& name) {
    // The sentence is translated here, inside the colour tags, so callers pass the untranslated
    // one.
    noticeText->text =
        std::string("<color=#") + colour + ">" + GetLocalizedString(sentence, nameInSentence(name)) + "</color>";
}

void MainMessage::showHeart(bool isMine) {
    const LifeRequest lives = LifeRequest::read(message_->Message);
    const bool isFull = lives.isFull(), isHelped = lives.isHelpedToday(CurrentUser::User()->ID, GameUtilities::Now());
    heartText->text =
        isMine ? GetLocalizedString("You have asked for a life.") : GetLocalizedString("Can you give me a life?");
    // A total of 0 would divide by zero, so it counts as 1. With 2 of 5 lives the heart is filled
    // to 0.4 and the text says "2/5".
    FillHeart->amount = float(lives.count()) / float(std::max(1, lives.total));
    const int total = std::min(lives.total, MostLives);
    HeartCount->text = std::to_string(std::min(lives.count(), total)) + "/" + std::to_string(total);
    HeartButton->object().setActive(!isMine);
    HeartInbox->setActive(isMine);
    // Also turns the button on again after HelpBtnClick, if the life couldn't be given.
    HeartButton->interactable = !isFull && !isHelped;
    // A request that is full says so even to a player who has helped today.
    HeartLabel->text = isFull     ? GetLocalizedString("Full (life request)")
                       : isHelped ? GetLocalizedString("Sent")
                                  : GetLocalizedString("Help");
}

/// The message has only the team's id. The team's leader can rename it at any time, and would write into the bubble of
/// somebody who has long left. So the name stands there only while its sender is in the team.
void MainMessage::showTeam(const LBUserDetail& sender) {
    const Team invited = AllTeams::Teams().find(message_->Message);
    const auto& pictures = socialScreens();
    teamIcon->picture = pictures.pick(pictures.TeamIconList, invited ? invited->TeamIcon : 0);
    // The test for a missing team has to stay first, because the other two branches read from it.
    if (!invited)
        teamText->text = GetLocalizedString("Team has been removed!");
    else if (sender.TeamID != invited->TeamID)
        teamText->text = GetLocalizedString("Please join the team!");
    else
        teamText->text = GetLocalizedString("Team {0} is looking for members.\nGet free Life here.",
                                            nameInSentence(invited->TeamName));
}

void MainMessage::showCookPass(bool isMine, const std::string& name) {
    const PassGift gift = PassGift::read(message_->Message);
    // Goes by the claimers in the message itself, so the button stays grey whenever a claimed gift
    // is shown again.
    const bool isClaimed = std::ranges::count(gift.claimers, CurrentUser::User()->ID) > 0;
    cookPassText->text = isMine ? GetLocalizedString("You have given everybody in the team a gift!")
                                : GetLocalizedString("{0} has bought the season pass and has a gift for the team!",
                                                     nameInSentence(name));
    RewardAmountText->text = std::to_string(gift.claimable());
    ClaimBtn->interactable = !isClaimed;
    ClaimText->text = isClaimed ? GetLocalizedString("Claimed") : GetLocalizedString("Claim");
}

// ---- the buttons

/// Shows the message again if nothing has changed, so that its button works again.
void MainMessage::run(Answer<bool> answer) {
    // Keeps the message of the moment of the click. If the row has been given another one when the
    // answer comes, nothing is drawn, or the old message would overwrite it. After a yes the
    // button stays off until the row is next filled. The engine's function needs its namespace,
    // because this method hides it.
    engine::run(*this, [this, answer, message = message_]() -> Routine {
        if (!co_await answer && message_ == message) UpdateData(message);
    });
}

// Can be pressed only after a failure, since showDelivery enables the bubble's button for that
// state alone.
void MainMessage::SendAgainClick() { playerState<ChatOutbox>().sendAgain(message_); }

void MainMessage::HelpBtnClick() {
    // The owner of the chat sets this function, and without it a press does nothing.
    if (!help) return;
    // Off before the request starts, so that a second tap can't give another life meanwhile.
    HeartButton->interactable = false;
    run(help(*message_, &HeartButton->object()));
}

void MainMessage::InboxBtnClick() { PopupManager::WhichPopupOn(SelectPopup::InboxPopup); }

void MainMessage::OnButtonClick_ViewTeam() {
    // The text of an invitation is the team's id, as in showTeam.
    PopupManager::openTeam(message_->Message, translatable("Team has been removed!"));
}

void MainMessage::ClaimCookPassClick() {
    ClaimBtn->interactable = false;
    run(ChatAnswers::claimGift(*message_, &ClaimBtn->object()));
}

void MainMessage::RequestToJoinYesClick() {
    YesBtn->interactable = false;
    run(TeamMembership::accept(*message_));
}
/// The request disappears at once. If the store still has it, it returns with the chat's next change.
void MainMessage::RequestToJoinNoClick() {
    // Holds the message by a pointer of its own. Its removal may refill this row and replace
    // message_, and the reference passed on must outlive that.
    const ChatMessage request = message_;
    TeamMembership::refuse(*request);
    state<CurrentTeam_ChatManager>().RemoveMessage(*request);
}

}  // namespace vantorel
