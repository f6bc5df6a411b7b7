// The form in which a player founds a team, and in which its leader changes it.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/text_field.h"
#include "social/teams/team_form.h"

namespace vantorel {

/// The template social/teams/form. Whenever it is shown, it starts with the team that the player leads, or empty.
class CreateTeamPanel : public Component {
    COMPONENT(CreateTeamPanel, TeamName, TeamDescription, TeamTypeText, typeIcon, RequiredLevelText, TeamBadgeImg,
              IncreaseRequiredLvl, DecreaseRequiredLvl, CreateTeamBtn, ChangeBtn)
    ACTIONS(ChangeTeamType, IncreaseRequiredLevel, DicreaseRequiredLevel, TeamBadgeViewClick, CreateBtnClick,
            ModifyBtnClick)

    Ref<TextField> TeamName, TeamDescription;
    Ref<Text> TeamTypeText, RequiredLevelText;
    Ref<Image> typeIcon, TeamBadgeImg;
    Ref<Button> IncreaseRequiredLvl, DecreaseRequiredLvl;
    Ref<Button> CreateTeamBtn, ChangeBtn;

    void ChangeTeamType();
    void IncreaseRequiredLevel();
    void DicreaseRequiredLevel();
    void TeamBadgeViewClick();
    void CreateBtnClick();
    void ModifyBtnClick();

    void onEnable() override;
    void onUpdate(float) override;

private:
    void refresh();
    /// Takes the texts from the fields, without characters that can't be shown.
    const TeamForm& filledIn();
    void takeOver(const TeamForm& stored);
    void send(const std::function<Answer<bool>(const TeamForm&)>& operation);

    TeamForm form_;
    std::optional<TeamForm> stored_;  // what the leader's team was when the form took it over
    std::string team_;                // the player's, when the form was filled
};

}  // namespace vantorel
