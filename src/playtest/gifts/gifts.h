// The rules of the sample gifts: each can be claimed once. docs/architecture.md explains the sample step by step.
#pragma once
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/object.h"

namespace vantorel {

struct SampleGift {
    std::string id;    // part of a receipt, so it never changes
    std::string name;  // in English
    PictureName picture;
    std::vector<RewardDataType> rewards;
    RECORD(SampleGift, id, name, picture, rewards)
};

const std::vector<SampleGift>& sampleGifts();
bool isClaimed(const SampleGift&);
/// Pays the gift, unless it is already claimed. The rewards fly from `flyFrom` to their counters.
void claimGift(const SampleGift&, Object& flyFrom);

}  // namespace vantorel
