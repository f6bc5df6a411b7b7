#include "events/solo/lava_quest/lava_quest_texts.h"

#include "events/solo/lava_quest/frozen_quest_event.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(FrozenQuestGrandPrizeCoinsTextUI)
DEFINE_COMPONENT(FrozenQuestTotalPlayersUIText)
DEFINE_COMPONENT(FrozenQuestTimeLeft)

std::string groupedDigits(int number) {
    const std::string& language = state<LocalizationManager>().ActiveLanguage().LanguageCode;
    const char* separator = language == "gr" || language == "sp" ? "." : language == "fr" ? "\u00A0" : ",";
    std::string digits = std::to_string(number);
    for (int at = int(digits.size()) - 3; at > 0; at -= 3) digits.insert(size_t(at), separator);
    return digits;
}

void FrozenQuestGrandPrizeCoinsTextUI::onEnable() {
    object().need<Text>().text =
        GetLocalizedString(messageFormat, groupedDigits(FrozenQuestData::get()._totalRewardCoins()));
}

void FrozenQuestTotalPlayersUIText::onEnable() {
    object().need<Text>().text =
        GetLocalizedString(messageFormat, FrozenQuestData::get().totalNumberOfPlayersThatCanJoin);
}

void FrozenQuestTimeLeft::onUpdate(float) { object().need<Text>().text = lavaQuest().timeLeft(); }

}  // namespace vantorel
