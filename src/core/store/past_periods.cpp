/*
 * Stores copies of an event's progress by period as one JSON list per event. change takes out the
 * copy of the period that begins, appends one of the period that ends, and then overwrites the
 * live keys if it found a copy.
 */
#include "core/store/past_periods.h"

#include <algorithm>

#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/data/data.h"

namespace vantorel {
namespace {

SAVE_KEY_NAMED(KeptPeriods, "PastPeriods_")  // followed by the event: JSON, the last period at the end

constexpr size_t MostPeriods = 8;  // a family may share a tablet, and each account has its own

Data::List read(const std::string& event) {
    try {
        Data stored = Data::fromJson(SPrefs::GetString(KeptPeriods + event, "[]"));
        return std::move(stored.list());
    } catch (const DataError&) {
        // Unreadable JSON counts as no kept periods, and the next change replaces it.
        return {};
    }
}

}  // namespace

bool PastPeriods::has(const std::string& period) const {
    return std::ranges::any_of(read(event_), [&](const Data& kept) { return kept["period"] == Data(period); });
}

bool PastPeriods::change(const std::string& from, const std::string& to) const {
    Data::List kept = read(event_);
    const auto same = std::ranges::find_if(kept, [&](const Data& period) { return period["period"] == Data(to); });
    // This must be a copy, since erase_if moves or destroys the element that was found.
    const Data back = same == kept.end() ? Data() : *same;
    std::erase_if(kept, [&](const Data& each) { return each["period"] == Data(to) || each["period"] == Data(from); });

    Data numbers(Data::Map{}), texts(Data::Map{});
    for (const std::string& key : keys_) {
        // Each key is tried as a number and as a text. Zeros and empty texts are left out, which
        // is why the keys are deleted before they are restored.
        if (const int number = SPrefs::GetInt(key); number != 0) numbers[key] = number;
        if (const std::string text = SPrefs::GetString(key); !text.empty()) texts[key] = text;
    }
    // An empty from means that there is no earlier period to keep.
    if (!from.empty()) kept.push_back(Data::Map{{"period", from}, {"numbers", numbers}, {"texts", texts}});
    // The oldest copy is at the front. One more than eight is the most there can be, so one
    // removal is enough.
    if (kept.size() > MostPeriods) kept.erase(kept.begin());
    SPrefs::SetString(KeptPeriods + event_, Data(kept).toJson());

    if (back.isNull()) return false;
    for (const std::string& key : keys_) {
        SPrefs::DeleteKey(key);
        if (const Data& number = back["numbers"][key]; number.isInt()) SPrefs::SetInt(key, int(number.asInt()));
        if (const Data& text = back["texts"][key]; text.isText()) SPrefs::SetString(key, text.text());
    }
    return true;
}

void PastPeriods::changeOrClear(const std::string& from, const std::string& to) const {
    if (change(from, to)) return;
    for (const std::string& key : keys_) SPrefs::DeleteKey(key);
}

}  // namespace vantorel
