/*
 * Makes a fixed set of sample players and teams and writes it into a local store that lacks it.
 * Generator builds all records in memory from seeded random numbers, first the players and then
 * the teams, which take their members from the players and change their records. sampleCommunity()
 * returns the whole set at once, while addSampleCommunity() spreads the filling of the batch over
 * frames and first looks whether the store already has the first sample.
 */
#include "social/data/sample_community.h"

#include <algorithm>
#include <memory>
#include <set>

#include "connection/cloud.h"
#include "core/service.h"
#include "engine/scene/setting.h"
#include "records/documents/document_paths.h"
#include "records/players/lb_user_detail.h"
#include "records/teams/team_detail.h"
#include "social/data/api_handler.h"
#include "social/data/team_module_scriptable.h"

namespace vantorel {
namespace {

const Setting<bool> UseSamples("social.samplePlayers", true, "Adds sample players to a store on this device.");

constexpr int Players = 200, Teams = 10;
constexpr int SamplesInAFrame = 30;  // a popup opens meanwhile
constexpr const char* Mottos[] = {"We cook, we laugh, we share lives.",
                                  "Fast hands and warm hearts!",
                                  "Everybody is welcome at our table.",
                                  "One more level before bed.",
                                  "No dish left behind.",
                                  "Burnt food happens. Keep going!",
                                  "Sharing is our secret ingredient.",
                                  "From street food to the stars.",
                                  "Play daily, help daily.",
                                  "Friendly cooks from all over the world."};

/// What the teams have earned together in each tournament and treasure hunt. Every other team is a large one, and these
/// lie among the best, so that a single keen player can still win something with them.
struct TeamPoints {
    int tournament, treasure;
};
constexpr TeamPoints Points[Teams] = {{46, 22}, {12, 14}, {60, 18}, {18, 16}, {38, 20},
                                      {9, 12},  {31, 24}, {5, 10},  {26, 25}, {15, 13}};

/// Every fifth sample comes from the player's country, so that its leaderboards aren't empty.
std::string countryOf(int number) {
    // Player 7 gives 7 % 5 = 2 and so "United States", while player 10 gives 0 and gets the
    // current country.
    const int country = number % 5;
    return country == 0 ? APIHandler::GetCurrentCountry() : TeamModuleScriptable::GetCountryFromIndex(country);
}

// Holds the finished records. The order of the random draws decides the values, so an added or
// moved draw from random_ changes the ids after it.
class Generator {
public:
    Generator() {
        players_.reserve(Players);
        for (int i = 0; i < Players; i++) addPlayer(i);
        for (int i = 0; i < Teams; i++) addTeam(i);
    }
    /// Adds the document of one player or team to the batch.
    void write(int number, Batch& batch) const {
        // Numbers 0 to 199 are players and 200 to 209 are teams, so 203 writes teams_[3].
        if (number < Players) {
            const LBUserDetail& player = players_[size_t(number)];
            batch.set(FirebaseDocumentPaths::GetLBUserData(player.ID), player.ToDictionary());
        } else {
            const TeamDetail& team = teams_[size_t(number - Players)];
            batch.set(FirebaseDocumentPaths::GetLBTeamData(team.TeamID), team.ToDictionary());
        }
    }

private:
    std::string newId() {
        // Players and teams share ids_, so no two of them get the same id. A duplicate is drawn
        // again.
        while (true)
            if (const std::string id = TeamModuleScriptable::GetRandomTeamId(random_); ids_.insert(id).second)
                return id;
    }

    void addPlayer(int number) {
        const TeamModuleScriptable& screens = socialScreens();
        LBUserDetail player;
        player.ID = newId();
        player.DisplayName = screens.NameList.at(size_t(number) % screens.NameList.size());
        // Starts at 1, because picture 0 stands for a photo, which samples don't have.
        player.AvtarPic = random_.range(1, int(screens.AvtarSpritePicList.size()));
        player.AvtarFrame = random_.range(0, int(screens.AvtarFrameList.size()));
        player.ReachLevel = random_.range(10, 100);
        player.Country = countryOf(number);
        player.Help = random_.range(0, 5);
        player.Request = random_.range(0, 5);
        // Has a generator of its own, so that this draw doesn't shift the ids and values that
        // random_ gives.
        player.seasonPassCollectedKeyCount = stars_.range(5, 90);  // for the leaderboard of the season pass
        players_.push_back(player);
    }

    /// Every other team is a large one that admits the level at which teams open.
    void addTeam(int number) {
        const bool isLarge = number % 2 == 0;
        TeamDetail team;
        team.TeamID = newId();
        team.TeamName =
            "Team " + socialScreens().NameList.at(size_t(Players + number) % socialScreens().NameList.size());
        team.TeamDESC = Mottos[number];
        team.Country = countryOf(number);
        team.TeamIcon = random_.range(1, int(socialScreens().TeamIconList.size()));
        team.RequiredLevel = isLarge ? 10 : random_.range(20, 60);
        team.Member = isLarge ? random_.range(10, 25) : random_.range(5, 10);

        std::vector<std::string> members;
        // Members are taken in sequence, so nobody is in two teams. Five large teams of at most 24
        // and five small ones of at most 9 need 165 players, fewer than the 200 there are.
        for (int i = 0; i < team.Member; i++) {
            LBUserDetail& member = players_[size_t(nextMember_++)];
            member.TeamID = team.TeamID;
            // Lifts members to the level that the team requires, and the leader 20 above it. With
            // 10 required, a leader of level 15 becomes 30, and another member stays at 15. The
            // team's score below needs the lifted level.
            member.ReachLevel = std::max(member.ReachLevel, i == 0 ? team.RequiredLevel + 20 : team.RequiredLevel);
            team.TeamScore += member.ReachLevel;
            team.Help += member.Help;
            team.TeamRequest += member.Request;
            members.push_back(member.ID);
        }
        team.Leader = members.front();
        team.TeamUserIDs = joinIds(members);
        team.TrmScore = Points[number].tournament;
        // nextMember_ is already past this team: after 12 members from index 40 it is 52, and 52 -
        // 12 gives the first one again.
        share(Points[number], nextMember_ - team.Member, team.Member);
        teams_.push_back(team);
    }

    /// The members' scores have no date, so they count in every window.
    void share(const TeamPoints& points, int firstMember, int members) {
        const auto anybody = [&]() -> LBUserDetail& {
            return players_[size_t(firstMember + points_.range(0, members))];
        };
        // Each point goes to a random member, so the members' scores add up to the team's, such as
        // 46 for the first team.
        for (int i = 0; i < points.tournament; i++) anybody().TeamTournamentScore++;
        for (int i = 0; i < points.treasure; i++) anybody().TeamTreasureScore++;
    }

    Random random_{200}, points_{201}, stars_{202};
    std::set<std::string> ids_;
    std::vector<LBUserDetail> players_;
    std::vector<TeamDetail> teams_;
    int nextMember_ = 0;
};

/// The samples of earlier releases come from "USA", which no player's game calls that country.
Batch renamedCountries(const std::vector<Document>& samples) {
    Batch renamed;
    for (const Document& sample : samples) renamed.update(sample.path, {{"Country", "United States"}});
    return renamed;
}

}  // namespace

Batch sampleCommunity() {
    const Generator generator;
    Batch all;
    for (int i = 0; i < Players + Teams; i++) generator.write(i, all);
    return all;
}

Answer<bool> addSampleCommunity() {
    if (!UseSamples.get()) return Answer(true);
    const std::shared_ptr<Documents> store = service<CloudBackEnd>().operatorClient();
    if (!store) return Answer(true);
    Answer<bool> done;
    run(lastingHost(), [store, done]() -> Routine {
        const Generator generator;
        Batch samples;
        generator.write(0, samples);
        // All samples are committed in one batch, so the first one tells whether the store has
        // them. Its id must therefore stay the same, or a second set would be added.
        const auto [reply, first] = co_await store->get(samples.writes.front().document);
        for (int i = 1; reply && !first.exists() && i < Players + Teams; i++) {
            if (i % SamplesInAFrame == 0) co_await nextFrame();
            generator.write(i, samples);
        }
        // Once renamed, the samples no longer match "USA", so later runs find nothing to commit
        // here.
        if (first.exists())
            for (const CollectionPath& all :
                 {FirebaseDocumentPaths::GetLBDataPath(), FirebaseDocumentPaths::GetLBTeamPath()})
                if (const auto old = (co_await store->find(Query(all).equal("Country", "USA"))).value; !old.empty())
                    co_await store->commit(renamedCountries(old));
        // Gives false if the read or the commit of the samples failed. The renaming doesn't count.
        done.give(reply && (first.exists() || co_await store->commit(samples)));
    });
    return done;
}

}  // namespace vantorel
