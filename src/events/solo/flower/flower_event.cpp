/*
 * Counts the flowers of won levels and hands out the gifts in order as the total reaches their
 * thresholds. The constructor ties the event to its surroundings: the customer icons count flowers
 * during a level, the strip adds them to the total after a win, and the end of the run clears the
 * progress. The total, the collected marks and the last painted stage live in the save, and the
 * getters read them afresh at each call. CollectGift() is the step that moves a gift from reached
 * to collected.
 */
#include "events/solo/flower/flower_event.h"

#include "core/diagnostics/debug_class.h"
#include "core/session/always_alive_script.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "events/framework/event_reports.h"
#include "events/framework/event_strip.h"
#include "events/framework/events_index_generator_on_customer.h"
#include "events/framework/sheet_targets.h"
#include "events/solo/flower/flower_keys.h"
#include "progression/ending/level_won.h"
#include "rewards/tickets/event_tickets.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using Keys = FlowerKeys;

struct FlowerGifts {
    std::vector<Milestone> gifts;
    RECORD(FlowerGifts, gifts)
};

// The marks go by position: the gift at index 2 has the key's name followed by 2. Reordering the
// gifts during a run would move the marks to other gifts.
std::string collectedKey(size_t gift) { return Keys::IsFlowerGiftCollected + std::to_string(gift); }

/// The first truck's customers have no flowers.
bool isAfterFirstTruck() { return AlwaysAliveScript::instance && AlwaysAliveScript::instance->CurrentTruckIndex > 1; }

EventReports reports() {
    return {.feature = ByteBrewEventsHeader::FlowerEvent,
            .start = {Keys::FlowerStartKey, ReportPeriod::Day},
            .completion = {Keys::FlowerCompleteKey, ReportPeriod::Week},
            .startForgetsCompletion = true};
}

}  // namespace

FlowerEvent::FlowerEvent()
    : TruckEvent("ColorEvent", {.EventDateKey = Keys::StartDateForFlowerEvent,
                                .EventActiveStateKey = Keys::IsCurretlyRunningEventFlower,
                                .EventFreshUnlockedKey = Keys::FlowerEventFreshUnlockedKey}) {
    // The clearing leaves the introduction's key alone, so a later run doesn't introduce the event
    // again.
    EventTimer.OnEventEnd.listen(*this, [this] { ResetFlowerSPrefs(); });
    auto& icons = state<EventsIndexGeneratorOnCustomer>();
    icons.add({.event = "ColorEvent",
               .isRunning = [this] { return isOn() && isAfterFirstTruck(); },
               .pictures = {"icon_flower"}});
    // The callback keeps a reference to the shared icon generator, not to a local copy, so the
    // generator has to live as long as the strip's entry.
    state<EventStrip>().add(EventStripPlace::Flowers, *this, [this, &icons](Object& strip, const WonLevel& won) {
        if (!isOn() || !isAfterFirstTruck() || !won.isOrdinary()) return;
        const int earned = icons.collected("ColorEvent").front();
        addFlowers(earned);
        // A win without flowers gives no ticket, but the strip still shows its 0.
        if (earned > 0) state<EventTickets>().AddTicket(RewardType::Flower);
        showInStrip(strip, {RewardType::Flower, earned});
    });
}

// ---- its state

std::string FlowerEvent::overText() const { return GetLocalizedString("This event is complete! Wait for next truck."); }

int FlowerEvent::flowers() const { return SPrefs::GetInt(Keys::TotalFlowersInDB); }

std::vector<Milestone> FlowerEvent::gifts() const {
    std::vector<Milestone> all =
        withSheet(EventCalenderName::ColorEvent, resource<FlowerGifts>("events/solo/flower").gifts);
    for (size_t i = 0; i < all.size(); i++) all[i].claimed = SPrefs::GetInt(collectedKey(i)) == 1;
    return all;
}

// Flowers are not spent, so one total can reach several gifts. With thresholds 10 and 25 and 30
// flowers, this returns 0, then 1 once the first is collected, then -1. Only the first uncollected
// gift is compared, so a later one can't be taken before it.
int FlowerEvent::claimableGift() const {
    if (!isOn()) return -1;
    const std::vector<Milestone> all = gifts();
    const auto next = std::ranges::find(all, false, &Milestone::claimed);
    return next != all.end() && flowers() >= next->threshold ? int(next - all.begin()) : -1;
}

// The save holds an index and this returns a count: a missing key gives -1 + 1 = 0, and index 2
// gives 3 stages.
int FlowerEvent::paintedStages() const { return SPrefs::GetInt(Keys::IdleStateOfFlowerPlant, -1) + 1; }

// ---- progress

void FlowerEvent::addFlowers(int count) { SPrefs::SetInt(Keys::TotalFlowersInDB, flowers() + count); }

std::shared_ptr<Payout> FlowerEvent::CollectGift() {
    const int gift = claimableGift();
    if (gift < 0) return nullptr;
    const std::vector<Milestone> all = gifts();
    // This refers into the local list, which must therefore stay alive until the rewards are
    // claimed and reported.
    const std::vector<RewardDataType>& rewards = all.at(size_t(gift)).rewards;
    const bool isLast = gift + 1 == int(all.size());
    auto payout =
        claimWithoutShowing({.header = translatable("Color Event Rewards!"), .onEachDevice = true}, rewards, [&] {
            // The mark and the painted stage change together, so the plant always has its colours
            // up to the last collected gift.
            SPrefs::SetInt(collectedKey(size_t(gift)), 1);
            SPrefs::SetInt(Keys::IdleStateOfFlowerPlant, gift);
            if (isLast) EventTimer.TurnOffTimerAndReset();
        });
    // Reports count from 1: the gift at index 0 is Target_1.
    CollectTargetEvent(gift + 1, rewards);
    if (isLast) CompletEvent();
    return payout;
}

void FlowerEvent::ResetFlowerSPrefs() const {
    SPrefs::DeleteKey(Keys::TotalFlowersInDB);
    SPrefs::DeleteKey(Keys::IdleStateOfFlowerPlant);
    // The number of gifts comes from their list and not from the marks, so deleting marks doesn't
    // shorten the loop.
    for (size_t i = 0; i < gifts().size(); i++) SPrefs::DeleteKey(collectedKey(i));
}

// ---- the introduction and the reports

bool FlowerEvent::wasIntroduced() const { return SPrefs::HasKey(Keys::FlowerEventStart); }

void FlowerEvent::introduce() {
    SPrefs::SetString(Keys::FlowerEventStart, "Done");
    CompletEvent();
    StartEvent();
}

void FlowerEvent::TestFlower(int count) {
    if (CheckQNL_STORE::CheckIsTester()) addFlowers(count);
}

void FlowerEvent::TestDeleteKey() {
    if (CheckQNL_STORE::CheckIsTester()) SPrefs::DeleteKey(Keys::FlowerEventStart);
}

void FlowerEvent::StartEvent() { reports().started(); }
void FlowerEvent::CompletEvent() { reports().completed(); }
void FlowerEvent::CollectTargetEvent(int Target, const std::vector<RewardDataType>& rewards) {
    reports().paid("Target_" + std::to_string(Target), rewards);
}

}  // namespace vantorel
