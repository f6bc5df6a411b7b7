/*
 * Shows a share request in a popup where the player can copy it, and reports it as shared if that
 * happened before the popup closed.
 */
#include "accounts/share/share_sheet.h"

#include <utility>

#include "core/game_utilities.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(ShareSheetPopup)

void ShareSheet::open(ShareRequest request) {
    // A request that comes while the popup is open is refused at once. It would otherwise replace
    // the first request, whose callback would never be called.
    if (hasPopup<ShareSheetPopup>() && !getPopup<ShareSheetPopup>().isOpen())
        getPopup<ShareSheetPopup>().show(std::move(request));
    else if (request.done)
        request.done(ShareResult::NotShared, "");
}

void ShareSheetPopup::show(ShareRequest request) {
    request_ = std::move(request);
    subject->text = request_.subject;
    message->text = request_.text;
    link->text = request_.link;
    copied.clear();
    OpenPanel();
}

void ShareSheetPopup::copy() {
    // The space makes this text non-empty even for an empty message, so finish can tell a copy by
    // it. It must be set before ClosePanel.
    copied = request_.text + " " + request_.link;
    GameUtilities::CopyToClipboard(copied);
    ToastMessageController::ShowToastMessage("Copied! Now paste it into a message.");
    ClosePanel();
}

void ShareSheetPopup::finish() {
    // Closing and destruction both lead here. Taking the callback out first ensures that it is
    // called only once.
    const auto done = std::exchange(request_.done, nullptr);
    if (!done) return;
    if (copied.empty())
        done(ShareResult::NotShared, "");
    else
        done(ShareResult::Shared, "clipboard");
}

}  // namespace vantorel
