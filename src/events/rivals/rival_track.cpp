/*
 * Moves markers up and down their lanes to picture the standings of a race, or puts the leading
 * participants on a podium when `steps` is set. `RivalTrack::show` picks who goes into a lane and
 * how high, and the lane glides there or drops a podium's newcomer onto the place. The group must
 * not be empty, because the first of the sorted list sets the scale.
 */
#include "events/rivals/rival_track.h"

#include <algorithm>

namespace vantorel {

DEFINE_COMPONENT(RivalLane)
DEFINE_COMPONENT(RivalTrack)

namespace {

constexpr float DropHeight = 260;

}  // namespace

void RivalLane::show(const Rival& rival, bool isFirst) {
    shownId_ = rival.UserID;
    portrait->SetData(asPlayer(rival));
    if (own) own->setActive(rival.isPlayer());
    if (leader) leader->setActive(isFirst);
}

Tween RivalLane::changeHeight(float height, float seconds) {
    // Without this, an earlier movement would go on writing the same height.
    killTweens(*this);
    return change(*this, marker->position.y, height, seconds, [this](float y) {
        marker->position.y = y;
        if (stem) stem->size.y = std::max(0.f, y);
    });
}

void RivalLane::moveTo(float height, float seconds) {
    const Tween rise = changeHeight(height, seconds).ease(Ease::InOutQuad).realTime();
    if (seconds == 0) rise.complete();
}

void RivalLane::dropTo(float height, float seconds) {
    // Has to come before `changeHeight`, which starts from the marker's position: a drop to 100
    // begins at 360.
    marker->position.y = height + DropHeight;
    changeHeight(height, seconds).ease(Ease::OutBounce).realTime();
}

void RivalTrack::show(const RivalEvent& event, const RivalGroup& group, float seconds) {
    const std::vector<const Rival*> sorted = event.GetSortedParticipantDatas(group);
    // At least 1, so that a race without points doesn't divide by zero. With a best of 8, a
    // standing of 4 is halfway up.
    const int best = std::max(1, event.standing(*sorted.front()));
    for (size_t i = 0; i < lanes.size() && i < sorted.size(); i++) {
        const Rival& rival = steps.empty() ? group.eventGrpUsers[i] : *sorted[i];
        const bool isNew = !steps.empty() && lanes[i]->shownId() != rival.UserID;
        lanes[i]->show(rival, &rival == sorted.front() && event.standing(rival) > 0);
        if (isNew && seconds > 0)
            lanes[i]->dropTo(steps.at(i), seconds);
        else
            lanes[i]->moveTo(
                steps.empty() ? std::lerp(lowest, highest, float(event.standing(rival)) / float(best)) : steps.at(i),
                seconds);
    }
}

}  // namespace vantorel
