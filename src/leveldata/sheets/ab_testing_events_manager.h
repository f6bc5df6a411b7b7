// Downloads the settings sheets of the player's group, and keeps the table that each feature gets from them.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/routine.h"
#include "engine/scene/setting.h"
#include "leveldata/sheets/event_names.h"
#include "leveldata/sheets/sheet_formats.h"

namespace vantorel {

inline const Setting<bool> StopForNow("content.StopForNow", true, "Keeps the game from downloading settings sheets.");

/// One feature's sheets and its table.
struct EventsDataDownloader {
    std::optional<EventCalenderName> event;  // the key of a calendar event,
    std::optional<QNL_Events> feature;       // or that of another feature
    SheetFormat format{};
    std::vector<std::string> sheets;
    int UnlockedAt = 0;  // the level from which another feature's sheets are used
    RECORD(EventsDataDownloader, event, feature, format, sheets, UnlockedAt)

    SheetTable _Data;
    std::map<std::string, bool> arrived;  // the sheets in the table, and whether all rows of each were good

    /// Returns the sheets of the event's calendar if it names any, otherwise `sheets`.
    const std::vector<std::string>& sheetNames() const;
    /// Stores the sheet for later runs and puts it into the table. An error is logged.
    void Raise_OnFetchComplete(const std::string& fileName, const Data& rows);
};

/// Get it with state<ABTestingEventsManager>(). The downloaders are listed in assets/data/leveldata/sheets.xml.
class ABTestingEventsManager : public Mortal {
public:
    static constexpr const char* FileName = "AllEventRewardFile";

    ABTestingEventsManager();

    std::vector<EventsDataDownloader> downloaders;
    bool Isloaded = false, IsFaulted = false;  // whether the settings file was parsed, or is not coming in this run

    /// Downloads the settings file once, unless StopForNow is on, and fills the tables.
    Routine load();
    /// Gives a sheet to every downloader that lists it, as if it had been downloaded. Returns whether one does.
    bool supply(const std::string& sheetName, const Data& rows);

    const SheetTable* tableOf(EventCalenderName) const;
    const SheetTable* tableOf(QNL_Events) const;
    /// Returns whether the table has rows, and no sheet of it has a bad row.
    bool isWhole(EventCalenderName) const;
    bool isWhole(QNL_Events) const;

private:
    void distribute(const Data& azureEvents);
};

}  // namespace vantorel
