/*
 * Draws the contents of a gift box from a data resource and pays them. payGiftBox() adds a step in
 * a dish collection to the drawn gifts if asked to, and the claim's mark then records that dish's
 * task. The stored amounts decide which dish can still progress.
 */
#include "rewards/gifts/gift_box_rules.h"

#include <algorithm>

#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "engine/assets/resource.h"
#include "levelplay/driver/game_controller.h"

namespace vantorel {
namespace {

struct Gift {
    RewardType rewardType = RewardType::Coin;
    int least = 1, most = 1;
    RECORD(Gift, rewardType, least, most)

    RewardDataType draw() const { return {rewardType, game().random.range(least, most + 1)}; }
};
struct GiftBox {
    std::vector<Gift> gifts;
    RECORD(GiftBox, gifts)
};

// Complete once the stored amount reaches `target`. From zero, the first dish takes 58 steps of 7,
// as 57 make only 399.
struct Dish {
    RewardType type;
    int target, step;
};
constexpr Dish Dishes[] = {
    {RewardType::Dish1, 400, 7}, {RewardType::Dish2, 300, 5}, {RewardType::Dish3, 200, 4}, {RewardType::Dish4, 300, 5}};
bool isComplete(const Dish& dish) { return MyDB::GetRewardData(dish.type) >= dish.target; }

}  // namespace

std::vector<RewardDataType> drawGifts(int count) {
    std::vector<Gift> gifts = resource<GiftBox>("rewards/gift_box").gifts;
    // This must precede the shuffle: the first gift in the data is the one for levels, whatever
    // `count` says.
    if (GameController::instance) return {gifts.front().draw()};
    game().random.shuffle(gifts);
    // A negative count becomes 0 before the cast, which would otherwise turn it into a huge number
    // and keep all gifts.
    gifts.resize(std::min(gifts.size(), size_t(std::max(count, 0))));
    std::vector<RewardDataType> drawn;
    for (const Gift& gift : gifts) drawn.push_back(gift.draw());
    return drawn;
}

std::optional<RewardDataType> dishProgress(int dish) {
    auto chosen = size_t(dish);
    if (isComplete(Dishes[chosen])) {
        chosen = std::size(Dishes) - 1;
        while (chosen > 0 && isComplete(Dishes[chosen])) chosen--;
        // The search runs down from the last dish and stops at 0 without testing it, so the result
        // needs this test.
        if (isComplete(Dishes[chosen])) return {};
    }
    return RewardDataType{Dishes[chosen].type, Dishes[chosen].step};
}

std::shared_ptr<Payout> payGiftBox(int count, std::optional<int> dish) {
    std::vector<RewardDataType> gifts = drawGifts(count);
    const auto progress = dish ? dishProgress(*dish) : std::nullopt;
    if (progress) gifts.push_back(*progress);
    return claimWithoutShowing({.onEachDevice = true}, gifts, [&] {
        if (!progress) return;
        // Counts from Dish1, so the dish types must stay consecutive in the enum.
        const int number = int(progress->rewardType) - int(RewardType::Dish1);
        MyDB::SETDATA(DBKeys::SignatureDishCurrentTask + std::to_string(number),
                      MyDB::GetRewardData(progress->rewardType) + progress->Amount);
    });
}

}  // namespace vantorel
