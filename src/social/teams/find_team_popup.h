// Finds teams by a part of their name or id.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/text_field.h"
#include "records/teams/team_detail.h"
#include "social/teams/leaderboard_scroller.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class FindTeamPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(FindTeamPopup, PopOpenCloseAnim, inpField, results, SuggestText, ClearIcon)
    ACTIONS(SearchClick, CloseClick)

    Ref<TextField> inpField;
    Ref<LeaderBoardScroller> results;
    Ref<Object> SuggestText;  // shown until the first search
    Ref<Object> ClearIcon;    // the button that ends the search

    void SearchClick();
    void CloseClick();  // lists the teams that the player may join

    void onOpening() override { Clear(); }

private:
    Routine SearchTeam(std::string keyword);
    void stopSearch();
    void Clear();
    void show(const std::vector<Team>&);

    Routine searching_;
};

/// The popup that explains teams.
class InfoPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(InfoPopup, PopOpenCloseAnim, sampleNote)

    Ref<Object> sampleNote;  // says that the other players are samples, when there is no server

    void onOpening() override;
};

}  // namespace vantorel
