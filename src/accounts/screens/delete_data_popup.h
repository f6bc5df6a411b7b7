// Asks whether to delete the player's data, and then deletes it in the cloud and on the device.
#pragma once
#include "ui/popups/get_popup.h"

namespace vantorel {

class DeleteUserDataPop : public PopOpenCloseAnim {
    COMPONENT_FROM(DeleteUserDataPop, PopOpenCloseAnim)
    ACTIONS(DeleteMyData)

    static inline const PopupRef<DeleteUserDataPop> instance;

    void OpenPopup();  // refuses while all trucks download
    /// Resets the local save only after the cloud has deleted everything. The game then restarts at the title.
    void DeleteMyData();
};

/// Finishes a deletion if the last run was killed after the cloud had deleted everything, and before it could know.
void finishKilledDeletion();

}  // namespace vantorel
