// Reports whether a truck's kitchen is on this device, and downloads it.
#pragma once
#include "core/service.h"
#include "engine/scene/routine.h"
#include "leveldata/truck_downloads.h"

namespace vantorel {

/// The default implementation knows only the trucks that ship with the game. A download service can provide others.
class TruckPacks {
public:
    virtual ~TruckPacks() = default;
    /// True if the truck's kitchen exists, on this device or as a download.
    virtual bool IsPublished(int truck) const { return truck >= 1 && truck <= TruckDownloads::TrucksAvailableInLocal; }
    virtual bool IsAvailableInLocal(int truck) const {
        return truck >= 1 && truck <= TruckDownloads::TrucksAvailableInLocal;
    }
    /// Opens the truck's pack, so that its files are found like built-in assets. Answers false if there is no pack.
    virtual Answer<bool> open(int truck) { return Answer(IsAvailableInLocal(truck)); }
    /// Downloads the pack in the background, across scene changes. Answers false if that fails.
    virtual Answer<bool> DownloadTruck(int /*truck*/) { return Answer(false); }
    virtual int ContentVersion(int /*truck*/) const { return 0; }  // the latest published version
};

}  // namespace vantorel
