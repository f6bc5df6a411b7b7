// A duel of half an hour against one rival: who wins more levels? The first duel in each window is free.
#pragma once
#include <optional>

#include "events/framework/timed_event.h"
#include "events/rivals/rival_event.h"

namespace vantorel {

/// A duel as the save has it. Both rows earn one point for a level.
struct LightningClashUsersClass {
    int64_t StartDate = 0;
    int64_t End30MinTime = 0;  // in ticks; 0 when no duel is running or waits for its result
    int TotalMinutes = 0;
    bool IsClaimed = false;
    Rival CurrentUser, OpponentUser;
    int PlayTimeAtStartTime = 0, BaseTime = 0;  // as in RivalGroup
    RECORD(LightningClashUsersClass, StartDate, End30MinTime, TotalMinutes, IsClaimed, CurrentUser, OpponentUser,
           PlayTimeAtStartTime, BaseTime)
};

class LightningClash : public TimedEvent {
public:
    static constexpr int Price = 500;  // coins for each further duel

    LightningClash() : TimedEvent("LightningClash") {}
    std::string popup() const override { return "events/rivals/lightning_clash"; }
    /// Who has won every level can't score, and would pay for nothing.
    bool canRun() const override;
    /// A result that the window's end leaves behind waits for the next window, unless the duel itself went on after it.
    bool hasPrize() const override;
    bool hasResult() const override;
    std::optional<Date> runEnd() const override;
    bool wantsToOpen() const override { return false; }
    void tap() override;

    /// Returns the last duel with both present scores, or nothing before the first one.
    std::optional<LightningClashUsersClass> duel() const;
    static Rival player();  // without a score
    OnlineEventState eventState() const;
    Date end() const;  // of the running duel

    bool costsCoins() const;
    /// Pays the price and starts a duel. Returns false without enough coins, or while another duel lasts.
    bool start();
    /// Pays for a won duel and ends it. Returns null when there is nothing to collect.
    Shown collect(RewardSource);
    /// Ends a lost duel.
    void giveUp();
    std::vector<RewardDataType> prize() const;

    /// The card in a level and the strip after it show only a duel that the player has looked at in this run.
    bool wasSeen = false;

private:
    bool outlastsWindow() const;  // true until the duel's result was seen
    static std::optional<LightningClashUsersClass> stored();
    static void store(const LightningClashUsersClass&);
};

}  // namespace vantorel
