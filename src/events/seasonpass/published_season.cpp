// Publishes the player's progress in each season pass. The values of a season belong together, and those of two seasons
// must not mix.
#include <algorithm>
#include <ranges>

#include "core/store/sprefs.h"
#include "engine/base/date.h"
#include "events/seasonpass/season_pass_keys.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Keys = SeasonPassKeys;
using PublishedText = Published<std::string>;

const Published<int> levels(Keys::seasonPasseslevelPlayCount, {.takes = ifGreater});
const Published<int> look(Keys::CurrentChangableSeasonPassIndex, {.takes = ifGreater});

/// Reads the date of a season's id, such as "ZQSP#02/01/2027 00:00:00#".
Date seasonEnd(const std::string& id) {
    const size_t start = id.find('#') + 1;
    return Date::parse(std::string_view(id).substr(start, id.find('#', start) - start)).value_or(Date{});
}

/// Adds the parts of a text such as "a$b" that the save doesn't have yet.
void addTexts(const std::string& key, const std::string& more) {
    std::string all = SPrefs::GetString(key);
    for (const auto part : more | std::views::split('$')) {
        const std::string text(part.begin(), part.end());
        if (!text.empty() && ("$" + all + "$").find("$" + text + "$") == std::string::npos)
            all += (all.empty() ? "" : "$") + text;
    }
    if (!all.empty()) SPrefs::SetString(key, all);
}

void takeText(const PublishedText& field, const LBUserDetail& published) {
    if (const std::string text = field.of(published); !trimmed(text).empty()) SPrefs::SetString(field.saveKey, text);
}

class PublishedSeason {
public:
    PublishedSeason(std::string pass, std::string ending) : pass_(std::move(pass)), ending_(std::move(ending)) {}

private:
    PublishedRules rules(const char* name, PublishedRule takes = ifNotBlank) const {
        return {.key = name + ending_, .takes = takes, .publishes = ifSaved, .group = &season_};
    }

    void take(const LBUserDetail& published) const {
        addTexts(purchases_.saveKey, purchases_.of(published));
        const std::string saved = SPrefs::GetString(active_.saveKey);
        const Date here = seasonEnd(saved), there = seasonEnd(active_.of(published));
        if (there < here) return;
        if (there > here || trimmed(saved).empty()) {
            takeText(active_, published);
            SPrefs::SetInt(stars_.saveKey, 0);
            for (const PublishedText* old : {&rewards_, &start_, &completion_}) SPrefs::DeleteKey(old->saveKey);
        }
        addTexts(rewards_.saveKey, rewards_.of(published));
        SPrefs::SetInt(stars_.saveKey, std::max(SPrefs::GetInt(stars_.saveKey), stars_.of(published)));
        takeText(start_, published);
        takeText(completion_, published);
    }

    std::string pass_, ending_;  // of the keys in the save and in the document
    PublishedGroup season_{.takes = [this](const LBUserDetail& published, const auto&) { take(published); }};
    PublishedText active_{Keys::seasonPassActiveID + pass_, rules(Keys::seasonPassActiveID)};
    PublishedText purchases_{Keys::seasonPassPurchaseIDs + pass_, rules(Keys::seasonPassPurchaseIDs)};
    PublishedText rewards_{Keys::seasonPassCollectedRewardsIDs + pass_, rules(Keys::seasonPassCollectedRewardsIDs)};
    PublishedText start_{Keys::seasonPassStartTime + pass_, rules(Keys::seasonPassStartTime)};
    PublishedText completion_{Keys::seasonPassCompleteTime + pass_, rules(Keys::seasonPassCompleteTime)};
    Published<int> stars_{Keys::seasonPassCollectedKeyCount + pass_,
                          rules(Keys::seasonPassCollectedKeyCount, ifGreater)};
};

const PublishedSeason mainSeason(Keys::CookPass, ""), gemSeason(Keys::GemPass, "GemPass"),
    duskmoorSeason(Keys::DuskmoorPass, "DuskmoorPass");

}  // namespace
}  // namespace vantorel
