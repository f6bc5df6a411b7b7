// The popup of the duel: it starts one, shows how it stands, and pays for a won one.
#pragma once
#include "events/rivals/lightning_clash_players.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class LightningClash_PlayerAreaPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(LightningClash_PlayerAreaPopup, PopOpenCloseAnim, players, LossObject, WinObject, stage, winner,
                   Crown, WinLossCircle, WinLossText, QuoteText, PlayBtn, StartBtnText, CoinParent, RewardTag,
                   RewardImage, RewardAmount, clock, _30MinTimerText, searchingOpponent)
    ACTIONS(PlayBtnClick, ClosePlayerAreaPopup)

    Ref<LightningClashPlayers> players;
    Ref<Object> LossObject, WinObject;  // both players face to face, and the result
    Ref<Image> stage;                   // behind the result
    Ref<LightningClashPlayer> winner;   // the player in the result
    Ref<Object> Crown;
    Ref<Image> WinLossCircle;
    Ref<Text> WinLossText, QuoteText;
    Ref<Object> PlayBtn;
    Ref<Text> StartBtnText;
    Ref<Object> CoinParent;  // the price on the button
    Ref<Object> RewardTag;
    Ref<Image> RewardImage;
    Ref<Text> RewardAmount;
    Ref<Object> clock;  // the time left in the duel
    Ref<Text> _30MinTimerText;
    Ref<Object> searchingOpponent;

    void PlayBtnClick();
    /// Ends a duel that is over, and first collects its prize. A running duel leads on to the next level.
    void ClosePlayerAreaPopup();

    void onOpening() override;
    void onClosed() override;

private:
    static LightningClash& clash();
    void SetEventState();
    void showTimeLeft();
    void showResult(const LightningClashUsersClass&, bool isWon);
    void Start();
    Routine Start_30Min_Timer();
    Routine OpponentProfileChanger();

    OnlineEventState shown_ = OnlineEventState::NotActivate;
    bool isCollecting_ = false;
};

}  // namespace vantorel
