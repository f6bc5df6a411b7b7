/*
 * Reads this game's own table of other games from its resources, and turns the server's JSON list
 * into titled sections. AppList::load() fetches the text, appSections() filters and groups it, and
 * the result stays in sections_. A non-empty sections_ ends further downloads, so a failed, broken
 * or empty list is fetched again at the next call.
 */
#include "engagement/more_apps/app_list.h"

#include <map>

#include "core/diagnostics/debug_class.h"
#include "core/platform.h"
#include "engine/assets/resource.h"
#include "engine/base/guard.h"
#include "engine/scene/setting.h"
#include "leveldata/content/content_server.h"

namespace vantorel {

namespace {

const Setting<std::string> ListName("moreApps.list", "more_apps.json",
                                    "The list of our other games, on the content server.");

struct MoreAppsTable {
    std::vector<MoreAppsInfoSection> sections;
    RECORD(MoreAppsTable, sections)
};

}  // namespace

const std::vector<MoreAppsInfoSection>& knownApps() { return resource<MoreAppsTable>("engagement/more_apps").sections; }

std::vector<AppSection> appSections(const std::string& json) {
    constexpr int MostApps = 100;  // the popup lays out a row for each
    std::map<int, AppSection> sections;
    const Data list = Data::fromJson(json);
    for (int shown = 0; const Data& entry : list.list()) {
        if (shown == MostApps) break;
        // Each entry has its own guard, so an exception costs that entry alone. An entry that is
        // left out doesn't count towards MostApps.
        guard("an entry of the list of apps", [&] {
            const AppData app = fromData<AppData>(entry);
            if ((platform().system == Platform::System::iOS ? app.ios_url : app.package_name).empty()) return;
            const size_t dot = app.section_id.find('.');
            const auto number = numberIn<int>(app.section_id.substr(0, dot));
            if (!number || dot == std::string::npos)
                throw DataError("'" + app.section_id + "' is not a section's number and title");
            // The map is touched only after the checks, so a bad entry leaves no empty section
            // behind. "2.Puzzles" gives key 2 and title "Puzzles", and the map's order sorts 2
            // before 10.
            AppSection& section = sections[*number];
            if (section.apps.empty()) section.title = app.section_id.substr(dot + 1);
            section.apps.push_back(app);
            shown++;
        });
    }
    std::vector<AppSection> sorted;
    for (auto& [number, section] : sections) sorted.push_back(std::move(section));
    return sorted;
}

Routine AppList::load() {
    if (isLoading_ || !sections_.empty()) co_return;
    // Set before the first wait, so that a second call in the meantime returns at once and callers
    // can poll isLoading().
    isLoading_ = true;
    const TransferResult list = co_await contentServer().getText(contentUrl(ListName.get()));
    isLoading_ = false;
    if (list)
        guard("the list of apps", [&] { sections_ = appSections(list.text); });
    else
        DebugClass::DebugErrorMessage("The list of apps: " + std::string(nameOf(list.error)));
}

}  // namespace vantorel
