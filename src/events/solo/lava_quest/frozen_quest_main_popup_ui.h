// The board of the lava quest: eight stones over the lava, and the players who are left.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"
#include "engine/sprites/particles.h"
#include "engine/ui/text.h"
#include "events/solo/lava_quest/frozen_quest_player_ui.h"

namespace vantorel {

/// While its players jump or fall, the input is locked. The lock ends with the animation, however that ends.
class FrozenQuestMainPopupUI : public Component {
    COMPONENT(FrozenQuestMainPopupUI, currentLevelsText, currentPlayersText, mainMessageText, stones, figures, splashes,
              levelsSparks, playersSparks)

    Ref<Text> currentLevelsText, currentPlayersText, mainMessageText;
    std::vector<Ref<Object>> stones;  // one for each number of wins, from 0
    Ref<Object> figures;              // the parent of the players, which the board creates
    Ref<Object> splashes;             // the parent of the effects where players fall
    Ref<Particles> levelsSparks, playersSparks;

    /// Raised when a won match has been shown, and the prize comes next.
    Signal<> won;

    void ShowPanel();
    /// Shows the current step without an animation.
    void RefreshUI();
    /// Plays what the player hasn't seen yet: a jump to the next stone, the fall after a lost level, or the prize.
    void CheckForAnimation();

    /// Lets the players jump from one stone to the next, and some of them fall.
    void OnPlayerPlayerTraslateToNextCheckpointAnimation(int from, int to);
    /// Lets the player fall on the way from this stone to the next.
    void OnPlayPlayerLoseEventAnimation(int currentReachedLevel);

    void onWake() override;

private:
    int survivors() const;
    Vec2 placeOf(size_t player, int stone) const;
    Vec2 lavaBeside(int stone, int place) const;
    void resetAt(int stone);
    void drawNearestLast();
    void showLevels(int levels);
    void showPlayers(int left);

    Routine playStep(int from, int to);
    Routine moveOn(int from, int to);
    Routine loseAt(int stone);
    Routine jump(FrozenQuestPlayerUI& player, Vec2 to, float delay, bool isHeard);
    Routine throwOut(FrozenQuestPlayerUI& player, Vec2 to, float delay, bool isHeard);
    Routine count(Text& text, float seconds, Particles& sparks, std::function<void(float)> show);
    void stop();

    std::vector<Ref<FrozenQuestPlayerUI>> players_;  // the player's own figure comes first
    Routine playing_;
    std::vector<Routine> moves_;
};

}  // namespace vantorel
