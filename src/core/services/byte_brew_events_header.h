// The names under which features appear in the analytics. Reports and saves depend on their spelling.
#pragma once
#include <string>

#include "core/vantorel.h"

namespace vantorel {

// Gives features one fixed name each for analytics, and derives from it the save key for the count
// of played levels. The names are compile-time C strings, so using one needs no instance and no
// setup. PlayedLevelKey takes such a name and appends Level to it, so changing a name changes both
// what is reported and the key of its count.
struct ByteBrewEventsHeader {
    static constexpr const char* CarRace = "Car Race";
    static constexpr const char* LikeTizzo = "Like Tizzo";
    static constexpr const char* SpringSeason = "Spring Season";
    static constexpr const char* TeamTreasure = "Team Treasure";
    static constexpr const char* KeyLeague = "Key League";
    static constexpr const char* WeeklyChallenge = "Weekly Challenge";
    static constexpr const char* EndlessTreasure = "Endless Treasure";
    static constexpr const char* TeamTournament = "Team Tournament";
    static constexpr const char* MysteryBox = "Mystery Box";
    static constexpr const char* LavaQuest = "Lava Quest";
    static constexpr const char* PlayTime = "Play Time";
    static constexpr const char* Daily100Days = "Daily 100 Days";
    static constexpr const char* GiftOfTheDay = "Gift Of The Day";
    static constexpr const char* BoosterRush = "Booster Rush";
    static constexpr const char* CookingHarvest = "Cooking Harvest";
    static constexpr const char* PickPlate = "Pick Plate";
    static constexpr const char* WelcomeBack = "Welcome Back";
    static constexpr const char* UpdateVersion = "Update Version";
    static constexpr const char* FoodRush = "Food Rush";
    static constexpr const char* Achivement = "Achivement";
    static constexpr const char* Multiplayer = "Multiplayer";
    static constexpr const char* DiceEvent = "Dice Event";
    static constexpr const char* DailyTask = "Daily Task";
    static constexpr const char* TeamQuest = "Team Quest";
    static constexpr const char* VaruFortune = "Varu Fortune";
    static constexpr const char* DishHarvest = "Dish Harvest";
    // The text differs from the constant's name, and the text is what counts:
    // PlayedLevelKey(CookPass) gives "Roda Dero_Level". Search saves and reports for the text, not
    // for CookPass.
    static constexpr const char* CookPass = "Roda Dero";
    static constexpr const char* GroceryEvent = "Grocery Event";
    static constexpr const char* Spinner = "Spinner";
    static constexpr const char* FlowerEvent = "Flower Event";
    static constexpr const char* VaruDelivery = "Varu Delivery";
    static constexpr const char* SignatureDish = "Signature Dish";
    static constexpr const char* FreeCoins = "Free Coins";

    // A suffix for save keys, not a feature's name: "Car Race" becomes "Car Race_Level". The
    // underscore is part of it, so PlayedLevelKey adds no separator. With another suffix, counts
    // saved under the old keys would no longer be found.
    static constexpr const char* Level = "_Level";
    /// Returns the save key that counts the levels played during the feature.
    static std::string PlayedLevelKey(const std::string& eventname) { return eventname + Level; }
};

}  // namespace vantorel
