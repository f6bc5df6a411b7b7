/*
 * Looks up the shared social resource, keeps indices from documents inside its lists, and makes
 * names and ids for players and teams.
 */
#include "social/data/team_module_scriptable.h"

#include "engine/assets/resource.h"
#include "records/teams/team_detail.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "ui/language/localization.h"

namespace vantorel {

const TeamModuleScriptable& socialScreens() { return resource<TeamModuleScriptable>("social/screens"); }

const PictureName& TeamModuleScriptable::pick(const std::vector<PictureName>& list, int index) {
    // A negative index must be caught before the conversion to size_t, which would make it huge.
    // The list needs at least one picture, or at() throws.
    return list.at(index < 0 || size_t(index) >= list.size() ? 0 : size_t(index));
}
const PictureName& TeamModuleScriptable::wrap(const std::vector<PictureName>& list, int index) {
    // With 5 pictures, 7 gives 2, while -3 stays -3 and so gives the first. The list must not be
    // empty, as the remainder needs a divisor.
    return pick(list, index % int(list.size()));
}

std::string TeamModuleScriptable::GetRandomName(Random& random) const {
    if (!NameList.empty()) return random.pick(NameList);
    std::string name(1, char(random.range('A', 'Z' + 1)));
    while (name.size() < 4) name += char(random.range('a', 'z' + 1));
    return name;
}

std::string TeamModuleScriptable::GetRandomTeamId(Random& random) {
    // range() leaves out its upper end, hence the + 1.
    return std::to_string(random.range(TeamDetail::LowestId, TeamDetail::HighestId + 1));
}
bool TeamModuleScriptable::CheckUserIdIsExist(const std::string& Id) {
    return AllUsers::Users().has(Id) || AllTeams::Teams().has(Id);
}
std::string TeamModuleScriptable::GetUniqueId() {
    while (true)
        if (const std::string id = GetRandomTeamId(game().random); !CheckUserIdIsExist(id)) return id;
}

std::string TeamModuleScriptable::GetCountryFromIndex(int country) {
    switch (country) {
        case 1:
            return translatable("Chaina");
        case 2:
            return "United States";
        case 3:
            return translatable("Canada");
        case 4:
            return translatable("Japan");
        default:
            return translatable("India");
    }
}

}  // namespace vantorel
