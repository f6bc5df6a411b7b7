#include "shop/vip/vip_offer_manager.h"

#include <algorithm>

#include "accounts/profile_keys.h"
#include "core/game_utilities.h"
#include "core/platform.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "engine/assets/resource.h"
#include "engine/data/data.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "records/players/published_field.h"
#include "shop/offers/offer_keys.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

VIPOfferPlayerData recordIn(const std::string& stored) {
    try {
        return stored.empty() ? VIPOfferPlayerData{} : fromJson<VIPOfferPlayerData>(stored);
    } catch (const DataError&) {
        return {};
    }
}
VIPOfferPlayerData storedRecord() { return recordIn(SPrefs::GetString(OfferKeys::vipOfferPlayerDataKeyNew)); }

void takePass(const LBUserDetail& published, const std::function<void()>& takeEach);

const PublishedGroup Pass{.takes = takePass};
const Published<bool> publishedMark(ProfileKeys::IsVIP, {.takes = always, .publishes = ifSaved, .group = &Pass});
const Published<std::string> publishedRecord(OfferKeys::vipOfferPlayerDataKeyNew,
                                             {.takes = ifNotBlank, .publishes = ifSavedText, .group = &Pass});

/// A device that was left running can publish a pass that was bought or used earlier than the one in the save. The
/// player must not lose the newer one.
void takePass(const LBUserDetail& published, const std::function<void()>& takeEach) {
    const auto datesOf = [](const VIPOfferPlayerData& record) {
        return std::pair(Date::parse(record.VIPOfferPurchaseDay).value_or(Date{}),
                         Date::parse(record.lastDailyRewardCollectedDayTime).value_or(Date{}));
    };
    if (datesOf(recordIn(publishedRecord.of(published))) >= datesOf(storedRecord())) takeEach();
}

struct VIPOffers {
    std::vector<VIPOfferData> offers;
    RECORD(VIPOffers, offers)
};

/// Returns the downloaded rewards if there are any, otherwise the pass's own.
const std::vector<RewardDataType>& downloadedOr(const std::vector<RewardDataType>& own, VipOfferType type,
                                                std::vector<RewardDataType> VIPOfferRewardClass::* list) {
    const auto* sheet = ABTestingEventsHelper::GetWholeEventData<VIPOffer_GoogleSheet>(QNL_Events::VIPOffer);
    if (!sheet) return own;
    const auto row = std::ranges::find(sheet->list, type, &VIPOfferRewardClass::offerType);
    return row == sheet->list.end() || (*row.*list).empty() ? own : *row.*list;
}

void save(const VIPOfferPlayerData& record) {
    SPrefs::SetString(OfferKeys::vipOfferPlayerDataKeyNew, toJson(record));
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
    return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) >= VIPOfferDataList().front().unlockAtLevel - 1;
}

// ---- the player's pass

std::optional<VIPOfferManager::Pass> VIPOfferManager::storedPass() const {
    const VIPOfferPlayerData record = storedRecord();
    const VIPOfferData* const offer = GetVIPOfferDataScriptable(GetOfferType(record.OfferType));
    const std::optional<Date> bought = Date::parse(record.VIPOfferPurchaseDay);
    if (!offer || !bought) return {};
    const Date start = bought->midnight();
    return Pass{offer, start, start + Span::days(offer->offerLastDays), record.lastDailyRewardCollectedDayTime};
}

std::optional<VIPOfferManager::Pass> VIPOfferManager::runningPass() const {
    const std::optional<Pass> pass = storedPass();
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
    return !last || today() > last->midnight();
}

Shown VIPOfferManager::CollectTodayReward(const RewardSource& source) {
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
        if (running && running->end > today() + Span::days(bought.offerLastDays)) return;
        save({nameOf(bought.offerType), today().text(), today().text()});
    });
    onVIPOfferStateChanged.raise();
    return shown;
}

/// Forgets a pass that is over. Under a date that was set by hand, that waits for the server, because the player would
/// lose a pass that still runs.
void VIPOfferManager::CheckForVIPOfferTimeOver() {
    const std::optional<Pass> pass = storedPass();
    if (!pass || GameUtilities::Now() < pass->end) return;
    const auto& clock = ServerTimeCheckController::instance;
    if (!platform().automaticTime && !(clock && clock->IsServerTimeFetchSuccess)) return;
    save({nameOf(pass->offer->offerType), "", ""});
    onVIPOfferStateChanged.raise();
}

}  // namespace vantorel
