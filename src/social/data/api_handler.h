// Loads the players, the teams and the player's own record:
//
//     const bool loaded = co_await state<APIHandler>().load();
//
// Screens of friends and teams call it when they open. It answers within a minute, and at once when all is loaded.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/scene/setting.h"

namespace vantorel {

/// Turns all requests for players, teams and chats off.
inline const Setting<bool> IsCommingSoon("social.comingSoon", false, "Switches friends and teams off.");
/// Stops loading and writing of players while an operator repairs their documents.
inline const Setting<bool> ChooseFlusData("social.dataLock", false, "Stops reading and writing of players' documents.");

class APIHandler : public Mortal {
public:
    static constexpr size_t LeaderBoardUsersCount = 100, LeaderBoardTeamCount = 100;

    static bool IsLoadedUsersAndTeams();
    static std::string GetCurrentCountry();  // "India" while it is unknown

    /// Loads what is missing. It shows the spinner if `canShowLoading`, and returns whether everything is loaded. A
    /// request during another one waits for that one.
    Answer<bool> load(bool canShowLoading = false);

    bool isUserAndTeamLoading = false;
    bool hasFirstLists = false;    // the best players and teams, the player and the own team
    bool IsUserLeaveTeam = false;  // the player has just left a team

private:
    Routine work();
    Routine renew();

    double NextCheck = 0;  // the earliest real time of the next attempt after a failure
    Answer<bool> running_;
    bool loaded_ = false, samplesAdded_ = false;
    Routine renewal_;
};

/// True while requests are pointless: friends are switched off, the device is offline or the store isn't connected.
bool isSocialOff();

}  // namespace vantorel
