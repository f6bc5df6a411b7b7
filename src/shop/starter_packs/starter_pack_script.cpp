/*
 * Chooses which starter pack is on offer and for how long, and records what was bought. The state
 * is in the save: one JSON record holds the pack, the parity of the day count and the start time,
 * and another key names the pack bought last. The queries read that record again on each call, so
 * a change must be saved before a signal is raised. ChooseStarterPackOffer() walks through a
 * pattern of pack positions, and the pattern itself comes from the resource table.
 */
#include "shop/starter_packs/starter_pack_script.h"

#include <algorithm>

#include "accounts/profile_keys.h"
#include "ads_analytics/ads/map_interstitials.h"
#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "kitchens/hint/gameplay_hint_indicator.h"
#include "shop/offers/offer_keys.h"

namespace vantorel {
namespace {

SAVE_KEYS(StarterPackPersistantDataSave)

constexpr int FirstLevel = 3;
constexpr Span VisibleTime = Span::minutes(StarterPackScript::offerVisibleTimeInMinutes);

struct StarterPacks {
    std::vector<OfferPackData> packs;
    // Each entry must be a valid index into packs. Naming a pack twice would break the rotation,
    // because nextInPattern() continues from the first match.
    std::vector<int> starterPackShowPattern1, starterPackShowPattern2;  // positions in the list of packs
    RECORD(StarterPacks, packs, starterPackShowPattern1, starterPackShowPattern2)
};
const StarterPacks& table() { return resource<StarterPacks>("shop/starter_packs"); }

}  // namespace

// ---- the packs

const std::vector<OfferPackData>& StarterPackScript::allAvalibleOffers() const { return table().packs; }

const std::vector<int>& StarterPackScript::GetCurrentOfferPattern() const {
    return SPrefs::GetBool(ProfileKeys::IsTier1Country) ? table().starterPackShowPattern2
                                                        : table().starterPackShowPattern1;
}

std::vector<const OfferPackData*> StarterPackScript::GetViablePacks() const {
    std::vector<const OfferPackData*> viable;
    for (const int index : GetCurrentOfferPattern()) {
        // at() throws for a position without a pack. ChooseStarterPackOffer() gets here before
        // nextInPattern() runs, which uses the same positions unchecked.
        const OfferPackData& pack = allAvalibleOffers().at(size_t(index));
        if (!IsLastBoughtPack(pack.id)) viable.push_back(&pack);
    }
    return viable;
}

bool StarterPackScript::IsLastBoughtPack(StarterPackOptions id) const {
    // Only the latest purchase is remembered, so a pack that was bought before it can be offered
    // again.
    return SPrefs::GetString(OfferKeys::LastBoughtStarterPack) == nameOf(id);
}

bool StarterPackScript::IsUnlocked() { return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) >= FirstLevel; }
bool StarterPackScript::IsNewTruckUnlocked() { return vantorel::IsNewTruckUnlocked(); }
bool StarterPackScript::CanShowAnyStarterPack() const {
    return IsUnlocked() && !GetViablePacks().empty() && !IsNewTruckUnlocked();
}

// ---- the pack on offer

/// A record that can't be read, or that names a pack that doesn't exist, counts as none.
std::optional<StarterPackPersistantData> StarterPackScript::stored() const {
    const std::string json = SPrefs::GetString(StarterPackPersistantDataSave);
    if (json.empty()) return {};
    try {
        const auto record = fromJson<StarterPackPersistantData>(json);
        // The index comes from the save, and the table may hold fewer packs than when it was
        // written. The check lets GetStarterPackOfferPackData() index without one of its own.
        const bool exists = record.selectedPackIndex >= 0 && record.selectedPackIndex < int(allAvalibleOffers().size());
        return exists ? std::optional(record) : std::nullopt;
    } catch (const DataError&) {
        return {};
    }
}

Date StarterPackScript::offerEnd() const {
    const auto record = stored();
    // Without a record the end is the default date, which lies in the past, so no pack counts as
    // visible.
    return record ? Date{record->starterPackStartTime} + VisibleTime : Date{};
}

bool StarterPackScript::IsCurrentStarterPackInVisibleTime() const {
    const Span left = offerEnd() - GameUtilities::Now();
    // A pack chosen at 12:00 ends at 12:15. At 12:10 five minutes are left and it is on offer; at
    // 12:15 none are left, and at 11:50 it would be 25, so in both cases it is not.
    return left > Span{} && left <= VisibleTime;  // more time would be left if the clock was set back
}

int StarterPackScript::GetRemaningTime() const {
    return IsCurrentStarterPackInVisibleTime() ? int((offerEnd() - GameUtilities::Now()).totalSeconds()) : 0;
}

const OfferPackData* StarterPackScript::GetStarterPackOfferPackData() const {
    const auto record = stored();
    return record ? &allAvalibleOffers()[size_t(record->selectedPackIndex)] : nullptr;
}

bool StarterPackScript::IsCurrentOfferPurchased() const {
    // The order matters: a pack in its visible time has a readable record, so the pointer on the
    // right can't be null.
    return IsCurrentStarterPackInVisibleTime() && IsLastBoughtPack(GetStarterPackOfferPackData()->id);
}

/// Skips the pack that was bought last, so at least one other pack must be viable.
int StarterPackScript::nextInPattern(const std::optional<StarterPackPersistantData>& last, int parity) const {
    const std::vector<int>& pattern = GetCurrentOfferPattern();
    size_t position = 0;
    if (last) {
        // The saved pack only counts on days of the same parity. After a change the walk continues
        // behind pack 0 instead.
        const int shown = last->selectedPatternIndex == parity ? last->selectedPackIndex : 0;
        const auto found = std::ranges::find(pattern, shown);
        // With the pattern 2, 0, 1 and pack 0 shown last, the position becomes 2 and pack 1
        // follows. If pack 1 was bought last, the loop below moves to position 3, which wraps to 0
        // and gives pack 2. A pack that the pattern lacks, for example after a change of country,
        // starts again at position 0.
        if (found != pattern.end()) position = size_t(found - pattern.begin()) + 1;
    }
    while (IsLastBoughtPack(allAvalibleOffers()[size_t(pattern[position % pattern.size()])].id)) position++;
    return pattern[position % pattern.size()];
}

void StarterPackScript::ChooseStarterPackOffer() {
    // Also makes sure that a viable pack exists, without which the loop in nextInPattern() would
    // never end.
    if (!CanShowAnyStarterPack()) return;
    // A bought pack doesn't hold its place here: the next one replaces it at once, even if time is
    // left.
    if (IsCurrentStarterPackInVisibleTime() && !IsCurrentOfferPurchased()) return;
    const int parity = SPrefs::GetInt(GameplayHintIndicator::TotalGameOpenedDayCount) % 2;
    const StarterPackPersistantData next{nextInPattern(stored(), parity), parity, GameUtilities::Now().ticks};
    // Must be saved before the signal, because the button's listener reads the record back to get
    // the new end time.
    SPrefs::SetString(StarterPackPersistantDataSave, toJson(next));
    onStarterPackInitialized.raise();
}

void StarterPackScript::CheckForStarterPackInit() {
    // Looks only at the time, so a pack that was bought still blocks the next one until its 15
    // minutes are over.
    if (!IsCurrentStarterPackInVisibleTime()) ChooseStarterPackOffer();
}

Shown StarterPackScript::OnPurchaseComplete(const OfferPackData& pack) {
    const auto shown = claim({.header = pack.offerName, .box = RewardBoxType::None}, pack.giveRewards, [&] {
        SPrefs::SetString(OfferKeys::LastBoughtStarterPack, nameOf(pack.id));
        SPrefs::SetInt(OfferKeys::LastBoughtStarterPack_Priority, pack.priority);
    });
    // The listeners ask IsCurrentOfferPurchased(), which depends on the name that the callback
    // above saves.
    onStarterPackPurchased.raise();
    return shown;
}

// ---- the markers and counters

namespace {
SAVE_KEY_NAMED(showKey, "StarterPackFirstTimeKey")
SAVE_KEY_NAMED(levelKey, "StarterPackLevelKey")
}  // namespace

// Only the presence of the key counts, not its value: InitializeShow() stores 0, and that makes
// this true.
bool StarterPackStaticVariables::CanShow() { return SPrefs::HasKey(showKey); }
void StarterPackStaticVariables::InitializeShow() { SPrefs::SetInt(showKey, 0); }
void StarterPackStaticVariables::ResetCounter() { SPrefs::SetInt(levelKey, TotalLevelPlayCheck); }

}  // namespace vantorel
