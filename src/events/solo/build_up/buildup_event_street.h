// The rules of the build-up event's street: its areas, what they cost, and the gifts for the moons spent.
//
//     if (!BuildupEventStreet::build(area)) openPopup<BuildupEventInSufficientMoon>();
#pragma once
#include <string>
#include <vector>

#include "engine/assets/picture_name.h"
#include "engine/data/describe.h"
#include "rewards/claim.h"

namespace vantorel {

/// An area, from the pack's table buildevent/areas.
struct BuildEventTaskScriptable {
    std::string currentStatusKey;  // a part of its save key, so it never changes
    std::string taskDefination;    // its name, in English
    int taskCost = 0;              // in moons
    PictureName dustyIcon;
    std::vector<PictureName> uiIcons;  // of its three models
    RECORD(BuildEventTaskScriptable, currentStatusKey, taskDefination, taskCost, dustyIcon, uiIcons)
};

/// A gift on the bar, from assets/data/events/solo/build_up.xml.
struct BuildupEventGift {
    int threshold = 0;  // the moons to spend
    std::vector<RewardDataType> rewards;
    RECORD(BuildupEventGift, threshold, rewards)
};

/// Areas and gifts are counted from 1. The areas can be read only while the event's pack is on the device.
struct BuildupEventStreet {
    static const std::vector<BuildEventTaskScriptable>& areas();
    static int TotalAreas() { return int(areas().size()); }
    static int GetAreaCost(int id);  // 0 when there is no such area
    /// Returns the model that the player has chosen for the area, from 1 to 3, or 0 while it is dusty.
    static int GetStatus(int id);
    static void SaveStatus(int id, int model);
    static int GetTotalMoonUsed();
    static bool isAffordable(int id);  // it is dusty, and the player has enough moons
    static int affordableArea();       // the first one, or 0
    static int dustyArea();            // the first one, or 0

    /// Pays for a dusty area and stores its first model with the payment. Returns false and changes nothing when the
    /// player has too few moons, the area is already built or the event is over.
    static bool build(int id);

    /// Takes over what the player has built on another device, and works out the moons in hand from the levels and
    /// areas. The models of a street that was finished there are deleted.
    static void update();
    /// Another player uses this device now. The next update deletes the models of the last one's street.
    static void changePlayer();

    static const std::vector<BuildupEventGift>& gifts();
    /// Returns the highest gift for this number of moons spent, or 0.
    static int UserGiftAsPerScore(int value);
    /// Pays the highest gift that was reached, and no lower one. The last gift ends the event in the same frame.
    /// Returns null when there is nothing to pay.
    static Shown payGift();

private:
    static std::string statusKey(const BuildEventTaskScriptable&);
    static void deleteModels();
    static void finishEvent();
};

}  // namespace vantorel
