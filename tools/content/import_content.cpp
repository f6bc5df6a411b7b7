// Checks the tuning files and remote values, and turns each group's CSV files into its settings file. Every build runs
// it. It also publishes the game's version. See docs/tuning.md.
// Usage: import_content content build/content [KEY=VALUE...]    the pairs are first stored as remote values
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <stdexcept>
#include <utility>

#include "checks.h"
#include "core/platform.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/content/published_version.h"
#include "leveldata/import/csv_parser.h"
#include "leveldata/remote/remote_config_controller.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "leveldata/tuning/server_json.h"

using namespace vantorel;

namespace {

namespace fs = std::filesystem;

// A missing folder gives an empty list, so sources without it are no error. A directory is read in
// no fixed order, and sorting makes the output and the first reported error the same in every run.
std::vector<fs::path> entriesOf(const fs::path& folder) {
    std::vector<fs::path> entries;
    if (fs::exists(folder)) entries.assign(fs::directory_iterator(folder), {});
    std::ranges::sort(entries);
    return entries;
}

// The error doesn't name the file, because the callers run inside at(), which puts the path in
// front.
std::string textOf(const fs::path& file) {
    std::string text;
    if (!readFile(file, text)) throw DataError("it can't be read");
    return text;
}
Data readJson(const fs::path& file) { return parseServerJson(textOf(file)); }

void writeIfChanged(const fs::path& file, const Data& content) {
    const std::string text = content.toJson(4) + "\n";
    fs::create_directories(file.parent_path());
    // An equal file isn't written again and keeps its time of change. One that can't be read
    // counts as changed, so a missing file is created.
    if (std::string old; (!readFile(file, old) || old != text) && !writeFile(file, text))
        throw std::runtime_error("Cannot write " + file.string());
}

void checkSheet(const std::string& name, const Data& rows) {
    bool isListed = false;
    for (const EventsDataDownloader& downloader : state<ABTestingEventsManager>().downloaders) {
        // Several features may read the same sheet, each with its own format, so the rows have to
        // suit all of them.
        if (!std::ranges::count(downloader.sheetNames(), name)) continue;
        // The table is dropped afterwards. It is filled only to find out whether the rows can be
        // read in this format.
        SheetTable table = emptyTable(downloader.format);
        FetchData(table, name, rows);
        isListed = true;
    }
    // Catches a misspelt file name, since the name of the CSV file is the name of the sheet.
    if (!isListed) throw DataError("no feature in assets/data/leveldata/sheets.xml reads this sheet");
}

void importGroup(const fs::path& group, const fs::path& out) {
    Data::List sheets;
    for (const fs::path& file : entriesOf(group)) {
        if (file.extension() != ".csv") continue;
        const std::string name = file.stem();
        at(file, [&] {
            const Data rows = sheetRowsOf(CSVParser::ParseCSV(textOf(file)));
            checkSheet(name, rows);
            sheets.emplace_back(Data::Map{{"SheetName", name}, {"Data", rows}});
        });
    }
    // Reached only when all sheets of the group have passed, so a faulty sheet leaves the earlier
    // settings file in place.
    writeIfChanged(out / "eventsdata" / group.filename() / (std::string(ABTestingEventsManager::FileName) + ".json"),
                   sheets);
}

void setRemoteValues(const fs::path& sources, const fs::path& out, const std::vector<std::string>& assignments) {
    const fs::path file = sources / "remote_config.json";
    if (!fs::exists(file) && assignments.empty()) return;
    at(file, [&] {
        Data values = fs::exists(file) ? readJson(file) : Data::Map();
        for (const std::string& assignment : assignments) {
            // The first sign divides the pair, so the value may contain further ones.
            const size_t sign = assignment.find('=');
            if (sign == std::string::npos) throw DataError("'" + assignment + "' is not KEY=VALUE");
            // The value is read as JSON: KEY=5 stores a number, and a text needs its own double
            // quotes, which the shell must leave in place.
            values[assignment.substr(0, sign)] = Data::fromJson(assignment.substr(sign + 1));
        }
        // All values are tried, those from the file as well as the new ones, by setting them in
        // this program's own game.
        for (const auto& [key, value] : std::as_const(values).map())
            at(key, [&name = key, &given = value] {
                if (!RemoteConfigController().setValue(name, given))
                    throw DataError("the game has no such remote value");
            });
        // Without pairs this was only a check, and the file in the sources keeps its layout.
        if (assignments.empty()) return;
        // Written only after every value was accepted, so a refused pair changes neither file.
        writeIfChanged(file, values);
        writeIfChanged(out / file.filename(), values);
    });
}

}  // namespace

int main(int count, char** arguments) try {
    if (count < 3) throw std::runtime_error("Usage: import_content SOURCES OUT [KEY=VALUE...]");
    const fs::path sources = arguments[1], out = arguments[2];
    const Game game({});
    usePackSources();
    setRemoteValues(sources, out, {arguments + 3, arguments + count});
    writeIfChanged(out / PublishedVersion::FileName, Data::Map{{"version", Platform().appVersion}});
    // These files are only checked here. make_content copies them to the output.
    for (const fs::path& file : entriesOf(sources / "targetjson"))
        at(file, [&] { checkTuning(file.stem(), readJson(file)); });
    for (const fs::path& group : entriesOf(sources / "eventsdata"))
        if (fs::is_directory(group)) importGroup(group, out);
    // Removes the settings of groups whose folder is gone from the sources. The list is complete
    // before the first removal, so deleting doesn't disturb the reading of the folder.
    for (const fs::path& group : entriesOf(out / "eventsdata"))
        if (!fs::exists(sources / "eventsdata" / group.filename())) fs::remove_all(group);
} catch (const std::exception& error) {
    // The first error ends the run, and its exit code of 1 tells the build. Files written before
    // it stay.
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
