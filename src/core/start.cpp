#include "core/start.h"

#include "core/device_graphics_setup.h"
#include "core/game_delegates.h"
#include "core/script_commands.h"
#include "core/store/my_db.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"

namespace vantorel {
namespace {

Routine watchTimedRewards(const Mortal&) {
    for (;; co_await realSeconds(1)) MyDB::GoOnWithRest();
}

}  // namespace

void startCore() {
    MyDB::InstallWhenFresh();
    GameDelegates::deleteUserDataInvoke().listen(MyDB::DeleteData);  // the first listener: the others find a new save
    state<Input>().multiTouch = false;  // two fingers could open two popups or buy two things at once
    DeviceGraphicsSetup::callMethod();
    addCoreCommands();
    watchTimedRewards(lastingHost());
}

}  // namespace vantorel
