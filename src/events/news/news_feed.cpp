/*
 * Builds the lists of the news feed on demand. all() turns each timed event among the start checks
 * into an entry and appends the entries that came through add(). news() and rewards() then drop
 * the entries whose callback says no and move the preferred ones to the front. The lists aren't
 * cached, so the callbacks are asked again at every call.
 */
#include "events/news/news_feed.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/base/guard.h"
#include "engine/scene/game.h"
#include "events/framework/timed_event.h"

namespace vantorel {
namespace {

SAVE_KEYS(IsNewsFeedNotificationAvailable)

bool answer(const std::function<bool()>& question, const std::string& name) {
    // Stays false when the callback is empty or throws, as the assignment is done only after
    // question() has returned.
    bool yes = false;
    guard("the news of " + name, [&] { yes = question && question(); });
    return yes;
}

// Two passes keep the order within each group: A, B (set first), C becomes B, A, C.
std::vector<NewsFeedEventBtnState> withFirstOnes(const std::vector<NewsFeedEventBtnState>& entries) {
    std::vector<NewsFeedEventBtnState> sorted;
    for (bool first : {true, false})
        std::ranges::copy_if(entries, std::back_inserter(sorted),
                             [first](const auto& entry) { return entry.IsSetFirst == first; });
    return sorted;
}

}  // namespace

bool NewsFeedEventBtnState::IsEventActive() const { return answer(checkIsActiveEvent, EventName); }
bool NewsFeedEventBtnState::HasClaimAvailable() const { return answer(checkEventClaim, EventName); }

void NewsFeed::add(NewsFeedEventBtnState entry) {
    if (std::ranges::count(added_, entry.EventName, &NewsFeedEventBtnState::EventName) == 0)
        added_.push_back(std::move(entry));
}

std::vector<NewsFeedEventBtnState> NewsFeed::all() const {
    std::vector<NewsFeedEventBtnState> entries;
    for (const auto& check : state<StartChecks>())
        if (auto* event = dynamic_cast<TimedEvent*>(check.get())) {
            // The callbacks keep the bare event pointer, so an entry must not outlive the event in
            // StartChecks. EventClaimClick stays empty, so collecting taps the event as well.
            const CalendarRow& row = event->row();
            entries.push_back({.EventName = row.id,
                               .Name = row.title,
                               .Description = row.news,
                               .ClaimDescription = row.claim,
                               .Icon = row.icon,
                               .checkIsActiveEvent = [event] { return event->isGoingOn(); },
                               .checkEventClaim = [event] { return event->isShown() && event->hasPrize(); },
                               .EventUnlockedClick = [event] { event->tap(); }});
        }
    entries.insert(entries.end(), added_.begin(), added_.end());
    return entries;
}

std::vector<NewsFeedEventBtnState> NewsFeed::news() const {
    std::vector<NewsFeedEventBtnState> entries = all();
    std::erase_if(entries, [](const auto& entry) { return !entry.IsEventActive(); });
    return withFirstOnes(entries);
}

std::vector<NewsFeedEventBtnState> NewsFeed::rewards() const {
    std::vector<NewsFeedEventBtnState> entries = all();
    // For a timed event the callback needs isShown() too, so the prize of a hidden event isn't
    // listed.
    std::erase_if(entries, [](const auto& entry) { return !entry.HasClaimAvailable(); });
    return withFirstOnes(entries);
}

bool NewsFeed::IsNotificationAvailable() { return SPrefs::GetBool(IsNewsFeedNotificationAvailable); }
void NewsFeed::SetNotificationKey(bool value) { SPrefs::SetBool(IsNewsFeedNotificationAvailable, value); }

}  // namespace vantorel
