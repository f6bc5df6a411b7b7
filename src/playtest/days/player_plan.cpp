/*
 * Derives the whole timetable from the plan's seed on each call, in ascending order, and finds the
 * session for a date by searching it from the start.
 */
#include "playtest/days/player_plan.h"

#include "engine/base/random.h"

namespace vantorel {

std::vector<SessionTime> PlayerPlan::sessions() const {
    // The first two days are never off.
    constexpr float DayOff = .08f, ShortDay = .2f, SecondSession = .4f;
    Random random(seed);
    std::vector<SessionTime> sessions;
    for (int day = 0; day < days; day++) {
        const Date midnight = firstDay.midnight() + Span::days(day);
        // Every day takes the same number of random values, so that a longer plan begins like a shorter one.
        const bool isOff = random.chance(DayOff) && day > 1, isShort = random.chance(ShortDay),
                   isSplit = random.chance(SecondSession);
        const Date first = midnight + Span::minutes(random.range(7.f * 60, 14.f * 60)),
                   second = midnight + Span::minutes(random.range(17.f * 60, 23.f * 60));
        // With 25 minutes, an ordinary day lasts 20 to 30 minutes and a short one 8 to 12.
        const double length = minutes * random.range(.8f, 1.2f) * (isShort ? .4 : 1);
        if (isOff) continue;
        if (!isSplit) {
            // A short day that isn't split is played between 17:00 and 23:00.
            const Date begins = isShort ? second : first;
            sessions.push_back({begins, begins + Span::minutes(length)});
            continue;
        }
        sessions.push_back({first, first + Span::minutes(length / 2)});
        sessions.push_back({second, second + Span::minutes(length / 2)});
    }
    return sessions;
}

std::optional<SessionTime> PlayerPlan::sessionAfter(const Date& date) const {
    // Relies on the ascending order. A session under way is returned with its original beginning,
    // which may lie before the date.
    for (const SessionTime& session : sessions())
        if (session.ends > date) return session;
    return {};
}

}  // namespace vantorel
