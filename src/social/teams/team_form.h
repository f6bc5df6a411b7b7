// What a leader fills in to found a team or to change it.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "records/teams/team_detail.h"

namespace vantorel {

struct TeamForm : TeamFormLimits {
    std::string name, description;
    SelectTeamType type = SelectTeamType::Public;
    int requiredLevel = LowestRequiredLevel;
    int icon = 0;  // 0 while no badge is chosen

    TeamForm() = default;
    explicit TeamForm(const TeamDetail&);
    void applyTo(TeamDetail&) const;
    bool operator==(const TeamForm&) const = default;
    /// Returns the stored form with what this one has changed in `last`.
    TeamForm changesOn(const TeamForm& stored, const TeamForm& last) const;

    /// Returns what is wrong with it in the player's language, or an empty text.
    std::string problem() const;
};

}  // namespace vantorel
