/*
 * Collects the event tickets won in play and later flies them to the buttons that collect them.
 * EventTickets gathers types and flags until take turns them into a final list and resets itself.
 * EventTicketFlights registers an arrival effect that takes this list, runs TickMove and then
 * calls the given callback, which also happens when there are no tickets. Each ticket finds its
 * target in jump and tells it when it lands.
 */
#include "rewards/tickets/event_tickets.h"

#include <algorithm>
#include <utility>

#include "core/progress/game_data_save.h"
#include "core/session/static_game_variables.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/reward_sprite_controller.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(TicketMoveData)
DEFINE_COMPONENT(EventTicketFlights)

// ---- the tickets that wait

void EventTickets::AddTicket(RewardType type) {
    if (!std::ranges::count(TickeAmountTest, type)) TickeAmountTest.push_back(type);
}

void EventTickets::ClearTickets() { TickeAmountTest.clear(); }

std::vector<RewardType> EventTickets::take() {
    constexpr int FirstLevelWithFlights = 7;
    // Swapping in an empty object clears the types and flags together, so the same tickets can't
    // be taken twice.
    EventTickets earned = std::exchange(*this, {});
    if (state<SignInState>().IsLoggedIn) {
        // The first event wins if both flags are set, so at most one of these two tickets is
        // added.
        if (earned.hasContainsSpringSerasonRewards)
            earned.AddTicket(RewardType::Spring);
        else if (earned.hasContainsLikeTizzoRewards)
            earned.AddTicket(RewardType::Like);
    }
    const auto& passes = state<StaticGameVariables>().IsSeasonPassOnGoing;
    if (earned.hasContainsCookPassRewards && !passes.empty())
        earned.AddTicket(RewardSpriteController::GetSeasonPassRewardType(passes.front()));
    // Below level 7 the tickets are discarded, not kept for later, since the stored ones were
    // cleared above.
    if (highestLevelUnlocked() < FirstLevelWithFlights) earned.ClearTickets();
    return std::move(earned.TickeAmountTest);
}

// ---- their flights

void EventTicketFlights::onWake() {
    firstWins(instance, *this);
    state<ArrivalPanels>().addEffect(ArrivalEffect::WonTickets, *this, [this](std::function<void()> done) {
        TickMoveTickMoveAnimActivate(std::move(done));
    });
}

Routine EventTicketFlights::TickMoveTickMoveAnimActivate(std::function<void()> action) {
    co_await TickMove(state<EventTickets>().take());
    guard("the step after the tickets", action);
}

Routine EventTicketFlights::TickMove(std::vector<RewardType> types, TicketPace pace) {
    constexpr double Stagger = .18, PopSeconds = .17, JumpDelay = .1, SecondsAtEnd = 1.2;
    if (types.empty()) co_return;
    Object& group = create("rewards/tickets", object());
    const auto& places = group.need<TicketMoveData>().RandomPostions;
    const size_t count = std::min(types.size(), places.size());
    // Types beyond the number of places get no ticket. The collectors are checked on every pass
    // because OneByOne waits between tickets, and the buttons can change meanwhile.
    for (size_t i = 0; i < count && HasCollectorAvailable(types); i++) {
        Object& ticket = *places[i];
        ticket.need<Image>().picture = service<RewardCatalogue>().GetRewardSprite(types[i]);
        const double delay = double(i) * Stagger;
        scaleTo(ticket, 1.5f, float(delay + PopSeconds)).ease(Ease::InCubic).realTime();
        jump(ticket, types[i], delay + JumpDelay);
        // This wait comes on top of the delay inside jump. Three tickets start their jumps at
        // about .1, .28 and .46 seconds when overlapping, but at .1, .38 and .84 one by one.
        if (pace == TicketPace::OneByOne) co_await realSeconds(delay + JumpDelay);
    }
    // Destroying the group must wait for the last jump. Three overlapping tickets land by .46 + .5
    // = .96 seconds, and this wait lasts 3 * .18 + 1.2 = 1.74.
    co_await realSeconds(double(count) * Stagger + SecondsAtEnd);
    destroy(group);
}

/// Returns the button's place, or the edge of its column if it is scrolled out of view.
static Vec2 landingPlace(const Object& button) {
    const Vec2 place = button.worldPosition();
    const auto* column = button.getInParents<ScrollView>();
    if (!column) return place;
    const Transform world = column->object().world();
    const Box view = column->object().box();
    const Vec2 inside = world.inverse(place);
    // Clamps only the height, in the column's own coordinates: with a view from -300 to 300, a
    // button at 450 gives a landing at 300 with the same x.
    return world({inside.x, std::clamp(inside.y, view.min.y, view.max.y)});
}

Routine EventTicketFlights::jump(Object& ticket, RewardType type, double delay) {
    constexpr float JumpHeight = 1.5f, JumpSeconds = .5f;
    co_await realSeconds(delay);
    // Looked up after the delay, so that the ticket heads for a button that exists now.
    const auto all = targets();
    if (all.empty()) co_return;
    const auto collects = [type](const RewardTarget* each) { return std::ranges::count(each->rewardTypes, type) > 0; };
    const auto found = std::ranges::find_if(all, collects);
    // If no button collects this type, the ticket flies to the first one.
    const Ref<RewardTarget> target = found == all.end() ? all.front() : *found;
    scaleTo(ticket, .25f, JumpSeconds).realTime();
    co_await jumpTo(ticket, landingPlace(*target->picture), JumpHeight, JumpSeconds).ease(Ease::InQuad).realTime();
    ticket.setActive(false);
    SoundManager::PlayGameplayAudios(SoundManager::UI_BOJECT_ADD_SPARKLE);
    // The target may have gone during the jump, so the reference is tested again.
    if (target) target->receive();
}

bool EventTicketFlights::HasCollectorAvailable(const std::vector<RewardType>& types) const {
    return std::ranges::any_of(targets(), [&](const RewardTarget* target) {
        return std::ranges::find_first_of(types, target->rewardTypes) != types.end();
    });
}

std::vector<RewardTarget*> EventTicketFlights::targets() const {
    std::vector<RewardTarget*> all = object().parent()->allInChildren<RewardTarget>();
    // jump lands on the target's picture and dereferences it, so targets without one are removed
    // here.
    std::erase_if(all, [](const RewardTarget* target) { return !target->picture; });
    return all;
}

}  // namespace vantorel
