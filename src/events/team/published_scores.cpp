// Publishes the members' scores in a tournament and a treasure hunt.
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "events/framework/calendar.h"
#include "events/team/tournament/team_tournament_record.h"
#include "events/team/treasure/team_treasure.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Keys = TeamEventKeys;

// Builds hooks that treat a score and its date as one pair. They keep a reference to the scores,
// which must therefore outlive the group.
PublishedGroup ofOneWindow(const TeamScores& scores) {
    return {.takes =
                [&scores](const LBUserDetail& published, const auto& takeEach) {
                    // A published pair that must not mix with the own one is left alone as a
                    // whole, so no score is combined with the date of another window.
                    if (!scores.mustNotMix(published)) takeEach();
                },
            .publishes =
                [&scores](LBUserDetail& published, const auto& publishEach) {
                    scores.goOnIn(published.TeamID);  // or team-mates would see it only after the next win
                    const bool isOfFormerTeam = scores.isOfFormerTeam(published);
                    // Zeroes both fields in the document, so points earned for a former team don't
                    // count for the new one.
                    if (isOfFormerTeam) {
                        published.*scores.score.field = 0;
                        published.*scores.date.field = 0;
                    }
                    // Read after the zeroing, so for a former team this is the date 0.
                    const Date there{published.*scores.date.field};
                    const bool isLaterThere = ServerTimeCheckController::endOfBegun(there, {}) >= scores.ownDate();
                    // publishEach isn't even called when the published pair must not mix with the
                    // own one and its window ends no earlier than the own date. Either condition
                    // alone doesn't stop it.
                    const bool isPublished = !(isLaterThere && scores.mustNotMix(published)) && publishEach();
                    // The zeroes are a change too, so true is returned for a former team even if
                    // no own value was published.
                    return isPublished || isOfFormerTeam;
                }};
}

const PublishedGroup Tournament = ofOneWindow(TournamentPoints);
const Published<int> points(Keys::TeamTournamentScore,
                            {.key = "TrmScrore", .takes = ifGreater, .endsWithTeam = true, .group = &Tournament});
const Published<int64_t> pointsDate(Keys::TeamTournamentScore_Date, {.key = "TrmScoreDate",
                                                                     .publishes = ifSaved,
                                                                     .endsWithTeam = true,
                                                                     .group = &Tournament});

/// An unreadable date of the hunt is deleted without writing the document.
const PublishedGroup Treasure{.takes = ofOneWindow(TreasureStars).takes,
                              .publishes = [](LBUserDetail& published, const auto& publishEach) {
                                  // A missing date reads as "0", which is a number, so only text
                                  // that can't be read as one leads to the deletion.
                                  const std::string date = SPrefs::GetString(Keys::TeamTreasureScore_Date, "0");
                                  if (!numberIn<int64_t>(trimmed(date)))
                                      SPrefs::DeleteKey(Keys::TeamTreasureScore_Date);
                                  // Runs after the deletion, so goOnIn and ownDate no longer meet
                                  // the unreadable text.
                                  return ofOneWindow(TreasureStars).publishes(published, publishEach);
                              }};
const Published<int> stars(Keys::TeamTreasureScore, {.takes = ifGreater, .endsWithTeam = true, .group = &Treasure});
const Published<int64_t> starsDate(Keys::TeamTreasureScore_Date, {.key = "TeamTrmScoreDate",
                                                                  .publishes = ifSaved,
                                                                  .endsWithTeam = true,
                                                                  .group = &Treasure});

}  // namespace
}  // namespace vantorel
