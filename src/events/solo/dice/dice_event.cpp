/*
 * Runs the dice event: it hands out spoons, loads or lays the board, and turns a roll into stored
 * rewards. A run begins with begun, which resets the spoons, and prepare, which makes the chest
 * and loads the board; rolls need both. A roll goes through move, which stores price, board and
 * rewards in one transaction and returns a Roll for the popup to play afterwards. The spoon count
 * lives in the save, while the chest and the count of blank rolls are held in memory.
 */
#include "events/solo/dice/dice_event.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "events/framework/event_reports.h"
#include "events/framework/event_strip.h"
#include "events/framework/event_ui_button.h"
#include "events/solo/dice/bought_spoons.h"
#include "events/solo/dice/dice_keys.h"
#include "progression/ending/level_won.h"
#include "progression/keys/truck_unlock.h"
#include "rewards/tickets/event_tickets.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using Keys = DiceKeys;

constexpr int SpoonsAtTheStart = 30;
constexpr const char* NoBoard = "null";  // as JSON
const EventReports Reports{.feature = ByteBrewEventsHeader::DiceEvent,
                           .start = {{}, ReportPeriod::None},
                           .completion = {{}, ReportPeriod::None}};

/// A board lasts for one month of the calendar.
bool CheckIsCurrentMonthBoard() {
    if (!SPrefs::HasKey(Keys::DiceEventBoardLastSetDate)) return false;
    const std::string stored = SPrefs::GetString(Keys::DiceEventBoardLastSetDate);
    const auto laid = Date::parse(stored);
    const Date now = GameUtilities::Now();
    // The year is compared too, or a board from the same month a year ago would pass. A board laid
    // on the last day of a month is out of date the next day.
    if (laid) return laid->month() == now.month() && laid->year() == now.year();
    DebugClass::DebugErrorMessage("CheckIsPreviosMonthBoard: " + stored + " is no date");
    SPrefs::DeleteKey(Keys::DiceEventBoardLastSetDate);
    return false;
}

// The coins are drawn here, so the result is kept in chest_: the player can look at it beforehand
// and must be paid the same amount.
std::vector<RewardDataType> makeChest() {
    using enum RewardType;
    constexpr int LeastCoins = 100, MostCoins = 200;
    return {{Diamond, 5},    {Coin, game().random.range(LeastCoins, MostCoins + 1)},
            {TwoXCoin, 1},   {MagicBooster, 1},
            {InstaServe, 1}, {NoBurn, 1},
            {InstaCook, 1},  {AutoServeBooster, 1}};
}

void addToSpoons(int amount) {
    // The count stops at 0, and a change of 0, such as the price of a test roll, writes nothing.
    if (amount != 0) SPrefs::SetInt(Keys::DiceSpoonCount, std::max(DiceEvent::spoons() + amount, 0));
}

}  // namespace

DiceEvent::DiceEvent()
    : TruckEvent("Dice", {.EventDateKey = Keys::StartDateForDiceEvent,
                          .EventActiveStateKey = Keys::IsCurretlyRunningEventDice,
                          .EventFreshUnlockedKey = Keys::DiceEventFreshUnlockedKey}) {
    state<EventStrip>().add(EventStripPlace::Dice, *this, [this](Object& strip, const WonLevel& won) {
        // A won level earns its spoon only while the event is on and the level is an ordinary one.
        if (!isOn() || !won.isOrdinary()) return;
        addToSpoons(1);
        state<EventTickets>().AddTicket(RewardType::Spoon);
        showInStrip(strip, {RewardType::Spoon, 1});
    });
}

bool DiceEvent::wantsToOpen() const { return isOn() && EventTimer.IsEventFreshUnlocked() && !CheckForNewTruckUnlock(); }

void DiceEvent::begun() {
    TruckEvent::begun();
    if (!EventTimer.isRunning()) return;
    // The result is dropped on purpose. The count is set afresh and then gets all the bought
    // spoons that are left, so a change still pending would be added a second time by updateOnMap.
    // With 12 left, a run begins with 30 + 12 = 42.
    BoughtSpoons::takeChange();
    EventInitialized();
    addToSpoons(BoughtSpoons::left());
    prepare();
}

void DiceEvent::EventInitialized() {
    // The count is set and not raised, so earned spoons from an earlier run don't carry over.
    // Bought ones have to be added after this call.
    SPrefs::SetInt(Keys::DiceSpoonCount, SpoonsAtTheStart);
    SPrefs::SetString(Keys::DiceEventBoardData, "");
}

void DiceEvent::StartThisEvent() {
    TruckEvent::StartThisEvent();
    if (isOn()) prepare();
    // The child is looked up first, so a second start doesn't put another counter on the same
    // button.
    if (!button() || button()->object().find("Spoons")) return;
    create("events/dice/button_spoons", button()->object());
    updateOnMap();
}

void DiceEvent::updateOnMap() {
    TruckEvent::updateOnMap();
    // Outside a run the change is left untaken.
    if (isOn()) addToSpoons(BoughtSpoons::takeChange());
    Object* shown = button() ? button()->object().find("Spoons") : nullptr;
    if (!shown) return;
    shown->setActive(isOn());
    shown->need("Count").need<Text>().text = spoonText();
}

void DiceEvent::prepare() {
    chest_ = makeChest();
    // The count isn't saved, so it starts at 0 whenever the event is prepared.
    blankSpacectr = 0;
    LoadBoard();
}

void DiceEvent::open() {
    if (isOn() && chest_.empty()) prepare();  // its turn came after the player had arrived
    TruckEvent::open();
}

int DiceEvent::spoons() { return SPrefs::GetInt(Keys::DiceSpoonCount); }

void DiceEvent::testRemoveSpoons() {
    if (CheckQNL_STORE::CheckIsTester()) SPrefs::SetInt(Keys::DiceSpoonCount, 0);
}

void DiceEvent::addSpoons(const std::string& transaction, int amount) {
    BoughtSpoons::add(transaction, amount);
    // Adds the change and not the amount, which marks these spoons as counted; otherwise the next
    // updateOnMap would add them again. What another device has spent is settled at the same time.
    if (isOn()) addToSpoons(BoughtSpoons::takeChange());
}

// ---- the board

void DiceEvent::LoadBoard() {
    const std::string stored = SPrefs::GetString(Keys::DiceEventBoardData);
    const bool isStored = CheckIsCurrentMonthBoard() && !stored.empty() && stored != NoBoard;
    const bool isRead = isStored && guard("the stored dice board", [&] {
                            DiceBoard board;
                            board.cells = fromJson<decltype(board.cells)>(stored);
                            for (const RewardObjectStruct& cell : board.cells) rewardsOf(cell);  // throws if it can't
                            // The position is used as an index into the cells, so a stored value
                            // outside 0 to 23 is forced into that range. board_ is assigned last
                            // and stays as it was if anything before it throws.
                            board.playerCurrentIndex =
                                std::clamp(SPrefs::GetInt(Keys::DiceEventPlayerPosition), 0, int(DiceBoard::Cells) - 1);
                            board_ = board;
                        });
    if (!isRead) board_ = ResetRewardsPositions();
}

void DiceEvent::SaveBoard(const DiceBoard& board) {
    SPrefs::SetString(Keys::DiceEventBoardData, toJson(board.cells, Enums::AsNumbers));
    SPrefs::SetInt(Keys::DiceEventPlayerPosition, board.playerCurrentIndex);
}

// Stores the new board under this month's date and reports a new start. It doesn't touch board_,
// so the caller must take over the result.
DiceBoard DiceEvent::ResetRewardsPositions() {
    const DiceBoard board = DiceBoard::make(diceTable());
    SaveBoard(board);
    SPrefs::SetString(Keys::DiceEventBoardLastSetDate, GameUtilities::Now().text());
    CompleteEvent();
    StartEvent();
    return board;
}

// ---- the roll

std::optional<DiceEvent::Roll> DiceEvent::roll() {
    // Fails while the event is off or fewer than 10 spoons are in hand.
    if (!hasPrize()) return {};
    const DiceTable table = diceTable();
    return move(board_.stepsTo(DiceBoard::draw(table), table, blankSpacectr), SpoonsForARoll);
}

std::optional<DiceEvent::Roll> DiceEvent::testRoll(int steps) {
    constexpr int Fewest = 2, Most = 12;
    if (!CheckQNL_STORE::IsTester() || !isOn()) return {};
    return move(steps < 1 ? game().random.range(Fewest, Most + 1) : steps, 0);
}

DiceEvent::Roll DiceEvent::move(int steps, int price) {
    // The path is round: 7 steps from cell 20 lead to 27 % 24 = 3.
    const int landing = (board_.playerCurrentIndex + steps) % int(DiceBoard::Cells);
    // The cell is copied before it is claimed. Its old state decides whether anything is paid
    // here, and later whether the popup lets a key fly.
    Roll roll{.steps = steps, .landed = board_, .cell = board_.cells[size_t(landing)]};
    roll.landed.playerCurrentIndex = landing;
    roll.landed.cells[size_t(landing)].isClaimed = true;
    const std::vector<RewardDataType> rewards =
        roll.cell.isClaimed ? std::vector<RewardDataType>{} : rewardsOf(roll.cell);
    const RewardSource source{.header = translatable("Dice Event Rewards"),
                              .box = RewardBoxType::None,
                              .allowDouble = false,
                              .onEachDevice = true};
    const std::string target = "Target_" + std::to_string(landing);

    // Kept apart from roll.landed, because a fourth key replaces it with a new board while the
    // popup still has to show the old one.
    DiceBoard next = roll.landed;
    SPrefs::transaction([&] {
        addToSpoons(-price);
        // Must follow the price, since it compares with what is then in hand. With 12 spoons, 5 of
        // them bought, a roll leaves 2, so 3 bought ones are spent and the earned ones went first.
        BoughtSpoons::spendDownTo(spoons());
        SaveBoard(next);
        if (!rewards.empty()) {
            Reports.paid(target, rewards);
            roll.reward = claimWithoutShowing(source, rewards, NoMark);
        }
        // Below four keys the roll ends here. Otherwise the chest is paid too, and the new board
        // overwrites the one just saved.
        if (next.keyCount() < DiceBoard::KeysForTheChest) return;
        Reports.paid(target, chest_);
        roll.chest = claimWithoutShowing(source, chest_, NoMark);
        CompleteEvent();
        next = ResetRewardsPositions();
    });
    // The board in memory follows only after the transaction, so an exception inside leaves it
    // unchanged.
    board_ = next;
    return roll;
}

// ---- the reports

void DiceEvent::StartEvent() { Reports.started(); }
void DiceEvent::CompleteEvent() { Reports.completed(); }

}  // namespace vantorel
