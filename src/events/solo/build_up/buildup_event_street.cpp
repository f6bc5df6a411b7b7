/*
 * Applies the street's rules to two records of what is built: a model for each area, kept under
 * its own key, and the published list of names. build writes both together with the payment, and
 * update brings them into line and then derives the moons in hand from them. The moons spent also
 * decide which gift payGift hands out, and the last gift clears the street.
 */
#include "events/solo/build_up/buildup_event_street.h"

#include <algorithm>

#include "core/store/sprefs.h"
#include "core/store/stored_texts.h"
#include "engine/assets/resource.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "ui/language/localization.h"

namespace vantorel {

namespace {

using Event = BuildupEventStaticVariables;

SAVE_KEY_NAMED(AreaStatus, "BEvent_")
SAVE_KEYS(BuildUpEventModelsOf)  // the BuildUpEventLastTruck of the street that this device has the models of

constexpr int AnotherPlayers = -1;

struct AreaTable {
    std::vector<BuildEventTaskScriptable> areas;
    RECORD(AreaTable, areas)
};
struct GiftTable {
    std::vector<BuildupEventGift> gifts;
    RECORD(GiftTable, gifts)
};

int firstArea(bool (*fits)(int id)) {
    for (int id = 1; id <= BuildupEventStreet::TotalAreas(); id++)
        if (fits(id)) return id;
    return 0;
}

}  // namespace

using Street = BuildupEventStreet;

// ---- the areas

const std::vector<BuildEventTaskScriptable>& Street::areas() { return resource<AreaTable>("buildevent/areas").areas; }

std::string Street::statusKey(const BuildEventTaskScriptable& area) { return AreaStatus + area.currentStatusKey; }

// An unknown id costs 0 here, whereas GetStatus and SaveStatus throw for it, because at() checks
// the range.
int Street::GetAreaCost(int id) { return id < 1 || id > TotalAreas() ? 0 : areas()[size_t(id - 1)].taskCost; }
int Street::GetStatus(int id) {
    const BuildEventTaskScriptable& area = areas().at(size_t(id - 1));
    // A model is an index into uiIcons plus 1, so a stored 4 reads as 3 when there are three
    // icons.
    return std::clamp(SPrefs::GetInt(statusKey(area)), 0, int(area.uiIcons.size()));
}
void Street::SaveStatus(int id, int model) { SPrefs::SetInt(statusKey(areas().at(size_t(id - 1))), model); }

int Street::GetTotalMoonUsed() {
    int used = 0;
    for (int id = 1; id <= TotalAreas(); id++)
        if (GetStatus(id) > 0) used += GetAreaCost(id);
    return used;
}

bool Street::isAffordable(int id) {
    // The status is asked before the cost, so an unknown id throws in a running event and its cost
    // of 0 never passes as a price.
    return Event::isRunning() && GetStatus(id) == 0 && GetAreaCost(id) <= Event::GetTotalMoons();
}

int Street::affordableArea() { return firstArea(isAffordable); }
int Street::dustyArea() {
    return firstArea([](int id) { return GetStatus(id) == 0; });
}

bool Street::build(int id) {
    if (!isAffordable(id)) return false;
    // The three writes belong together: update counts every built area as paid for, so a model
    // without its payment would distort the moons.
    SPrefs::transaction([&] {
        Event::SetTotalMoons(Event::GetTotalMoons() - GetAreaCost(id));
        SaveStatus(id, 1);
        addToStored(Event::BuildUpEventAreas, {areas()[size_t(id - 1)].currentStatusKey});
    });
    return true;
}

void Street::update() {
    const int street = SPrefs::GetInt(Event::BuildUpEventLastTruck);
    // Without a stored note the default equals the current street, and the models stay. This has
    // to come before the loop, which would otherwise list the old street's models as areas of the
    // new one.
    if (SPrefs::GetInt(BuildUpEventModelsOf, street) != street) deleteModels();
    SPrefs::SetInt(BuildUpEventModelsOf, street);
    for (int id = 1; id <= TotalAreas(); id++) {
        const std::string& name = areas()[size_t(id - 1)].currentStatusKey;
        const bool isBuilt = GetStatus(id) > 0, isListed = isStored(Event::BuildUpEventAreas, name);
        if (isBuilt && !isListed) addToStored(Event::BuildUpEventAreas, {name});  // by an earlier version
        // The list holds names without models, so an area built elsewhere starts with model 1.
        if (!isBuilt && isListed) SaveStatus(id, 1);
    }
    // Comes after the loop, so that the areas just taken over are counted. With level 6 next, 5
    // moons were won; if the built areas cost 3, then 2 are in hand. A street that cost more than
    // was won here gives 0.
    Event::SetTotalMoons(std::max(Event::GetCurrentLevel() - 1 - GetTotalMoonUsed(), 0));
}

void Street::changePlayer() { SPrefs::SetInt(BuildUpEventModelsOf, AnotherPlayers); }

void Street::deleteModels() {
    for (const auto& area : areas()) SPrefs::DeleteKey(statusKey(area));
}

// ---- the gifts

const std::vector<BuildupEventGift>& Street::gifts() { return resource<GiftTable>("events/solo/build_up").gifts; }

// Stops at the first threshold that isn't reached, so the table must be in rising order. With
// thresholds 3 and 7, a value of 5 gives 1.
int Street::UserGiftAsPerScore(int value) {
    int reached = 0;
    while (reached < int(gifts().size()) && gifts()[size_t(reached)].threshold <= value) reached++;
    return reached;
}

// When gifts 1 and 2 are both reached and none was collected, 2 is paid and stored, and 1 then
// counts as collected too. A repeated call finds nothing higher and returns null.
Shown Street::payGift() {
    const int gift = UserGiftAsPerScore(GetTotalMoonUsed());
    if (!Event::isRunning() || gift <= Event::UserLastCollectdGift()) return nullptr;
    return claim({.header = translatable("BuildUp Event Rewards!"), .box = RewardBoxType::None},
                 gifts()[size_t(gift - 1)].rewards, [gift] {
                     Event::SetLastGiftCollectedScore(gift);
                     if (gift == int(gifts().size())) finishEvent();
                 });
}

void Street::finishEvent() {
    Event::SetEventStatus(ActiveStatus::No);
    Event::ResetData();
    // ResetData deletes the list of areas but not the models, whose keys are built from the table.
    deleteModels();
}

}  // namespace vantorel
