#include "engagement/minigames/minigame_levels_selector.h"

#include <charconv>
#include <sstream>
#include <utility>

#include "core/store/sprefs.h"
#include "engagement/minigames/minigame_keys.h"
#include "engine/assets/resource.h"
#include "engine/platform/clipboard.h"

namespace vantorel {
namespace {

std::vector<std::string> nonEmptyLines(const std::string& text) {
    std::vector<std::string> lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);)
        if (!line.empty()) lines.push_back(line);
    return lines;
}

}  // namespace

void IntDataList::OnParseIntData() {
    std::vector<int> numbers;
    for (const std::string& line : nonEmptyLines(parseData)) {
        std::string digits = line;
        std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
        if (std::from_chars(digits.data(), digits.data() + digits.size(), numbers.emplace_back()).ec != std::errc())
            throw DataError("'" + line + "' is not a number");
    }
    dataList = std::move(numbers);
}

void IntDataList::PrintData() const {
    std::string text;
    for (const int number : dataList) text += std::to_string(number) + "\n";
    copyToClipboard(text);
}

void StringDataList::ParseStringData() { stringData = nonEmptyLines(dataStringToParse); }

const MiniGameLevelsSelector& MiniGameLevelsSelector::Instance() {
    return resource<MiniGameLevelsSelector>("Minigame/LevelGroups");
}

int MiniGameLevelsSelector::CurrentSelectedLevelGroup() { return SPrefs::GetInt(MinigameKeys::MiniGameLevelGroupID); }

void MiniGameLevelsSelector::SetCurrentSelectedLevelGroup(int group) {
    SPrefs::SetInt(MinigameKeys::MiniGameLevelGroupID, group);
}

bool MiniGameLevelsSelector::MiniGameLevelGroupSelected() {
    return SPrefs::GetInt(MinigameKeys::MiniGameLevelGroupSelectedState) == 1;
}

void MiniGameLevelsSelector::SetMiniGameLevelGroupSelected(bool selected) {
    SPrefs::SetInt(MinigameKeys::MiniGameLevelGroupSelectedState, selected ? 1 : 0);
}

int MiniGameLevelsSelector::GetUnlockLevelOfMiniGame(int miniGameID) const {
    const int group = CurrentSelectedLevelGroup();
    if (group < 0 || size_t(group) >= levelsData.size()) return -1;
    const std::vector<int>& levels = levelsData[size_t(group)].dataList;
    return miniGameID < 1 || size_t(miniGameID) > levels.size() ? -1 : levels[size_t(miniGameID) - 1];
}

}  // namespace vantorel
