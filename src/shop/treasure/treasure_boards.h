// The rules of the endless treasure: three boards, each with a chain of cards that the player claims one after another.
// A claim is stored at once. The screen (endless_treasure_controller.h) shows it afterwards.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "leveldata/sheets/sheet_enums.h"
#include "leveldata/sheets/sheet_tables.h"
#include "rewards/payout.h"

namespace vantorel {

using TreasureCard = SaleOfferDataByIndexClass;

/// A card that was claimed.
struct TreasureClaim {
    SidePanels board{};
    bool isNextCard = true;          // false: it was bought before the chain began again, so the board didn't move on
    std::shared_ptr<Payout> payout;  // the rewards, still to be shown; null if they are shown in a box
    Shown boxShown;                  // raised when the player has emptied that box
};

/// state<TreasureBoards>()
class TreasureBoards {
public:
    static constexpr size_t RewardsWithoutBag = 3;  // more rewards than this are shown as a bag

    Signal<const TreasureClaim&> claimed;

    /// Returns how many cards the board has before its chain begins again.
    int length(SidePanels) const;
    /// Returns a card of the chain. An index beyond its end continues at its beginning.
    TreasureCard card(SidePanels, int index) const;
    static int GetCurrentOfferCount(SidePanels);  // the index of the card that can be claimed
    static void SaveCurrenyOfferCount(SidePanels, int index);
    static std::string RewardHeader(SidePanels);
    static std::string boardName(SidePanels);  // in English
    static std::string productOf(SaleOfferInAppBundleName);
    static bool isBag(const TreasureCard&);

    /// Claims a free card. Does nothing unless it is the board's next card.
    void claimFree(SidePanels, int index);
    /// Shows an ad, and claims the card when the player has earned it.
    void watchAd(SidePanels, int index);
    void buy(SidePanels, int index);

    /// Registers what the store's treasure packs grant.
    void registerProducts();

private:
    void claim(SidePanels, int index, const TreasureCard&);
};

}  // namespace vantorel
