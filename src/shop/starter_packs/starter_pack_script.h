// The starter packs: bundles that are offered one at a time, each for 15 minutes.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/signal.h"
#include "rewards/claim.h"

namespace vantorel {

// The save holds the names.
ENUM(StarterPackOptions, StarterPack_Combo = 0, StarterPack = 1, Premium_StarterPack_Combo = 100,
     Premium_StarterPack = 101, Exclusive_StarterPack_Combo = 200, Exclusive_StarterPack = 201)

/// A pack, from assets/data/shop/starter_packs.xml.
struct OfferPackData {
    StarterPackOptions id = StarterPackOptions::StarterPack;
    std::string product;    // in the store
    std::string offerName;  // in English
    int priority = 0;
    std::vector<RewardDataType> giveRewards;
    RECORD(OfferPackData, id, product, offerName, priority, giveRewards)
};

/// The pack on offer, as the save stores it.
struct StarterPackPersistantData {
    int selectedPackIndex = 0;         // in allAvalibleOffers
    int selectedPatternIndex = 0;      // whether the number of days of play was odd
    int64_t starterPackStartTime = 0;  // in ticks
    RECORD(StarterPackPersistantData, selectedPackIndex, selectedPatternIndex, starterPackStartTime)
};

/// Get it with state<StarterPackScript>(). It keeps everything in the save.
class StarterPackScript {
public:
    static constexpr int offerVisibleTimeInMinutes = 15;

    Signal<> onStarterPackInitialized, onStarterPackPurchased;

    const std::vector<OfferPackData>& allAvalibleOffers() const;
    /// Returns the order in which the packs follow each other, which depends on the player's country.
    const std::vector<int>& GetCurrentOfferPattern() const;
    std::vector<const OfferPackData*> GetViablePacks() const;  // without the one that was bought last

    static bool IsUnlocked();
    static bool IsNewTruckUnlocked();  // the player has reached a truck's first or last level
    bool CanShowAnyStarterPack() const;

    /// Keeps the pack on offer until its time is over or it was bought, and then chooses the next one.
    void ChooseStarterPackOffer();
    void CheckForStarterPackInit();  // chooses a pack if none is on offer
    /// Returns the pack on offer, or null while there is none.
    const OfferPackData* GetStarterPackOfferPackData() const;
    bool IsCurrentStarterPackInVisibleTime() const;
    bool IsCurrentOfferPurchased() const;
    int GetRemaningTime() const;  // in whole seconds
    Date offerEnd() const;

    bool IsLastBoughtPack(StarterPackOptions) const;
    Shown OnPurchaseComplete(const OfferPackData&);

private:
    std::optional<StarterPackPersistantData> stored() const;
    int nextInPattern(const std::optional<StarterPackPersistantData>&, int parity) const;
};

/// Markers and counters of the starter packs in the save.
struct StarterPackStaticVariables {
    static constexpr int TotalLevelPlayCheck = 7, TotalInterstialADWatchedCheck = 4;

    static bool CanShow();  // the player has lost a level since reaching the second truck
    static void InitializeShow();
    static void ResetCounter();
};

void startStarterPacks();

}  // namespace vantorel
