/*
 * Records what a session shows the player and how its rounds end, by listening to taps, frames and
 * level events. look runs after each frame and notices when the map comes into view, which popups
 * open there by themselves, and which buttons and tabs can be seen. count keeps the tally of
 * rounds. Popups and map buttons both go through see, which notes only the first sighting of each.
 */
#include "playtest/days/day_log.h"

#include <algorithm>
#include <utility>

#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/store/my_db.h"
#include "engine/scene/world.h"
#include "engine/view/hidden.h"
#include "progression/upgrades/upgrade_advice.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/side_column.h"
#include "ui/widgets/tabs_handler.h"

namespace vantorel {

// The listeners hold a plain pointer to this log, so it must stay alive and in place for as long
// as they can be called. Tapping a popup's cross doesn't set hasTapped_, so a popup that follows
// the closed one still counts as opening by itself.
void DayLog::watch(GameSession& session) {
    isOnMap_ = false;
    session.player().tapping.listen([this](const Object& button) { hasTapped_ |= !button.get<PopupCloseButton>(); });
    game().frameEnded.listen([this] { look(); });
    levelEvents().listen([this](const LevelEvent& event) { count(event); });
}

void DayLog::count(const LevelEvent& event) {
    const auto level = AlwaysAliveScript::instance->GetCurrentLevel();
    const std::string name = std::to_string(level.level) + "-" + std::to_string(level.subLevel);
    if (event.kind == LevelEvent::Won) rounds_.won++, rounds_.streak = 0, rounds_.inVain.erase(name);
    if (event.kind == LevelEvent::ExtraChance) rounds_.chances++;
    if (event.kind != LevelEvent::Lost) return;
    rounds_.lost++;
    rounds_.losses[name]++;
    // inVain starts over when the level is won, while losses keeps the total. After two losses, a
    // win and another loss on one level, inVain is 1 and losses is 3.
    rounds_.wall = std::max(rounds_.wall, {++rounds_.inVain[name], name});
    // The streak runs across levels until any win. A streak that only equals the longest changes
    // nothing, so hardest names the level where the record was last raised.
    if (++rounds_.streak <= rounds_.longestStreak) return;
    rounds_.longestStreak = rounds_.streak;
    rounds_.hardest = name;
}

void DayLog::see(const std::string& what) {
    if (known_.insert(what).second) sights_.push_back({what, game().clock.utc, highestLevelUnlocked()});
}

void DayLog::look() {
    const auto& popups = OpenPopupContainer::instance;
    const auto& arrival = UiPanelOpener::Instance;
    // std::exchange returns the old value and the right side reads the new one, so this holds only
    // in the frame in which the map appears.
    if (!std::exchange(isOnMap_, arrival && popups) && isOnMap_) {
        const ItemMaster* essential = state<UpgradeAdvice>().essential();
        arrivals_.push_back({.date = game().clock.utc,
                             .level = highestLevelUnlocked(),
                             .popups = {},
                             .essentialCost = essential ? priceOfUpgrade(*essential).cost : 0,
                             .coins = MyDB::GetRewardData(RewardType::Coin)});
        hasTapped_ = false;
        open_.clear();
        arrival->opening.listen([this] { hasTapped_ = false; });
    }
    if (!isOnMap_) return;

    std::set<std::string> open;
    for (const Ref<Object>& popup : popups->QueList)
        if (popup) open.insert(popup->id());
    for (const std::string& popup : open) {
        if (open_.contains(popup) || hasTapped_) continue;
        // There is always an arrival here, because isOnMap_ only becomes true together with a new
        // entry.
        std::vector<std::string>& opened = arrivals_.back().popups;
        if (std::ranges::count(opened, popup) > 0) continue;  // it was covered, and returns
        opened.push_back(popup);
        see(popup);
    }
    // Popups that were skipped because of a tap are kept too, so they aren't logged later when
    // hasTapped_ is reset.
    open_ = std::move(open);
    constexpr int FramesBetweenLooks = 15;
    // The search goes through the whole scene, so it runs only on every 15th frame, and only when
    // no popup or loading screen is in front.
    if (game().clock.frame % FramesBetweenLooks == 0 && open_.empty() && !Sceneloader::isScreenShown()) lookAtMap();
}

void DayLog::lookAtMap() {
    for (const SideButton* button : findAll<SideButton>())
        if (isShown(button->object())) see(button->object().parent()->id() + "/" + button->object().id());
    // A locked tab isn't noted, so its entry dates from when it was first seen unlocked.
    for (const TabButton* tab : findAll<TabButton>())
        if (isShown(tab->object()) && !tab->lock->active()) see("Tabs/" + tab->object().id());
    if (const Object* buttons = world().scene().find("Hud/TopButtons"))
        for (const Object* button : buttons->children())
            if (isShown(*button)) see("TopButtons/" + button->id());
}

}  // namespace vantorel
