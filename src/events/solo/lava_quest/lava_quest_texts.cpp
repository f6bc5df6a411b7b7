#include "events/solo/lava_quest/lava_quest_texts.h"

#include <algorithm>
#include <initializer_list>

#include "events/solo/lava_quest/frozen_quest_event.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(FrozenQuestGrandPrizeCoinsTextUI)
DEFINE_COMPONENT(FrozenQuestTotalPlayersUIText)
DEFINE_COMPONENT(FrozenQuestTimeLeft)

namespace {

/// Returns what stands between the thousands in the player's language.
const char* thousandsSeparator() {
    const std::string& code = state<LocalizationManager>().ActiveLanguage().LanguageCode;
    const auto isIn = [&](std::initializer_list<const char*> codes) { return std::ranges::count(codes, code) > 0; };
    if (isIn({"gr", "sp", "po", "it", "du", "ro", "gk", "tr", "va", "bi"})) return ".";
    if (isIn({"fr", "pl", "hu", "ru", "uk", "tg"})) return "\u00A0";
    return ",";
}

}  // namespace

std::string groupedDigits(int number) {
    const std::string separator = thousandsSeparator();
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
