// The base of the events that a team plays together. An event says what a visit shows, and brings two templates:
//
//     class TeamTreasure : public TeamEvent {
//     public:
//         TeamTreasure() : TeamEvent({.event = "TeamTreasure", .info = "events/team/treasure_info"}) {}
//         std::string popup() const override { return "events/team/treasure"; }  // its board
//         TeamPage choosePage() override {
//             if (!isRunning() && !hasPrize()) return TeamPage::Info;
//             const char *noTeam = translatable("Please join the team!"), *tooFew = translatable("...");
//             return teamHasMembers(5, noTeam, tooFew) ? TeamPage::Board : TeamPage::None;
//         }
//     };
//
// A visit begins with a tap on the event's button or with its turn in the arrival queue. It loads the players and
// teams, opens the page and ends when the player has closed it. "Play" on the info popup begins anew. So does the end
// of the window while the board loads or is open, and a change of the player's team.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/scene/routine.h"
#include "events/framework/event_reports.h"
#include "events/framework/timed_event.h"

namespace vantorel {

class TeamEventInfoPopup;

enum class TeamPage {
    None,   // the event has said what is missing
    Info,   // explains the event, or says that it is over
    Board,  // its own popup
};

struct TeamEventRules {
    std::string event;  // the id of its row in the calendar
    std::string info;   // the template of its info popup, based on events/team/info
    EventReports reports{};
    int membersToPlay = 0;          // that "Play" on the info popup asks for
    std::string tooFewToPlay{};     // in English: what it says when the team has fewer
    bool buttonClosesInfo = false;  // when the event is over; otherwise the button only says what is missing
    bool closeButtonPlays = false;  // the info popup's close button does the same as "Play", if the player is admitted
    std::string interstitial{};     // the placement of the ad that may follow the board
};

class TeamEvent : public TimedEvent {
public:
    explicit TeamEvent(TeamEventRules);
    const TeamEventRules& rules() const { return rules_; }

    void open() override;
    void StartThisEvent() override;
    void updateOnMap() override;
    bool isVisited() const override { return visit_.running(); }
    /// It opens by itself only for a signed-in player who is online.
    bool wantsToOpen() const override;

    // ---- what an event decides for itself

    /// Called when players, teams and the own team's members are loaded.
    virtual TeamPage choosePage() = 0;
    /// Loads what only the board needs. If that takes more than 10 seconds, a toast asks the player to wait, and the
    /// next visit shows what has arrived meanwhile. If the player's team changes meanwhile, the visit begins anew.
    virtual Answer<bool> loadBoard() { return Answer(true); }
    /// Whether a visit may settle what the team has reached. The visit then begins with what the team-mates have
    /// published by now, because it can't be settled again.
    virtual bool isResultDue() const { return !isRunning() && hasResult(); }
    /// True while the info popup explains how to play, and false when it says that the event is over.
    virtual bool canPlay() const { return isRunning(); }
    /// Whether "Play" on the info popup leads on. Otherwise it says what is missing: a connection, an account, a team
    /// or some of its members.
    virtual bool admitsPlayer() const;
    /// Called when the player has chosen to play on the info popup.
    virtual void started() const { rules().reports.started(); }
    /// Called when the player has closed the info popup.
    virtual void infoClosed() {}
    /// Whether team-mates can win something for the player.
    virtual bool takesPart() const { return false; }
    /// Notes the prizes that the team has reached, because those who have won them may leave before the player opens
    /// the board. Called with all members loaded, at each arrival on the map and when the window ends.
    virtual void notePrizes() {}

    // ---- the player's team

    /// Loads the players, the teams, and the members of the player's team. Those who have left it are loaded too, as
    /// long as an event counts them. Returns whether all could be loaded.
    static Answer<bool> loadTeam(bool canShowLoading);
    static bool hasTeam();
    /// Returns whether the player's team has so many members. Otherwise a toast says so, and a player without a team
    /// gets the community. The texts are in English.
    static bool teamHasMembers(int members, const std::string& noTeam, const std::string& tooFew);

private:
    Routine visit();
    Routine showInfo(bool& plays);
    Routine showBoard(std::string team, bool& beginsAnew);

    struct Loading {
        Answer<bool> loaded;
        double asked;  // in real time
        bool isOfRunning;
        std::string team;  // the player's
    };
    Routine load(std::optional<Loading>&, std::function<Answer<bool>()> begin, bool& isLoaded);

    TeamEventRules rules_;
    std::optional<Loading> result_, board_;  // what no visit has shown yet
    std::optional<bool> notedInWindow_;      // whether the window was open when this visit to the map noted the prizes
    Ref<Object> info_;
    Routine visit_;
};

}  // namespace vantorel
