// The picture of a race, in which the participants move.
#pragma once
#include <vector>

#include "events/rivals/rival_row.h"

namespace vantorel {

/// Somebody in the picture of a race.
class RivalLane : public Component {
    COMPONENT(RivalLane, marker, portrait, stem, own, leader)

    Ref<Object> marker;  // moves up from the lane's lower edge
    Ref<ProfilePictureController> portrait;
    Ref<Object> stem;         // if set, reaches from the lane's lower edge to the marker
    Ref<Object> own, leader;  // mark the player and whoever is first

    void show(const Rival&, bool isFirst);
    void moveTo(float height, float seconds);
    /// Lets whoever has taken this place fall onto it.
    void dropTo(float height, float seconds);
    const std::string& shownId() const { return shownId_; }

private:
    Tween changeHeight(float height, float seconds);

    std::string shownId_;
};

/// The lanes show the group in its order. With `steps` they are those of a podium, and show the first, the second and
/// so on, each at its own height.
class RivalTrack : public Component {
    COMPONENT(RivalTrack, lanes, lowest, highest, steps)

    std::vector<Ref<RivalLane>> lanes;
    float lowest = 0, highest = 300;  // where a marker is without a point, and with the most points
    std::vector<float> steps;

    void show(const RivalEvent&, const RivalGroup&, float seconds = 0);
};

}  // namespace vantorel
