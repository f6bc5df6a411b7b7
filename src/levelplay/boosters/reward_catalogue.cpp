/*
 * Holds the pictures, names and descriptions of seven boosters in one table and answers three of
 * the catalogue's look-ups from it. A derived catalogue can override them for further rewards and
 * fall back on these for the boosters. Unlock levels and counted names aren't in the table; they
 * keep the defaults in the header.
 */
#include "levelplay/boosters/reward_catalogue.h"

#include "ui/language/localization.h"

namespace vantorel {
namespace {

struct Booster {
    RewardType type;
    const char *picture, *name, *description;
};

const Booster& booster(RewardType type) {
    static const Booster boosters[] = {
        {RewardType::NoBurn, "icon_booster#no_burn", translatable("No Burn"), translatable("Food never burns")},
        {RewardType::TwoXCoin, "icon_booster#double_coins", translatable("Double Coins"),
         translatable("All coins of a level count twice")},
        {RewardType::InstaCook, "icon_booster#instant_cook", translatable("Instant Cook"),
         translatable("Food is cooked at once")},
        {RewardType::AutoServeBooster, "icon_booster#auto_serve", translatable("Auto Serve"),
         translatable("Dishes go to your customers by themselves")},
        {RewardType::InstaServe, "icon_hud#bell_button", translatable("Instant Serve"),
         translatable("Serves one customer the whole order")},
        {RewardType::CandyBooster, "icon_hud#candy_button", translatable("Candy"),
         translatable("Makes one customer patient again")},
        {RewardType::MagicBooster, "icon_hud#wand_button", translatable("Magic Serve"),
         translatable("Serves all customers their whole orders")}};
    // The result for a type outside the table, such as Coin. Its texts are empty rather than null,
    // because a std::string can't be built from a null pointer.
    static const Booster none{RewardType::Coin, "", "", ""};
    for (const Booster& each : boosters)
        if (each.type == type) return each;
    return none;
}

}  // namespace

PictureName RewardCatalogue::GetRewardSprite(RewardType type) const { return booster(type).picture; }
std::string RewardCatalogue::GetRewardName(RewardType type) const { return booster(type).name; }
std::string RewardCatalogue::GetRewardDescription(RewardType type) const { return booster(type).description; }

}  // namespace vantorel
