// Keeps a tap from a button that another player's act has just put under the finger.
#pragma once
#include <vector>

#include "engine/input/input.h"
#include "engine/view/touch_search.h"

namespace engine {

/// Real seconds that a player needs to see what has changed, and to stop a finger that is on its way. Nobody means to
/// tap something that is newer.
inline constexpr double ReactionTime = .6;

/// What others do can replace a button, or close the popup that lies over one, while the player's finger is on its way.
/// Call othersAct() before the screen can show it:
///
///     state<RecentButtons>().othersAct();
///     onGameFriendsDataChanged.raise();
///
/// For some seconds, each button that comes to another one's place then ignores taps for the player's reaction time,
/// unless a touch or key of her own has brought it. At all other times nothing waits, because the player expects much
/// that comes by itself, such as "Next" after a win. Nor do the rows of a list, which may scroll: see LongList::show.
class RecentButtons {
public:
    void othersAct();
    /// Returns whether another button was at this point a moment ago.
    bool hasReplaced(TouchHandler&, Vec2 position) const;

    // Input calls these.
    void update();  // in each frame, before the events
    void forget();  // before a touch or a key does something, because the player knows what that brings

private:
    struct Seen {
        Ref<TouchHandler> button;
        bool isButton;           // also when it has been destroyed since
        Ref<TouchHandler> list;  // around it
        TouchSearch::Area area;
        std::vector<TouchSearch::Area> clips;
    };
    struct Sight {
        double time;
        Vec2 camera;
        std::vector<Seen> all;  // of the interface, topmost first
        const Seen* at(Vec2) const;
    };
    void look();

    std::vector<Sight> sights_;
    // The seconds that the player has had to see the screen. A frame that takes long shows nothing new meanwhile.
    double now_ = 0, next_ = 0, end_ = 0;
};

}  // namespace engine
