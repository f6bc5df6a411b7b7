#include "tuner.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

using namespace vantorel;

namespace {

/// How customers come to a level at first, and how often players may lose it in the end.
struct Demand {
    float pause;                      // between customers, as a multiple of a normal cook's time for one
    float patience;                   // a multiple of how long a normal cook's customers wait
    double normalLosses, slowLosses;  // the highest shares of the tries
};

/// Difficulties rise from truck 3 to truck 22. An event's levels are as hard as those of an early truck.
Demand demandOf(const LevelConfig& level) {
    constexpr int TruckLikeEvent = 5;
    const float way = clamp01(float((level.TruckNo ? level.TruckNo : TruckLikeEvent) - 3) / 19);
    const auto rising = [way](double first, double last) { return std::lerp(first, last, double(way)); };
    switch (level.difficulty) {
        case DifficultyType::Entertainment:
            return {.9f, 3, 0, .15};
        case DifficultyType::Easy:
            return {.75f, 2.6f, 0, rising(.15, .25)};
        case DifficultyType::Medium:
            return {lerp(.8f, .55f, way), 2.3f, .25, rising(.3, .5)};
        case DifficultyType::Hard:
            return {lerp(.7f, .45f, way), 2.1f, .34, rising(.4, .65)};
        case DifficultyType::SuperHard:
            return {lerp(.6f, .4f, way), 1.7f, .42, rising(.5, .7)};
    }
    return {};
}

constexpr float LongestLevel = 110;    // the most seconds that a normal cook may need
constexpr int Quickest = 3;            // seconds until food burns
constexpr int OutOfReach = 1'000'000;  // a target that no cook reaches

using Shifts = std::vector<ShiftReport>;

struct Team {
    const Round& round;
    std::vector<CookSkill> cooks;
};

/// Lets each team play its round, with a target out of reach, so that no shift ends early.
std::vector<Shifts> play(const engine::GameOptions& options, const std::vector<Team>& teams) {
    constexpr uint64_t FirstSeed = 1000;  // differs from the seeds that later check the levels
    std::vector<Task> tasks;
    std::vector<Shifts> ofRounds;
    for (const auto& [round, cooks] : teams) {
        LevelConfig level = round.level;
        level.targetValue = OutOfReach;
        for (size_t cook = 0; cook < cooks.size(); cook++)
            tasks.push_back({level.GlobleLevel, level.SubLevel, round.owned, cooks[cook], FirstSeed + cook, level});
        ofRounds.emplace_back(cooks.size());
    }
    const Shifts reports = workAll(options, tasks);
    auto next = reports.begin();
    for (Shifts& shifts : ofRounds)
        for (ShiftReport& shift : shifts) shift = *next++;
    return ofRounds;
}

/// Clamps the pause between two customers, and rounds it to half a second. An empty street is dull, most of all for a
/// new player.
float pauseOf(const LevelConfig& level, float seconds) {
    const float shortest = isCalm(level) ? 2 : 1;
    const float longest = level.GlobleLevel <= 4 ? 5 : level.GlobleLevel <= 10 ? 7 : 12;
    return std::round(std::clamp(seconds, shortest, longest) * 2) / 2;
}

float patienceOf(const LevelConfig& level, float seconds) {
    const float shortest = level.GlobleLevel <= 5 ? 24 : isCalm(level) ? 20 : 15;
    const float longest = level.levelTarget == LevelTarget::LIKES ? 110 : 90;  // a like needs half of the patience
    return std::round(std::clamp(seconds, shortest, longest));
}

int timeOf(const LevelConfig& level, double seconds) {
    return std::clamp(int(std::round(seconds / 5)) * 5, 40, level.GlobleLevel <= 6 ? 75 : 120);
}

/// Sets the customers' pace to about what the kitchen can serve, and their patience to how long they then wait.
void setTimes(const engine::GameOptions& options, std::vector<Round>& rounds) {
    std::vector<Round> calm = rounds;
    std::vector<Team> teams;
    for (Round& round : calm) {
        round.level.mainConstraint = MainConstraint::CUSTOMERS;
        round.level.constraintValue = int(round.level.orders.size());
        round.level.specialConstraint = SpecialConstraint::NO_CONSTRAINT;
        round.level.customerWaitTime = 1000;
        teams.push_back({round, {{NormalPlayer.reaction, 0}}});
    }
    const std::vector<Shifts> crowded = play(options, teams);
    for (size_t i = 0; i < rounds.size(); i++) {
        LevelConfig& level = rounds[i].level;
        const float needed = crowded[i][0].seconds / float(level.orders.size());
        const size_t most = size_t(LongestLevel / needed);
        if (most < level.orders.size()) level.orders.resize(most);
        calm[i].level.orders = level.orders;
        calm[i].level.constraintValue = int(level.orders.size());
        if (level.mainConstraint == MainConstraint::CUSTOMERS) level.constraintValue = int(level.orders.size());
        float pause = needed * demandOf(level).pause - level.firstCustomerSpawnTime;
        if (level.levelTarget == LevelTarget::LIKES) pause *= 1.25f;  // a like needs quick service
        calm[i].level.nextCustomerTime = level.nextCustomerTime = pauseOf(level, pause);
    }
    const std::vector<Shifts> steady = play(options, teams);
    for (size_t i = 0; i < rounds.size(); i++) {
        LevelConfig& level = rounds[i].level;
        float patience = steady[i][0].waited * demandOf(level).patience;
        if (level.levelTarget == LevelTarget::LIKES) patience *= 1.3f;
        level.customerWaitTime = patienceOf(level, patience);
        if (level.mainConstraint == MainConstraint::TIME)
            level.constraintValue = timeOf(level, double(steady[i][0].seconds));
    }
}

/// Returns a shift's score. In a level that counts customers, breaking the special constraint scores 0.
int resultOf(const LevelConfig& level, const ShiftReport& shift) {
    const int violations = level.specialConstraint == SpecialConstraint::NO_BURN            ? shift.burnt
                           : level.specialConstraint == SpecialConstraint::NO_DUSTBIN       ? shift.thrown
                           : level.specialConstraint == SpecialConstraint::NO_CUSTOMER_LEFT ? shift.lost
                                                                                            : 0;
    return violations && level.mainConstraint == MainConstraint::CUSTOMERS ? 0 : shift.achieved;
}

/// Returns a target as players expect it: coins in tens.
int rounded(const LevelConfig& level, double target) {
    const int step = level.levelTarget != LevelTarget::COINS ? 1 : target < 100 ? 5 : 10;
    return int(target) / step * step;
}

/// Returns the lowest target that is no joke.
int leastTarget(const LevelConfig& level, const TruckMenu& menu) {
    const int least = int(std::ceil(LowestTarget * offerOf(level, menu)));
    const int target = rounded(level, least);
    return target >= least ? target : rounded(level, least + 10);
}

/// Returns the highest target that is missed in no more than this share of the tries.
int targetFor(const LevelConfig& level, std::span<const ShiftReport> tries, double losses) {
    std::vector<int> results;
    for (const ShiftReport& shift : tries) results.push_back(resultOf(level, shift));
    std::ranges::sort(results);
    return results[size_t(losses * double(tries.size()) + .001)];
}

double lossesOf(const LevelConfig& level, std::span<const ShiftReport> tries) {
    return meanOf(tries, [&](const ShiftReport& shift) { return resultOf(level, shift) < level.targetValue; });
}

/// A round whose times are still open.
struct Trial {
    Round* round;
    bool isFinal = false;                 // only the target is still open
    std::optional<LevelConfig> easier{};  // the last form that was too easy

    /// Normal and slow players try the round. The more of them, the less depends on luck.
    size_t normalOnes() const { return isFinal ? 12 : round->isOnTheRoad ? 6 : 4; }
    size_t slowOnes() const { return isFinal ? 14 : round->isOnTheRoad ? 5 : 3; }
    Team team() const {
        std::vector<CookSkill> cooks(normalOnes(), NormalPlayer);
        cooks.insert(cooks.end(), slowOnes(), SlowPlayer);
        return {*round, cooks};
    }
};

enum class Verdict { Fair, TooHard, TooEasy };

/// Sets the highest fair target. A round is too hard if that target is low, and too easy if it is as high as it may be
/// and the players still have time to spare.
Verdict judge(const Course& course, const Trial& trial, const Shifts& shifts) {
    constexpr double Low = .5, High = .85;  // shares of what the orders allow
    constexpr double MostIdle = .35;
    const std::span normal = std::span(shifts).first(trial.normalOnes());
    const std::span slow = std::span(shifts).last(trial.slowOnes());
    LevelConfig& level = trial.round->level;
    const Demand demand = demandOf(level);
    const int offer = offerOf(level, course.menu);
    UpgradeLevels few = trial.round->owned;  // players who own fewer upgrades earn less for each dish
    for (auto& [item, upgrade] : few) upgrade /= 2;
    const int highest = rounded(level, std::ceil(High * offerOf(level, course.menu, few)));
    const int fair = std::min(targetFor(level, normal, demand.normalLosses), targetFor(level, slow, demand.slowLosses));
    level.targetValue = std::max(1, rounded(level, std::min(fair, highest)));
    if (level.targetValue < Low * offer) return Verdict::TooHard;
    if (fair < highest) return Verdict::Fair;
    const bool isEasy = isCalm(level)
                            ? meanOf(normal, [](const auto& shift) { return shift.idle / shift.seconds; }) > MostIdle
                            : lossesOf(level, slow) < demand.slowLosses / 2;
    return isEasy ? Verdict::TooEasy : Verdict::Fair;
}

bool differs(const LevelConfig& a, const LevelConfig& b) {
    return a.nextCustomerTime != b.nextCustomerTime || a.customerWaitTime != b.customerWaitTime ||
           a.constraintValue != b.constraintValue;
}

/// Gives more time for food or customers. Returns false if there is no more to give.
bool ease(LevelConfig& level, const Shifts& shifts) {
    constexpr int Slowest = 15;  // seconds until food burns
    const auto isLost = [&](const ShiftReport& shift) { return resultOf(level, shift) <= level.targetValue; };
    const auto lost = std::ranges::count_if(shifts, isLost);
    const auto burnt = std::ranges::count_if(shifts, [&](const auto& shift) { return isLost(shift) && shift.burnt; });
    if (asksForCare(level) && 2 * burnt >= lost && level.BurnTime < Slowest) {
        level.BurnTime = std::min(Slowest, level.BurnTime + 1 + level.BurnTime / 6);
        return true;
    }
    const LevelConfig before = level;
    if (level.mainConstraint == MainConstraint::TIME)
        level.constraintValue = timeOf(level, level.constraintValue * 1.1);
    level.customerWaitTime = patienceOf(level, level.customerWaitTime * 1.15f);
    level.nextCustomerTime = pauseOf(level, level.nextCustomerTime * 1.1f);
    return differs(level, before);
}

/// Sends the customers sooner. Returns false if they can't come any sooner.
bool hurry(LevelConfig& level) {
    const LevelConfig before = level;
    level.nextCustomerTime = pauseOf(level, level.nextCustomerTime * .75f);
    if (!isCalm(level)) level.customerWaitTime = patienceOf(level, level.customerWaitTime * .85f);
    if (level.mainConstraint == MainConstraint::TIME) level.constraintValue = timeOf(level, level.constraintValue * .9);
    return differs(level, before);
}

/// Sets the targets. Where the fair one would be low, food burns later and customers wait longer. Where it is high and
/// still easy, they come sooner.
void setTargets(const engine::GameOptions& options, const Course& course, std::vector<Round>& rounds) {
    constexpr int MostChanges = 9;
    std::vector<Trial> open;
    for (Round& round : rounds) {
        if (asksForCare(round.level)) round.level.BurnTime = Quickest;
        open.push_back({&round});
    }
    for (int changesLeft = MostChanges; changesLeft >= 0 && !open.empty(); changesLeft--) {
        std::vector<Team> teams;
        for (const Trial& trial : open) teams.push_back(trial.team());
        const std::vector<Shifts> shifts = play(options, teams);
        const auto goesOn = [&](Trial& trial, const Shifts& ofTrial) {
            LevelConfig& level = trial.round->level;
            const Verdict verdict = judge(course, trial, ofTrial);
            if (changesLeft == 0) return false;
            if (verdict == Verdict::TooHard && trial.easier) {
                level = *std::exchange(trial.easier, {});
            } else if (verdict == Verdict::TooHard && ease(level, ofTrial)) {
                return true;
            } else if (verdict == Verdict::TooEasy && !trial.isFinal) {
                trial.easier = level;
                if (hurry(level)) return true;
            }
            return !std::exchange(trial.isFinal, true) && trial.round->isOnTheRoad;
        };
        std::vector<Trial> changed;
        for (size_t i = 0; i < open.size(); i++)
            if (goesOn(open[i], shifts[i])) changed.push_back(open[i]);
        open = changed;
    }
}

}  // namespace

void soften(LevelConfig& level, const TruckMenu& menu) {
    constexpr double LessToReach = .88;
    constexpr float MoreTime = 1.3f;
    const int target = rounded(level, LessToReach * level.targetValue);
    if (target >= leastTarget(level, menu)) level.targetValue = target;
    level.customerWaitTime = patienceOf(level, level.customerWaitTime * MoreTime);
    if (asksForCare(level)) level.BurnTime = int(std::ceil(float(level.BurnTime) * MoreTime));
}

std::vector<Round> tune(const engine::GameOptions& options, const Course& course,
                        const std::vector<LevelConfig>& drafts) {
    constexpr int FirstLateTruck = 15;
    constexpr float Danger = .88f;  // in the end, food burns sooner, or hardly anybody would ever lose because of it
    std::vector<Round> rounds;
    for (const LevelConfig& draft : drafts) {
        const auto granted = course.granted.find(draft.GlobleLevel);
        rounds.push_back(
            {.level = draft, .owned = granted == course.granted.end() ? UpgradeLevels() : granted->second});
    }
    equip(course.menu, rounds);
    setTimes(options, rounds);
    equip(course.menu, rounds);
    setTargets(options, course, rounds);
    for (Round& round : rounds) {
        LevelConfig& level = round.level;
        if (asksForCare(level)) level.BurnTime = std::max(Quickest, int(std::lround(Danger * float(level.BurnTime))));
        // One customer who leaves ends such a round, and with few upgrades all of them wait longer.
        if (level.specialConstraint == SpecialConstraint::NO_CUSTOMER_LEFT && course.truck >= FirstLateTruck)
            level.customerWaitTime = patienceOf(level, level.customerWaitTime * 1.4f);
        round.offer = offerOf(level, course.menu);
        level.targetValue = std::max(level.targetValue, leastTarget(level, course.menu));
    }
    return rounds;
}
