/*
 * Loads the trucks' tuning from the server and from stored copies, and serves it to the game
 * through TruckTuning. Parsed files go into two maps, one for this run's downloads and one for the
 * stored copies; Tuning reads both through AzureTruckHelper and caches a checked LevelTuning for
 * each sub-level asked for. Edits of the maps must go through change(), which queues them while a
 * level runs. That keeps the numbers, and the pointers handed out, steady until the level has
 * ended.
 */
#include "leveldata/tuning/azure_truk_downloader.h"

#include <algorithm>
#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "leveldata/trucks_level_maintain.h"
#include "leveldata/tuning/azure_truck_helper.h"
#include "leveldata/tuning/server_json.h"

namespace vantorel {

DEFINE_COMPONENT(AzureTrukDownloader)

namespace {

constexpr int FirstLevelOfTruck2 = 11;

/// A target or constraint of 0 would give the level away or end it at once, and no tuned number may be negative.
template <class Number>
std::optional<Number> ifPositive(std::optional<Number> number) {
    // An empty optional compares as less than 0, so a missing number stays missing.
    return number > 0 ? number : std::nullopt;
}

/// A rejected amount takes its kind with it. Otherwise a level's own 5 customers could become 5 seconds.
template <class Kind>
std::optional<Kind> unlessRejected(std::optional<Kind> kind, std::optional<int> amount) {
    // A missing amount keeps the kind: a file may change only the kind and leave the number to the
    // built-in value. With an amount of 0 both are dropped, and the level keeps its own pair.
    return amount && *amount < 1 ? std::nullopt : kind;
}

LevelTuning lookUpLevel(int truck, int level, int subLevel) {
    using Helper = AzureTruckHelper;
    // Both amounts are read before they are checked, because the raw number decides about the kind
    // as well as about itself.
    const auto target = Helper::GetLevelTargetValue(truck, level, subLevel);
    const auto constraint = Helper::GetMainConstraintValue(truck, level, subLevel);
    return {.levelTarget = unlessRejected(Helper::GetLevelTarget(truck, level, subLevel), target),
            .targetValue = ifPositive(target),
            .mainConstraint = unlessRejected(Helper::GetMainConstraint(truck, level, subLevel), constraint),
            .constraintValue = ifPositive(constraint),
            .specialConstraint = Helper::GetSpecialConstraint(truck, level, subLevel),
            .BurnTime = ifPositive(Helper::GetBurnTime(truck, level, subLevel)),
            .firstCustomerSpawnTime = ifPositive(Helper::GetfirstCustomerSpawnTime(truck, level, subLevel)),
            .customerWaitTime = ifPositive(Helper::GetCustomerWaitTime(truck, level, subLevel)),
            .nextCustomerTime = ifPositive(Helper::GetNextCustomerTime(truck, level, subLevel)),
            .gemsReward = ifPositive(Helper::GetGems(truck, level, subLevel)),
            .orders = Helper::GetOrders(truck, level, subLevel),
            .AutoUpgradeOpen = Helper::GetAutoUpgradeOpen(truck, level, subLevel),
            .Booster_Recommandation = Helper::GetBoosterRecommonded(truck, level, subLevel)};
}

}  // namespace

// The pointers that level() and item() return lead into the cache and the loaded maps.
// applyChanges() can end their life, which is why a level calls freezeFor() before it relies on
// them.
class AzureTrukDownloader::Tuning : public TruckTuning {
    const LevelTuning* level(int truck, int level, int subLevel) const override {
        // This also covers a missing instance, which the next line dereferences.
        if (!AzureTruckHelper::IsTruckLoaded(truck)) return nullptr;
        // The entry is filled once and then reused until applyChanges() empties the cache, so an
        // unknown text in a row is logged once and not at each call. A loaded truck without a row
        // for the sub-level gets an entry too, with no values in it.
        const auto [entry, isNew] = instance->levels_.try_emplace({truck, level, subLevel});
        if (isNew) entry->second = lookUpLevel(truck, level, subLevel);
        return &entry->second;
    }
    const ItemTuning* item(int truck, const std::string& itemID) const override {
        return AzureTruckHelper::GetUpgrade(truck, itemID);
    }
    void freezeFor(const Mortal& level) override {
        if (!instance) return;
        instance->applyChanges();  // one level may follow another without a frame in between
        // Set only after the waiting edits are applied. From here on change() just queues.
        instance->runningLevel_ = &level;
    }
};

void AzureTrukDownloader::onWake() {
    // A second downloader must leave before it replaces the service or listens a second time.
    if (!firstStays(instance, *this)) return;
    provide<TruckTuning>(std::make_unique<Tuning>());
    GameDelegates::deleteUserDataInvoke().listen(*this, [this] { ClearAllData(); });
}

void AzureTrukDownloader::onStart() {
    // With level 10 as the highest unlocked, truck 1 is requested; from level 11 on, it is the
    // truck saved as last unlocked.
    const bool playsTruck1 = highestLevelUnlocked() < FirstLevelOfTruck2;
    LoadSingleTrucksFromServer(playsTruck1 ? 1 : SPrefs::GetInt(DBKeys::LastTruckUnlocked));
    change([this] { LoadLocallyStoredTrucks(); });
    AlwaysAliveScript::TruckIndexChanged().listen(*this, [this](int truck) { LoadSingleTrucksFromServer(truck); });
}

void AzureTrukDownloader::onUpdate(float) {
    // Applies what a level held back, once that level is gone.
    if (!runningLevel_) applyChanges();
}

// The order is the precedence, because the helper's lookups stop at the first hit. Adding another
// truck to a std::map doesn't move these elements, but clearing the map destroys them.
std::vector<const Azure::AzureTruckData*> AzureTrukDownloader::dataOf(int truck) const {
    std::vector<const Azure::AzureTruckData*> data;
    for (const auto* trucks : {&ServerLoadedTrucks, &LocalLoadedTrucks})
        if (const auto found = trucks->find(truck); found != trucks->end()) data.push_back(&found->second);
    return data;
}

void AzureTrukDownloader::LoadLocallyStoredTrucks() {
    for (int truck = 1; truck <= state<TrucksLevelMaintain>().TruckLength(); truck++) {
        try {
            // Both the JSON and its rows are parsed inside the try, so a bad copy costs only its
            // own truck and the loop goes on.
            if (const std::string* json = file.GetJson(truck)) LocalLoadedTrucks.emplace(truck, parseServerJson(*json));
        } catch (const DataError& error) {
            DebugClass::DebugErrorMessage("Truck-" + std::to_string(truck) + " Not Parsed: " + error.what());
            // The same text would fail again at each start, so it is dropped.
            file.DeleteJson(truck);
        }
    }
}

void AzureTrukDownloader::LoadSingleTrucksFromServer(int truck) {
    truck = std::max(truck, 1);
    // Only this run's download counts. A truck that has just its stored copy is still requested,
    // so that newer tuning can replace it.
    if (IsServerLoaded(truck)) return;
    file.download(*this, truck, [this, truck](const std::string& text) { receive(truck, text); });
}

void AzureTrukDownloader::receive(int truck, const std::string& text) {
    try {
        const Data root = parseServerJson(text);
        // The rows are parsed while the capture is built, before anything is queued or saved, so a
        // malformed row goes straight to the handler. If the truck was received twice, emplace
        // keeps the first data.
        change([this, truck, data = Azure::AzureTruckData(root)] { ServerLoadedTrucks.emplace(truck, data); });
        // Stores the repaired JSON and not the raw text. This happens at once, even if the edit
        // above has to wait for a level to end.
        file.SaveJson(truck, root.toJson());
    } catch (const DataError& error) {
        DebugClass::DebugErrorMessage(file.ServerUrl(truck) + ": " + error.what());
        file.DeleteJson(truck);
    }
}

void AzureTrukDownloader::ClearAllData() {
    change([this] {
        ServerLoadedTrucks.clear();
        LocalLoadedTrucks.clear();
    });
}

// Edits pass through the queue even when no level runs, so they keep their order and the cache is
// emptied with them. A clear that follows a download during a level also follows it when both are
// applied.
void AzureTrukDownloader::change(std::function<void()> edit) {
    changes_.push_back(std::move(edit));
    if (!runningLevel_) applyChanges();
}

void AzureTrukDownloader::applyChanges() {
    // onUpdate comes here in each frame without a running level, and must not empty the cache for
    // nothing.
    if (changes_.empty()) return;
    levels_.clear();
    // The queue is emptied before the edits run, so an edit that called change() would not alter
    // the list being walked.
    for (const auto& edit : std::exchange(changes_, {})) edit();
}

}  // namespace vantorel
