/*
 * Draws the standings of a race as a list of rows and as a track of lanes. Both take the order
 * from the event and move to it in the given seconds, where 0 puts everything in place at once. A
 * row stays with its participant and slides when the order changes. A lane belongs to a
 * participant too, or to a place if the track has steps.
 */
#include "events/rivals/rival_standings.h"

#include <algorithm>

#include "engine/loading/scenes.h"

namespace vantorel {

DEFINE_COMPONENT(RivalStandings)
DEFINE_COMPONENT(RivalLane)
DEFINE_COMPONENT(RivalTrack)

namespace {

constexpr float DropHeight = 260;

}  // namespace

// ---- the list

void RivalStandings::show(const RivalEvent& event, const RivalGroup& group, float seconds) {
    // Rows are only added, never removed; a smaller group leaves the surplus inactive.
    const size_t count = group.eventGrpUsers.size();
    while (rows_.size() < count) rows_.emplace_back(&create(rowTemplate, *content).need<RivalRow>());
    for (size_t i = 0; i < rows_.size(); i++) rows_[i]->object().setActive(i < count);

    noReward->setActive(false);
    float top = 0, player = 0;
    int place = 0;
    for (const Rival* rival : event.GetSortedParticipantDatas(group)) {
        // The divider goes above the first participant who has earned nothing. Its active state
        // also records that it has been placed, and it stays hidden if everybody has earned
        // something.
        if (!noReward->active() && event.standing(*rival) < 1) {
            noReward->setActive(true);
            noReward->position.y = -top;
            top += noReward->size.y + gap;
        }
        // The sorted pointers point into eventGrpUsers, so the difference is the participant's
        // index there, not the place.
        RivalRow& row = *rows_.at(size_t(rival - group.eventGrpUsers.data()));
        killTweens(row.object());
        row.SetData(event, group, *rival, place++, seconds);
        row.scoreIcon->picture = scoreIcon;
        if (rival->isPlayer()) {
            row.object().setIndex(-1);  // it passes in front of the others
            player = top + rowHeight / 2;
        }
        moveToY(row.object(), -top, seconds).ease(Ease::InOutQuad).realTime();
        if (seconds == 0) row.object().position.y = -top;
        top += rowHeight + gap;
    }
    content->size.y = top - gap;
    const float height = view->object().box().size().y, hidden = content->size.y - height;
    // Centres the player's row as far as the list allows. With five rows of 100, gaps of 10 and a
    // view of 300, the content is 540 and 240 are hidden. In third place the row's middle is at
    // 270, which gives (270 - 150) / 240 = 0.5. A list that fits stays at 0, which also avoids
    // dividing by 0.
    view->scrollTo({0, hidden > 0 ? std::clamp((player - height / 2) / hidden, 0.f, 1.f) : 0}, seconds);
}

// ---- the picture

void RivalLane::show(const Rival& rival, bool isFirst) {
    shownId_ = rival.UserID;
    portrait->SetData(asPlayer(rival));
    if (own) own->setActive(rival.isPlayer());
    if (leader) leader->setActive(isFirst);
}

Tween RivalLane::changeHeight(float height, float seconds) {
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
    // The marker is raised first, because changeHeight starts from its present position.
    marker->position.y = height + DropHeight;
    changeHeight(height, seconds).ease(Ease::OutBounce).realTime();
}

void RivalTrack::show(const RivalEvent& event, const RivalGroup& group, float seconds) {
    const std::vector<const Rival*> sorted = event.GetSortedParticipantDatas(group);
    // At least 1, so that before anybody has scored all lanes stand at `lowest` instead of
    // dividing by 0.
    const int best = std::max(1, event.standing(*sorted.front()));
    for (size_t i = 0; i < lanes.size() && i < sorted.size(); i++) {
        const Rival& rival = steps.empty() ? group.eventGrpUsers[i] : *sorted[i];
        // This must be compared before show() replaces the lane's id. With steps, a new occupant
        // drops in, while one who keeps the place just stays.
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
