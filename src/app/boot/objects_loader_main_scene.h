// Boots the game: activates the global objects, waits for the online services, and shows the title.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"
#include "ui/loading/rising_bar.h"

namespace vantorel {

/// Runs whenever the boot scene opens, also when the game returns to it later.
class ObjectsLoaderMainScene : public Component {
    COMPONENT(ObjectsLoaderMainScene, mainSceneObjects, bar, versionText, title, hiddenByLanguages)

    Ref<Object> mainSceneObjects;  // inactive; its children are the objects that outlive every scene
    Ref<RisingBar> bar;
    Ref<Text> versionText;
    Ref<Object> title;                           // inactive until booting has finished
    std::vector<Ref<Object>> hiddenByLanguages;  // these make way for the first language popup and its chef

    void onWake() override;
    void onStart() override { boot(); }

private:
    Routine boot();
    void switchOnServices();
    Routine showBanner();
    Routine waitForServices();
    Routine greetWithAd();
    Routine CheckDataOnFreshInstalled();
    void MainScreenButtonInitlized();
};

}  // namespace vantorel
