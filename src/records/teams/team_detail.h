// A team, and the content of its document.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/data.h"
#include "engine/data/describe.h"

namespace vantorel {

ENUM(SelectTeamType, Public, Private)  // the names are stored

/// What a leader may fill in. Lengths are in UTF-16 units.
struct TeamFormLimits {
    static constexpr int LowestRequiredLevel = 10;
    static constexpr int ShortestName = 3, LongestName = 12, ShortestDescription = 5, LongestDescription = 30;
    bool operator==(const TeamFormLimits&) const = default;
};

/// The document's keys are the names of the fields.
struct TeamDetail {
    static constexpr int MaxPlayersCountForTeam_New = 30;  // a team with this many members takes no one else
    static constexpr int MaxPlayersCountForTeam = 50;      // the capacity shown for a team that already has more
    static constexpr size_t LongestList = 1500;            // of members, in bytes; 50 ids are far shorter
    static constexpr int LowestId = 1'000'000, HighestId = 99'999'998;  // games draw a number for a new team

    std::string TeamID;
    std::string Leader;  // a player's id
    std::string TeamName, TeamDESC;
    int Member = 0;  // the number of members
    std::string Country = "India";
    int TeamIcon = 0;
    std::string TeamType = "Public";
    int TeamScore = 0;              // ranks the teams
    int RequiredLevel = 0;          // to join it
    int Help = 0, TeamRequest = 0;  // lives given and requested
    std::string TeamUserIDs;        // the members' ids, joined by ","
    int TrmScore = 0;
    std::string CoLeader;        // empty when there is none
    int64_t LastUpdateTime = 0;  // in Unix seconds

    TeamDetail() = default;
    TeamDetail(const Data& fields, const std::string& id);
    /// Returns the fields as they should be: only those of a team, each with a value that fits. Others may have written
    /// any. A game or a server puts a team right by storing them.
    static Data::Map fitting(const Data& fields, const std::string& id);

    Data::Map ToDictionary() const;
    std::string ToString() const;  // for the log

    /// Returns the ids in TeamUserIDs, without blanks.
    std::vector<std::string> memberIds() const;
    bool lists(const std::string& playerId) const;
    /// The same for a team's document, without reading its other fields.
    static std::vector<std::string> memberIdsIn(const Data& fields);

    /// Takes a player out, whose level and requests for lives no longer count. These members stay. The first may lead.
    void leave(int level, int requests, const std::vector<std::string>& members);

    /// A team has room for 30 members, but one that already has more has room for 50.
    static int capacityFor(int members);
    bool isFull() const;
};

using Team = std::shared_ptr<TeamDetail>;

/// Splits a list of ids at commas and blanks, and leaves out empty pieces.
std::vector<std::string> splitIds(std::string_view ids);
std::string joinIds(const std::vector<std::string>& ids);

}  // namespace vantorel
