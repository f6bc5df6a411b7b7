/*
 * Decides which card each board offers next and pays out the claimed ones. Free cards, earned ads
 * and granted purchases all end in the private claim, which hands out the rewards, moves the board
 * on if the card was its next one, and then raises claimed for the screen. The built-in chain sets
 * the length and the order, while a downloaded sheet can replace the content of single cards. A
 * purchase carries its own note of the card, as its grant may come after the board has changed.
 */
#include "shop/treasure/treasure_boards.h"

#include <algorithm>
#include <array>

#include "core/services/purchases.h"
#include "core/services/rewarded_ad.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "shop/offers/offer_keys.h"
#include "shop/treasure/treasure_records.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

struct TreasureBoard {
    SidePanels panel{};
    std::vector<TreasureCard> cards;
    RECORD(TreasureBoard, panel, cards)
};
struct Treasure {
    std::vector<TreasureBoard> boards;
    RECORD(Treasure, boards)
};

const std::vector<TreasureBoard>& boards() { return resource<Treasure>("shop/endless_treasure").boards; }

// Needs an entry for the board in the resource, because the search result is used directly.
const std::vector<TreasureCard>& builtIn(SidePanels board) {
    return std::ranges::find(boards(), board, &TreasureBoard::panel)->cards;
}

// Returns null without a sheet, a chain for this board or a card with this index; card() then uses
// the built-in one. The pointer leads into the sheet, so card() copies from it.
const TreasureCard* downloaded(SidePanels board, int index) {
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<EndlessOffers>(EventCalenderName::EndlessTreasure);
    if (!sheet) return nullptr;
    const auto chain = std::ranges::find(*sheet, board, &EndlessABTestingTypeClass::EndlessType);
    if (chain == sheet->end()) return nullptr;
    const auto card = std::ranges::find(chain->list, index, &TreasureCard::offerIndex);
    return card == chain->list.end() ? nullptr : &*card;
}

const char* counterOf(SidePanels board) {
    // The order follows the values of SidePanels, as do the texts in RewardHeader and boardName. A
    // value beyond the three makes at() throw.
    constexpr std::array Keys{OfferKeys::totalSaleOfferCollectedRewardCount,
                              OfferKeys::totalBoosterTreasureCollectedRewardCount,
                              OfferKeys::totalSpoonTreasureCollectedRewardCount};
    return Keys.at(size_t(board));
}

/// What the save notes about an order, so that the player gets the card that was bought.
struct TreasureOrder {
    SidePanels board{};
    int index = 0;
    std::vector<RewardDataType> rewards;
    RECORD(TreasureOrder, board, index, rewards)
};

/// If the note was lost, the order was for the first card with this pack.
TreasureOrder orderOf(const Purchase& purchase, SaleOfferInAppBundleName bundle) {
    if (!purchase.order.isNull()) return fromData<TreasureOrder>(purchase.order);
    // Goes through the boards in the resource's order and takes the rewards from the built-in
    // card.
    for (const TreasureBoard& board : boards())
        for (const TreasureCard& card : board.cards)
            if (card.bundleName == bundle) return {board.panel, card.offerIndex, card.giveRewards};
    return {};
}

}  // namespace

int TreasureBoards::length(SidePanels board) const { return int(builtIn(board).size()); }

TreasureCard TreasureBoards::card(SidePanels board, int index) const {
    // With ten cards, index 12 gives the third card, at 2. The length is that of the built-in
    // chain, so extra downloaded cards are never reached.
    const TreasureCard& own = builtIn(board)[size_t(index % length(board))];
    const TreasureCard* const other = downloaded(board, own.offerIndex);
    return other ? *other : own;
}

int TreasureBoards::GetCurrentOfferCount(SidePanels board) {
    // Keeps a saved index usable when the chain has become shorter: 12 becomes 9 with ten cards.
    return std::clamp(SPrefs::GetInt(counterOf(board)), 0, int(builtIn(board).size()) - 1);
}
void TreasureBoards::SaveCurrenyOfferCount(SidePanels board, int index) {
    const std::string laps = OfferKeys::EndlessTreasureLaps + std::string(counterOf(board));
    // Going back means that the chain begins again: 9 to 0 adds a lap, 0 to 0 doesn't. Has to
    // compare before the new index is stored. mergeRounds uses the laps to see who is further.
    if (index < GetCurrentOfferCount(board)) SPrefs::SetInt(laps, SPrefs::GetInt(laps) + 1);
    SPrefs::SetInt(counterOf(board), index);
}

std::string TreasureBoards::RewardHeader(SidePanels board) {
    static const std::array Headers{translatable("Endless Treasure Rewards!"),
                                    translatable("Booster Treasure Rewards!"), translatable("Gem Treasure Rewards!")};
    return Headers.at(size_t(board));
}

std::string TreasureBoards::boardName(SidePanels board) {
    static const std::array Names{translatable("Endless Treasure"), translatable("Booster Treasure"),
                                  translatable("Gem Treasure")};
    return Names.at(size_t(board));
}

std::string TreasureBoards::productOf(SaleOfferInAppBundleName bundle) { return "treasure_" + nameOf(bundle); }

bool TreasureBoards::isBag(const TreasureCard& card) {
    // A card for sale gets a bag even for one reward, other cards from four rewards on.
    return card.offerType == SaleOfferCardType::InAppPurchase || card.giveRewards.size() > RewardsWithoutBag;
}

void TreasureBoards::claimFree(SidePanels board, int index) {
    const TreasureCard next = card(board, index);
    // The index stops a second claim of the same card, and the type keeps an ad or a paid card
    // from being given away.
    if (GetCurrentOfferCount(board) == index && next.offerType == SaleOfferCardType::free) claim(board, index, next);
}

void TreasureBoards::watchAd(SidePanels board, int index) {
    // The card is copied before the ad starts, so the player gets what was offered even if the
    // sheet changes meanwhile.
    watchAdFor(WatchAdTypes::EndlessTreasureWatchAds,
               [this, board, index, card = card(board, index)] { claim(board, index, card); });
}

void TreasureBoards::buy(SidePanels board, int index) {
    const TreasureCard wanted = card(board, index);
    // The rewards go into the note as well, so that the grant doesn't depend on what the card
    // holds later.
    state<Purchases>().buy(productOf(wanted.bundleName), toData(TreasureOrder{board, index, wanted.giveRewards}));
}

/// The board may have begun a new chain since the player paid for the card. Then only the rewards count.
void TreasureBoards::claim(SidePanels board, int index, const TreasureCard& card) {
    // Has to be read before the claim, since moveOn changes the index that it compares.
    const bool isNext = GetCurrentOfferCount(board) == index;
    const RewardSource source{.header = RewardHeader(board), .allowDouble = false};
    const auto moveOn = [&] {
        // After the last of ten cards, (9 + 1) % 10 leads back to 0, and saving that counts a lap.
        if (isNext) SaveCurrenyOfferCount(board, (index + 1) % length(board));
    };
    TreasureClaim claim{board, isNext, nullptr, nullptr};
    // Sets either boxShown or payout, and playClaims tells by them which way to show the rewards.
    if (isBag(card))
        claim.boxShown = vantorel::claim(source, card.giveRewards, moveOn);
    else
        claim.payout = claimWithoutShowing(source, card.giveRewards, moveOn);
    TreasureRecords::CollectTargetEvent(board, card.offerType, GetCurrentOfferCount(board), card.giveRewards);
    claimed.raise(claim);
}

void TreasureBoards::registerProducts() {
    using enum SaleOfferInAppBundleName;
    for (const auto bundle : {small_1, small_2, medium_1, large_1})
        state<Purchases>().add(productOf(bundle), {.grant = [this, bundle](const Purchase& purchase) {
                                   const TreasureOrder order = orderOf(purchase, bundle);
                                   // Builds the card from the note instead of the current chain.
                                   // claim then checks whether the board still waits for this
                                   // index.
                                   claim(order.board, order.index,
                                         {order.index, SaleOfferCardType::InAppPurchase, bundle, order.rewards});
                                   return order.rewards;
                               }});
}

}  // namespace vantorel
