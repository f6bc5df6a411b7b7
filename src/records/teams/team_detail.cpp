/*
 * Turns a team's document into a TeamDetail and back, and keeps its leaders and member list
 * consistent when someone leaves. One table pairs the document's keys with the fields, and
 * reading, writing, logging and fitting loop over it, so a row there adds a field to these at
 * once. The members are stored as one text, which splitIds and joinIds convert. Membership and
 * free room are judged from that list, not from the number in Member.
 */
#include "records/teams/team_detail.h"

#include <algorithm>

#include "engine/base/guard.h"
#include "records/documents/document_field.h"
#include "records/documents/document_paths.h"

namespace vantorel {
namespace {

using T = TeamDetail;

constexpr size_t LongestId = 40;  // in bytes

struct TeamField {
    const char* key;
    // The kind of member pointer held here decides how a value is read and checked: as text,
    // number or time.
    FieldOf<TeamDetail> field;
    size_t longest = LongestId;  // in letters
};
const TeamField fieldsOfTeam[] = {
    {"TeamID", &T::TeamID},
    {"Leader", &T::Leader},
    {"TeamName", &T::TeamName},
    {"TeamDESC", &T::TeamDESC, 60},
    {"Member", &T::Member},
    {"Country", &T::Country, 60},
    {"TeamIcon", &T::TeamIcon},
    {"TeamType", &T::TeamType},
    {"TeamScore", &T::TeamScore},
    {"RequiredLevel", &T::RequiredLevel},
    {"Help", &T::Help},
    {"TeamRequest", &T::TeamRequest},
    {"TeamUserIDs", &T::TeamUserIDs, TeamDetail::LongestList},
    {"TrmScore", &T::TrmScore},
    {"CoLeader", &T::CoLeader},
    {"LastUpdateTime", &T::LastUpdateTime},
};

/// Returns the value, or else what a game reads from it.
Data fittingValue(const Data& value, const TeamField& expected) {
    constexpr int64_t Most = 1'000'000'000;
    if (std::holds_alternative<std::string T::*>(expected.field)) return readShort(value, expected.longest);
    const bool isTime = std::holds_alternative<int64_t T::*>(expected.field);
    // Times have no upper limit here: 2000000000 is kept as it is for LastUpdateTime, but for
    // TeamScore it goes through readField.
    if (value.isInt() && value.asInt() >= 0 && (isTime || value.asInt() <= Most)) return value;
    TeamDetail read;
    readField(value, expected.field, read);
    return valueOf(expected.field, read);
}

/// Leaves out ids that can't belong to a player, and those that come again or would make the list too long.
std::vector<std::string> fittingIds(const std::vector<std::string>& ids) {
    std::vector<std::string> kept;
    size_t bytes = 0;
    for (const std::string& id : ids) {
        if (id.size() > LongestId || !FirebaseDocumentPaths::GetLBUserData(id) || std::ranges::count(kept, id))
            continue;
        // Counts a comma with each id. At 40 bytes an id, 36 fit, as 36 * 41 = 1476, and one more
        // would make 1517. The front of the list is what remains.
        if ((bytes += id.size() + 1) > TeamDetail::LongestList) break;
        kept.push_back(id);
    }
    return kept;
}

}  // namespace

Data::Map TeamDetail::fitting(const Data& fields, const std::string& id) {
    Data::Map fitting;
    for (const TeamField& each : fieldsOfTeam)
        if (const Data& value = fields[each.key]; !value.isNull()) fitting[each.key] = fittingValue(value, each);
    if (fitting.contains("TeamID")) fitting["TeamID"] = id;
    if (const auto type = fitting.find("TeamType");
        type != fitting.end() && type->second != nameOf(SelectTeamType::Private))
        type->second = nameOf(SelectTeamType::Public);
    // Read from the document itself, not from the fitted text, which has been through readShort.
    // Without a member list there are no ids, and the co-leader is cleared below.
    const std::vector<std::string> ids = fittingIds(memberIdsIn(fields));
    if (fitting.contains("TeamUserIDs")) fitting["TeamUserIDs"] = joinIds(ids);
    if (const auto coLeader = fitting.find("CoLeader");
        coLeader != fitting.end() && !std::ranges::count(ids, coLeader->second.text()))
        coLeader->second = "";
    return fitting;
}

// Country and TeamType start empty rather than at their usual defaults, so that only an empty text
// in the document brings those in.
TeamDetail::TeamDetail(const Data& fields, const std::string& id) : TeamID(id), Country(""), TeamType("") {
    try {
        // An error ends the loop: fields earlier in the table keep what was read, and later ones
        // their initial values.
        for (const TeamField& each : fieldsOfTeam) readField(fields[each.key], each.field, *this);
        if (fields["Country"] == "") Country = "India";
        if (fields["TeamType"] == "") TeamType = "Public";
    } catch (const DataError& error) {
        log("TeamDeails Error here " + id + ": " + error.what());
    }
    if (!id.empty()) TeamID = id;  // whoever founds a team can write the id of another one into it
}

Data::Map TeamDetail::ToDictionary() const {
    Data::Map fields;
    for (const TeamField& each : fieldsOfTeam) fields[each.key] = valueOf(each.field, *this);
    // An empty text would be read as the default.
    if (Country.empty()) fields["Country"] = {};
    if (TeamType.empty()) fields["TeamType"] = {};
    return fields;
}

std::string TeamDetail::ToString() const {
    std::string line;
    for (const TeamField& each : fieldsOfTeam)
        if (each.key != std::string_view("LastUpdateTime"))
            line += (line.empty() ? "" : ", ") + std::string(each.key) + ": " + logText(valueOf(each.field, *this));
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

void TeamDetail::leave(int level, int requests, const std::vector<std::string>& members) {
    const auto stays = [&](const std::string& id) { return std::ranges::count(members, id) > 0; };
    // The co-leader is settled first, because a leader who has left is replaced from this field.
    // If it is empty, the first member leads, and with no members the leader becomes empty too.
    if (!stays(CoLeader)) CoLeader.clear();
    if (!stays(Leader)) Leader = !CoLeader.empty() || members.empty() ? CoLeader : members.front();
    TeamUserIDs = joinIds(members);
    Member = int(members.size());
    TeamScore = std::max(0, TeamScore - level);
    TeamRequest = std::max(0, TeamRequest - requests);
}

int TeamDetail::capacityFor(int members) {
    return members > MaxPlayersCountForTeam_New ? MaxPlayersCountForTeam : MaxPlayersCountForTeam_New;
}

bool TeamDetail::isFull() const {
    const int members = int(memberIds().size());
    // So 29 members leave room, 30 fill the team, 31 leave room again and 50 fill it.
    return members >= capacityFor(members);
}

std::vector<std::string> splitIds(std::string_view ids) {
    std::vector<std::string> all;
    while (!ids.empty()) {
        // Without a separator the search returns npos, which becomes the rest of the text. In "7,
        // 9" the blank after the comma gives an empty piece, which is skipped.
        const size_t end = std::min(ids.find_first_of(", "), ids.size());
        if (end > 0) all.emplace_back(ids.substr(0, end));
        // The last piece has no separator after it, and removing more than the size would be
        // undefined.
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
