// The group of a race: the player and the rivals, with their scores.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/data/describe.h"

namespace vantorel {

struct Rival {
    std::string UserID, DisplayName;
    int Avtar = 0, Frame = 0;            // indexes into the lists of socialScreens()
    int StartScore = 0, ReachScore = 0;  // when the group was made, and now
    int Rank = 0;                        // from 1; 0 without a rank
    bool IsClaimed = false;              // the player has collected the prize
    int64_t FinishedDate = 0;            // when the finish was reached, in ticks
    int LevelTime = 0;                   // the seconds in which a rival earns a point; 0 for the player
    bool IsSelectedFBPhoto = false;
    std::string FBProfileLink, GoogleProfileLink;
    RECORD(Rival, UserID, DisplayName, Avtar, Frame, StartScore, ReachScore, Rank, IsClaimed, FinishedDate, LevelTime,
           IsSelectedFBPhoto, FBProfileLink, GoogleProfileLink)

    int gain() const;  // what was earned since the group was made
    bool isPlayer() const { return LevelTime == 0; }
    void takeOverProfile();  // the player's name and pictures, from the save
};

struct RivalGroup {
    int64_t StartDate = 0;  // in ticks
    std::string CurrentUserID;
    int PlayTimeAtStartTime = 0;       // the group's usual seconds for a point, for testers
    int BaseTime = 0;                  // the player's usual seconds for a level when the group was made
    std::vector<Rival> eventGrpUsers;  // the player is the first
    RECORD(RivalGroup, StartDate, CurrentUserID, PlayTimeAtStartTime, BaseTime, eventGrpUsers)

    Rival& player() { return eventGrpUsers.front(); }
    const Rival& player() const { return eventGrpUsers.front(); }
    double secondsSince(Date now) const;
};

/// How the save names a race's fields, which differ from race to race.
struct RivalFields {
    std::string score;
    std::string start = "StartScore";
    std::vector<std::string> missing{};  // the fields that the race doesn't store

    Data stored(const RivalGroup&) const;
    RivalGroup read(const std::string& json) const;  // throws DataError
};

}  // namespace vantorel
