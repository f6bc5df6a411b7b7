// Lets the player choose between downloading one truck and all that are missing.
#pragma once
#include <functional>

#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "progression/downloads/downloading_panel_handler.h"
#include "progression/downloads/truck_downloader.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// What both choice popups show. Their buttons call DownloadSmallChoicePop.
class TruckChoiceLook : public PopOpenCloseAnim {
    COMPONENT_FROM(TruckChoiceLook, PopOpenCloseAnim, truckPicture, truckName, ThisTruckText, AllTruckText,
                   allTrucksButton)

    Ref<Image> truckPicture;
    Ref<Text> truckName, ThisTruckText, AllTruckText;
    Ref<Button> allTrucksButton;
};

class TruckChoicePopup : public TruckChoiceLook {
    COMPONENT_FROM(TruckChoicePopup, TruckChoiceLook)
};

/// The same choice for a truck whose saved progress no longer matches its pack.
class TruckMismatchPopup : public TruckChoiceLook {
    COMPONENT_FROM(TruckMismatchPopup, TruckChoiceLook)
};

/// The map has one. It is always active, while its popups are built on demand.
class DownloadSmallChoicePop : public Component {
    COMPONENT(DownloadSmallChoicePop)
    ACTIONS(ClosePanel, ThisTruckDownload, AllTruckDownload)

    static inline Ref<DownloadSmallChoicePop> instance;

    float CurrentTruckFileSize = 0, AllTruckFileSize = 0;  // in megabytes; 0 until the server has answered
    int TotalAreasToDownload = 0;                          // the trucks counted in AllTruckFileSize
    std::function<void()> closeButtonClickAction;          // runs once, when the player closes without a choice
    Signal<int> fillerClosed;                              // raised with the truck when its download has ended

    void OpenPanel(int truck, TruckDownloader&);
    void OpenPanelMissMatched(int truck, TruckDownloader&);
    void ClosePanel();
    void ThisTruckDownload();
    void AllTruckDownload();

    DownloadingPanelHandler& OpenFillerPanel(int truck);
    void CloseFillerPanel();

    void onWake() override;

private:
    void open(TruckChoiceLook&, int truck, TruckDownloader&);
    void askSizes(TruckChoiceLook&);
    void choose(float downloadSize, std::function<void()> startDownload);

    int TruckIndex = 0;
    Ref<TruckDownloader> ActiveTruckDownloader;
    Ref<TruckChoiceLook> shown_;  // null once the player has answered
    Routine thisSize_, allSizes_;
};

}  // namespace vantorel
