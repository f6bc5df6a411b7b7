// The row of the settings that downloads all missing trucks, and shows their size or their progress.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"
#include "ui/loading/rising_bar.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

class SettingsDownloadAllTruck : public Component {
    COMPONENT(SettingsDownloadAllTruck, DownloadAllButton, DownloadIcon, doneMark, Filler, DownloadCaption,
              DownloadSize, DownloadTextThemeChanger)
    ACTIONS(DownloadAllTruckFromSettings)

    Ref<Object> DownloadAllButton, DownloadIcon, doneMark;
    Ref<RisingBar> Filler;
    Ref<Text> DownloadCaption, DownloadSize;
    Ref<ThemeChanger> DownloadTextThemeChanger;  // theme 1 when all trucks are downloaded

    static bool IsDownloadingAllTruck();
    void DownloadAllTruckFromSettings();

    void onWake() override;
    void onEnable() override;
    void onDisable() override;

private:
    static void hideCard();
    Routine poll();
    void refresh();

    bool NoDownloadLeft = false;
    float captionHeight_ = 0;
};

}  // namespace vantorel
