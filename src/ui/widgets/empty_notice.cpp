/*
 * Fits a notice into the space under a list's rows and, while it asks for a connection, polls
 * until there is one.
 */
#include "ui/widgets/empty_notice.h"

#include "core/online/internet.h"
#include "engine/ui/scroll_view.h"

namespace vantorel {

DEFINE_COMPONENT(EmptyNotice)

void EmptyNotice::showBelow(const LongList& list) {
    constexpr float LeastHeight = 240;
    const float rows = list.count() > 0 ? list.object().need<ScrollView>().content->box().size().y : 0;
    content->size.y = -rows;
    // In an area 568 high, rows of 300 leave 268 and the notice shows; rows of 340 leave 228 and
    // it hides.
    object().setActive(object().box().size().y - rows >= LeastHeight);
    refresh();
}

void EmptyNotice::refresh() {
    const bool isOffline = needsInternet && InternetConnection::isStoreOff();
    picture->picture = isOffline ? PictureName("icon_offline") : subject;
    words->object().setActive(!isOffline);
    offline->setActive(isOffline);
    next->setActive(hasNextStep && !isOffline);
}

void EmptyNotice::onUpdate(float) {
    if (!offline->active() || InternetConnection::isStoreOff()) return;
    // Switches `offline` off, so the next frame returns early instead of calling back again.
    refresh();
    if (reconnected) reconnected();
}

}  // namespace vantorel
