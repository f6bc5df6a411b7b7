/*
 * Holds at most one offer for each type, along with the time of the last opening, and lets a
 * feature note the day it opened by itself.
 */
#include "ui/arrival/auto_open_offers.h"

#include <stdexcept>
#include <utility>

#include "core/game_utilities.h"
#include "core/store/sprefs.h"

namespace vantorel {

void AutoOpenOffers::add(AutoOpenOfferType type, AutoOpenOffer offer) {
    if (!offers_.emplace(type, std::move(offer)).second) throw std::logic_error(nameOf(type) + " already has an offer");
}

// The pointer stays valid while more offers are added, because map entries don't move.
const AutoOpenOffer* AutoOpenOffers::find(AutoOpenOfferType type) const {
    const auto found = offers_.find(type);
    return found == offers_.end() ? nullptr : &found->second;
}

void AutoOpenOffers::UpdateLastOfferTime() { lastOpenTime = gameClock().time; }

bool AutoOpenDay::isToday() const { return SPrefs::GetInt(key_) == GameUtilities::Now().dayOfYear(); }
void AutoOpenDay::store() const { SPrefs::SetInt(key_, GameUtilities::Now().dayOfYear()); }

}  // namespace vantorel
