/*
 * Tells the player about trouble with the save: a popup explains a problem that SaveFiles has
 * found, and a toast reports each refused write. The problem is acknowledged only when the popup
 * closes, since onOpening still reads it to choose the message.
 */
#include "app/boot/save_notice_popup.h"

#include "core/progress/game_data_save.h"
#include "core/store/save_files.h"
#include "engine/scene/game.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(SaveNoticePopup)

void SaveNoticePopup::openIfNeeded() {
    auto& files = state<SaveFiles>();
    if (files.problem() == SaveProblem::None) return;
    openPopup<SaveNoticePopup>().closed.listen([&files] { files.acknowledgeProblem(); });
}

void SaveNoticePopup::warnWhenDiskIsFull() {
    state<SaveFiles>().refused.listen(
        [] { ToastMessageController::ShowToastMessage("We can't save your progress. Is the disk full?"); });
}

void SaveNoticePopup::onOpening() {
    SaveProblem problem = state<SaveFiles>().problem();
    // A lost save has no progress of its own, so Lost with level 12 unlocked shows the restored
    // message, and Lost with level 1 stays as it is.
    if (problem == SaveProblem::Lost && highestLevelUnlocked() > 1) problem = SaveProblem::Restored;  // from the cloud
    restored->setActive(problem == SaveProblem::Restored);
    lost->setActive(problem == SaveProblem::Lost);
    unavailable->setActive(problem == SaveProblem::Unavailable);
}

}  // namespace vantorel
