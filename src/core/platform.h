// What the device tells of itself. The game asks here and nowhere else, so tests can play any device.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/game.h"

namespace vantorel {

struct Platform {
    enum class System { Android, iOS, Windows };

    System system = System::Android;
    std::string systemVersion = "Android 14";
    std::string model = "Vantorel Desktop";
    std::string appVersion = "1.7.1";
    std::string culture = "en-US";  // language and region
    int memory = 4096;              // megabytes; 0: unknown
    int freeMemory = 2048;
    bool online = true;         // kept up to date by the network watch
    bool automaticTime = true;  // the system sets its clock by the network

    /// A device with one of these folders is a tester's.
    std::vector<std::filesystem::path> testerFolders;

    /// The same phone in the hands of this computer's user: platform() = Platform::ofUser()
    /// Testers' folders are those of assets/data/tester_folders.json.
    static Platform ofUser();
};

inline Platform& platform() { return state<Platform>(); }

}  // namespace vantorel
