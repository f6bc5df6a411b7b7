/*
 * Drives the duel's popup from one remembered state, shown_. SetEventState copies the event's
 * state into it and derives the texts, price, prize, players and result from that. A routine
 * compares shown_ with the event once a second and redraws on a change, while the button acts on
 * shown_, so a tap does what its label said. isCollecting_ holds redraws and taps back from the
 * payout until the popup closes.
 */
#include "events/rivals/lightning_clash_popup.h"

#include "core/game_utilities.h"
#include "core/store/my_db.h"
#include "core/time/base_timer.h"
#include "events/rivals/rival_row.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "progression/map/auto_open_level_panel.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/payout.h"
#include "social/data/team_module_scriptable.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/sound/clips.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(LightningClash_PlayerAreaPopup)

namespace {

constexpr float SliderSeconds = 1.2f;
const PictureName WonCircle{"clash_burst|Red>Green"};
const PictureName LostCircle{"clash_burst"};

// The default covers NotActivate, when there is no duel. The text goes through GetLocalizedString
// before it is shown.
const char* quote(OnlineEventState state) {
    switch (state) {
        case OnlineEventState::Running:
            return translatable("Use More Sprial Than your Oponent To win!");
        case OnlineEventState::Win:
            return translatable("You Won the Duel!");
        case OnlineEventState::Loss:
            return translatable("You Loss the Duel!");
        default:
            return translatable("Find An Opponent And Double Your Coins!");
    }
}

const char* buttonText(OnlineEventState state) {
    switch (state) {
        case OnlineEventState::Running:
            return translatable("Play");
        case OnlineEventState::Win:
            return translatable("Claim");
        case OnlineEventState::Loss:
            return translatable("Continue");
        default:
            return translatable("Start");
    }
}

}  // namespace

// The cast to a reference throws std::bad_cast if the event under this name has another type; it
// can't yield null.
LightningClash& LightningClash_PlayerAreaPopup::clash() {
    return dynamic_cast<LightningClash&>(*timedEvent("LightningClash"));
}

// The flags are reset before the timer starts: a leftover isCollecting_ would stop its redraws,
// and an active searchingOpponent would block the button. SetEventState comes first because the
// timer compares against shown_.
void LightningClash_PlayerAreaPopup::onOpening() {
    isCollecting_ = false;
    if (clash().duel()) clash().wasSeen = true;
    searchingOpponent->setActive(false);
    SetEventState();
    Start_30Min_Timer();
}

// The popup can close while the price still shows, so the hold that SetEventState took on the coin
// balance is given up here.
void LightningClash_PlayerAreaPopup::onClosed() { state<BalancesInView>().coins.drop(*this); }

// ---- what it shows

void LightningClash_PlayerAreaPopup::SetEventState() {
    shown_ = clash().eventState();
    const bool isReady = shown_ == OnlineEventState::NotActivate, isRunning = shown_ == OnlineEventState::Running;
    const bool isOver = !isReady && !isRunning, hasPrice = isReady && clash().costsCoins();
    QuoteText->text = GetLocalizedString(quote(shown_));
    StartBtnText->text = GetLocalizedString(buttonText(shown_));
    CoinParent->setActive(hasPrice);
    constexpr float WidthOfPrice = 220;
    StartBtnText->object().position.x = hasPrice ? -WidthOfPrice / 2 : 0;
    // With a price the text gets 220 narrower (-330 instead of -110) and moves left by half of
    // that, 110. If it is centred on its position, its left edge stays and the room on the right
    // goes to the price.
    StartBtnText->object().size.x = hasPrice ? -WidthOfPrice - 110 : -110;
    if (hasPrice)
        state<BalancesInView>().coins.take(*this);
    else
        state<BalancesInView>().coins.drop(*this);

    // The popup shows the first reward of the prize. front() needs a list that isn't empty.
    const RewardDataType prize = clash().prize().front();
    RewardTag->setActive(shown_ != OnlineEventState::Loss);
    RewardImage->picture = service<RewardCatalogue>().GetRewardSprite(prize.rewardType);
    RewardAmount->text = prize.GetAmountString();

    clock->setActive(isRunning);
    showTimeLeft();
    LossObject->setActive(!isOver);
    WinObject->setActive(isOver);
    // Without a duel there is nothing to dereference, so this branch draws the player alone and a
    // bar at 0 to 0. The other states need duel() to hold one.
    if (isReady) {
        players->current->show(LightningClash::player());
        players->opponent->showNobody();
        players->SetSlider(0, 0, SliderSeconds);
    } else {
        players->show(*clash().duel(), SliderSeconds);
    }
    if (isOver) showResult(*clash().duel(), shown_ == OnlineEventState::Win);
}

// The row called winner holds the player after a loss too. The player's gain comes first: 12
// against 9 reads "12 : 9".
void LightningClash_PlayerAreaPopup::showResult(const LightningClashUsersClass& duel, bool isWon) {
    winner->show(duel.CurrentUser);
    winner->ScoreText->text =
        std::to_string(duel.CurrentUser.gain()) + " : " + std::to_string(duel.OpponentUser.gain());
    Crown->setActive(isWon);
    stage->picture = isWon ? "clash_stage#won" : "clash_stage#lost";
    WinLossCircle->picture = isWon ? WonCircle : LostCircle;
    WinLossText->text = isWon ? GetLocalizedString("WIN") : GetLocalizedString("LOSS");
}

/// Shows the time left every second, and the result as soon as the duel is over.
Routine LightningClash_PlayerAreaPopup::Start_30Min_Timer() {
    for (;; co_await realSeconds(1)) {
        // The payout can change the event's state. Without isCollecting_ the next tick could
        // redraw the popup as something else behind the reward.
        if (clash().eventState() != shown_ && !isCollecting_) SetEventState();
        showTimeLeft();
    }
}

void LightningClash_PlayerAreaPopup::showTimeLeft() {
    if (shown_ == OnlineEventState::Running)
        _30MinTimerText->text = BaseTimer::text(clash().end() - GameUtilities::Now());
}

/// Faces flicker by until the opponent is found.
Routine LightningClash_PlayerAreaPopup::OpponentProfileChanger() {
    // Twelve faces at 0.1 seconds take about 1.2 seconds, as long as the bar moves with
    // SliderSeconds.
    constexpr int Faces = 12;
    constexpr double SecondsForAFace = .1;
    // A copy, because the routine pauses between faces and the duel may change or go meanwhile.
    const Rival opponent = clash().duel()->OpponentUser;
    const TeamModuleScriptable& pictures = socialScreens();
    searchingOpponent->setActive(true);
    Rival face = opponent;
    face.DisplayName = "...";
    for (int i = 0; i < Faces; i++) {
        face.Avtar = game().random.range(1, int(pictures.AvtarSpritePicList.size()));
        face.Frame = game().random.range(0, int(pictures.AvtarFrameList.size()));
        players->opponent->show(face);
        co_await realSeconds(SecondsForAFace);
    }
    searchingOpponent->setActive(false);
    players->opponent->show(opponent);
    punch(*players->opponent, players->opponent->portrait->object().scale, {.25f, .25f}, .5f, 4).realTime();
    SoundManager::PlayGameplayAudios(Clips::UI_OJECT_ADD_SPARKLE);
}

// ---- what it does

void LightningClash_PlayerAreaPopup::PlayBtnClick() {
    if (searchingOpponent->active()) return;  // the second tap of a double tap on "Start"
    if (shown_ == OnlineEventState::NotActivate)
        Start();
    else
        ClosePlayerAreaPopup();
}

void LightningClash_PlayerAreaPopup::Start() {
    if (!clash().isRunning()) return ToastMessageController::ShowToastMessage("Event has been finished!");
    // Read before start(), after which the answer may differ; showSpent below needs the old one.
    const bool isPaid = clash().costsCoins();
    if (isPaid && MyDB::GetRewardData(RewardType::Coin) < LightningClash::Price)
        return ToastMessageController::ShowToastMessage("You don't have enough coins!");
    if (!clash().start()) return;
    if (isPaid) service<RewardShow>().showSpent(RewardType::Coin, *PlayBtn);
    // SetEventState already draws the real opponent. The routine must come after it to cover that
    // row with changing faces.
    SetEventState();
    OpponentProfileChanger();
}

void LightningClash_PlayerAreaPopup::ClosePlayerAreaPopup() {
    if (isCollecting_) return;
    if (clash().eventState() != shown_) return SetEventState();  // the duel has just ended: the player sees the result
    const Shown shown =
        clash().collect({.header = "LightningClash Event Rewards!", .box = RewardBoxType::None, .allowDouble = false});
    // A null result means that nothing was collected, and the code below goes on to give up the
    // duel. Otherwise the popup stays open until the reward has been shown.
    if (shown) {
        isCollecting_ = true;
        return shown->listen(*this, [this] { ClosePanel(); });
    }
    clash().giveUp();
    ClosePanel();
    // shown_ still holds the state from before giveUp(), so it tells whether the player came from
    // a running duel.
    if (shown_ == OnlineEventState::Running && AutoOpenLevelPanel::instance) AutoOpenLevelPanel::instance->Play();
}

}  // namespace vantorel
