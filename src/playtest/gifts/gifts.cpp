#include "playtest/gifts/gifts.h"

#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "rewards/claim.h"

namespace vantorel {
namespace {

struct GiftTable {
    std::vector<SampleGift> gifts;
    RECORD(GiftTable, gifts)
};

SAVE_KEYS(SampleGiftClaimed)

std::string claimedKey(const SampleGift& gift) { return SampleGiftClaimed + ("_" + gift.id); }

}  // namespace

const std::vector<SampleGift>& sampleGifts() { return resource<GiftTable>("playtest/gifts").gifts; }

bool isClaimed(const SampleGift& gift) { return SPrefs::GetBool(claimedKey(gift)); }

void claimGift(const SampleGift& gift, Object& flyFrom) {
    if (isClaimed(gift)) return;
    claim({.header = gift.name, .flyFrom = &flyFrom}, gift.rewards, [&] { SPrefs::SetBool(claimedKey(gift), true); });
}

}  // namespace vantorel
