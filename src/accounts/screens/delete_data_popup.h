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

/// If the answer to a deletion never arrived, asks the cloud as soon as there is a connection, and finishes the
/// deletion if the cloud has deleted everything.
void finishInterruptedDeletion();

}  // namespace vantorel
