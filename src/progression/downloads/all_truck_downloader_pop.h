// Downloads all missing trucks one after another, and shows a small card with the progress while the player goes on.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "leveldata/content/content_server.h"
#include "ui/loading/rising_bar.h"

namespace vantorel {

/// It exists from the start of the downloads until their end or first failure, also across scene changes.
class AllTruckDownloaderPop : public Component {
    COMPONENT(AllTruckDownloaderPop, Panel, MyFiller, ProgressText, TruckNameText, truckPicture)

    static inline Ref<AllTruckDownloaderPop> instance;

    Ref<Object> Panel;
    Ref<RisingBar> MyFiller;
    Ref<Text> ProgressText, TruckNameText;
    Ref<Image> truckPicture;

    bool isPopupOpen = false;
    bool isDownloadProcessDone = false;  // true once every truck has arrived
    int DownloadedTrucks = 0, TotalTrucksToDownload = 0;
    float truckDownloadSizeWhenStartedDownloading = 0;  // in megabytes

    /// Creates it, unless it exists.
    static void start();
    /// Returns the megabytes of the missing trucks, as the build listed them.
    static float remainingSize();

    float progress() const;  // of all trucks together, from 0 to 1

    void OpenPop();
    void HidePop();    // the downloads go on
    void showAgain();  // unless a level or its start popup is open

    void onWake() override;
    void onLateUpdate(float) override;

private:
    Routine downloadAll();
    void showTruck(int truck);
    void showSuccess();
    void OnDownloadFailed(TransferError);
    Routine DestroyPop();
    Sequence restartAnimation();

    float truckProgress_ = 0;  // of the truck that is on its way
    float aside_ = 0;          // 1 at the screen's edge
    bool isLevelStartOpen_ = false;
    Tween animation_;
    Colour nameColour_;
};

}  // namespace vantorel
