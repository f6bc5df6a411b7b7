// Publishes the player's progress in each season pass. The values of a season belong together, and those of two seasons
// must not mix.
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
    const size_t start = id.find('#') + 1;
    return Date::parse(std::string_view(id).substr(start, id.find('#', start) - start)).value_or(Date{});
}

/// Publishes one pass. `pass` ends its keys in the save, and `ending` those in the document.
class PublishedSeason {
public:
    PublishedSeason(const std::string& pass, const std::string& ending)
        : purchases_{Keys::seasonPassPurchaseIDs + pass,
                     {.key = Keys::seasonPassPurchaseIDs + ending, .merges = unite}},
          active_{Keys::seasonPassActiveID + pass, inSeason(Keys::seasonPassActiveID + ending, laterEnd)},
          rewards_{Keys::seasonPassCollectedRewardsIDs + pass,
                   inSeason(Keys::seasonPassCollectedRewardsIDs + ending, unite)},
          start_{Keys::seasonPassStartTime + pass, inSeason(Keys::seasonPassStartTime + ending, laterEnd)},
          completion_{Keys::seasonPassCompleteTime + pass, inSeason(Keys::seasonPassCompleteTime + ending, laterEnd)},
          stars_{Keys::seasonPassCollectedKeyCount + pass,
                 inSeason(Keys::seasonPassCollectedKeyCount + ending, greater)} {}

private:
    PublishedRules inSeason(std::string key, MergeRule merges) const {
        return {.key = std::move(key), .merges = merges, .group = &season_};
    }

    PublishedGroup season_ = ofPeriod([this](const Data::Map& values) {
        return ServerTimeCheckController::endOfBegun(seasonEnd(active_.of(values)), Span::days(31));
    });
    PublishedText purchases_, active_, rewards_, start_, completion_;
    Published<int> stars_;
};

const PublishedSeason mainSeason(Keys::CookPass, ""), gemSeason(Keys::GemPass, "GemPass"),
    duskmoorSeason(Keys::DuskmoorPass, "DuskmoorPass");

}  // namespace
}  // namespace vantorel
