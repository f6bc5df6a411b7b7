/*
 * Runs the rounds of the treasure event and joins the progress of two devices. startRound stores
 * the status, the countdown and the end date, and sets all boards to their first card; the other
 * methods read or change single parts of that. Countdown, status and claimed cards are published
 * as one group, so that mergeRounds can judge them together.
 */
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

// Declared early because Round needs it, while its body uses publishedEnd and boards, which in
// turn refer to Round.
Data::Map mergeRounds(const Data::Map&, const Data::Map&);

const PublishedGroup Round{.merges = mergeRounds};
const Published<std::string> publishedEnd(VaruEndlessTreasureEventTimerKey,
                                          {.merges = laterEnd,
                                           .mostAhead = Span::days(StaticEndlessTreasureEventTimer::LongestRound + 1),
                                           .group = &Round});
const Published<std::string> publishedStatus(VaruEndlessTreasureEventStatus, {.merges = laterEnd, .group = &Round});

/// The claimed cards of a board. Its chain begins anew after the last one.
struct PublishedBoard {
    // The key of the laps is built just as in SaveCurrenyOfferCount; the two have to stay the
    // same.
    explicit PublishedBoard(const std::string& key)
        : laps(OfferKeys::EndlessTreasureLaps + key, {.endsWithPlayer = true, .group = &Round}),
          cards(key, {.endsWithPlayer = true, .group = &Round}) {}
    Published<int> laps, cards;
};
const PublishedBoard boards[] = {PublishedBoard(OfferKeys::totalSaleOfferCollectedRewardCount),
                                 PublishedBoard(OfferKeys::totalSpoonTreasureCollectedRewardCount),
                                 PublishedBoard(OfferKeys::totalBoosterTreasureCollectedRewardCount)};

/// Each device begins its rounds by itself, so two that are running count as one. The claimed cards of an earlier round
/// don't count in a later one.
Data::Map mergeRounds(const Data::Map& a, const Data::Map& b) {
    const Date here = GlobalTimerScript::endIn(publishedEnd.of(a)),
               there = GlobalTimerScript::endIn(publishedEnd.of(b));
    // If one round is over, the side that ends later is taken whole. On day 10, an end on day 12
    // beats one on day 8, whereas ends on days 11 and 12 are merged below.
    if (here != there && std::min(here, there) <= GameUtilities::Now()) return here < there ? b : a;
    Data::Map both = mergeEach(a, b);
    for (const PublishedBoard& board : boards) {
        // Takes laps and cards from the same side. Merged singly, lap 2 with card 1 and lap 1 with
        // card 8 could become lap 2 with card 8, which nobody has reached.
        const Data::Map& ahead = further(a, b, {&board.laps, &board.cards});
        both[board.laps.key] = board.laps.of(ahead);
        both[board.cards.key] = board.cards.of(ahead);
    }
    return both;
}

}  // namespace

bool StaticEndlessTreasureEventTimer::IsCurrentRecord() {
    // A round that the player began on another device comes with its countdown alone.
    const Date now = GameUtilities::Now(),
               stored = Date::parse(SPrefs::GetString(OfferKeys::EndlessTreasureEndDate)).value_or(Date{});
    // Compares days, not hours: a round that ends later today no longer counts, one that ends
    // early tomorrow does. Without a stored date, the countdown decides.
    return std::max(stored, now + timeLeft()).midnight() > now.midnight();
}

State StaticEndlessTreasureEventTimer::GetCurrentState() {
    // The saved status may still say Running after the end, so the date is asked first.
    if (!IsCurrentRecord()) return State::None;
    return enumOf<State>(SPrefs::GetString(VaruEndlessTreasureEventStatus)).value_or(State::None);
}

void StaticEndlessTreasureEventTimer::SetCurrentState(State state) {
    SPrefs::SetString(VaruEndlessTreasureEventStatus, nameOf(state));
}

void StaticEndlessTreasureEventTimer::StartTimer(double minutes) {
    GlobalTimerScript::SetTimer(VaruEndlessTreasureEventTimerKey, minutes);
}

Span StaticEndlessTreasureEventTimer::timeLeft() {
    return GlobalTimerScript::GetTimer(VaruEndlessTreasureEventTimerKey).left;
}

bool StaticEndlessTreasureEventTimer::IsEventFreshUnlocked() {
    // The key is missing until the screen opens, and startRound removes it again for the next
    // round.
    return !SPrefs::HasKey(VaruEndlessTreasureEventUnlockedKey);
}
void StaticEndlessTreasureEventTimer::EventOpenOnce() { SPrefs::SetBool(VaruEndlessTreasureEventUnlockedKey, true); }

void StaticEndlessTreasureEventTimer::startRound(int days) {
    SetCurrentState(State::Running);
    StartTimer(days * 24. * 60);
    // A board in the middle of its chain gains a lap here, which puts its new start ahead of the
    // old cards in a merge.
    for (const SidePanels board : {SidePanels::MainPanel, SidePanels::Booster, SidePanels::Gem})
        TreasureBoards::SaveCurrenyOfferCount(board, 0);
    SPrefs::DeleteKey(VaruEndlessTreasureEventUnlockedKey);
    SPrefs::SetString(OfferKeys::EndlessTreasureEndDate, (GameUtilities::Now() + Span::days(days)).text());
    TreasureRecords::CompletEvent();
    TreasureRecords::StartEvent();
}

}  // namespace vantorel
