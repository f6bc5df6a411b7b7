// Flies an earned coin along a curve to its counter. It only shows: `claim` pays. Its template is ui/item_mover.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/sprites/particles.h"
#include "ui/widgets/click_animation.h"

namespace vantorel {

/// The members up to AutoServeBooster match those of RewardType. Only Coin has an object that flies.
ENUM(ItemToMove, Coin = 0, Diamond, MagicBooster, InstaServe, CandyBooster, InstaCook, NoBurn, TwoXCoin,
     ExtraChanceCustomer, ExtraChanceTime, ExtraChanceThreeConstraint, BronzeCard, SilverCard, GoldCard, PinkCard,
     Dish1, Dish2, Dish3, Dish4, BadFood, InfiniteHeartTime, GrossaryFood1, GrossaryFood2, GrossaryFood3, GrossaryFood4,
     GrossaryFood5, Spoon, Flower, AutoServeBooster, CardCollectionPanel, HomePanel)

struct MoveTypeAndTransform {
    ItemToMove moveType = ItemToMove::Coin;
    Ref<Object> transformToMove;  // where that kind lands
    RECORD(MoveTypeAndTransform, moveType, transformToMove)
};

struct MoveTypeAndClickAnimation {
    ItemToMove moveType = ItemToMove::Coin;
    Ref<ClickAnimation> itemClickAnim;  // of that kind's counter
    RECORD(MoveTypeAndClickAnimation, moveType, itemClickAnim)
};

/// All positions are in the world, and all flights run in game time.
class ItemMover : public Component {
    COMPONENT(ItemMover, ItemAndPosition, ItemAndClickAnimation, hitParticle, coins, TrailParticale, coinSpawnPosBase,
              splashParticale, durationStarTOReach, inbackDuration, durationStarToScale, spawnScale, dealyAfterMoving)

    static inline Ref<ItemMover> instance;

    std::vector<MoveTypeAndTransform> ItemAndPosition;
    std::vector<MoveTypeAndClickAnimation> ItemAndClickAnimation;
    Ref<Particles> hitParticle;  // plays where a flight ends
    std::vector<Ref<Object>> coins;
    std::string TrailParticale;  // the name of a template
    Ref<Object> coinSpawnPosBase;
    std::vector<Ref<Particles>> splashParticale;
    // SpawnAndMoveStar, in seconds: the flight, the back swing, the pop, and the wait from the pop to the spin.
    float durationStarTOReach = .4f, inbackDuration = .1f, durationStarToScale = .4f, dealyAfterMoving = .25f;
    float spawnScale = 1.3f;

    // Both flights use the first coin. One that is still under way lands at once.
    void MoveItem(ItemToMove, Vec2 startPos, Vec2 targetPos, std::function<void()> endCall, float duration,
                  float startScale, float endScale, Ease);
    /// A coin pops out at coinSpawnPosBase, swings back and flies to the target.
    void SpawnAndMoveStar(Vec2 targetPos, std::function<void()> endCall);

    // These return nothing for a kind that has no object or entry.
    Object* GetMovingItem(ItemToMove) const;
    Object* GetRewardItem(RewardType);  // hands out the coins in turn
    std::optional<Vec2> GetItemMovePosition(ItemToMove) const;
    ClickAnimation* GetItemClickAnimation(ItemToMove) const;

    static ItemToMove RewardTypeToItemMove(RewardType) { return ItemToMove::Coin; }
    static Vec2 GetRandomPos(Vec2 pos);  // a little to one side of pos, and below it
    static void ResetItem(Object&);
    static std::vector<int> DigitArr(int number);  // the most significant digit first
    void PlayHitParticle(Vec2 pos);                // uses the splashes in turn
    void AddTrailPartilce(Object& parent, int sortingOrder) const;

    // Callers count their own animations.
    void IncreseAnimationCount() { animationsPlaying_++; }
    void DecreseAnimationCount() { animationsPlaying_--; }
    bool IsGoldAnimationPlaying() const { return animationsPlaying_ > 0; }

    void onWake() override;

private:
    void launch(Object& item, Vec2 position, float scale);
    void land(Object& item, const std::function<void()>& endCall);

    Tween flight_;
    size_t nextCoin_ = 0, nextSplash_ = 0;
    int animationsPlaying_ = 0;
};

}  // namespace vantorel
