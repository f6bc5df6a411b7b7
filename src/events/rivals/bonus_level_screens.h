// The screens of the bonus rounds: the festival that takes the map's place, and the standings of their race.
#pragma once
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/rivals/bonus_level.h"

namespace vantorel {

/// Part of the template events/rivals/bonus_view. It shows the truck of the next round and the player's rank.
class BonusLevelUIController : public Component {
    COMPONENT(BonusLevelUIController, truck, truckName, round, rank, rankButtonTimerText, prize)
    ACTIONS(OnRankButton_Clicked)

    Ref<Image> truck;
    Ref<Text> truckName, round, rank, rankButtonTimerText;
    Ref<Object> prize;  // marks a prize to collect

    void OnRankButton_Clicked();

    void onWake() override;
    void onEnable() override;

private:
    void refresh();
    Routine watch();
};

/// Part of the popup events/rivals/bonus_level.
class BonusLevel_LeaderBoardController : public Component {
    COMPONENT(BonusLevel_LeaderBoardController)
    ACTIONS(resultSeen, cheatClearDataKey)

    /// Ends a race without a prize. The next one can begin only after another round.
    void resultSeen();
    void cheatClearDataKey();  // for testers
};

}  // namespace vantorel
