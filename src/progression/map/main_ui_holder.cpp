/*
 * Slides the controls around the map out and in, depending on two independent conditions: the wish
 * set by UpdatePanelStatus and the cover reported by popups.
 */
#include "progression/map/main_ui_holder.h"

#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(MainUIHolder)

namespace {

constexpr float Seconds = .25f, Way = 500;

}  // namespace

void MainUIHolder::onWake() {
    firstWins(instance, *this);
    state<PopupEvents>().sideButtons.listen(*this, [this](bool shown) {
        covered_ = !shown;
        slide();
    });
}

void MainUIHolder::UpdatePanelStatus(bool value) {
    wanted_ = value;
    slide();
    OnUIHideShow.raise(value);
}

void MainUIHolder::slide() {
    // A change in mid-slide starts from the present away_, so nothing jumps.
    sliding_.kill();
    sliding_ = change(*this, away_, isShown() ? 0 : 1, Seconds, [this](float away) {
                   // Adding just the difference keeps other moves of the parts: from .2 to .3 is
                   // 50 units.
                   const float way = (away - away_) * Way;
                   away_ = away;
                   LeftSideMenu->position.x -= way;
                   RightSideMenu->position.x += way;
                   for (const auto& part : top) part->position.y += way;
                   for (const auto& part : bottom) part->position.y -= way;
               }).realTime();
}

}  // namespace vantorel
