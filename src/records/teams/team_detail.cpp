#include "records/teams/team_detail.h"

#include <algorithm>

#include "engine/base/guard.h"
#include "records/documents/document_field.h"

namespace vantorel {
namespace {

using T = TeamDetail;

const std::pair<const char*, FieldOf<TeamDetail>> fieldsOfTeam[] = {
    {"TeamID", &T::TeamID},
    {"Leader", &T::Leader},
    {"TeamName", &T::TeamName},
    {"TeamDESC", &T::TeamDESC},
    {"Member", &T::Member},
    {"Country", &T::Country},
    {"TeamIcon", &T::TeamIcon},
    {"TeamType", &T::TeamType},
    {"TeamScore", &T::TeamScore},
    {"RequiredLevel", &T::RequiredLevel},
    {"Help", &T::Help},
    {"TeamRequest", &T::TeamRequest},
    {"TeamUserIDs", &T::TeamUserIDs},
    {"TrmScore", &T::TrmScore},
    {"CoLeader", &T::CoLeader},
    {"LastUpdateTime", &T::LastUpdateTime},
};

}  // namespace

TeamDetail::TeamDetail(const Data& fields, const std::string& id) : TeamID(id), Country(""), TeamType("") {
    try {
        for (const auto& [key, field] : fieldsOfTeam) readField(fields[key], field, *this);
        if (fields["Country"] == "") Country = "India";
        if (fields["TeamType"] == "") TeamType = "Public";
    } catch (const DataError& error) {
        log("TeamDeails Error here " + id + ": " + error.what());
    }
}

Data::Map TeamDetail::ToDictionary() const {
    Data::Map fields;
    for (const auto& [key, field] : fieldsOfTeam) fields[key] = valueOf(field, *this);
    // An empty text would be read as the default.
    if (Country.empty()) fields["Country"] = {};
    if (TeamType.empty()) fields["TeamType"] = {};
    return fields;
}

std::string TeamDetail::ToString() const {
    std::string line;
    for (const auto& [key, field] : fieldsOfTeam)
        if (key != std::string_view("LastUpdateTime"))
            line += (line.empty() ? "" : ", ") + std::string(key) + ": " + logText(valueOf(field, *this));
    return line;
}

std::vector<std::string> TeamDetail::memberIds() const { return splitIds(TeamUserIDs); }

std::vector<std::string> TeamDetail::memberIdsIn(const Data& fields) {
    const Data& ids = fields["TeamUserIDs"];
    return ids.isText() ? splitIds(oneLine(ids.text())) : std::vector<std::string>();
}

bool TeamDetail::lists(const std::string& playerId) const {
    return !playerId.empty() && std::ranges::count(memberIds(), playerId) > 0;
}

int TeamDetail::capacityFor(int members) {
    return members > MaxPlayersCountForTeam_New ? MaxPlayersCountForTeam : MaxPlayersCountForTeam_New;
}

bool TeamDetail::isFull() const {
    const int members = int(memberIds().size());
    return members >= capacityFor(members);
}

std::vector<std::string> splitIds(std::string_view ids) {
    std::vector<std::string> all;
    while (!ids.empty()) {
        const size_t end = std::min(ids.find_first_of(", "), ids.size());
        if (end > 0) all.emplace_back(ids.substr(0, end));
        ids.remove_prefix(std::min(end + 1, ids.size()));
    }
    return all;
}

std::string joinIds(const std::vector<std::string>& ids) {
    std::string all;
    for (const std::string& id : ids) all += (all.empty() ? "" : ",") + id;
    return all;
}

}  // namespace vantorel
