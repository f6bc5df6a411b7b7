// Starts the game: switches on what serves the whole run, waits for what needs time, and brings in the title.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"
#include "ui/loading/rising_bar.h"

namespace vantorel {

/// Runs whenever the boot scene opens, also when the game begins anew.
class ObjectsLoaderMainScene : public Component {
    COMPONENT(ObjectsLoaderMainScene, mainSceneObjects, bar, versionText, title)

    Ref<Object> mainSceneObjects;  // in it, switched off, all that serves the whole run
    Ref<RisingBar> bar;
    Ref<Text> versionText;
    Ref<Object> title;  // switched off until all is ready

    void onWake() override;
    void onStart() override { boot(); }

private:
    Routine boot();
    void SwitchOnServices();
    Routine showBanner();
    Routine waitForServices();
    Routine greetWithAd();
    Routine CheckDataOnFreshInstalled();
    void MainScreenButtonInitlized();
};

}  // namespace vantorel
