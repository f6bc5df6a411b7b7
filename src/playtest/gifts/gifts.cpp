/*
 * Reads the sample gifts from a resource and hands them to claim() with a receipt, by which
 * isClaimed later recognises them.
 */
#include "playtest/gifts/gifts.h"

#include "core/store/receipts.h"
#include "engine/assets/resource.h"
#include "rewards/claim.h"

namespace vantorel {
namespace {

struct GiftTable {
    std::vector<SampleGift> gifts;
    RECORD(GiftTable, gifts)
};

// Built from the id alone, so gifts with equal ids would count as claimed together.
std::string receiptOf(const SampleGift& gift) { return "SampleGift " + gift.id; }

}  // namespace

const std::vector<SampleGift>& sampleGifts() { return resource<GiftTable>("playtest/gifts").gifts; }

bool isClaimed(const SampleGift& gift) { return Receipts::has(receiptOf(gift)); }

void claimGift(const SampleGift& gift, Object& flyFrom) {
    claim({.header = gift.name, .flyFrom = &flyFrom, .receipts = {receiptOf(gift)}}, gift.rewards, NoMark);
}

}  // namespace vantorel
