#include "social/teams/create_team_panel.h"

#include <algorithm>
#include <utility>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "social/data/all_teams.h"
#include "social/data/current_user.h"
#include "social/data/team_module_scriptable.h"
#include "social/friends/typed_text.h"
#include "social/teams/community_popup.h"
#include "social/teams/team_badge_popup.h"
#include "social/teams/team_membership.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(CreateTeamPanel)

namespace {

int highestRequiredLevel() {
    return std::max(SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked), TeamForm::LowestRequiredLevel);
}

}  // namespace

void CreateTeamPanel::onEnable() {
    team_ = CurrentUser::User()->TeamID;
    const Team own = AllTeams::Teams().find(team_);
    const bool leads = own && CurrentUser::isMe(own->Leader);
    stored_ = leads ? std::optional<TeamForm>(*own) : std::nullopt;
    form_ = stored_.value_or(TeamForm());
    // The last leader's level may have been higher. Saving opens the team again for players like the new one.
    form_.requiredLevel = std::clamp(form_.requiredLevel, TeamForm::LowestRequiredLevel, highestRequiredLevel());
    TeamName->set(form_.name);
    TeamDescription->set(form_.description);
    CreateTeamBtn->object().setActive(!leads);
    ChangeBtn->object().setActive(leads);
    refresh();
}

/// On a slow line, the form may open before the player's record says that the old team is left.
void CreateTeamPanel::onUpdate(float) {
    if (CurrentUser::User()->TeamID != team_) return onEnable();
    const Team own = stored_ ? AllTeams::Teams().find(team_) : nullptr;
    if (own && TeamForm(*own) != *stored_) takeOver(TeamForm(*own));
}

/// The leader may change the team with another device. What she has changed here stays.
void CreateTeamPanel::takeOver(const TeamForm& stored) {
    form_.name = TeamName->text;
    form_.description = TeamDescription->text;
    form_ = form_.changesOn(stored, *std::exchange(stored_, stored));
    TeamName->set(form_.name);
    TeamDescription->set(form_.description);
    refresh();
}

void CreateTeamPanel::refresh() {
    const bool isPrivate = form_.type == SelectTeamType::Private;
    TeamTypeText->text = GetLocalizedString(isPrivate ? "Private" : "Public");
    typeIcon->picture = isPrivate ? "icon_mark#lock" : "icon_world";
    RequiredLevelText->text = std::to_string(form_.requiredLevel);
    IncreaseRequiredLvl->interactable = form_.requiredLevel >= TeamForm::LowestRequiredLevel;
    DecreaseRequiredLvl->interactable = form_.requiredLevel != TeamForm::LowestRequiredLevel;
    TeamBadgeImg->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, form_.icon);
}

void CreateTeamPanel::ChangeTeamType() {
    form_.type = form_.type == SelectTeamType::Private ? SelectTeamType::Public : SelectTeamType::Private;
    refresh();
}
void CreateTeamPanel::IncreaseRequiredLevel() {
    if (form_.requiredLevel < highestRequiredLevel()) form_.requiredLevel++;
    refresh();
}
void CreateTeamPanel::DicreaseRequiredLevel() {
    if (form_.requiredLevel > TeamForm::LowestRequiredLevel) form_.requiredLevel--;
    refresh();
}

void CreateTeamPanel::TeamBadgeViewClick() {
    getPopup<TeamBadgePopup>().choose(form_.icon, [panel = Ref(this)](int icon) {
        if (!panel) return;
        panel->form_.icon = icon;
        panel->refresh();
    });
}

const TeamForm& CreateTeamPanel::filledIn() {
    TeamName->finish();
    TeamDescription->finish();
    // Keyboards add a blank after each word. With it, a search for the name wouldn't find the team. A name of blanks
    // only stays, so that the player is told what is wrong with it.
    form_.name = isBlank(TeamName->text) ? TeamName->text : std::string(trimmed(TeamName->text));
    form_.description = TeamDescription->text;
    TeamDescription->set(withoutEmoji(form_.description));
    return form_;
}

/// The buttons wait for the answer, so that a second tap founds no second team.
void CreateTeamPanel::send(const std::function<Answer<bool>(const TeamForm&)>& operation) {
    CreateTeamBtn->interactable = ChangeBtn->interactable = false;
    const Answer<bool> answer = operation(filledIn());
    NewComunityPopup::showTabAfter(answer, CommunityTab::Chat);
    run(lastingHost(), [answer, panel = Ref(this)]() -> Routine {
        co_await answer;
        if (panel) panel->CreateTeamBtn->interactable = panel->ChangeBtn->interactable = true;
    });
}

void CreateTeamPanel::CreateBtnClick() { send(TeamMembership::create); }
void CreateTeamPanel::ModifyBtnClick() {
    send([this](const TeamForm& form) { return TeamMembership::edit(form, stored_); });
}

}  // namespace vantorel
