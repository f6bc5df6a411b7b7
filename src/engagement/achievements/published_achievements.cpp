// Publishes the achievements, so that the player's devices combine them.
#include <algorithm>
#include <limits>
#include <map>
#include <set>

#include "core/time/server_time_check_controller.h"
#include "engagement/achievements/achievement_claims.h"
#include "engagement/achievements/achievement_keys.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Keys = AchievementKeys;
using enum Achievements;

// Declared early because the group below needs it, while its body needs Progress and the fields.
Data::Map merge(const Data::Map&, const Data::Map&);

const PublishedGroup Together{.merges = merge};
// The five fields are merged as one group, since an amount means little without the claims that
// have already used up part of it.
const PublishedRules InGroup{.endsWithPlayer = true, .group = &Together};
const Published<std::string> claims(Keys::AchievementDataKey, InGroup);
const Published<std::string> amounts(Keys::ProgressDictKey, InGroup);
const Published<std::string> dates(Keys::ProgressDateDictKey, InGroup);
const Published<std::string> trucks(Keys::TotalTrucksUpgardedKey, InGroup);
const Published<int> rounds(Keys::AchievementRounds, InGroup);

/// These fall back to 0 or 1, so the amount that changed last counts. Of all others, the greater one does.
constexpr Achievements InARow[] = {WithoutFailedLevel, WinLevelsInRowWithoutburningAnything,
                                   WinLevelsInRowWithoutputtingDishInDustbin, WinLevelsInaDay, PlayFor7Days};

/// An unreadable text gives an empty record.
template <class Record>
Record read(const Published<std::string>& field, const Data::Map& values) {
    try {
        const std::string text = field.of(values);
        return text.empty() ? Record() : fromJson<Record>(text);
    } catch (const DataError&) {
        return {};
    }
}

// One side of a merge in readable form. total() and changed() make the two sides comparable,
// whatever each of them has claimed.
struct Progress {
    AchievementProgressClass claims;
    std::map<Achievements, int> amounts;
    std::map<Achievements, std::string> dates;
    std::map<int, bool> trucks;

    explicit Progress(const Data::Map& values)
        : claims(read<AchievementProgressClass>(vantorel::claims, values)),
          amounts(read<std::map<Achievements, int>>(vantorel::amounts, values)),
          dates(read<std::map<Achievements, std::string>>(vantorel::dates, values)),
          trucks(read<std::map<int, bool>>(vantorel::trucks, values)) {
        // A change that is still to come is from a device whose clock was ahead, unless it's only in another time zone.
        std::erase_if(dates, [](const auto& change) {
            const Date date = Date::parse(change.second).value_or(Date{});
            return ServerTimeCheckController::endOfBegun(date, Span::days(1)) != date.ticks;
        });
    }

    // A kind without an entry gives one with no claimed steps, so callers need no special case.
    AchivementProgressData claimsOf(Achievements kind) const {
        const auto& all = claims.achivementProgressDatas;
        const auto found = std::ranges::find(all, kind, &AchivementProgressData::type);
        return found == all.end() ? AchivementProgressData{.type = kind} : *found;
    }
    // A kind without a date, or whose date the constructor has dropped, counts as changed at
    // Date{}, so a side with a later date is preferred.
    Date changed(Achievements kind) const {
        const auto found = dates.find(kind);
        return found == dates.end() ? Date{} : Date::parse(found->second).value_or(Date{});
    }
    /// Returns the amount with what the claimed steps have used up. A claim loses what lies beyond the last target.
    int total(Achievements kind) const {
        // With 30 left after a claim that used up 100, the total is 130. An amount of 700 is first
        // cut to a last target of 500, and a kind without targets has no limit.
        const auto found = amounts.find(kind);
        const AchievemtCellData* const steps = AchievementClaims::GetAchievemtCellData(kind);
        const int most = steps && !steps->achievementTargetDatas.empty()
                             ? steps->achievementTargetDatas.back().AchievedTargetAmount
                             : std::numeric_limits<int>::max();
        return (found == amounts.end() ? 0 : std::min(found->second, most)) + claimsOf(kind).usedUp();
    }
};

// A kind may have only an amount or only claims on one side, so both are collected, and the set
// removes duplicates.
std::set<Achievements> kindsOf(std::initializer_list<const Progress*> sides) {
    std::set<Achievements> kinds;
    for (const Progress* side : sides) {
        for (const auto& [kind, amount] : side->amounts) kinds.insert(kind);
        for (const AchivementProgressData& entry : side->claims.achivementProgressDatas) kinds.insert(entry.type);
    }
    return kinds;
}

// A step counts as claimed if either side claimed it. The shorter list is filled up with unclaimed
// steps first, so that no index runs past its end.
AchivementProgressData unite(AchivementProgressData a, const AchivementProgressData& b) {
    a.Claimed.resize(std::max(a.Claimed.size(), b.Claimed.size()));
    for (size_t step = 0; step < b.Claimed.size(); step++)
        if (b.Claimed[step]) a.Claimed[step] = true;
    return a;
}

Data::Map merge(const Data::Map& a, const Data::Map& b) {
    if (a == b || b.empty()) return a;
    if (a.empty()) return b;
    const int round = rounds.of(a);
    // Claims start again with each round, so the side in the later round is taken whole. Mixing
    // them would bring claims of the old round into the new one.
    if (round != rounds.of(b)) return round < rounds.of(b) ? b : a;
    const Progress first(a), second(b);

    // The copy brings along the first side's dates and trucks, which are only added to below. The
    // claims are built anew for each kind.
    Progress both = first;
    both.claims.StartDate = std::min(first.claims.StartDate, second.claims.StartDate);
    both.claims.achivementProgressDatas.clear();
    for (const Achievements kind : kindsOf({&first, &second})) {
        AchivementProgressData claimed = unite(first.claimsOf(kind), second.claimsOf(kind));
        const bool isSecondLater = first.changed(kind) < second.changed(kind);
        // Totals are compared because raw amounts mislead. If one device claimed a step of 100 and
        // has 30 left, and the other has 120 unclaimed, the totals are 130 and 120. The result is
        // 130 - 100 = 30, not 120 on top of a claimed step.
        int total = std::max(first.total(kind), second.total(kind));
        // A streak of 5 from Monday loses to a 0 from Tuesday, because the streak has been broken
        // since. With equal dates the greater total stays.
        if (std::ranges::count(InARow, kind) && first.changed(kind) != second.changed(kind))
            total = (isSecondLater ? second : first).total(kind);
        if (isSecondLater) both.dates[kind] = second.dates.at(kind);
        // The later total of a streak can be smaller than what the united claims have used up, so
        // the amount stops at 0. A kind with claims but no amount on either side gets none here.
        if (first.amounts.contains(kind) || second.amounts.contains(kind))
            both.amounts[kind] = claimed.CurrentProgress = std::max(total - claimed.usedUp(), 0);
        // A kind without claims needs no entry, since its progress is already in the amounts.
        if (!claimed.Claimed.empty()) both.claims.achivementProgressDatas.push_back(std::move(claimed));
    }
    // A truck missing on the first side starts as false, and one upgraded on either side ends as
    // true.
    for (const auto& [truck, isUpgraded] : second.trucks) both.trucks[truck] |= isUpgraded;
    // Both sides are in the same round here, so the round is passed on unchanged.
    return {{claims.key, toJson(both.claims, Enums::AsNumbers)},
            {amounts.key, toJson(both.amounts)},
            {dates.key, toJson(both.dates)},
            {trucks.key, toJson(both.trucks)},
            {rounds.key, round}};
}

}  // namespace
}  // namespace vantorel
