/*
 * Reads and extends a record's list of former scores, one text in which "$" separates entries and
 * "/" separates the parts of an entry. The list is parsed anew for one player and event, then
 * searched for a team's latest score or for the turns of a day. An entry is never edited: a newer
 * turn is appended as a further entry, so the searches compare entries instead of trusting their
 * position.
 */
#include "records/players/former_scores.h"

#include <algorithm>
#include <ranges>
#include <tuple>

#include "records/documents/document_field.h"

namespace vantorel {
namespace {

constexpr size_t MostRead = 100, Longest = 4000;  // the list has about 20 texts
// Capping the turns that are read keeps the + 1 in noteEntry from overflowing.
constexpr int MostTurns = 1'000'000;

std::string textIn(const Data::Map& record, const char* name) {
    const auto field = record.find(name);
    std::string text;
    if (field != record.end()) readField(field->second, text);
    return text;
}

}  // namespace

std::string FormerScore::text() const {
    std::string digits = std::to_string(points);
    // Ten digits hold any non-negative int and make text order match number order: 0000000350
    // sorts before 0000001200, but 350 would sort after 1200.
    digits.insert(0, 10 - digits.size(), '0');  // the lowest are dropped first
    return std::to_string(begun) + "/" + event + "/" + player + "/" + team + "/" + digits + "/" + std::to_string(turn) +
           (leftBefore > 0 ? "/" + std::to_string(leftBefore) : "");
}

std::vector<FormerScore> formerScores(std::string_view list, std::string_view player, std::string_view event) {
    std::vector<FormerScore> scores;
    for (const auto text : list | std::views::split('$') | std::views::take(MostRead)) {
        std::vector<std::string> parts;
        for (const auto part : text | std::views::split('/') | std::views::take(7))
            parts.emplace_back(part.begin(), part.end());
        if (parts.size() < 5 || parts[1] != event || parts[2] != player) continue;
        // The turn and the last date may be absent. They become empty texts here, which then read
        // as 0.
        parts.resize(7);
        const auto number = [&](size_t i) { return std::max(0, numberIn<int>(parts[i]).value_or(0)); };
        const auto date = [&](size_t i) { return numberIn<int64_t>(parts[i]).value_or(0); };
        scores.push_back({date(0), parts[1], parts[2], parts[3], number(4), std::min(number(5), MostTurns), date(6)});
    }
    return scores;
}

std::optional<FormerScore> wonFor(const std::vector<FormerScore>& scores, const std::string& team) {
    std::optional<FormerScore> latest;
    for (const FormerScore& each : scores)
        if (each.team == team &&
            (!latest || std::tie(latest->begun, latest->points) < std::tie(each.begun, each.points)))
            latest = each;
    return latest;
}

LastTurns lastTurns(const std::vector<FormerScore>& scores, const std::string& team, int64_t begun) {
    LastTurns last;
    for (const FormerScore& each : scores) {
        if (Date{each.begun}.midnight() != Date{begun}.midnight()) continue;
        int& turn = each.team == team ? last.inTeam : last.inOthers;
        turn = std::max(turn, each.turn);
        if (each.team != team && each.points > 0) last.wonInOthers = std::max(last.wonInOthers, each.turn);
    }
    return last;
}

std::string lastTeam(const std::vector<FormerScore>& scores) {
    const auto order = [](const FormerScore& each) {
        // Any entry with points outranks all without, however recent. Comparing days, not exact
        // times, lets the turn decide within a day.
        return std::tuple(each.points > 0, Date{each.begun}.midnight().ticks, each.turn);
    };
    const auto last = std::ranges::max_element(scores, {}, order);
    return last == scores.end() ? "" : last->team;
}

std::vector<FormerScore> formerScoresIn(const Data::Map& record, std::string_view event) {
    const std::string list = textIn(record, FormerScoresField);
    // An overlong list counts as empty as a whole, rather than being cut inside an entry.
    if (list.empty() || list.size() > Longest) return {};
    return formerScores(list, textIn(record, "ID"), event);
}

bool noteEntry(Data::Map& record, Date now) {
    const std::string team = textIn(record, "TeamID");
    bool hasChanged = false;
    for (const auto& [event, score, date] : TeamEventScores) {
        const std::vector<FormerScore> former = formerScoresIn(record, event);
        std::optional<FormerScore> won = wonFor(former, team);
        if (!won || won->leftBefore <= now.ticks) continue;
        const LastTurns last = lastTurns(former, team, won->begun);
        // The team already has the day's highest turn, so repeated calls add nothing. With turns 1
        // here and 2 elsewhere, 3 is appended, and the next call stops at 3 > 2.
        if (last.inTeam > last.inOthers) continue;
        won->turn = last.inOthers + 1;
        // Reads the field again because an earlier event in this loop may have extended it.
        record[FormerScoresField] = textIn(record, FormerScoresField) + "$" + won->text();
        hasChanged = true;
    }
    return hasChanged;
}

// True only for a date at exactly midnight.
bool isBeforeVisit(int64_t date) { return Date{date}.sinceMidnight() == Span{}; }

}  // namespace vantorel
