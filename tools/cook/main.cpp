// cook [--every N | --tries N | --check] ASSETS [FIRST LAST]: lets good, normal and slow cooks play every sub-level of
// these levels, or of every Nth one, and prints how many of them win. Their kitchens have the upgrades that a player
// could have bought by then. The table at the end says how the trucks differ. With "--every 0", nobody plays, and it
// has only what the levels' files say. With "--tries N", some players try each round on the road N times instead, and
// it prints how often they lose it. With "--check", a slow player does so, and it lists the rounds that are not fair.
// If there are any, it returns 1.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <set>
#include <string_view>

#include "core/progress/game_data_save.h"
#include "fair_rounds.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/trucks_level_maintain.h"

using namespace vantorel;

namespace {

/// A round with the shifts of all crews, and at last one without a cook.
struct PlayedRound : Round {
    // Empty if the round was not played. Otherwise it holds the 4 good, 10 normal and 16 slow
    // cooks in the order of Crews, then the shift without a cook.
    std::vector<ShiftReport> shifts{};

    // Skips the crews before the wanted one: the slow crew begins at 4 + 10 = 14. The round must
    // have been played, and the span is valid only as long as `shifts` stays unchanged.
    std::span<const ShiftReport> crew(size_t wanted) const {
        size_t first = 0;
        for (size_t i = 0; i < wanted; i++) first += size_t(Crews[i].size);
        return {&shifts[first], size_t(Crews[wanted].size)};
    }
};

// Loads the levels and equips them truck by truck. The result is therefore ordered by truck first,
// and by level only within a truck.
std::vector<Round> roundsOf(const engine::GameOptions& options, int first, int last) {
    engine::Game game(options);
    usePackSources();
    std::map<int, std::vector<Round>> ofTrucks;  // from the first level on, because the upgrades depend on all
    for (int level = 1; level <= last; level++)
        for (int subLevel = 1; subLevel <= TruckData::SubLevels; subLevel++)
            if (const LevelConfig* found = LevelConfig::Load(level, subLevel))
                ofTrucks[found->TruckNo].push_back({*found});
    std::vector<Round> rounds;
    for (auto& [truck, ofTruck] : ofTrucks) {
        // The first level of a truck decides which menu serves all its levels. Without a menu
        // there are no prices, so the whole truck is left out.
        const TruckMenu* menu = TruckMenu::Load(ofTruck[0].level.kitchenToOpen());
        if (!menu) continue;
        equip(*menu, ofTruck);
        // The earlier levels may go only now, because equip() needed their pay to find the
        // upgrades of the later ones.
        std::ranges::copy_if(ofTruck, std::back_inserter(rounds),
                             [&](const Round& round) { return round.level.GlobleLevel >= first; });
    }
    return rounds;
}

// Adds 31 tasks for each chosen round, one for each of the 30 cooks and one without a cook, and
// then cuts the reports into pieces of that size. `every` must not be 0, because the level is
// divided by it.
void play(const engine::GameOptions& options, std::vector<PlayedRound>& rounds, int every) {
    std::vector<Task> tasks;
    std::vector<PlayedRound*> played;
    for (PlayedRound& round : rounds) {
        const int level = round.level.GlobleLevel, subLevel = round.level.SubLevel;
        if (level % every) continue;
        for (const Crew& crew : Crews)
            for (int i = 0; i < crew.size; i++)
                tasks.push_back({level, subLevel, round.owned, crew.member(i), uint64_t(i + 1)});
        // This must come last: print() takes the shift without a cook from the end, and crew()
        // counts from the front.
        tasks.push_back({level, subLevel, round.owned, std::nullopt});
        played.push_back(&round);
    }
    const std::vector<ShiftReport> reports = workAll(options, tasks);
    // The max() avoids a division by zero if no level is a multiple of `every`.
    const size_t each = reports.size() / std::max<size_t>(1, played.size());
    for (size_t i = 0; i < played.size(); i++)
        played[i]->shifts.assign(reports.begin() + long(i * each), reports.begin() + long((i + 1) * each));
}

double winsOf(std::span<const ShiftReport> shifts) {
    return meanOf(shifts, [](auto& shift) { return 100 * shift.won; });
}
// Averages the percentage of each shift, so a short shift weighs as much as a long one.
double idleOf(std::span<const ShiftReport> shifts) {
    return meanOf(shifts, [](auto& shift) { return 100 * shift.idle / shift.seconds; });
}

// "Nobody" is a single shift, so its column shows either 0% or 100%. The columns after it describe
// the normal crew only.
void print(const PlayedRound& round) {
    std::printf("%7s", round.name().c_str());
    for (size_t i = 0; i < Crews.size(); i++) std::printf(" %6.0f%%", winsOf(round.crew(i)));
    const auto normal = round.crew(Normal);
    std::printf(" %6d%% %6.0f%% %6d %6.0f %6.1f %6.1f %5.0f s\n", 100 * round.shifts.back().won, idleOf(normal),
                normal[0].target, meanOf(normal, &ShiftReport::achieved), meanOf(normal, &ShiftReport::burnt),
                meanOf(normal, &ShiftReport::lost), meanOf(normal, &ShiftReport::seconds));
}

/// Returns the seconds between taps at which half of the cooks win this round: the pace with the least cooks on the
/// wrong side, each weighted by its distance.
float paceOf(const PlayedRound& round) {
    float best = 0, least = 1e9f;
    // This range encloses the reactions of all crews, .35 to 1.5. If every cook loses, the result
    // is .3, and if every cook wins, it is about 1.5.
    for (float pace = .3f; pace < 1.6f; pace += .01f) {
        float wrong = 0;
        for (size_t crew = 0; crew < Crews.size(); crew++)
            for (int i = 0; i < Crews[crew].size; i++) {
                // Above 0, the cook is slower than the pace and should lose. At a pace of 1, a win
                // by a cook with 1.2 adds .2, and a loss by one with .6 adds .4.
                const float distance = Crews[crew].member(i).reaction - pace;
                if (round.crew(crew)[size_t(i)].won == (distance > 0)) wrong += std::abs(distance);
            }
        // Of equally good paces, the first and so the fastest one stays.
        if (wrong < least) least = wrong, best = pace;
    }
    return best;
}

// Sorts its own copy. Of an even number of values it takes the upper middle one, such as the third
// of four.
float medianOf(std::vector<float> values) {
    if (values.empty()) return 0;
    std::ranges::sort(values);
    return values[values.size() / 2];
}

// This order is also that of the tasks, the columns and the entries of Losses in tryAll().
constexpr struct {
    const char* name;
    CookSkill skill;
} Players[] = {{"good", GoodPlayer}, {"normal", NormalPlayer}, {"slow", SlowPlayer}, {"helped", SlowWithHelp}};

/// Lets the players try each round on the road, and prints the share of the tries that they lose.
void tryAll(const engine::GameOptions& options, std::vector<Round>& rounds, int tries) {
    // Must happen before the tasks are made, because the reports are later matched to `rounds` by
    // position alone.
    std::erase_if(rounds, [](const Round& round) { return !round.isOnTheRoad; });
    std::vector<Task> tasks;
    // The loop that reads the reports must keep this nesting of round, player and try. With 20
    // tries, each round takes 4 * 20 = 80 reports. Levels ascend within a truck, so its upgrades
    // never shrink from task to task, as workAll() demands.
    for (const Round& round : rounds)
        for (const auto& player : Players)
            for (int i = 0; i < tries; i++)
                tasks.push_back(
                    {round.level.GlobleLevel, round.level.SubLevel, round.owned, player.skill, uint64_t(i + 1)});
    const std::vector<ShiftReport> reports = workAll(options, tasks);
    std::printf("Share of the tries lost by players who are\n  level");
    for (const auto& player : Players) std::printf(" %7s", player.name);
    std::printf("\n");
    using Losses = std::array<double, std::size(Players)>;
    std::map<std::string, std::vector<Losses>> ofRule, ofTruck;
    auto first = reports.begin();
    for (const Round& round : rounds) {
        Losses losses{};
        std::printf("%7s", round.name().c_str());
        for (double& share : losses) {
            // winsOf() gives a percentage, so the rest up to 100 is what this player lost.
            share = 100 - winsOf({first, first + tries});
            first += tries;
            std::printf(" %6.0f%%", share);
        }
        const std::string rule = nameOf(round.level.specialConstraint);
        std::printf("  %-9s %-6s %-9s %s\n", nameOf(round.level.difficulty).c_str(),
                    nameOf(round.level.levelTarget).c_str(), nameOf(round.level.mainConstraint).c_str(), rule.c_str());
        ofRule[rule].push_back(losses);
        ofTruck["truck " + std::to_string(round.level.TruckNo)].push_back(losses);
    }
    // Prints the mean of each rule and then of each truck, in which every round counts the same.
    // The groups are sorted as text, so "truck 10" would come before "truck 2".
    for (const auto& groups : {ofRule, ofTruck})
        for (const auto& [name, all] : groups) {
            std::printf("%-16s", name.c_str());
            for (size_t i = 0; i < std::size(Players); i++) {
                double sum = 0;
                for (const Losses& losses : all) sum += losses[i];
                std::printf(" %6.1f%%", sum / double(all.size()));
            }
            std::printf("\n");
        }
}

// Collects sums over the rounds of one truck; print() turns them into means. What the level files
// say is counted for all rounds on the road, but wins, idle time and paces only for rounds that
// were played.
struct TruckSummary {
    int onTheRoad = 0, withOneFood = 0, withRule = 0, played = 0;
    std::array<double, Crews.size()> wins{}, idle{};
    std::map<DifficultyType, std::vector<float>> paces;
    DifficultyType last{};

    // Rounds must be added in the order of their levels, because `last` keeps the difficulty of
    // the latest one.
    void add(const PlayedRound& round) {
        last = round.level.difficulty;
        if (round.isOnTheRoad) {
            std::set<int> foods;
            for (const Order& order : round.level.orders)
                for (const OrderItem& item : order.orderItems) foods.insert(item.foodID);
            onTheRoad++;
            // Counts a round if all its orders together contain a single kind of food, however
            // often it is ordered.
            withOneFood += foods.size() == 1;
            withRule += round.level.specialConstraint != SpecialConstraint::NO_CONSTRAINT;
        }
        if (round.shifts.empty()) return;
        played++;
        for (size_t i = 0; i < Crews.size(); i++) wins[i] += winsOf(round.crew(i)), idle[i] += idleOf(round.crew(i));
        paces[last].push_back(paceOf(round));
    }
    // onTheRoad is at least 1 here, because equip() puts the first round of every level on the
    // road and roundsOf() keeps or drops whole levels.
    void print(int truck) const {
        std::printf("%5d %7.0f%% %5.0f%%  %-13s", truck, 100. * withOneFood / onTheRoad, 100. * withRule / onTheRoad,
                    nameOf(last).c_str());
        // With "--every 0" nothing was played, so the row ends here and nothing is divided by
        // zero.
        if (played) {
            for (double rate : wins) std::printf(" %4.0f%%", rate / played);
            std::printf(" %5.0f%% %5.0f%% ", idle[Good] / played, idle[Normal] / played);
            // A difficulty without played rounds shows 0.00. The check with contains() is needed
            // because at() throws if the key is missing.
            for (auto difficulty :
                 {DifficultyType::Easy, DifficultyType::Medium, DifficultyType::Hard, DifficultyType::SuperHard})
                std::printf(" %5.2f", double(paces.contains(difficulty) ? medianOf(paces.at(difficulty)) : 0));
        }
        std::printf("\n");
    }
};

}  // namespace

int main(int count, char** words) {
    int every = 1, tries = 0;
    bool checks = false;
    const std::string_view option = count > 1 ? words[1] : "";
    if (option == "--check") {
        checks = true;
        count--, words++;
    } else if (count > 2 && (option == "--every" || option == "--tries")) {
        (option == "--every" ? every : tries) = std::atoi(words[2]);
        // Skips the option and its number, so that words[1] is ASSETS from here on, as it is
        // without an option.
        count -= 2, words += 2;
    }
    if (count != 2 && count != 4) {
        std::fprintf(stderr, "cook [--every N | --tries N | --check] ASSETS [FIRST LAST]\n");
        return 2;
    }
    engine::GameOptions options;
    options.assets = words[1];
    // Numbers without a level are skipped while loading, so 1000 is just an upper bound if no
    // range is given.
    std::vector<Round> known =
        count == 4 ? roundsOf(options, std::atoi(words[2]), std::atoi(words[3])) : roundsOf(options, 1, 1000);
    if (checks) {
        std::vector<Round*> all;
        for (Round& round : known) all.push_back(&round);
        // Stored first, so that findWalls() runs and prints its list even if there are jokes. The
        // returned bool becomes the exit code 0 or 1.
        const bool hasJokes = !findJokes(known).empty();
        return !findWalls(options, all).empty() || hasJokes;
    }
    if (tries > 0) return tryAll(options, known, tries), 0;
    std::vector<PlayedRound> rounds;
    for (const Round& round : known) rounds.push_back({round});
    // With 0, the shifts stay empty, and the table of trucks below shows only its first columns.
    if (every) {
        play(options, rounds, every);
        std::printf(
            "            won by                          normal cooks:\n"
            "  level    good  normal    slow  nobody    idle target earned  burnt   lost  takes\n");
        for (const PlayedRound& round : rounds)
            if (!round.shifts.empty()) print(round);
    }
    std::map<int, TruckSummary> trucks;
    for (const PlayedRound& round : rounds) trucks[round.level.TruckNo].add(round);
    std::printf(
        "\n      on the road with                    won by          nothing to do   half of the cooks win at\n"
        "truck one food   rule  last level     good norm. slow   good normal   Easy  Med.  Hard Super\n");
    for (const auto& [truck, summary] : trucks) summary.print(truck);
}
