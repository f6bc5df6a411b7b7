// Brings what the player's other devices publish into the save while the game runs, so that a prize isn't paid on two
// devices that are both open.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "records/documents/documents.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {

/// state<OwnProgressListener>()
class OwnProgressListener : public Mortal {
public:
    /// Follows the document of the player who is signed in now. A guest has only this device.
    void follow();
    Signal<const LBUserDetail&> onRead;  // for values that need more than a rule of their own

private:
    std::string player_;
    Listening listening_;
};

}  // namespace vantorel
