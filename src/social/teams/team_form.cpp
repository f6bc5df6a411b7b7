/*
 * Turns a team's record into what a leader can edit and back, and finds what is wrong with the
 * entries. The constructor takes five fields out of a record, and applyTo puts the same five into
 * one, leaving its other facts alone. changesOn merges an edit into a state that may have moved on
 * since, and problem returns only the first fault it meets.
 */
#include "social/teams/team_form.h"

#include "records/documents/document_field.h"
#include "social/friends/typed_text.h"
#include "ui/language/localization.h"

namespace vantorel {

TeamForm::TeamForm(const TeamDetail& team)
    : name(team.TeamName),
      description(team.TeamDESC),
      type(team.TeamType == nameOf(SelectTeamType::Private) ? SelectTeamType::Private : SelectTeamType::Public),
      requiredLevel(team.RequiredLevel),
      icon(team.TeamIcon) {}

void TeamForm::applyTo(TeamDetail& team) const {
    team.TeamName = name;
    team.TeamDESC = description;
    team.TeamType = nameOf(type);
    team.RequiredLevel = requiredLevel;
    team.TeamIcon = icon;
}

// Decides field by field: one that differs from `last` comes from this form, any other from
// `stored`. If this form has raised the level from 5 to 10 while the stored name has changed, the
// result has level 10 and the new stored name.
TeamForm TeamForm::changesOn(const TeamForm& stored, const TeamForm& last) const {
    TeamForm result = stored;
    const auto keep = [&](auto TeamForm::* field) {
        if (this->*field != last.*field) result.*field = this->*field;
    };
    keep(&TeamForm::name);
    keep(&TeamForm::description);
    keep(&TeamForm::type);
    keep(&TeamForm::requiredLevel);
    keep(&TeamForm::icon);
    return result;
}

std::string TeamForm::problem() const {
    const bool isNameBlank = trimmed(name).empty(), isDescriptionBlank = trimmed(description).empty();
    // Lengths count UTF-16 units, so a character beyond the first 65536 code points counts as two.
    const int nameLength = utf16Length(name), descriptionLength = utf16Length(description);
    if (withoutEmoji(description) != description) return GetLocalizedString("Invalid Characters!");
    // An empty text doesn't count as blank here. It goes on to the length checks below.
    if (!name.empty() && isNameBlank && !description.empty() && isDescriptionBlank)
        return GetLocalizedString("Invalid Characters!");
    if (!name.empty() && isNameBlank) return GetLocalizedString("Invalid Characters in TeamName!");
    if (!description.empty() && isDescriptionBlank) return GetLocalizedString("Invalid Characters in TeamDescription!");
    if (nameLength < ShortestName)
        return GetLocalizedString("Please Enter TeamName atleast {0} Characters!", ShortestName);
    if (descriptionLength < ShortestDescription)
        return GetLocalizedString("Please Enter TeamDescription atleast {0} Characters!", ShortestDescription);
    if (nameLength > LongestName)
        return GetLocalizedString("Please maintain TeamName in {0} to {1} Characters!", ShortestName, LongestName);
    if (descriptionLength > LongestDescription)
        return GetLocalizedString("Please maintain TeamDescription in {0} to {1} Characters!", ShortestDescription,
                                  LongestDescription);
    if (icon == 0) return GetLocalizedString("Please Select TeamBadge!");
    return "";
}

}  // namespace vantorel
