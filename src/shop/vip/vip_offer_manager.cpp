/*
 * Works out whether a VIP pass is running and pays its rewards. The save holds no end date:
 * endOf() derives it from the pass's type and purchase day, and runningPass() compares it with the
 * game's clock. A purchase or a daily claim changes the record in the callback it hands to
 * claim(). The IsVIP mark is a separate copy for other players, which doesn't change by itself
 * when time runs out, so CheckForVIPOfferTimeOver() must be called to correct it.
 */
#include "shop/vip/vip_offer_manager.h"

#include <algorithm>
#include <tuple>

#include "accounts/profile_keys.h"
#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "engine/assets/resource.h"
#include "engine/data/data.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "records/players/published_field.h"
#include "shop/offers/offer_keys.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

// An empty or unreadable text becomes an empty record, which the rest of the code takes as having
// no pass.
VIPOfferPlayerData recordIn(const std::string& stored) {
    try {
        return stored.empty() ? VIPOfferPlayerData{} : fromJson<VIPOfferPlayerData>(stored);
    } catch (const DataError&) {
        return {};
    }
}
VIPOfferPlayerData storedRecord() { return recordIn(SPrefs::GetString(OfferKeys::vipOfferPlayerDataKeyNew)); }

/// Returns 0 when there is no pass.
Date endOf(const VIPOfferPlayerData& record) {
    const VIPOfferData* const offer = vip().GetVIPOfferDataScriptable(VIPOfferManager::GetOfferType(record.OfferType));
    const std::optional<Date> bought = Date::parse(record.VIPOfferPurchaseDay);
    // The purchase day counts in full, whatever the hour. A pass of 7 days bought on the 3rd at
    // 15:00 ends at midnight as the 10th begins. A type that is no longer in the list or a date
    // that can't be read also means no pass.
    return offer && bought ? bought->midnight() + Span::days(offer->offerLastDays) : Date{};
}

/// The pass that lasts longer counts. Of the same pass, the player must not collect a day twice.
Data::Map mergePasses(const Data::Map& a, const Data::Map& b);

// The mark and the record share a group so that they are merged together and can't come from
// different sides.
const PublishedGroup Pass{.merges = mergePasses};
const Published<bool> publishedMark(ProfileKeys::IsVIP, {.group = &Pass});
const Published<std::string> publishedRecord(OfferKeys::vipOfferPlayerDataKeyNew, {.group = &Pass});

Data::Map mergePasses(const Data::Map& a, const Data::Map& b) {
    // Tuples compare from left to right: first the end, then the type's name, then the day of the
    // last collection. If two copies of the same pass were last collected on the 5th and the 6th,
    // the 6th wins, so that day isn't paid again. The text comes last and is what gets stored.
    std::tuple<Date, std::string, Date, std::string> longest;
    for (const Data::Map* side : {&a, &b}) {
        const auto found = side->find(publishedRecord.key);
        if (found == side->end()) continue;
        const VIPOfferPlayerData record = recordIn(found->second.text());
        longest = std::max(
            longest, {endOf(record), record.OfferType,
                      Date::parse(record.lastDailyRewardCollectedDayTime).value_or(Date{}), found->second.text()});
    }
    const auto& [end, type, collected, text] = longest;
    // The mark is worked out anew from the winning end instead of being taken from a side. If
    // neither side has a record, the end is 0 and the mark is false.
    return {{publishedRecord.key, text}, {publishedMark.key, GameUtilities::Now() < end}};
}

struct VIPOffers {
    std::vector<VIPOfferData> offers;
    RECORD(VIPOffers, offers)
};

/// Returns the downloaded rewards if there are any, otherwise the pass's own.
const std::vector<RewardDataType>& downloadedOr(const std::vector<RewardDataType>& own, VipOfferType type,
                                                std::vector<RewardDataType> VIPOfferRewardClass::* list) {
    // The result refers either to the sheet's list or to `own`, so `own` must outlive its use.
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<VIPOffer_GoogleSheet>(QNL_Events::VIPOffer);
    if (!sheet) return own;
    const auto row = std::ranges::find(sheet->list, type, &VIPOfferRewardClass::offerType);
    // An empty list in the sheet counts as not given, so a sheet can replace rewards but can't
    // remove them.
    return row == sheet->list.end() || (*row.*list).empty() ? own : *row.*list;
}

void save(const VIPOfferPlayerData& record) {
    SPrefs::SetString(OfferKeys::vipOfferPlayerDataKeyNew, toJson(record));
    // This looks only at whether there is a purchase day, not at whether the pass has ended.
    SPrefs::SetBool(ProfileKeys::IsVIP, !record.VIPOfferPurchaseDay.empty());
}

Date today() { return GameUtilities::Now().midnight(); }

}  // namespace

const std::vector<RewardDataType>& VIPOfferData::_onPurchaseRewards() const {
    return downloadedOr(onPurchaseRewards, offerType, &VIPOfferRewardClass::onPurchaseRewards);
}
const std::vector<RewardDataType>& VIPOfferData::_dailyRewards() const {
    return downloadedOr(dailyRewards, offerType, &VIPOfferRewardClass::dailyRewards);
}
// The first daily reward is included because the purchase also records today as collected, so
// collectTodayReward() won't pay it until another day.
std::vector<RewardDataType> VIPOfferData::firstDayRewards() const {
    std::vector<RewardDataType> rewards = _onPurchaseRewards();
    rewards.insert(rewards.end(), _dailyRewards().begin(), _dailyRewards().end());
    return rewards;
}

// ---- the passes

const std::vector<VIPOfferData>& VIPOfferManager::VIPOfferDataList() const {
    return resource<VIPOffers>("shop/vip_offers").offers;
}

const VIPOfferData* VIPOfferManager::GetVIPOfferDataScriptable(VipOfferType type) const {
    const auto found = std::ranges::find(VIPOfferDataList(), type, &VIPOfferData::offerType);
    return found == VIPOfferDataList().end() ? nullptr : &*found;
}

VipOfferType VIPOfferManager::GetOfferType(const std::string& name) {
    return enumOf<VipOfferType>(name).value_or(VipOfferType::None);
}

bool VIPOfferManager::IsOfferVisible() const {
    // The first pass in the list decides for all of them, and the list must not be empty. With
    // unlockAtLevel 12, a saved level of 11 is enough.
    return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) >= VIPOfferDataList().front().unlockAtLevel - 1;
}

// ---- the player's pass

std::optional<VIPOfferManager::Pass> VIPOfferManager::storedPass() const {
    const VIPOfferPlayerData record = storedRecord();
    const Date end = endOf(record);
    // A pass that is already over is still returned; runningPass() sorts it out. An end other than
    // 0 also means that the offer was found, so the pointer below isn't null.
    if (end == Date{}) return {};
    return Pass{GetVIPOfferDataScriptable(GetOfferType(record.OfferType)), end, record.lastDailyRewardCollectedDayTime};
}

std::optional<VIPOfferManager::Pass> VIPOfferManager::runningPass() const {
    const std::optional<Pass> pass = storedPass();
    // The end itself no longer belongs to the pass.
    return pass && GameUtilities::Now() < pass->end ? pass : std::nullopt;
}

bool VIPOfferManager::IsVIPOfferPurchased() const { return runningPass().has_value(); }

Date VIPOfferManager::offerPurchaseEndTime() const {
    const auto pass = runningPass();
    return pass ? pass->end : Date{};
}

const VIPOfferData* VIPOfferManager::VipOfferData() const {
    if (const auto pass = runningPass()) return pass->offer;
    if (shown_ != VipOfferType::None) return GetVIPOfferDataScriptable(shown_);
    return GetVIPOfferDataScriptable(GetOfferType(storedRecord().OfferType));
}

void VIPOfferManager::SetVIPOfferData(VipOfferType shown) {
    if (!IsVIPOfferPurchased()) shown_ = shown;
}

bool VIPOfferManager::CanCollectTodayReward() const {
    const auto pass = runningPass();
    if (!pass) return false;
    const std::optional<Date> last = Date::parse(pass->lastCollected);
    // A missing or unreadable date counts as not collected yet.
    return !last || isDayOver(*last);
}

Shown VIPOfferManager::collectTodayReward(const RewardSource& source) {
    // Bringing the mark up to date first lets the listeners hear of a pass that has just ended,
    // even though nothing is paid then.
    CheckForVIPOfferTimeOver();
    if (!CanCollectTodayReward()) return nullptr;
    const auto shown = claim(source, runningPass()->offer->_dailyRewards(), [] {
        VIPOfferPlayerData record = storedRecord();
        record.lastDailyRewardCollectedDayTime = GameUtilities::Now().text();
        save(record);
    });
    if (GameUtilities::IsLoggedIn()) UserManager::UpdatedUserIfRequire();  // the player's other devices don't pay again
    return shown;
}

Shown VIPOfferManager::OnVIPOfferPurcahsed(const VIPOfferData& bought, const RewardSource& source) {
    const auto shown = claim(source, bought.firstDayRewards(), [&] {
        // The store may deliver a pass late, while another runs. The one that lasts longer then counts.
        const auto running = runningPass();
        // Returning here skips only the record, as the rewards were already handed to claim().
        // With 20 days left, a late pass of 7 days changes nothing, while one of 30 replaces the
        // running pass. At equal ends the new one is stored.
        if (running && running->end > today() + Span::days(bought.offerLastDays)) return;
        save({nameOf(bought.offerType), today().text(), today().text()});
    });
    onVIPOfferStateChanged.raise();
    return shown;
}

void VIPOfferManager::forgetCollectedDay() {
    VIPOfferPlayerData record = storedRecord();
    // Without a date there is nothing to clear, and the save stays untouched.
    if (record.lastDailyRewardCollectedDayTime.empty()) return;
    record.lastDailyRewardCollectedDayTime.clear();
    // The purchase day is unchanged, so the mark needs no update. With the date gone, this copy
    // loses in mergePasses() to a copy of the same pass that has one.
    SPrefs::SetString(OfferKeys::vipOfferPlayerDataKeyNew, toJson(record));
}

/// The dates of a pass that is over stay in the save, because the clock may be wrong.
void VIPOfferManager::CheckForVIPOfferTimeOver() {
    // The home button calls this on each update, so it must do nothing while the mark is right. It
    // works both ways: if the clock is set back into the pass, the mark returns.
    if (SPrefs::GetBool(ProfileKeys::IsVIP) == IsVIPOfferPurchased()) return;
    // The mark must be written before the signal is raised. The home button's listener calls this
    // method again, and with the old mark still in place the two would call each other without
    // end.
    SPrefs::SetBool(ProfileKeys::IsVIP, IsVIPOfferPurchased());
    onVIPOfferStateChanged.raise();
}

}  // namespace vantorel
