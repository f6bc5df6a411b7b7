#include "shop/treasure/treasure_cycle.h"

#include <algorithm>

#include "core/game_utilities.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/global_timer_script.h"
#include "records/players/published_field.h"
#include "shop/offers/offer_keys.h"
#include "shop/treasure/treasure_boards.h"
#include "shop/treasure/treasure_records.h"

namespace vantorel {
namespace {

SAVE_KEYS(VaruEndlessTreasureEventTimerKey, VaruEndlessTreasureEventStatus, VaruEndlessTreasureEventUnlockedKey)

using State = StaticEndlessTreasureEventTimer::State;

void takeRound(const LBUserDetail&, const std::function<void()>& takeEach);

const PublishedGroup Round{.takes = takeRound};
const Published<std::string> publishedEnd(VaruEndlessTreasureEventTimerKey,
                                          {.takes = ifNotBlank, .publishes = ifSaved, .group = &Round});
const Published<std::string> publishedStatus(VaruEndlessTreasureEventStatus,
                                             {.takes = ifNotBlank, .publishes = ifSaved, .group = &Round});
const PublishedRules Claimed{.takes = ifGreater, .group = &Round};
const Published<int> publishedCards[] = {Published<int>(OfferKeys::totalSaleOfferCollectedRewardCount, Claimed),
                                         Published<int>(OfferKeys::totalSpoonTreasureCollectedRewardCount, Claimed),
                                         Published<int>(OfferKeys::totalBoosterTreasureCollectedRewardCount, Claimed)};

/// The claimed cards count only in their own round, and the later round goes on.
void takeRound(const LBUserDetail& published, const std::function<void()>& takeEach) {
    const Date here = GlobalTimerScript::endIn(SPrefs::GetString(VaruEndlessTreasureEventTimerKey)),
               there = GlobalTimerScript::endIn(publishedEnd.of(published)), now = GameUtilities::Now();
    if (here > now && there < here) return;
    if (here <= now && there > now)
        for (const Published<int>& cards : publishedCards) SPrefs::SetInt(cards.saveKey, cards.of(published));
    takeEach();
}

}  // namespace

bool StaticEndlessTreasureEventTimer::IsCurrentRecord() {
    // A round that the player began on another device comes with its countdown alone.
    const Date now = GameUtilities::Now(),
               stored = Date::parse(SPrefs::GetString(OfferKeys::EndlessTreasureEndDate)).value_or(Date{});
    return std::max(stored, now + TimeLeft()).midnight() > now.midnight();
}

State StaticEndlessTreasureEventTimer::GetCurrentState() {
    if (!IsCurrentRecord()) return State::None;
    return enumOf<State>(SPrefs::GetString(VaruEndlessTreasureEventStatus)).value_or(State::None);
}

void StaticEndlessTreasureEventTimer::SetCurrentState(State state) {
    SPrefs::SetString(VaruEndlessTreasureEventStatus, nameOf(state));
}

void StaticEndlessTreasureEventTimer::StartTimer(double minutes) {
    GlobalTimerScript::SetTimer(VaruEndlessTreasureEventTimerKey, minutes);
}

Span StaticEndlessTreasureEventTimer::TimeLeft() {
    return GlobalTimerScript::GetTimer(VaruEndlessTreasureEventTimerKey).left;
}

bool StaticEndlessTreasureEventTimer::IsEventFreshUnlocked() {
    return !SPrefs::HasKey(VaruEndlessTreasureEventUnlockedKey);
}
void StaticEndlessTreasureEventTimer::EventOpenOnce() { SPrefs::SetBool(VaruEndlessTreasureEventUnlockedKey, true); }

void StaticEndlessTreasureEventTimer::StartRound(int days) {
    SetCurrentState(State::Running);
    StartTimer(days * 24. * 60);
    for (const SidePanels board : {SidePanels::MainPanel, SidePanels::Booster, SidePanels::Gem})
        TreasureBoards::SaveCurrenyOfferCount(board, 0);
    SPrefs::DeleteKey(VaruEndlessTreasureEventUnlockedKey);
    SPrefs::SetString(OfferKeys::EndlessTreasureEndDate, (GameUtilities::Now() + Span::days(days)).text());
    TreasureRecords::CompletEvent();
    TreasureRecords::StartEvent();
}

}  // namespace vantorel
