/*
 * Keeps one theme of offers running at a time and remembers it across runs in a plain preference.
 * Waking adopts the stored theme or starts a new one; a downloaded list goes through the same
 * check again. From then on the time since started_ decides everything: the theme is visible, then
 * hidden, then replaced. Other code learns of the changes through the two signals that onUpdate
 * leads to. While the setting is off, running_ stays empty and the updates do nothing.
 */
#include "shop/monthly/monthly_offer_pack_manager.h"

#include <algorithm>
#include <utility>

#include "core/game_utilities.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "engine/platform/storage.h"
#include "leveldata/content/content_server.h"

namespace vantorel {

DEFINE_COMPONENT(MonthlyOfferPackManager)
DEFINE_COMPONENT(MonthlyOfferPackPurchaser)

namespace {

SAVE_KEYS(Offer1_ItemIndex, Offer2_ItemIndex, LastOfferIndexKey)
constexpr const char* RunningTheme = "MonthlyOfferPersistantData";  // a plain preference

// A missing or unreadable preference gives no theme, which makes the caller begin a new one.
std::optional<MonthlyOfferPersistantData> storedTheme() {
    const std::string* text = SPrefs::plainPreferences().find(RunningTheme);
    if (!text) return std::nullopt;
    try {
        return fromJson<MonthlyOfferPersistantData>(*text);
    } catch (const DataError&) {
        return std::nullopt;
    }
}

Span minutes(int count) { return {count * 60 * Span::Second}; }

}  // namespace

bool OfferData::IsOfferExist(int month, int offerID) const {
    // A total above 0 overrules the monthly list: with allOffersCount 3, themes 1 to 3 exist in
    // any month. Otherwise a month that is not listed has no themes.
    if (allOffersCount > 0) return allOffersCount >= offerID;
    const auto found = std::ranges::find(offerList.offer, month, &Offer::offerMonth);
    return found != offerList.offer.end() && found->offersAvailable >= offerID;
}

void MonthlyOfferPackManager::onWake() {
    firstWins(Instance, *this);
    if (!MonthlyOffers.get()) return;
    offerData_ = resource<OfferData>("shop/monthly_offers");
    OnOfferDataInitialized();
}

void MonthlyOfferPackManager::onStart() {
    if (!MonthlyOffers.get() || !DownloadTextCacher::Instance) return;
    DownloadTextCacher::Instance->OnStartDownloadText(GetOfferDataStorageLink(),
                                                      [self = Ref(this)](const TextLoadProcessResult& list) {
                                                          // The download may end after this component is gone,
                                                          // hence the check of the Ref.
                                                          if (self) self->OnTextDownloadCallback(list);
                                                      });
}

void MonthlyOfferPackManager::OnTextDownloadCallback(const TextLoadProcessResult& result) {
    if (!MonthlyOffers.get()) return;
    if (result.isLoadSuccessfull)
        guard("the list of monthly offers", [&] { offerData_ = fromJson<OfferData>(result.text); });
    OnOfferDataInitialized();
}

void MonthlyOfferPackManager::OnOfferDataInitialized() {
    running_ = storedTheme();
    const std::optional<Date> started = running_ ? Date::parse(running_->offerStartedTime) : std::nullopt;
    if (started) started_ = *started;
    const bool wasClockAhead = started_ > GameUtilities::Now();  // the theme would run for too long
    // A stored theme that is still in its time goes on, even if the list has just changed. The new
    // list then matters only for choosing the next theme.
    if (!started || wasClockAhead || untilNextTheme().ticks <= 0) InitailizeNewOfferData();
    wasVisible_ = isVisible();
}

void MonthlyOfferPackManager::InitailizeNewOfferData() {
    // Read before running_ is replaced. With three themes in the month, theme 3 leads to 4, which
    // does not exist, so 1 follows. Without a running theme, theme() is 0 and 1 is tried first.
    const int next = theme() + 1;
    started_ = GameUtilities::Now();
    running_ = {offerData_.IsOfferExist(started_.month(), next) ? next : 1, started_.text()};
    SPrefs::plainPreferences().set(RunningTheme, toJson(*running_));
    SetRandomOffer();
}

/// Draws three different items for each of the pack's two offers.
void MonthlyOfferPackManager::SetRandomOffer() {
    for (const char* key : {Offer1_ItemIndex, Offer2_ItemIndex}) {
        // Taking the first three of a shuffled list rules out duplicates within an offer. Each
        // offer shuffles its own list, so both may contain the same item.
        std::vector<int> items{1, 2, 3, 4, 5, 6, 7, 8};
        game().random.shuffle(items);
        for (int i = 0; i < 3; i++) SPrefs::SetInt(key + std::to_string(i), items[size_t(i)]);
    }
}

Span MonthlyOfferPackManager::untilHidden() const {
    return started_ + minutes(offerRunTimeInMinutes) - GameUtilities::Now();
}
Span MonthlyOfferPackManager::untilNextTheme() const {
    // With 10 minutes of running and 20 of hiding, a theme begun at 12:00 is hidden at 12:10 and
    // replaced at 12:30.
    return started_ + minutes(offerRunTimeInMinutes + offerHideTimeInMinutes) - GameUtilities::Now();
}

void MonthlyOfferPackManager::OnMonthlyOfferTimerOver() {
    InitailizeNewOfferData();
    state<MonthlyOfferPackDataChange>().raise();
}

void MonthlyOfferPackManager::onUpdate(float) {
    if (!running_) return;
    if (untilNextTheme().ticks <= 0) OnMonthlyOfferTimerOver();
    const bool visible = isVisible();
    // The exchange stores the new state and returns the old one, so the signal is raised once, on
    // the change from visible to hidden.
    if (std::exchange(wasVisible_, visible) && !visible) state<MonthlyOfferPackVisibleOver>().raise();
}

std::string MonthlyOfferPackManager::GetOfferDataStorageLink() const {
    const bool isUpright = offerOrientationType == OfferOrientationType::PORTRAIT;
    return contentUrl(std::string("offers/") + (isUpright ? "portrait" : "landscape") + "/OfferData.json");
}

// ---- the card

void MonthlyOfferPackPurchaser::SetNEWBGImage() {
    constexpr int Redraws = 12;
    const int last = int(offerSpriteNames.size()) - 1;  // is never drawn
    int index = game().random.range(0, last);
    // The limit ends the search when every index that can be drawn was used already; a repeat is
    // accepted then.
    for (int i = 0; i < Redraws && std::ranges::count(addedOfferIndex, index) > 0; i++)
        index = game().random.range(0, last);
    addedOfferIndex.push_back(index);
    SPrefs::SetInt(LastOfferIndexKey, index);
    BackGroundImg->picture = offerSpriteNames.at(size_t(index));
}

}  // namespace vantorel
