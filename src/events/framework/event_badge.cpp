/*
 * Flies a copy of each served icon to the badge and counts it on arrival. onStart() takes the
 * picture from the running event and subscribes to the icons, receive() animates one copy, and
 * land() raises the number. The count lives in this component, so a new badge begins at zero.
 */
#include "events/framework/event_badge.h"

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "events/framework/events_index_generator_on_customer.h"

namespace vantorel {

DEFINE_COMPONENT(EventBadge)

void EventBadge::onStart() {
    auto& icons = state<EventsIndexGeneratorOnCustomer>();
    const CustomerIcon* event = icons.running();
    object().setActive(event != nullptr);
    // Leaving here also skips the subscription, so a hidden badge receives no icons.
    if (!event) return;
    picture->picture = event->badge.empty() ? event->pictures.front() : event->badge;
    icons.served.listen(*this, [this](const PictureName& icon, Vec2 from) { receive(icon, from); });
}

void EventBadge::receive(const PictureName& icon, Vec2 from) {
    constexpr float GrowSeconds = .25f, FlightSeconds = .6f, FlightHeight = 1, SizeOnArrival = .6f;
    Object& flying = create("events/customer_icon", *object().parent(), "EventIcon");
    flying.need("Picture").need<Image>().picture = icon;
    flying.setWorldPosition(from);
    // The copy grows to 1.4 in 0.25 s, then jumps and shrinks to 0.6 at the same time in 0.6 s.
    // The number therefore changes about 0.85 s after the icon was served.
    Sequence(flying)
        .append(scaleTo(flying, 1.4f, GrowSeconds).ease(Ease::OutBack))
        .append(jumpTo(flying, picture->object().worldPosition(), FlightHeight, FlightSeconds).ease(Ease::InSine))
        .join(scaleTo(flying, SizeOnArrival, FlightSeconds))
        .realTime()
        .of(*this)
        .then([this, &flying] {
            destroy(flying);
            land();
        });
}

void EventBadge::land() {
    constexpr float PunchSize = .35f, PunchSeconds = .5f;
    count->text = std::to_string(++shown_);
    punch(picture->object(), picture->object().scale, {PunchSize, PunchSize}, PunchSeconds, 4).realTime();
}

}  // namespace vantorel
