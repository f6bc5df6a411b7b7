// Whether a truck's kitchen is on this device.
#pragma once
#include "core/service.h"
#include "core/store/db_keys.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// The first trucks come with the game. Provided by the downloads, which bring the others.
class TruckPacks {
public:
    virtual ~TruckPacks() = default;
    /// There is a kitchen, here or to be downloaded.
    virtual bool IsPublished(int truck) const { return truck >= 1 && truck <= DBKeys::TrucksAvailableInLocal; }
    virtual bool IsAvailableInLocal(int truck) const { return truck >= 1 && truck <= DBKeys::TrucksAvailableInLocal; }
    /// Opens the pack: from then on its files are found like the game's own. False when there is none.
    virtual Answer<bool> open(int truck) { return Answer(IsAvailableInLocal(truck)); }
    /// In the background, whatever scene is shown. False when it failed.
    virtual Answer<bool> DownloadTruck(int /*truck*/) { return Answer(false); }
    virtual int ContentVersion(int /*truck*/) const { return 0; }  // as published now
};

}  // namespace vantorel
