// The statistics of one attempt at a level, which are reported when it ends.
#pragma once
#include <string>

#include "core/vantorel.h"

namespace vantorel {

struct LevelProgress {
    int Truck = 0, Level = 0, SubLevel = 0;
    std::string T1_MC{}, T2_MT{}, T3_ST{};  // main constraint, target, special constraint
    int T1_MC_Value = 0, T2_MT_Value = 0;

    int Coin = 0, Dish = 0, Like = 0;
    int FSC_Coin = 0, FSC_Dish = 0, FSC_Like = 0;  // collected before an extra chance was offered
    int Customer = 0, CustomerLeave = 0;           // served, lost
    int FoodBurns = 0, FoodDiscard = 0;
    int ComboCoins = 0, Combo3 = 0, Combo4 = 0, Combo5 = 0;

    int LevelAttempt = 0, FailCount = 0, SCFailCount = 0;   // earlier failures, and those after an extra chance
    int SC_Customer = 0, SC_Timer = 0, SC_ExtraChance = 0;  // extra chances taken

    // Boosters used
    int B_AutoServe = 0, B_InstaCook = 0, B_BurnProof = 0, B_DoubleCoin = 0;
    int B_InstaServe = 0, B_MagicDish = 0, B_Candy = 0;

    int Ads_SC = 0, Ads_DoubleCoin = 0;  // extra chances and doubled coins paid by an ad
    int InApp = 0;                       // packs bought since the last record
};

}  // namespace vantorel
