/*
 * Chooses the popups that open on arrival on the map and puts them into the opener's queue.
 * planOffers counts the day and registers a callback; at an arrival the callback asks
 * CheckForAutoOpenOffersAdd for a list, which walks the plan's sequence and takes at most one
 * panel for each entry. Whether a panel has something to show is decided by the function that its
 * feature left in AutoOpenOffers. The save holds the day count and the last planned offer to buy,
 * so that turns continue after a restart.
 */
#include "shop/planner/auto_open_offer_controller.h"

#include <algorithm>
#include <set>

#include "ads_analytics/ads/map_interstitials.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/session/static_game_variables.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "engine/scene/setting.h"
#include "kitchens/hint/gameplay_hint_indicator.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {
namespace {

const Setting<bool> ArrivalOffers("shop.arrivalOffers", true,
                                  "Lets the planner open offers and free rewards on arrival on the map.");
const Setting<int> AddDays("shop.addDays", 0, "Days that the planner's calendar is ahead.");

SAVE_KEYS(LastGameOpenedDay, LastOffersAutoOpenedDay)
SAVE_KEYS(LastPlannedOffer)  // the AutoOpenOfferType of the last one to buy
constexpr const char* DayCount = GameplayHintIndicator::TotalGameOpenedDayCount;

/// The levels and occasions that the planner demands. Everything else is up to the feature.
bool isDue(AutoOpenOfferType type, bool onlyFree, int level) {
    using enum AutoOpenOfferType;
    // The first four types fit any entry of the sequence, while the others need an entry for a
    // free reward. The wheel also waits for level 10 and the daily reward for level 15. A type
    // that isn't listed here is not planned.
    switch (type) {
        case STARTER_PACK:
        case VIP_OFFER:
        case ENDLESS_TREASURE:
        case WEEKLY_CHALLENGE:
            return true;
        case SPIN_WHEEL:
            return onlyFree && level > 9;
        case DAILY_REWARD:
            return onlyFree && level > 14;
        case COOK_PASS:
        case DISH_HARVEST:
        case VARU_FORTUNE:
        case FREE_COINS:
        case DAILY_TASK:
        case FREE_CANDY:
        case PLAYTIME_REWARD:
        case WELCOME_BACK_REWARD:
        case TEAM_QUEST:
            return onlyFree;
        default:
            return false;
    }
}

/// After a lost level, most arrivals open nothing of the shop.
AutoOpenOffer::Wanted wantedAfterLoss(AutoOpenOfferType type, const AutoOpenOffer& offer, int draw, int level) {
    // The draw is 0 to 3, made once for the whole arrival. A 2 lets the pass open, a 0 the wheel
    // from level 10 on, and 1 and 3 open nothing. The null result is an empty function, which the
    // caller skips.
    const bool isPass = type == AutoOpenOfferType::COOK_PASS && draw == 2;
    const bool isWheel = type == AutoOpenOfferType::SPIN_WHEEL && draw == 0 && level > 9;
    return isPass || isWheel ? offer.afterLoss : nullptr;
}

/// The free rewards that may still open soon after an offer.
bool isSmallGift(AutoOpenOfferType type) {
    using enum AutoOpenOfferType;
    return type == SPIN_WHEEL || type == DAILY_REWARD || type == FREE_COINS || type == DAILY_TASK || type == FREE_CANDY;
}

/// Offers to buy take turns: those after the last one come first.
std::vector<AutoOpenOfferType> stepOf(const AutoOpenPlan& plan, AutoOpenOfferRewardType type) {
    // Only the first step of this type counts. A plan without one gives an empty list, so the
    // entry of the sequence passes without a popup.
    const auto found = std::ranges::find(plan.steps, type, &AutoOpenPopUpStep::autoOpenOfferRewardType);
    if (found == plan.steps.end()) return {};
    std::vector<AutoOpenOfferType> types = found->autoOpenOfferTypes;
    // Free rewards keep the plan's order, so the earlier ones have priority at each arrival.
    if (type == AutoOpenOfferRewardType::FREE_REWARD) return types;
    const auto last = std::ranges::find(types, AutoOpenOfferType(SPrefs::GetInt(LastPlannedOffer)));
    // With the types A, B, C and B planned last, the order becomes C, A, B. After C it is A, B, C
    // again, and a saved type that isn't in the list changes nothing.
    if (last != types.end()) std::ranges::rotate(types, last + 1);
    return types;
}

}  // namespace

AutoOpenOfferController::AutoOpenOfferController() {
    GameDelegates::deleteUserDataInvoke().listen(*this, [this] {
        // The last day has to be deleted before countDay runs. Otherwise countDay would take today
        // as counted, and the new save would start without its first day.
        for (const char* key : {LastOffersAutoOpenedDay, DayCount, LastGameOpenedDay, LastPlannedOffer})
            SPrefs::DeleteKey(key);
        countDay();
    });
}

// ---- the days on which the game was opened

Date AutoOpenOfferController::GetNowTime() {
    // Adds whole days in seconds: a setting of 2 moves the calendar by 172,800 seconds, and
    // countDay follows it.
    return {GameUtilities::Now().ticks + AddDays.get() * 86400 * Span::Second};
}
int AutoOpenOfferController::GetTotalGameOpenedDayCount() { return SPrefs::GetInt(DayCount); }
int AutoOpenOfferController::GetLastGameOpenedDay() { return SPrefs::GetInt(LastGameOpenedDay); }

void AutoOpenOfferController::countDay() {
    const int today = GetNowTime().dayOfYear();
    // Tests for another day, not a later one, so the new year counts too: 365 is followed by 1.
    if (GetLastGameOpenedDay() == today) return;
    SPrefs::SetInt(LastGameOpenedDay, today);
    SPrefs::SetInt(DayCount, GetTotalGameOpenedDayCount() + 1);
}

// ---- the plan

bool AutoOpenOfferController::CanOpenOffers(const AutoOpenPlan& plan) {
    const double last = state<AutoOpenOffers>().lastOpenTime;
    // A negative time means that there is no offer to wait for. With 10 minutes in the plan, an
    // offer at second 100 holds the next ones back until second 700.
    return last < 0 || gameClock().time - last >= plan.showOffersAfterTimeInMinutes * 60;
}

bool AutoOpenOfferController::CanOpenOffersLevelCondition(const AutoOpenPlan& plan) {
    return highestLevelUnlocked() >= plan.showAfterLevels && !service<TutorialState>().IsTutorialAvailable() &&
           !OpenPopupContainer::CheckTutorialIsRunning();
}

std::vector<AutoOpenOfferController::Panel*> AutoOpenOfferController::CheckForAutoOpenOffersAdd(
    const AutoOpenPlan& plan) const {
    const int level = highestLevelUnlocked();
    if (IsNewTruckUnlocked() || !CanOpenOffersLevelCondition(plan)) return {};

    const auto& lastLevel = state<StaticGameVariables>();
    // A recent offer outweighs a lost level: hasLost is then false, and the single free entry set
    // below goes through isDue and isSmallGift instead of the draw.
    const bool soonAfterOffer = !CanOpenOffers(plan), hasLost = lastLevel.IsLevelFailed && !soonAfterOffer;
    const int draw = hasLost ? game().random.range(0, 4) : 0;
    std::vector<AutoOpenOfferRewardType> sequence = plan.sequence;
    if (soonAfterOffer) sequence = {AutoOpenOfferRewardType::FREE_REWARD};

    std::vector<Panel*> chosen;
    std::set<AutoOpenOfferType> taken;
    for (AutoOpenOfferRewardType kind : sequence) {
        // After the player has left a level, entries for purchases look for free rewards too. The
        // length of the sequence stays, so three entries can still give three popups.
        if (lastLevel.IsLevelExited) kind = AutoOpenOfferRewardType::FREE_REWARD;
        const bool onlyFree = kind == AutoOpenOfferRewardType::FREE_REWARD;
        // stepOf reads the save anew for each entry, so a second purchase entry begins after the
        // offer that the first one has just chosen.
        for (const AutoOpenOfferType type : stepOf(plan, kind)) {
            const AutoOpenOffer* offer = state<AutoOpenOffers>().find(type);
            // Several entries can share one list of types; taken keeps them from choosing the same
            // popup twice.
            if (!offer || taken.contains(type)) continue;
            AutoOpenOffer::Wanted wanted;
            if (hasLost)
                wanted = wantedAfterLoss(type, *offer, draw, level);
            else if (isDue(type, onlyFree, level) && (!soonAfterOffer || isSmallGift(type)))
                wanted = offer->wanted;
            Panel* panel = nullptr;
            if (wanted) guard("the check whether an offer wants to open", [&] { panel = wanted(); });
            // No function, or one that finds nothing to show, leaves the panel null, and the next
            // type of the step gets its chance.
            if (!panel) continue;
            taken.insert(type);
            chosen.push_back(panel);
            // The turn passes as soon as an offer is chosen, before planOffers checks the queue's
            // room for it.
            if (!onlyFree) SPrefs::SetInt(LastPlannedOffer, int(type));
            break;
        }
    }
    return chosen;
}

void planOffers() {
    auto& planner = state<AutoOpenOfferController>();
    planner.countDay();
    state<ArrivalPanels>().add(ArrivalPlace::ShopOffers, planner, [&planner]() -> IBasePanelOpenConditionInterface* {
        // Room is checked before planning because planning already moves the saved turn. The
        // callback fills the queue itself, so it returns null in every case.
        if (!ArrivalOffers.get() || !UiPanelOpener::Instance->hasRoom()) return nullptr;
        for (IBasePanelOpenConditionInterface* panel :
             planner.CheckForAutoOpenOffersAdd(resource<AutoOpenPlan>("shop/auto_open")))
            if (UiPanelOpener::Instance->hasRoom()) UiPanelOpener::Instance->InsertInQueue(panel);
        return nullptr;
    });
}

}  // namespace vantorel
