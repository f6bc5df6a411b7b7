/*
 * Finds rounds whose target is too low, and rounds that a simulated slow player loses too often.
 * Both searches give each round a share; findLowest() sorts these, prints the lowest and returns
 * the rounds under the limit. findJokes() only divides the target by the offer, which equip() must
 * have set before, while findWalls() has the rounds played by workAll(). The results point into
 * the caller's rounds, so that vector must not grow or move while they are in use.
 */
#include "fair_rounds.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

using namespace vantorel;

namespace {

/// Returns the share of the tries that a slow player wins. It tries those rounds more often that may be walls.
std::vector<double> winsOfSlowPlayer(const engine::GameOptions& options, const std::vector<Round*>& rounds,
                                     double fewestWins) {
    constexpr int FewTries = 10, ManyTries = 50;
    std::vector<int> won(rounds.size()), tried(rounds.size());
    const auto play = [&](int tries, const auto& needsTries) {
        std::vector<Task> tasks;
        std::vector<size_t> played;
        for (size_t i = 0; i < rounds.size(); i++) {
            if (!needsTries(i)) continue;
            const LevelConfig& level = rounds[i]->level;
            for (int attempt = 0; attempt < tries; attempt++) {
                // The seeds count on over both calls, 1 to 10 and then 11 to 60, so the second
                // call repeats no try of the first. The level goes along as a draft, so that it is
                // played as it stands in `rounds`, even if the data file differs.
                tasks.push_back(
                    {level.GlobleLevel, level.SubLevel, rounds[i]->owned, SlowPlayer, uint64_t(++tried[i]), level});
                played.push_back(i);
            }
        }
        const std::vector<ShiftReport> reports = workAll(options, tasks);
        // Reports come in the order of the tasks, so played[i] is the round of report i.
        for (size_t i = 0; i < played.size(); i++) won[played[i]] += reports[i].won;
    };
    play(FewTries, [](size_t) { return true; });
    // With fewestWins = .1 the limit is .1 * 10 + 1 = 2, so a round with at most 2 wins in 10
    // tries gets 50 more, and its share is then out of 60.
    play(ManyTries, [&](size_t i) { return won[i] <= fewestWins * FewTries + 1; });
    std::vector<double> shares;
    for (size_t i = 0; i < rounds.size(); i++) shares.push_back(double(won[i]) / tried[i]);
    return shares;
}

using Shares = std::vector<std::pair<double, Round*>>;

/// Prints the lowest shares, and returns the rounds whose share is too low.
std::vector<Round*> findLowest(const char* what, Shares shares, double least) {
    constexpr size_t Shown = 10;
    std::ranges::sort(shares, {}, &Shares::value_type::first);
    std::vector<Round*> found;
    // The shares ascend, so the rounds found are the first ones, and the table below shows them
    // all, even if they are more than ten.
    for (const auto& [share, round] : shares)
        if (share < least) found.push_back(round);
    std::printf("\n%s: %zu. The lowest are\n", what, found.size());
    for (const auto& [share, round] : std::span(shares).first(std::min(shares.size(), std::max(found.size(), Shown))))
        std::printf("%7s %3.0f%%  %-13s %-6s %4d of %4d  %-9s %s\n", round->name().c_str(), 100 * share,
                    nameOf(round->level.difficulty).c_str(), nameOf(round->level.levelTarget).c_str(),
                    round->level.targetValue, round->offer, nameOf(round->level.mainConstraint).c_str(),
                    nameOf(round->level.specialConstraint).c_str());
    std::fflush(stdout);
    return found;
}

}  // namespace

std::vector<Round*> findJokes(std::vector<Round>& rounds) {
    Shares targets;
    for (Round& round : rounds) targets.emplace_back(double(round.level.targetValue) / round.offer, &round);
    return findLowest("Targets below a third of what the orders allow", targets, LowestTarget);
}

std::vector<Round*> findWalls(const engine::GameOptions& options, const std::vector<Round*>& rounds,
                              double fewestWins) {
    std::vector<Round*> onTheRoad;
    std::ranges::copy_if(rounds, std::back_inserter(onTheRoad), &Round::isOnTheRoad);
    const std::vector<double> shares = winsOfSlowPlayer(options, onTheRoad, fewestWins);
    Shares wins;
    for (size_t i = 0; i < shares.size(); i++) wins.emplace_back(shares[i], onTheRoad[i]);
    return findLowest("Rounds that a slow player hardly ever wins", wins, fewestWins);
}
