/*
 * Turns the status of one level into the look of its map button and answers taps on it.
 * SetLevelButton stores the status, and OpenLevelPanel later decides by that stored copy, so a tap
 * follows the latest status that was set.
 */
#include "progression/map/my_level_button_new.h"

#include "progression/keys/game_keys.h"
#include "progression/map/find_latest_level.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(MyLevelButtonNew)

namespace {

constexpr float CurrentScale = 1.32f;
constexpr const char* Teal = "|Coral>Teal";  // extra shifts

// A locked level returns early and so gets no stars, sockets or tint. An open level with two wins
// and no key gives button_level#ground+open+sockets+star_1+star_2. The tint goes last, behind the
// finished list of layers.
std::string pictureOf(const LevelStatus& status, bool isCurrent) {
    std::string layers = "button_level#ground";
    if (status.state == LevelState::Locked) return layers + "+locked";
    layers += isCurrent ? "+now" : "+open";
    if (status.won > 0 || status.hasKey) layers += "+sockets";
    for (int star = 1; star <= status.won; star++) layers += "+star_" + std::to_string(star);
    if (status.state == LevelState::Hard) layers += "+hard";
    return status.state == LevelState::ExtraShift ? layers + Teal : layers;
}

}  // namespace

void MyLevelButtonNew::SetLevelButton(const LevelStatus& status, bool isCurrent) {
    status_ = status;
    face->picture = pictureOf(status, isCurrent);
    number->text = status.state == LevelState::Locked ? "" : std::to_string(status.level);
    // Being current takes precedence, so a current extra shift gets the outline of the current
    // level.
    number->outline = Colour::hex(isCurrent ? 0x1C5420 : status.state == LevelState::ExtraShift ? 0x0C3F4C : 0x6E1628);
    halo->setActive(isCurrent);
    KeyHolder->setActive(status.hasKey);
    // Sub-levels count from 1 and the list from 0, so sub-level 2 takes keyPositions[1].
    if (status.hasKey) KeyHolder->position = keyPositions.at(size_t(GameKeys::keySubLevel(status.level) - 1))->position;
    face->object().scale = Vec2{1, 1} * (isCurrent ? CurrentScale : 1);
}

void MyLevelButtonNew::OpenLevelPanel() {
    if (status_.state == LevelState::Locked) return;
    if (status_.state == LevelState::FullyCompleted)
        FindLatestLevel::instance->LevelButtonClick();
    else
        openStartPanelOf(status_);
}

void MyLevelButtonNew::SetFirstTimeUnlocked() {
    SoundManager::PlayGameplayAudios(SoundManager::CommonTap);
    unlocked->setActive(true);
}

}  // namespace vantorel
