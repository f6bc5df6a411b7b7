// Publishes the player's progress in each season pass. The values of a season belong together, and those of two seasons
// must not mix.
#include <iterator>
#include <map>

#include "core/time/server_time_check_controller.h"
#include "engine/base/date.h"
#include "events/seasonpass/season_pass_keys.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Keys = SeasonPassKeys;
using PublishedText = Published<std::string>;

const Published<int> levels(Keys::seasonPasseslevelPlayCount, {.takes = ifGreater});
const Published<int> look(Keys::CurrentChangableSeasonPassIndex, {.merges = greater});

/// Reads the date of a season's id, such as "ZQSP#02/01/2027 00:00:00#".
Date seasonEnd(const std::string& id) {
    // In the example, the first mark is at 4 and the second at 24, so 19 characters from 5 on are
    // parsed. Without a mark, `npos + 1` wraps to 0 and the whole id is tried. An unreadable date
    // becomes `Date{}`.
    const size_t start = id.find('#') + 1;
    return Date::parse(std::string_view(id).substr(start, id.find('#', start) - start)).value_or(Date{});
}

/// Publishes one pass. `pass` ends its keys in the save, and `ending` those in the document.
class PublishedSeason {
public:
    // Purchases stay outside the group and are united whatever the season. The other fields join
    // `season_`, so they are merged as one set by `merge`. The last three take their keys from
    // `active_`, `rewards_` and `stars_`, and so must be declared after them.
    PublishedSeason(const std::string& pass, const std::string& ending)
        : purchases_{Keys::seasonPassPurchaseIDs + pass,
                     {.key = Keys::seasonPassPurchaseIDs + ending, .merges = unite}},
          active_{Keys::seasonPassActiveID + pass, inSeason(Keys::seasonPassActiveID + ending, laterEnd)},
          rewards_{Keys::seasonPassCollectedRewardsIDs + pass,
                   inSeason(Keys::seasonPassCollectedRewardsIDs + ending, unite)},
          start_{Keys::seasonPassStartTime + pass, inSeason(Keys::seasonPassStartTime + ending, laterEnd)},
          completion_{Keys::seasonPassCompleteTime + pass, inSeason(Keys::seasonPassCompleteTime + ending, laterEnd)},
          stars_{Keys::seasonPassCollectedKeyCount + pass,
                 inSeason(Keys::seasonPassCollectedKeyCount + ending, greater)},
          activeBefore_{active_.saveKey + Keys::SeasonBefore, inSeason(active_.key + Keys::SeasonBefore, laterEnd)},
          rewardsBefore_{rewards_.saveKey + Keys::SeasonBefore, inSeason(rewards_.key + Keys::SeasonBefore, unite)},
          starsBefore_{stars_.saveKey + Keys::SeasonBefore, inSeason(stars_.key + Keys::SeasonBefore, greater)} {}

private:
    PublishedRules inSeason(std::string key, MergeRule merges) const {
        return {.key = std::move(key), .merges = merges, .group = &season_};
    }
    int64_t endOf(const Data::Map& values) const {
        // The id of the active season is what dates a set of values; the other fields don't affect
        // which season they belong to.
        return ServerTimeCheckController::endOfBegun(seasonEnd(active_.of(values)), Span::days(31));
    }

    /// The later season counts. The one before it stays, because a bought pass may still have to pay for it.
    Data::Map merge(const Data::Map& a, const Data::Map& b) const {
        const std::string ending = Keys::SeasonBefore;
        std::map<int64_t, Data::Map> seasons;  // by their ends
        for (const Data::Map* side : {&a, &b}) {
            // Splits a side into its two seasons. The ending is cut off the keys of the earlier
            // one, so that both use the same keys and can be compared and merged alike.
            Data::Map current, before;
            for (const auto& [key, value] : *side)
                if (key.ends_with(ending))
                    before.emplace(key.substr(0, key.size() - ending.size()), value);
                else
                    current.emplace(key, value);
            for (const Data::Map& season : {current, before}) {
                if (season.empty()) continue;
                // Sets with the same end are one season and are merged field by field. If one side
                // has February with January before it, and the other still has January, the two
                // Januaries are merged and February stays as it is.
                Data::Map& known = seasons[endOf(season)];
                known = known.empty() ? season : mergeEach(known, season);
            }
        }
        if (seasons.empty()) return {};
        const auto last = std::prev(seasons.end());
        Data::Map both = last->second;
        // Without an earlier season, or with one whose end is 0, there is nothing to carry along.
        if (last == seasons.begin() || std::prev(last)->first == 0) return both;
        const Data::Map& before = std::prev(last)->second;
        // These three are the fields that have a counterpart for the season before; its start and
        // completion times are dropped. Seasons older than that are left out altogether.
        for (const std::string& key : {active_.key, rewards_.key, stars_.key})
            if (const auto found = before.find(key); found != before.end()) both.emplace(key + ending, found->second);
        return both;
    }

    // Captures `this`, and the rules point to `season_`, so a `PublishedSeason` must stay where it
    // was built. It is declared first because the fields below refer to it.
    PublishedGroup season_{.merges = [this](const Data::Map& a, const Data::Map& b) { return merge(a, b); }};
    PublishedText purchases_, active_, rewards_, start_, completion_;
    Published<int> stars_;
    PublishedText activeBefore_, rewardsBefore_;
    Published<int> starsBefore_;
};

const PublishedSeason mainSeason(Keys::CookPass, ""), gemSeason(Keys::GemPass, "GemPass"),
    duskmoorSeason(Keys::DuskmoorPass, "DuskmoorPass");

}  // namespace
}  // namespace vantorel
