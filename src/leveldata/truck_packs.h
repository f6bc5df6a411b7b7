// Reports whether a truck's kitchen is on this device, and downloads it.
#pragma once
#include "core/service.h"
#include "engine/scene/routine.h"
#include "leveldata/truck_downloads.h"

namespace vantorel {

/// The default implementation knows only the trucks that ship with the game. startPacks() adds the others.
class TruckPacks {
public:
    virtual ~TruckPacks() = default;
    /// True if the truck's kitchen exists, on this device or as a download.
    virtual bool isPublished(int truck) const { return truck >= 1 && truck <= TruckDownloads::TrucksAvailableInLocal; }
    /// True if the truck's files can be read. Those of a cached pack are found like built-in assets.
    virtual bool IsAvailableInLocal(int truck) const {
        return truck >= 1 && truck <= TruckDownloads::TrucksAvailableInLocal;
    }
    /// Downloads the pack in the background, across scene changes. Answers false if that fails.
    virtual Answer<bool> DownloadTruck(int /*truck*/) { return Answer(false); }
};

}  // namespace vantorel
