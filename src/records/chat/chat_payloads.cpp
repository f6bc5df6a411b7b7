/*
 * Turns the slash-separated texts of life requests and pass gifts into structs and back. Both
 * readers cut the text with threeParts and keep a default for what they can't read, so a damaged
 * message still gives a usable value. Writing it again may therefore drop entries that were
 * skipped.
 */
#include "records/chat/chat_payloads.h"

#include <algorithm>
#include <set>
#include <string_view>

#include "engine/data/data.h"
#include "records/teams/team_detail.h"

namespace vantorel {
namespace {

/// Splits at the first two slashes. Missing pieces are empty.
std::array<std::string, 3> threeParts(std::string_view text) {
    std::array<std::string, 3> parts;
    for (std::string& part : parts) {
        // The last part takes all that is left, so "a/b/c/d" gives "a", "b" and "c/d".
        const size_t end = &part == &parts.back() ? text.size() : std::min(text.find('/'), text.size());
        part = text.substr(0, end);
        // Without a further slash, end + 1 lies past the end, and remove_prefix must not go there.
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return parts;
}

}  // namespace

// The number before the first slash is ignored, since count() comes from the entries that could be
// read.
LifeRequest LifeRequest::read(const std::string& text) {
    LifeRequest request;
    const auto parts = threeParts(text);
    request.total = numberIn<int>(parts[1]).value_or(5);
    std::string_view rest = parts[2];
    // An entry counts only if "}," closes it. "{1_A7:10}," gives the key "1_A7" and 10 ticks, cut
    // at the last colon.
    for (size_t end; (end = rest.find("},")) != rest.npos; rest.remove_prefix(end + 2)) {
        const std::string_view entry = rest.substr(0, end);
        const size_t colon = entry.rfind(':');
        if (!entry.starts_with('{') || colon == entry.npos) continue;
        if (const auto ticks = numberIn<int64_t>(entry.substr(colon + 1)))
            request.helps.emplace_back(entry.substr(1, colon - 1), *ticks);
    }
    return request;
}

// Stricter than read: a missing or unreadable total counts as 0 here and not as 5.
bool LifeRequest::isValid(const std::string& text) {
    return std::ranges::count(text, '/') >= 2 && numberIn<int>(threeParts(text)[1]).value_or(0) > 0;
}

std::string LifeRequest::text() const {
    std::string result = std::to_string(count()) + "/" + std::to_string(total) + "/";
    for (const auto& [key, ticks] : helps) result += "{" + key + ":" + std::to_string(ticks) + "},";
    return result;
}

// Keys begin with a number, so only their end is compared. The underscore keeps A7 from matching
// "1_BA7".
bool LifeRequest::isHelpedBy(const std::string& playerId) const {
    return std::ranges::any_of(helps, [&](const auto& help) { return help.first.ends_with("_" + playerId); });
}
bool LifeRequest::isHelpedToday(const std::string& playerId, Date now) const {
    return std::ranges::any_of(helps, [&](const auto& help) {
        // Calendar days count, not 24 hours. A help dated later than today also counts.
        return help.first.ends_with("_" + playerId) && Date{help.second}.midnight() >= now.midnight();
    });
}
void LifeRequest::addHelp(const std::string& playerId, int64_t ticks) {
    helps.emplace_back(std::to_string(count() + 1) + "_" + playerId, ticks);
}

PassGift PassGift::read(const std::string& text) {
    const auto parts = threeParts(text);
    PassGift gift;
    if (std::ranges::count(text, '/') < 2) return gift;
    for (const RewardType type : {RewardType::Diamond, RewardType::InfiniteHeartTime})
        if (parts[0] == nameOf(type)) gift.type = type;
    // With an unreadable amount, the default amount stays and the claimers stay empty.
    if (const auto amount = numberIn<int>(parts[1])) gift.amount = *amount, gift.claimers = splitIds(parts[2]);
    return gift;
}

std::string PassGift::text() const {
    std::vector<std::string> ids;
    std::set<std::string_view> known;  // a dishonest player could write thousands
    // The first of equal ids stays in its place, which matters because the first id is the one who
    // posted the gift.
    for (const std::string& id : claimers)
        if (!trimmed(id).empty() && known.insert(id).second) ids.push_back(id);
    return std::string(nameOf(type)) + "/" + std::to_string(amount) + "/" + joinIds(ids);
}

}  // namespace vantorel
