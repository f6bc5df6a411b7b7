/*
 * Loads one JSON file with settings sheets for the player's group and spreads it over the
 * downloaders, each of which owns one feature's table. SettingsSheets starts load(), which waits
 * for the remote configuration, downloads and parses the file, and passes it to distribute(). From
 * there, as from supply(), a sheet goes through Raise_OnFetchComplete, which saves a copy and
 * fills the table. Saved copies replace sheets that a loaded file lacks; if the file itself
 * doesn't load, distribute() isn't called.
 */
#include "leveldata/sheets/ab_testing_events_manager.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "engine/platform/storage.h"
#include "leveldata/content/content_server.h"
#include "leveldata/remote/remote_config_controller.h"
#include "leveldata/sheets/event_calender.h"
#include "leveldata/sheets/sheet_row.h"
#include "leveldata/tuning/server_json.h"

namespace vantorel {
namespace {

struct SheetBindings {
    std::vector<EventsDataDownloader> downloaders;
    RECORD(SheetBindings, downloaders)
};

/// Starts the download when the objects of the run are activated, which is after the save is ready.
class SettingsSheets : public Component {
    COMPONENT(SettingsSheets)

    void onStart() override { state<ABTestingEventsManager>().load(); }
};
DEFINE_COMPONENT(SettingsSheets)

std::string GetLocalFileName(const std::string& fileName) { return "AzureUploadEventPrefix_" + fileName; }

void logFetchError(const std::string& fileName, const DataError& error) {
    DebugClass::DebugErrorMessage("Fetch EventData Error[" + fileName + "]: " + error.what());
}

/// Returns the sheet of an earlier run, or null.
Data GetLocalData(const std::string& fileName) {
    const std::string* json = SPrefs::plainPreferences().find(GetLocalFileName(fileName));
    try {
        return json ? parseServerJson(*json, ",") : Data();
    } catch (const DataError& error) {
        logFetchError(fileName, error);
        return {};
    }
}

Data GetSheetJsonData(const Data& azureEvents, const std::string& sheetName) {
    // The first entry with the name wins. A null result sends distribute() to the saved copy.
    for (const Data& sheet : azureEvents.list())
        if (const SheetRow entry(sheet); entry.cell("SheetName") == Data(sheetName)) return entry.cell("Data");
    return {};
}

template <class Key>
const EventsDataDownloader* find(const std::vector<EventsDataDownloader>& all,
                                 std::optional<Key> EventsDataDownloader::* field, Key key) {
    // The key is wrapped in an optional that has a value, so a downloader whose field is empty
    // never matches.
    auto found = std::ranges::find(all, std::optional(key), field);
    return found == all.end() ? nullptr : &*found;
}

const SheetTable* tableIn(const EventsDataDownloader* found) { return found ? &found->_Data : nullptr; }

bool isWholeIn(const EventsDataDownloader* found) {
    // A listed sheet that never came has no entry in `arrived` and doesn't count against the
    // table. The test for an empty map is needed because all_of accepts one.
    return found && !found->arrived.empty() &&
           std::ranges::all_of(found->arrived, [](const auto& sheet) { return sheet.second; });
}

}  // namespace

const std::vector<std::string>& EventsDataDownloader::sheetNames() const {
    const EventCalender_GoogleSheet* calendar = event ? state<EventCalendars>().find(*event) : nullptr;
    return calendar && !calendar->FileName.empty() ? calendar->FileName : sheets;
}

void EventsDataDownloader::Raise_OnFetchComplete(const std::string& fileName, const Data& rows) {
    SPrefs::plainPreferences().set(GetLocalFileName(fileName), rows.toJson());
    // False stands until the last row has been added, because FetchData can throw halfway and
    // leave the rows before the bad one in the table. A sheet without rows stays false too.
    arrived[fileName] = false;
    try {
        FetchData(_Data, fileName, rows);
        arrived[fileName] = !rows.list().empty();
    } catch (const DataError& error) {
        logFetchError(fileName, error);
    }
}

ABTestingEventsManager::ABTestingEventsManager()
    : downloaders(resource<SheetBindings>("leveldata/sheets").downloaders) {
    // FetchData picks its parser by the type that the table holds, so the type must be set before
    // the first sheet comes.
    for (EventsDataDownloader& downloader : downloaders) downloader._Data = emptyTable(downloader.format);
}

Routine ABTestingEventsManager::load() {
    IsFaulted = StopForNow.get() || !contentServer().isReachable();
    if (IsFaulted) co_return;
    // The group is part of the address, so the request has to wait for the remote configuration.
    co_await until([] { return state<RemoteConfigController>().IsInitlized; });

    const std::string url =
        contentUrl("eventsdata/" + RemoteConfigController::AllRewardABTesting_Value() + "/" + FileName + ".json");
    DebugClass::DebugNormalMessage("link: " + url);
    const TransferResult file = co_await contentServer().getText(url);
    if (!file)
        DebugClass::DebugErrorMessage(std::string("LoadEventData Error[") + FileName + "]: " + nameOf(file.error));

    Data azureEvents;
    try {
        if (file) azureEvents = parseServerJson(file.text, ",");
    } catch (const DataError&) {  // NOLINT(bugprone-empty-catch): IsFaulted reports it
    }
    // After a failed transfer or parse azureEvents is still null, which is no list, so IsFaulted
    // becomes true. An empty list passes, and the saved copies then fill the tables.
    Isloaded = azureEvents.isList() && std::ranges::all_of(azureEvents.list(), &Data::isMap);
    IsFaulted = !Isloaded;
    if (Isloaded) distribute(azureEvents);
}

void ABTestingEventsManager::distribute(const Data& azureEvents) {
    for (EventsDataDownloader& downloader : downloaders) {
        // A calendar event always passes. Another feature with UnlockedAt 30 is skipped at level
        // 29 and gets no rows from this load, even if the player reaches level 30 later in the
        // run.
        const bool isWanted = downloader.event
                                  ? EventCalender_GoogleSheet::IsUnlockedAndActive()
                                  : SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) >= downloader.UnlockedAt;
        if (!isWanted) continue;
        for (const std::string& name : downloader.sheetNames()) {
            Data rows = GetSheetJsonData(azureEvents, name);
            if (rows.isNull()) rows = GetLocalData(name);
            if (!rows.isNull()) downloader.Raise_OnFetchComplete(name, rows);
        }
    }
}

bool ABTestingEventsManager::supply(const std::string& sheetName, const Data& rows) {
    bool isListed = false;
    for (EventsDataDownloader& downloader : downloaders) {
        // Several downloaders may list the same sheet, and each fills its own table. Unlike
        // distribute(), this doesn't look at UnlockedAt.
        if (!std::ranges::count(downloader.sheetNames(), sheetName)) continue;
        downloader.Raise_OnFetchComplete(sheetName, rows);
        isListed = true;
    }
    return isListed;
}

// Null means that no downloader has this name. A table that is still empty is returned like a
// filled one.
const SheetTable* ABTestingEventsManager::tableOf(EventCalenderName name) const {
    return tableIn(find(downloaders, &EventsDataDownloader::event, name));
}

const SheetTable* ABTestingEventsManager::tableOf(QNL_Events name) const {
    return tableIn(find(downloaders, &EventsDataDownloader::feature, name));
}

bool ABTestingEventsManager::isWhole(EventCalenderName name) const {
    return isWholeIn(find(downloaders, &EventsDataDownloader::event, name));
}

bool ABTestingEventsManager::isWhole(QNL_Events name) const {
    return isWholeIn(find(downloaders, &EventsDataDownloader::feature, name));
}

}  // namespace vantorel
