/*
 * Keeps the progress of the running period: caps earned by won levels, chests opened on three
 * boards, and which paid boards are unlocked. All of it lives in one stored record, which methods
 * read afresh through record(), change as a copy and save whole. Starting the event repairs a
 * wrong period end, then LoadData begins a new period or keeps the old one. Opening chests goes
 * from CanCollect through lastDueChest to openChests, which pays and stores together. The merge
 * functions at the top join the records of two devices.
 */
#include "events/solo/fortune/varu_fortune_event.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "core/time/global_timer_script.h"
#include "core/time/server_time_check_controller.h"
#include "engine/assets/resource.h"
#include "events/framework/event_reports.h"
#include "events/framework/event_strip.h"
#include "events/framework/events_index_generator_on_customer.h"
#include "events/framework/period_purchase.h"
#include "events/framework/save_common_event_data.h"
#include "events/solo/fortune/chef_fortune_keys.h"
#include "events/solo/fortune/varu_fortune_panel_handler.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "progression/ending/level_won.h"
#include "records/players/published_field.h"
#include "social/data/social_signals.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {
namespace {

using Keys = ChefFortuneKeys;
using enum SidePanels;

constexpr SidePanels AllBoards[] = {MainPanel, Booster, Gem};
// The merge and the check on this device use the same limit, so that they judge a period's end
// alike.
constexpr Span LongestWindow = Span::days(31);

struct VaruFortuneBoards {
    std::vector<VaruFortuneBoard> boards;
    RECORD(VaruFortuneBoards, boards)
};

// The main board's length stands for all boards, so the others need as many chests.
int chestCount() { return int(VaruFortuneEvent::board(MainPanel).chests.size()); }

// A missing or unreadable record counts as a blank one, so a merge can go on with the other side's
// values.
VaruFortuneData recordIn(const Data& stored) {
    try {
        return stored.isText() ? fromJson<VaruFortuneData>(stored.text()) : VaruFortuneData();
    } catch (const DataError&) {
        return {};
    }
}

/// A board that was bought on one device is open on all. The device that has opened more chests has the right caps.
Data furtherRecord(const Data& a, const Data& b) {
    // With only one record there is nothing to combine, and it is taken as it is.
    if (a.isNull() || b.isNull()) return a.isNull() ? b : a;
    const VaruFortuneData first = recordIn(a), second = recordIn(b);
    const auto progress = [](const VaruFortuneData& record) {
        // Pairs compare by their first part, so caps matter only between equal chest counts: 5
        // chests with 0 caps are ahead of 4 chests with 60. Adding the caps, or taking the higher
        // number, would bring back caps that were already spent.
        return std::pair(record.opened(MainPanel) + record.opened(Booster) + record.opened(Gem), record.CapCounter);
    };
    VaruFortuneData both = progress(first) < progress(second) ? second : first;
    // Each board keeps its own maximum. From 3, 1, 0 and 2, 2, 1 the result is 3, 2, 1, with the
    // caps of the second record, whose total is 5 against 4.
    for (const SidePanels each : AllBoards) both.setOpened(each, std::max(first.opened(each), second.opened(each)));
    both.BoosterBuy = first.BoosterBuy || second.BoosterBuy;
    both.GemBuy = first.GemBuy || second.GemBuy;
    // The dates are compared as text, so an empty one gives way to one that is set.
    both.StartDate = std::max(first.StartDate, second.StartDate);
    return toJson(both);
}

// Declared ahead because Period needs both functions, while their bodies read the published fields
// that are defined after it.
int64_t periodEnd(const Data::Map&);
Data::Map mergeRuns(const Data::Map&, const Data::Map&);

const PublishedGroup Period = ofPeriod(periodEnd, mergeRuns);
const PublishedRules LaterEnd{.merges = laterEnd, .group = &Period};
const Published<std::string> publishedPeriod(Keys::VaruFortuneEventBoardLastSetDate, LaterEnd);
const Published<std::string> publishedEnd(Keys::StartDateForVaruFortuneEvent, LaterEnd);
const Published<std::string> publishedStatus(Keys::IsCurretlyRunningVaruFortuneEvent, LaterEnd);  // "Yes", or else "No"
const Published<std::string> publishedRecord(Keys::VaruFortuneData, {.merges = furtherRecord, .group = &Period});

/// Earlier versions of the game publish only the end of the countdown, which is the same to a few seconds.
int64_t periodEnd(const Data::Map& values) {
    const Date end = GlobalTimerScript::endIn(publishedEnd.of(values));
    const Date period = Date::parse(publishedPeriod.of(values)).value_or(Date{});
    // Adding twelve hours before cutting to midnight rounds to the nearest midnight: 23:59:57
    // becomes the midnight that follows, and 00:00:03 the one just passed. So countdowns that
    // differ by seconds give the same period.
    return ServerTimeCheckController::endOfBegun(std::max(period, (end + Span::hours(12)).midnight()), LongestWindow);
}

/// The run ends early when all chests are open, maybe some on each device.
Data::Map mergeRuns(const Data::Map& a, const Data::Map& b) {
    Data::Map both = mergeEach(a, b);
    // This looks at the merged record, not at either side: one device may have finished two boards
    // and the other the third. The fields must therefore be merged first.
    const VaruFortuneData record = recordIn(both[publishedRecord.key]);
    if (std::ranges::all_of(AllBoards, [&](SidePanels board) { return record.opened(board) >= chestCount(); })) {
        // The status and the end change together, or the merged run would be marked as over but
        // still carry a countdown.
        both[publishedStatus.key] = "No";
        both.erase(publishedEnd.key);
    }
    return both;
}

void SaveToPlayerPref(const VaruFortuneData& record) {
    SaveCommonEventData::SaveData(Keys::VaruFortuneData, record);
    DebugClass::DebugMessageWithColor("SaveToPlayerPref=> " + SPrefs::GetString(Keys::VaruFortuneData), "red");
}

EventReports reportsOf(SidePanels board) {
    // The start key is shared by all boards, while the completion key gets the board's name.
    return {.feature = ByteBrewEventsHeader::VaruFortune,
            .start = {Keys::VaruFortuneStartKey, ReportPeriod::Week},
            .completion = {Keys::VaruFortuneCompleteKey + nameOf(board), ReportPeriod::Week}};
}

VaruFortuneEvent* theEvent() { return state<StartChecks>().find<VaruFortuneEvent>(); }

}  // namespace

int VaruFortuneData::opened(SidePanels board) const {
    // A value other than Booster or Gem means the main board, here and in the two methods below.
    return board == Booster ? ChestBoosterCounter : board == Gem ? ChestSpoonCounter : ChestMainCounter;
}
void VaruFortuneData::setOpened(SidePanels board, int chests) {
    (board == Booster ? ChestBoosterCounter : board == Gem ? ChestSpoonCounter : ChestMainCounter) = chests;
}
bool VaruFortuneData::isUnlocked(SidePanels board) const {
    return board == Booster ? BoosterBuy : board == Gem ? GemBuy : true;
}

VaruFortuneEvent::VaruFortuneEvent()
    : TruckEvent("VaruFortune", {.EventDateKey = Keys::StartDateForVaruFortuneEvent,
                                 .EventActiveStateKey = Keys::IsCurretlyRunningVaruFortuneEvent,
                                 .EventFreshUnlockedKey = Keys::VaruFortuneEventFreshUnlockedKey}) {
    auto& icons = state<EventsIndexGeneratorOnCustomer>();
    icons.add({.event = "VaruFortune", .isRunning = [this] { return isOn(); }, .pictures = {"icon_chef_cap"}});
    const auto earned = [&icons] { return icons.collected("VaruFortune").front(); };
    state<LevelWon>().add(LevelWonPlace::VaruFortune, *this, [this, earned](const WonLevel&) {
        // Caps won while no run is on are not counted.
        if (!isOn()) return;
        VaruFortuneData next = record();
        next.CapCounter += earned();
        SaveToPlayerPref(next);
    });
    state<EventStrip>().add(EventStripPlace::VaruFortune, *this, [this, earned](Object& strip, const WonLevel& won) {
        // The strip is stricter than the count above: caps of a level that isn't ordinary are
        // added to the record without being shown here.
        if (isOn() && won.isOrdinary() && earned() > 0) showInStrip(strip, "icon_chef_cap", earned());
    });
}

// ---- the period

void VaruFortuneEvent::StartThisEvent() {
    // The repair comes first, because LoadData decides by the stored period end whether to keep
    // the chests.
    endWrongPeriod();
    TruckEvent::StartThisEvent();
    if (isOn()) LoadData();
}

void VaruFortuneEvent::begun() {
    // Read before the base call, since a timer that runs afterwards doesn't tell a restored run
    // from a new one.
    const bool isRestored = EventTimer.isRunning();  // the player goes on with a run from another device
    TruckEvent::begun();
    // LoadData takes a missing period end for a finished period and would reset the restored
    // chests, so the end is stored before it runs.
    if (isRestored && !SPrefs::HasKey(Keys::VaruFortuneEventBoardLastSetDate)) storePeriodEnd();
    if (EventTimer.isRunning()) LoadData();
}

/// A period ends with the window in which it began.
void VaruFortuneEvent::storePeriodEnd() const {
    // Call this only while the timer has a window, because its end is read directly.
    SPrefs::SetString(Keys::VaruFortuneEventBoardLastSetDate, timer().window()->end.text());
}

/// A device whose clock was ahead may have begun a period of a later year. What the player has in it counts for this
/// window, or else for the last one.
void VaruFortuneEvent::endWrongPeriod() const {
    // A date that is missing or unreadable becomes the default Date, so the other one decides.
    const Date period = Date::parse(SPrefs::GetString(Keys::VaruFortuneEventBoardLastSetDate)).value_or(Date{}),
               run = GlobalTimerScript::endIn(SPrefs::GetString(Keys::StartDateForVaruFortuneEvent)),
               end = std::max(period, run);
    // An end that comes back unchanged is plausible, and nothing is rewritten.
    if (ServerTimeCheckController::endOfBegun(end, LongestWindow) == end.ticks) return;
    const auto window = timer().window();
    // Without a window the end becomes the present moment. CheckIsEndOrNewStart then finds the
    // period over, and the next LoadData begins a new one.
    const Date right = window ? window->end : GameUtilities::Now();
    SPrefs::transaction([&] {
        SPrefs::SetString(Keys::VaruFortuneEventBoardLastSetDate, right.text());
        // The countdown is corrected only if one was stored, so that this repair doesn't give an
        // end to a run that has none.
        if (run != Date{}) GlobalTimerScript::SetTimer(Keys::StartDateForVaruFortuneEvent, right);
    });
}

// A missing end counts as over, and so does one that equals the present moment. Unreadable text is
// deleted and also starts a new period.
bool VaruFortuneEvent::CheckIsEndOrNewStart() {
    if (!SPrefs::HasKey(Keys::VaruFortuneEventBoardLastSetDate)) return true;
    const std::string stored = SPrefs::GetString(Keys::VaruFortuneEventBoardLastSetDate);
    if (const auto end = Date::parse(stored)) return *end <= GameUtilities::Now();
    DebugClass::DebugErrorMessage("CheckIsPreviosMonthBoard: " + stored + " is no date");
    SPrefs::DeleteKey(Keys::VaruFortuneEventBoardLastSetDate);
    return true;
}

// Caps and opened chests go back to zero. A paid board starts unlocked only if a prepaid period
// could be taken for it. Storing the new end is essential: without it the next LoadData would find
// the old period over and reset again.
void VaruFortuneEvent::ResetDatas() const {
    VaruFortuneData fresh;
    fresh.BoosterBuy = takePrepaidPeriod(board(Booster).product);
    fresh.GemBuy = takePrepaidPeriod(board(Gem).product);
    SaveToPlayerPref(fresh);
    storePeriodEnd();
    SPrefs::SetBool(Keys::VaruFortuneIntroductionDue, true);
}

/// Begins a new period when the last one is over, and replaces a record that is missing or can't be read.
void VaruFortuneEvent::LoadData() const {
    SPrefs::transaction([&] {
        if (CheckIsEndOrNewStart()) {
            // The old period's completion is reported before its record is replaced.
            for (const SidePanels each : AllBoards) CompletEvent(each);
            ResetDatas();
        }
        record();  // deletes one that can't be read
        // After a reset the new record exists and this returns. The call above must come first,
        // since an unreadable record would otherwise still count as data and never be replaced.
        if (SaveCommonEventData::HasData(Keys::VaruFortuneData)) return;
        // Only the record is made anew here. The period's end stays, so the run goes on with zero
        // caps and chests.
        SaveToPlayerPref({.StartDate = GameUtilities::Now().text()});
        SPrefs::SetBool(Keys::VaruFortuneIntroductionDue, true);
    });
}

void VaruFortuneEvent::completed() {
    for (const SidePanels each : {MainPanel, Gem, Booster}) CompletEvent(each);
}

void VaruFortuneEvent::open() {
    // The popup reads this flag as it opens, so it must be cleared before the base call.
    introduce();
    TruckEvent::open();
}

void VaruFortuneEvent::tap() {
    // This calls the base method and not open(), which would clear the flag and skip the
    // introduction. When the button isn't shown, no action is passed.
    timer().UnlockedBtnClick(isShown() ? std::function<void()>([this] { TruckEvent::open(); }) : nullptr);
}

bool VaruFortuneEvent::isIntroductionDue() { return SPrefs::GetBool(Keys::VaruFortuneIntroductionDue); }
void VaruFortuneEvent::introduce() { SPrefs::DeleteKey(Keys::VaruFortuneIntroductionDue); }

// ---- the boards

/// The player's document can replace the record, so its numbers may be anything.
VaruFortuneData VaruFortuneEvent::record() {
    auto stored = SaveCommonEventData::GetData<VaruFortuneData>(Keys::VaruFortuneData);
    // Negative caps become 0, but there is no upper limit, since a player may save up more than a
    // chest costs. Chest counts are held within the board: with seven chests, 12 becomes 7.
    stored.CapCounter = std::max(stored.CapCounter, 0);
    for (const SidePanels each : AllBoards) stored.setOpened(each, std::clamp(stored.opened(each), 0, chestCount()));
    return stored;
}

/// A settings sheet replaces the chests that it names.
VaruFortuneBoard VaruFortuneEvent::board(SidePanels panel) {
    const auto& boards = resource<VaruFortuneBoards>("events/solo/fortune").boards;
    // Works on a copy, so the loaded resource keeps its built-in chests. The resource must have an
    // entry for each panel, because the result of the search is used directly.
    VaruFortuneBoard found = *std::ranges::find(boards, panel, &VaruFortuneBoard::panel);
    const auto* sheet =
        ABTestingEventsHelper::getWholeEventData<VaruFortuneEvent_GoogleSheet>(EventCalenderName::VaruFortune);
    // The sheet below changes the price and rewards of a chest. The header and product stay, and
    // chest numbers outside the board are skipped.
    if (!sheet) return found;
    for (const VaruFortuneType& replaced : sheet->list)
        for (const ChestHolder& chest : replaced.list)
            if (replaced.type == panel && chest.ChestNo >= 0 && chest.ChestNo < std::ssize(found.chests))
                found.chests[size_t(chest.ChestNo)] = {chest.TargetCapCount, chest.list};
    return found;
}

int VaruFortuneEvent::GetCapNeededAsPerChestCounter(SidePanels panel, int chest) {
    constexpr int BuiltIn[] = {15, 30, 45, 75, 90, 120, 150}, Otherwise = 500;
    const std::vector<VaruFortuneChest> chests = board(panel).chests;
    // A price on the board wins if it is above 0. Otherwise the table applies, counted from 0:
    // chest 3 costs 75, and chest 7, past the table's end, costs 500.
    if (chest >= 0 && chest < std::ssize(chests) && chests[size_t(chest)].TargetCapCount > 0)
        return chests[size_t(chest)].TargetCapCount;
    return chest >= 0 && chest < std::ssize(BuiltIn) ? BuiltIn[chest] : Otherwise;
}

bool VaruFortuneEvent::IsCurrentPanelRewardsCollected(SidePanels board) {
    return record().opened(board) >= chestCount();
}
bool VaruFortuneEvent::IsAllRewardCollected() { return std::ranges::all_of(AllBoards, IsCurrentPanelRewardsCollected); }

bool VaruFortuneEvent::CanCollect(SidePanels board) const {
    constexpr int OpenedForFree = 7;  // a longer board doesn't catch up beyond this chest without caps
    const VaruFortuneData now = record();
    const int opened = now.opened(board);
    // The price is that of the chest at the front of all boards, not of this board's own next one.
    // A board with 1 chest open while the front is 3 can go on without caps, but a board at the
    // front needs the price of chest 3.
    const bool hasCaps = now.CapCounter >= target(board);
    return isOn() && !NewAlertPopupController::CheckServerTimeIsMisMatched() && opened < chestCount() &&
           (hasCaps || (opened < now.front() && opened < OpenedForFree));
}

int VaruFortuneEvent::lastDueChest(SidePanels board) const {
    const VaruFortuneData now = record();
    if (!now.isUnlocked(board) || !CanCollect(board)) return -1;
    const bool hasCaps = now.CapCounter >= target(board);
    // Take a board with 1 chest open while the front is 3. Without caps it opens chests 1 and 2,
    // up to where the others are. With enough caps it also opens chest 3 and becomes the new
    // front. The outer limit keeps the index on the board when the front has reached the end.
    return std::min(hasCaps ? now.front() : now.front() - 1, chestCount() - 1);
}

bool VaruFortuneEvent::hasPrize() const {
    return std::ranges::any_of(AllBoards, [this](SidePanels board) { return canOpenChests(board); });
}

float VaruFortuneEvent::rim() const {
    // The bar is measured against the main board's price: 15 caps of 30 fill half of it.
    return isOn() ? std::min(float(record().CapCounter) / float(target(MainPanel)), 1.f) : 0;
}

std::optional<VaruFortuneEvent::Opened> VaruFortuneEvent::openChests(SidePanels panel) {
    VaruFortuneData next = record();
    // The number of open chests is also the index of the first closed one.
    Opened opened{.first = next.opened(panel), .last = lastDueChest(panel)};
    if (opened.last < 0) return {};
    const VaruFortuneBoard played = board(panel);
    // target() reads the stored record, so this must be settled before the new one is saved.
    const bool hasCaps = next.CapCounter >= target(panel);
    // The index of the last chest becomes a count again. One payment moves the front for all
    // boards: the others are then behind and catch up without caps. Caps are kept after such a
    // catch-up, and when the front reaches the end.
    next.setOpened(panel, opened.last + 1);
    // All caps are spent, also those that the chest didn't need.
    if (hasCaps && next.front() < chestCount()) next.CapCounter = 0;

    // Returns a reference into played, which must live until the last report below. Calling
    // board() here instead would refer to a temporary.
    const auto rewardsOf = [&](int chest) -> const auto& { return played.chests.at(size_t(chest)).rewards; };
    std::vector<RewardDataType> rewards;
    for (int chest = opened.first; chest <= opened.last; chest++)
        rewards.insert(rewards.end(), rewardsOf(chest).begin(), rewardsOf(chest).end());
    // The new record goes to the payout as a callback, together with the rewards that it accounts
    // for, instead of being saved separately.
    opened.rewards =
        claimWithoutShowing({.header = played.header, .box = RewardBoxType::None, .allowDouble = false}, rewards, [&] {
            // Saved first, because the test on the next line reads the stored record.
            SaveToPlayerPref(next);
            if (IsAllRewardCollected()) EventTimer.TurnOffTimerAndReset();
        });
    for (int chest = opened.first; chest <= opened.last; chest++) CollectTargetEvent(panel, chest, rewardsOf(chest));
    if (IsAllRewardCollected()) CompletEvent(panel);
    return opened;
}

bool VaruFortuneEvent::SetBuyData(SidePanels board) {
    VaruFortuneData next = record();
    // The main board counts as unlocked and is turned away here, so the choice below is between
    // the two paid boards.
    if (!isOn() || next.isUnlocked(board)) return false;
    (board == Gem ? next.GemBuy : next.BoosterBuy) = true;
    SaveToPlayerPref(next);
    // Raised after saving, since listeners redraw from the stored record.
    changed.raise();
    return true;
}

void VaruFortuneEvent::TestButton(int increaseValue) {
    VaruFortuneData next = record();
    // The test comes before the addition, so the sum may pass the price: 70 of 75 plus 20 gives
    // 90.
    if (!CheckQNL_STORE::CheckIsTester() || next.CapCounter >= target(MainPanel)) return;
    next.CapCounter += increaseValue;
    SaveToPlayerPref(next);
}

// ---- its reports. Only the main board has a completion and targets.

void VaruFortuneEvent::StartEvent() { reportsOf(MainPanel).started(); }

void VaruFortuneEvent::CompletEvent(SidePanels board) {
    if (board == MainPanel) reportsOf(board).completed({.Target = nameOf(board) + "_Completed"});
}

void VaruFortuneEvent::CollectTargetEvent(SidePanels board, int chest, const std::vector<RewardDataType>& rewards) {
    if (board == MainPanel) reportsOf(board).paid(nameOf(board) + "_Target_" + std::to_string(chest), rewards);
}

void startVaruFortune() {
    // The chests of the player who uses this device now come with the player's document.
    state<SocialSignals>().playerChanged.listen([](const std::string&, const std::string&) {
        if (!SaveCommonEventData::HasData(Keys::VaruFortuneData)) return;
        const VaruFortuneData last = VaruFortuneEvent::record();
        // Purchases and the start date stay, while caps and chests go to zero. Any progress left
        // here could win in furtherRecord, which takes the higher counts, and so pass to the next
        // player.
        SaveToPlayerPref({.StartDate = last.StartDate, .GemBuy = last.GemBuy, .BoosterBuy = last.BoosterBuy});
    });
    // The main board has no product to sell. The callbacks copy the board, because they outlive
    // the loop.
    for (const SidePanels board : {Booster, Gem})
        sellForPeriods(
            {.product = VaruFortuneEvent::board(board).product,
             .isUnlocked = [board] { return theEvent()->isOn() && VaruFortuneEvent::record().isUnlocked(board); },
             .unlock = [board] { return theEvent()->SetBuyData(board); }});
    state<AutoOpenOffers>().add(AutoOpenOfferType::VARU_FORTUNE, {.wanted = [] {
                                    // CanCollect is enough here, although it ignores locks,
                                    // because the main board is never locked. Without the popup
                                    // nothing is offered.
                                    const bool isWanted =
                                        theEvent()->CanCollect(MainPanel) && hasPopup<VaruFortunePanelHandler>();
                                    return isWanted ? &getPopup<VaruFortunePanelHandler>() : nullptr;
                                }});
}

}  // namespace vantorel
