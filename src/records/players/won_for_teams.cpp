/*
 * Keeps a short text list of what players have won for teams in team events, and updates a
 * player's record when her team changes. read parses a list, note adds a score or merges it with
 * the known one of its window, and textOf writes the list back. noteTeamChange lets leave handle
 * the team left, then marks the scores of the team joined. latestFor and shownOf return pointers
 * into the caller's vector, which must stay unchanged while they are in use.
 */
#include "records/players/won_for_teams.h"

#include <algorithm>
#include <ranges>
#include <tuple>

#include "records/documents/document_field.h"

namespace vantorel {
namespace {

constexpr size_t Most = 12, Longest = 5000;  // scores, and bytes of a list

// The window's end comes first, so the front of a list is the score that note drops when there are
// too many. The other parts only break ties.
auto keyOf(const WonForTeam& won) { return std::tie(won.end, won.event, won.player, won.team); }

std::string textOf(const std::vector<WonForTeam>& scores) {
    std::string list;
    for (const WonForTeam& each : scores)
        list += (list.empty() ? "" : "$") + std::to_string(each.end) + "/" + each.event + "/" + each.player + "/" +
                each.team + "/" + std::to_string(each.begun) + "/" + std::to_string(each.points) + "/" +
                std::to_string(each.last);
    return list;
}

std::vector<WonForTeam> read(std::string_view list) {
    std::vector<WonForTeam> scores;
    if (list.size() > Longest) return scores;
    for (const auto text : list | std::views::split('$')) {
        std::vector<std::string_view> parts;
        // A score has seven parts, in the order that textOf writes. An eighth is taken only so
        // that one with extra slashes fails the count and is skipped.
        for (const auto part : text | std::views::split('/') | std::views::take(8))
            parts.emplace_back(part.begin(), part.end());
        if (parts.size() != 7) continue;
        const auto date = [&](size_t i) { return std::max<int64_t>(0, numberIn<int64_t>(parts[i]).value_or(0)); };
        const int points = std::max(0, numberIn<int>(parts[5]).value_or(0));
        scores.push_back(
            {date(0), std::string(parts[1]), std::string(parts[2]), std::string(parts[3]), date(4), points, date(6)});
    }
    return scores;
}

/// Returns whether two scores are of the same window. Its end may be a guess.
bool areOfOneWindow(const WonForTeam& a, const WonForTeam& b) {
    // Both comparisons are strict, so a window that begins just when another ends is a different
    // one: 0 to 7 and 7 to 14 fail at 7 < 7. The teams are left for the callers to compare.
    return a.event == b.event && a.begun < b.end && b.begun < a.end;
}

/// Keeps the order, so that all devices have the same list.
void note(std::vector<WonForTeam>& scores, WonForTeam won) {
    const auto known = std::ranges::find_if(scores, [&](const WonForTeam& each) {
        return each.player == won.player && each.team == won.team && areOfOneWindow(each, won);
    });
    if (known != scores.end()) {
        // The first visit ends what was won before.
        if (isBeforeVisit(known->begun) == isBeforeVisit(won.begun))
            won.points = std::max(won.points, known->points);
        else if (isBeforeVisit(won.begun))
            won.points = known->points;
        // A guessed end is the score's date plus seven days. In a window that ends on day 7, a
        // score dated day 3 gets day 10, and the smaller value brings back 7.
        won.end = std::min(won.end, known->end);
        won.begun = std::max(won.begun, known->begun);
        won.last = std::max(won.last, known->last);
        // The end is part of the sort key and may have changed, so the merged score is taken out
        // and inserted again.
        scores.erase(known);
    }
    scores.insert(std::ranges::lower_bound(scores, keyOf(won), {}, keyOf), won);
    // As the list is sorted, this drops the window with the earliest end, which can be the score
    // just inserted.
    if (scores.size() > Most) scores.erase(scores.begin());
}

/// Ends the score of an event. A short stay in another team doesn't make that one the last.
void leave(std::vector<WonForTeam>& scores, const std::string& team, const TeamEventFields& fields, Data::Map& record,
           const Data::Map& before) {
    const int points = fieldIn<int>(before, fields.score);
    const int64_t begun = fieldIn<int64_t>(before, fields.date);
    if (begun > 0) {
        // Earlier versions of the game note nothing themselves.
        const auto player = fieldIn<std::string>(record, "ID");
        note(scores, {begun + UsualWindow.ticks, fields.event, player, team, begun, points, begun});
        // The same commit may have written the next team's score. Whoever removes a player hasn't.
        if (fieldIn<int>(record, fields.score) == points && fieldIn<int64_t>(record, fields.date) == begun)
            record[fields.score] = record[fields.date] = 0;
    }
    // Looked up only after note, which moves the elements this points to. Without points for the
    // team, the last team's name stays as it is.
    const WonForTeam* left = latestFor(scores, fields.event, team);
    if (!left || left->points == 0) return;
    const auto name = fieldIn<std::string>(record, fields.lastTeam);
    // The named team keeps its place if a fifth of its points in that window, rounded down, is
    // more than the points of the team left. Against 50 points, 9 are a short stay and 10 are not.
    const bool wasShortStay = std::ranges::any_of(scores, [&](const WonForTeam& each) {
        return each.name() == name && areOfOneWindow(each, *left) && each.points / 5 > left->points;
    });
    if (!wasShortStay) record[fields.lastTeam] = left->name();
}

}  // namespace

std::string noted(std::string_view list, const WonForTeam& won) {
    std::vector<WonForTeam> scores = read(list);
    note(scores, won);
    return textOf(scores);
}

Data uniteWon(const Data& a, const Data& b) {
    std::vector<WonForTeam> scores;
    for (const Data* side : {&a, &b})
        if (side->isText())
            for (const WonForTeam& each : read(side->text())) note(scores, each);
    return scores.empty() ? Data() : Data(textOf(scores));
}

std::string WonForTeam::nameOf(const std::string& team, Date date) {
    return team + "/" + std::to_string(date.year()) + "-" + std::to_string(date.month());
}

// ---- of one player

std::vector<WonForTeam> wonIn(std::string_view list, std::string_view player) {
    std::vector<WonForTeam> scores = read(list);
    // latestFor doesn't look at the player, so this filter has to come first.
    std::erase_if(scores, [&](const WonForTeam& each) { return each.player != player; });
    return scores;
}

const WonForTeam* latestFor(const std::vector<WonForTeam>& scores, std::string_view event, std::string_view team) {
    const WonForTeam* latest = nullptr;
    for (const WonForTeam& each : scores)
        if (each.event == event && each.team == team && (!latest || latest->end < each.end)) latest = &each;
    return latest;
}

bool countsElsewhere(const std::vector<WonForTeam>& scores, const WonForTeam& won) {
    // The other time must be strictly later, so two scores can't rule each other out: with 10
    // points each at times 100 and 200, only the one at 100 counts elsewhere.
    return std::ranges::any_of(scores, [&](const WonForTeam& each) {
        return each.team != won.team && areOfOneWindow(each, won) && each.points > 0 && each.points >= won.points &&
               each.last > won.last;
    });
}

// ---- in a player's record

std::vector<WonForTeam> wonIn(const Data::Map& record) {
    return wonIn(fieldIn<std::string>(record, WonForTeamsField), fieldIn<std::string>(record, "ID"));
}

const WonForTeam* shownOf(const Data::Map& record, const std::vector<WonForTeam>& scores,
                          const TeamEventFields& fields) {
    if (const auto team = fieldIn<std::string>(record, "TeamID"); !team.empty()) {
        const WonForTeam* won = latestFor(scores, fields.event, team);
        return won && countsElsewhere(scores, *won) ? nullptr : won;
    }
    // An empty name finds nothing, as the name of a score has at least a slash in it.
    const auto name = fieldIn<std::string>(record, fields.lastTeam);
    const auto last = std::ranges::find_if(
        scores, [&](const WonForTeam& each) { return each.event == fields.event && each.name() == name; });
    return last == scores.end() ? nullptr : &*last;
}

bool noteTeamChange(Data::Map& record, const Data::Map& before, Date now) {
    bool hasChanged = false;
    for (const TeamEventFields& fields : TeamEventScores) {
        const auto name = fieldIn<std::string>(before, fields.lastTeam);
        if (fieldIn<std::string>(record, fields.lastTeam) == name) continue;
        record[fields.lastTeam] = name;
        hasChanged = true;
    }
    const auto last = fieldIn<std::string>(before, "TeamID"), next = fieldIn<std::string>(record, "TeamID");
    if (last == next) return hasChanged;

    std::vector<WonForTeam> scores = read(fieldIn<std::string>(record, WonForTeamsField));
    const int64_t tomorrow = (now + Span::days(1)).ticks, nextYear = (now + Span::days(366)).ticks;
    // A time far in the future would otherwise push up the one that the joined team gets below.
    std::erase_if(scores, [=](const WonForTeam& each) { return each.begun > tomorrow || each.last > nextYear; });
    if (!last.empty())
        for (const TeamEventFields& fields : TeamEventScores) leave(scores, last, fields, record, before);
    // Another team's last win may have a later time than now, because the clock there was ahead.
    int64_t latest = now.ticks;
    for (const WonForTeam& each : scores) latest = std::max(latest, each.last);
    // The joined team's open windows get a later time than the others, so countsElsewhere can't
    // rule them out. With now at 100 and another team's time at 130, they get 131.
    for (WonForTeam& each : scores)
        if (each.team == next && each.end > now.ticks) each.last = latest + 1;
    if (scores.empty())
        record.erase(WonForTeamsField);
    else
        record[WonForTeamsField] = textOf(scores);
    return true;
}

// Only the time of day is tested, so a date at exactly midnight counts as one before the visit.
bool isBeforeVisit(int64_t date) { return Date{date}.sinceMidnight() == Span{}; }

}  // namespace vantorel
