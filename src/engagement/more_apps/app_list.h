// The maker's other games: the table of those that the side panel and the hanging icon show, and the longer list from
// the content server.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/data/describe.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// An entry of assets/data/engagement/more_apps.xml.
struct MoreAppsInfo {
    std::string name;
    PictureName picture;
    std::string package_name, ios_url;
    RECORD(MoreAppsInfo, name, picture, package_name, ios_url)
};

struct MoreAppsInfoSection {
    std::string title;
    std::vector<MoreAppsInfo> apps;
    RECORD(MoreAppsInfoSection, title, apps)
};

const std::vector<MoreAppsInfoSection>& knownApps();

/// An entry of the list on the content server.
struct AppData {
    std::string id;
    std::string package_name, ios_url;  // of the two stores; the game is listed only where it has one
    std::string ios_package_name;
    std::string app_name;
    std::string app_icon_url;  // a PNG or JPEG picture; an address without a scheme is on the content server
    std::string is_promote;
    std::string section_id;  // "2.Puzzles": sections are sorted by number, and the first game gives the title
    RECORD(AppData, id, package_name, ios_url, ios_package_name, app_name, app_icon_url, is_promote, section_id)
};

struct AppSection {
    std::string title;
    std::vector<AppData> apps;
};

/// Returns the games of this device's store. Skips and reports broken entries. Throws DataError if it isn't a list.
std::vector<AppSection> appSections(const std::string& json);

/// state<AppList>(): the downloaded list, which is kept for the whole run.
class AppList : public Mortal {
public:
    /// Downloads the list, unless it is there or on its way. After a failure, the next call tries again.
    Routine load();
    bool isLoading() const { return isLoading_; }
    const std::vector<AppSection>& sections() const { return sections_; }  // empty until it has arrived

private:
    std::vector<AppSection> sections_;
    bool isLoading_ = false;
};

}  // namespace vantorel
