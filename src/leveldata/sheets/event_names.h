// The names under which features look up their downloaded settings. Saves and sheets hold the numbers.
#pragma once
#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

/// The events that run on a calendar.
ENUM(EventCalenderName, CookPass, EndlessTreasure, VaruFortune, WeeklyHunt, FoodRush, VaruDelivery, CookingHarvest,
     ColorEvent, LikeTizzo, TeamTournamnet, SpringSeason, BoosterRush, KeyLeague, TeamTreasure, CarRace, PickPlate,
     SignatureDish, Grocery, LightningClash, Dice, BuildUp, TeamQuest, LavaQuest, DishHarvest)

/// The other features. The members that repeat a calendar event have no table.
ENUM(QNL_Events, None, VaruFortune, Spinner, Endless, CarRace, SpringSeason, LikeTizzo, KeyLeague, TeamTournament,
     TeamTreasure, LightningClash, CookPass, FoodRush, WeeklyHunt, VaruDelivery, FlowerEvent, BoosterRush,
     SignatureDish, Grocery, LavaQuest, TeamQuest, DishHarvest, CookingHarvest, Daily100Days, Achievement,
     UpdateRewards, PlayTime, WelcomeBack, MysteryBox, VIPOffer, WatchAdDiamonds, SortOnDiamonds, SortOnCoins,
     TruckComplete, DailyTask, Dice, FreeCoins, ShopInApp, OfferPack)

}  // namespace vantorel
