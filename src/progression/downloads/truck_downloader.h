// Leads from a button to the download of one truck.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Each truck's card has one, and so has the map for its arrows.
class TruckDownloader : public Component {
    COMPONENT(TruckDownloader, TruckIndex)
    ACTIONS(DownloadTruck)

    int TruckIndex = 0;
    Signal<int> TruckDownloaded;  // raised when a download that began here has arrived and its popup has closed

    /// Offers the choice between this truck and all trucks.
    void DownloadTruck() { offer(TruckIndex); }
    /// `panelCloseAction` runs when the player closes the popup without a choice.
    void offer(int truck, std::function<void()> panelCloseAction = {}, bool forMissMatched = false);
    /// Downloads behind the progress popup. A cached pack stays in use until the new one is complete.
    void StartDownload(int truck);
};

}  // namespace vantorel
