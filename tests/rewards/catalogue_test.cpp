/*
 * Asks one RewardSpritesData for the picture, name, description and unlock level of rewards, and
 * compares the answers with the loaded pictures, the localized words and the highest level stored
 * in SPrefs.
 */
#include "rewards/catalogue/reward_sprites_data.h"

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/assets/media.h"
#include "support/game_test.h"
#include "ui/language/localization.h"

using namespace vantorel;

struct CatalogueTest : GameTest {
    RewardSpritesData catalogue;
};

TEST_F(CatalogueTest, EveryRewardHasItsPictureAndWords) {
    // The loop runs over the names of the enum itself, so a newly added reward type fails here
    // until the catalogue knows it.
    for (const auto& [name, number] : namesOf(RewardType{}).all()) {
        const auto type = RewardType(number);
        const PictureName picture = catalogue.GetRewardSprite(type);
        EXPECT_TRUE(!picture.empty() && pictures().has(picture.name())) << name << ": " << picture.name();
        EXPECT_NE(catalogue.GetRewardName(type), "");
        // A description that merely repeats the enumerator's name counts as missing.
        EXPECT_NE(catalogue.GetRewardDescription(type), name);
    }
}

TEST_F(CatalogueTest, AnAmountInflectsTheNameBesideIt) {
    const auto shown = [&](RewardType type, int amount) {
        // The amount picks the form of the word: 1 gives "Diamond" and 2 gives "Diamonds", while
        // "No Burn" stays the same at 3.
        return GetLocalizedString(catalogue.countedName(type), amount);
    };
    EXPECT_EQ(shown(RewardType::Diamond, 1), "Diamond");
    EXPECT_EQ(shown(RewardType::Diamond, 2), "Diamonds");
    EXPECT_EQ(shown(RewardType::NoBurn, 3), "No Burn");
}

TEST_F(CatalogueTest, BoostersAreUnlockedByTheHighestLevel) {
    const int level = catalogue.GetBoosterUnlockedAt(RewardType::NoBurn);
    EXPECT_EQ(level, 2);
    EXPECT_FALSE(catalogue.IsBoosterUnlocked(RewardType::NoBurn));
    EXPECT_TRUE(catalogue.IsBoosterUnlocked(RewardType::Coin));
    // Reaching the level is enough, it need not be passed: at 2 the booster that unlocks at 2 is
    // open. Coins need no level.
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, level);
    EXPECT_TRUE(catalogue.IsBoosterUnlocked(RewardType::NoBurn));
}
