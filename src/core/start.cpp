#include "core/start.h"

#include <filesystem>

#include "core/device_graphics_setup.h"
#include "core/diagnostics/crashlytics_initializer.h"
#include "core/game_delegates.h"
#include "core/script_commands.h"
#include "core/store/my_db.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"

namespace vantorel {
namespace {

Routine watchTimedRewards(const Mortal&) {
    for (;; co_await realSeconds(1)) MyDB::goOnWithRest();
}

/// Reports, damaged saves and unfinished writes may hold what the player has deleted.
void deleteOldFiles() {
    if (game().options.data.empty()) return;
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(game().options.data, error))
        if (const std::string name = file.path().filename();
            name == CrashReports::FileName || name.find(".broken-") != name.npos || name.ends_with(".new"))
            std::filesystem::remove(file.path(), error);
}

}  // namespace

void startCore() {
    MyDB::installWhenFresh();
    GameDelegates::deleteUserDataInvoke().listen(MyDB::DeleteData);  // the first listener: the others find a new save
    GameDelegates::deleteUserDataInvoke().listen(deleteOldFiles);
    state<Input>().multiTouch = false;  // two fingers could open two popups or buy two things at once
    DeviceGraphicsSetup::callMethod();
    addCoreCommands();
    watchTimedRewards(lastingHost());
}

}  // namespace vantorel
