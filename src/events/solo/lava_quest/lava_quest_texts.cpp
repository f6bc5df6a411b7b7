/*
 * Fills the texts of the lava quest with its current numbers; the pot and the player count are
 * written when their object is enabled, and the time left at each update.
 */
#include "events/solo/lava_quest/lava_quest_texts.h"

#include "events/solo/lava_quest/frozen_quest_event.h"
#include "ui/language/formats.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(FrozenQuestGrandPrizeCoinsTextUI)
DEFINE_COMPONENT(FrozenQuestTotalPlayersUIText)
DEFINE_COMPONENT(FrozenQuestTimeLeft)

void FrozenQuestGrandPrizeCoinsTextUI::onEnable() {
    const int coins = FrozenQuestData::get()._totalRewardCoins();
    // Hands over the number both as shown text and as a plain value.
    object().need<Text>().text = GetLocalizedString(messageFormat, MarkupValue{shownNumber(coins), coins});
}

void FrozenQuestTotalPlayersUIText::onEnable() {
    object().need<Text>().text =
        GetLocalizedString(messageFormat, FrozenQuestData::get().totalNumberOfPlayersThatCanJoin);
}

void FrozenQuestTimeLeft::onUpdate(float) { object().need<Text>().text = lavaQuest().timeLeft(); }

}  // namespace vantorel
