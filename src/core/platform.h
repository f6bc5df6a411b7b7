// The properties of the device. The game reads them only from here, so that tests can simulate any device.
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
    std::string systemVersion = "Android 14 / API-34";
    std::string model = "Vantorel Desktop";
    std::string name = "Desktop";
    std::string deviceId;  // the hash of the device key; empty when there is none
    std::string appVersion = "1.7.1";
    std::string culture = "en-US";  // language and region
    int memory = 4096;              // megabytes; 0: unknown
    int freeMemory = 2048;          // megabytes; 0: unknown
    double freeSpace = 100'000;     // whole megabytes (10^6 bytes) on the disk with the player's data
    bool online = true;             // the connection monitor updates it
    bool automaticTime = true;      // the system sets its clock from the network
    bool synchronisedTime = false;  // and has done so

    /// Call these before you use the values, which change while the game runs. A simulated device keeps its own.
    void measureMemory();
    void measureSpace();
    void readTimeSetting();

    /// A device with one of these folders is a tester's.
    std::vector<std::filesystem::path> testerFolders;

    /// Returns this computer with its user's language, and with the tester folders that assets/data/tester_folders.json
    /// lists.
    static Platform ofUser();

private:
    bool isSimulated_ = true;
};

inline Platform& platform() { return state<Platform>(); }

}  // namespace vantorel
