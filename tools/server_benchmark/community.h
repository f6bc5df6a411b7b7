// The players and teams in the benchmark's database, and what the game of one of them asks the server.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/base/date.h"
#include "records/documents/documents.h"

/// The players have the save ids 1 to `players`. Each team has the next 20 of them, and half of all are in a team. The
/// first `devoted` players have friends in their team, and have chatted for months.
struct Community {
    static constexpr int Members = 20;
    static constexpr int Best = 100;  // so many players have the highest level, and have played today
    static constexpr int VisitorsOfBest = 4400, Visitors = 20;
    static constexpr int TeamMessages = 100;  // of each member
    /// For which a game searches at a sign-in.
    static constexpr const char* Account = "ann@example.org";

    int players = 0, devoted = 0;
    engine::Date today;

    int teams() const { return players / 2 / Members; }
    int teamOf(int player) const { return (player - 1) / Members < teams() ? (player - 1) / Members + 1 : 0; }
    std::string teamId(int team) const { return std::to_string(90'000'000 + team); }

    std::vector<int> friendsOf(int player) const;
    static vantorel::DocumentPath privateChat(int player, int friendId);

    static std::string deviceKey(int player) { return "benchmark " + std::to_string(player); }
    static int levelOf(int player);

    using Add = std::function<void(const vantorel::DocumentPath&, const engine::Data::Map& fields)>;
    /// Passes on the documents of one team, or of the team's worth of players who are in none.
    void documentsOf(int group, const Add&) const;
    int groups() const { return (players + Members - 1) / Members; }

private:
    void addVisitors(int player, const Add&) const;
    void addPrivateChats(int player, const Add&) const;
};

/// Fills an empty database in parallel, and creates its indexes.
void fillDatabase(const std::string& connection, const Community&);

struct GameQuery {
    std::string name;
    vantorel::Query query;
    bool isLive;  // the game listens to it as long as it runs
};
/// Returns every query of the game, with the values of this player.
std::vector<GameQuery> queriesOf(const Community&, int player);
