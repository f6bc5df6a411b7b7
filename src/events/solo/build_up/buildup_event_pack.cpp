/*
 * Supplies what the event's pack holds: kitchens and backdrops for its levels, and the street for
 * the map. start registers the level supplier and notes the version of an arriving pack;
 * checkVersion later compares that note with the version this build expects. Streets are created
 * over several frames by routines on a lasting host, and a shared Answer carries the result back
 * to the caller.
 */
#include "events/solo/build_up/buildup_event_pack.h"

#include <memory>
#include <optional>
#include <utility>

#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/loading/scenes.h"
#include "engine/sprites/sprite.h"
#include "engine/view/still_picture.h"
#include "events/solo/build_up/buildup_event_build_area_controller.h"
#include "events/solo/build_up/buildup_event_downloader_script.h"
#include "events/solo/build_up/buildup_event_truck_data_scriptable.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/content/truck_updates_data.h"
#include "levelplay/driver/event_levels.h"

namespace vantorel {
namespace {

using Event = BuildupEventStaticVariables;

SAVE_KEYS(BuildUpEventPackVersion)  // of the cached pack

constexpr double LongestBuild = 10, LongestRasterising = 3;  // seconds
constexpr Box WholeView{{-12.12f, -5.4f}, {12.12f, 5.4f}};

class BuildupLevels : public EventLevels {
    Answer<std::optional<Kitchen>> openKitchen(const LevelConfig& level) override {
        const auto* table = BuildupEventTruckDataScriptable::Load();
        const TruckMenu* menu = table ? TruckMenu::Load(level.kitchenToOpen()) : nullptr;
        if (!menu) return Answer<std::optional<Kitchen>>(std::nullopt);
        // Levels are numbered from the table's start: if that were 500, level 503 would be number
        // 3. The upgrades and the unlocked items both go by this number.
        const int number = level.GlobleLevel - table->startingGameLevel;
        // The empty set is given explicitly, because the loop below inserts through the
        // pointer-like member.
        Kitchen kitchen{menu, table->GetBuildEventTruckUpgradeData(number).upgradesInfo, std::set<std::string>()};
        for (const auto& item : table->Upgrades)
            if (table->isUnlocked(item.ItemID, number)) kitchen.unlocked->insert(item.ItemID);
        return Answer<std::optional<Kitchen>>(std::move(kitchen));
    }
    Answer<bool> addBackdrop(Object& truck) override {
        const Answer<bool> done;
        run(lastingHost(), [done, truck = Ref(&truck)]() -> Routine {
            const Ref<Object> area = co_await state<Scenes>().createOverFrames(Event::ResourcePathArea, *truck);
            if (area) {
                area->need<BuildupEventBuildAreaController>().SpawnInGameplay();
                co_await nextFrame();  // which lays it out
            }
            // The truck may have been destroyed during the waits above, so its Ref is tested again
            // before use.
            if (area && truck) {
                // The street is drawn into one still picture of 24.24 by 10.8 units, and only then
                // destroyed. The level thus carries a single sprite instead of the whole street.
                truck->need("Street").need<Sprite>().picture = stillPicture(*area, WholeView);
                destroy(*area);
                co_await untilPrepared(truck->need("Street"), LongestRasterising);
            }
            done.give(bool(area));
        });
        return done;
    }
    int numberOf(int level) const override {
        const auto* table = BuildupEventTruckDataScriptable::Load();
        return table ? level - table->startingGameLevel : level;
    }
};

}  // namespace

void BuildupEventPack::start() {
    provide<EventLevels>(std::make_unique<BuildupLevels>());
    state<PackCache>().installed.listen([](const std::string& pack) {
        if (pack == Event::Pack) SPrefs::SetInt(BuildUpEventPackVersion, TruckUpdatesData::BuildEvent);
    });
}

void BuildupEventPack::checkVersion() {
    if (IsLoadBundleFromLocal.get() || !state<PackCache>().has(Event::Pack)) return;
    // This only sets the marker. The old pack stays until IsEventDownloaded is next asked, and is
    // removed there.
    if (SPrefs::GetInt(BuildUpEventPackVersion) != TruckUpdatesData::BuildEvent)
        SPrefs::SetInt(BuildupEventDownloaderScript::updateVesionKey, 1);
}

Answer<Ref<Object>> BuildupEventPack::createBuildArea(Object& parent) {
    const Answer<Ref<Object>> answer;
    run(lastingHost(), [answer, parent = Ref(&parent)]() -> Routine {
        const Answer<Ref<Object>> area = state<Scenes>().createOverFrames(Event::ResourcePathArea, *parent);
        co_await untilOrAtMost(LongestBuild, [area] { return area.given(); });
        const bool isInTime = area.given();
        const Ref<Object> built = isInTime ? co_await area : Ref<Object>();
        // If the parent has gone, the missing street says nothing about the pack, so the pack is
        // kept.
        if (!built && parent) state<PackCache>().remove(Event::Pack);
        answer.give(built);
        if (isInTime) co_return;
        // The creation goes on after the time limit. A street that is finished after 12 seconds
        // comes too late, as the caller already has a null answer, so it is destroyed.
        if (const Ref<Object> late = co_await area) destroy(*late);
    });
    return answer;
}

}  // namespace vantorel
