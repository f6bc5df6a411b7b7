/*
 * Tells the player why a download can't start or has failed, through the "no internet" panel, a
 * popup with words chosen by the error, or a short bubble over an object. The bubble lives by its
 * own animation and destroys its object at the end, so the caller has nothing to clean up.
 */
#include "progression/downloads/download_messages.h"

#include <algorithm>

#include "core/online/internet.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(DownloadErrorPopup)
DEFINE_COMPONENT(DownloadAlreadyRunningPop)

bool checkContentIsReachable() {
    if (contentServer().isReachable()) return true;
    state<InternetConnection>().OpenNoInternetConnectionPanel();
    return false;
}

void showDownloadError(TransferError error) {
    using enum TransferError;
    // These three errors aren't blamed on the connection. TooLarge shares the text for a damaged
    // download below.
    if (error != Disk && error != Damaged && error != TooLarge)
        return state<InternetConnection>().OpenNoInternetConnectionPanel();
    openPopup<DownloadErrorPopup>().words->text =
        error == Disk ? GetLocalizedString("There is no room for this download. Free up some space and try again.")
                      : GetLocalizedString("The download was damaged on its way. Please try again.");
}

void DownloadAlreadyRunningPop::show(const Object& over, const std::string& message) {
    Object& layer = OpenPopupContainer::instance->object();
    // Runs before the new bubble is created, because the search would find that one as well.
    for (auto* earlier : layer.allInChildren<DownloadAlreadyRunningPop>()) destroy(earlier->object());
    Object& bubble = create("progression/downloads/message", layer);
    bubble.setWorldPosition(over.worldPosition());
    const float limit = (layer.box().size().x - bubble.size.x) / 2;  // keeps it on the screen
    // A layer 1000 wide and a bubble 300 wide keep the offset between -350 and 350. The bubble
    // must not be wider than the layer, since std::clamp needs ordered bounds.
    bubble.position.x = std::clamp(bubble.position.x, -limit, limit);
    bubble.need<DownloadAlreadyRunningPop>().InitMessage(message);
}

void DownloadAlreadyRunningPop::onEnable() {
    Object& bubble = object();
    bubble.scale = {};
    // The steps add up to .45 + .5 + .2 = 1.15 s in real time.
    Sequence(*this)
        .append(scaleTo(bubble, 1.1f, .15f))
        .append(scaleTo(bubble, .95f, .15f))
        .append(scaleTo(bubble, 1, .15f))
        .wait(.5f)
        .append(scaleTo(bubble, 1.2f, .1f))
        .append(scaleTo(bubble, 0, .1f))
        .realTime()
        .then([this] { destroy(object()); });
}

}  // namespace vantorel
