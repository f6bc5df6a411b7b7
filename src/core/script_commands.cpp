/*
 * Lets scripts read and change the save and simulate the state of the device. addCoreCommands
 * registers each command with its help text and a function that takes its arguments by position,
 * from 1. The save commands go through store, which picks a type from the text, and stored, which
 * finds the type again by trying each in turn.
 */
#include "core/script_commands.h"

#include "core/device_graphics_setup.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"

namespace vantorel {

namespace {

// The order matters: "3" is taken as an int before float is tried. A number that is no int and has
// no point stays text.
void store(const std::string& key, const std::string& value) {
    if (const auto whole = numberIn<int>(value)) return SPrefs::SetInt(key, *whole);
    if (const auto decimal = numberIn<float>(value); decimal && value.find('.') != value.npos)
        return SPrefs::SetFloat(key, *decimal);
    if (value == "true" || value == "false") return SPrefs::SetBool(key, value == "true");
    SPrefs::SetString(key, value);
}

// An absent key returns each default, so all four pairs differ and the result is an empty Data.
Data stored(const std::string& key) {
    // A value is stored when two different defaults give the same result.
    if (const int value = SPrefs::GetInt(key, 0); value == SPrefs::GetInt(key, 1)) return value;
    if (const float value = SPrefs::GetFloat(key, 0); value == SPrefs::GetFloat(key, 1)) return toData(value);
    if (const bool value = SPrefs::GetBool(key, false); value == SPrefs::GetBool(key, true)) return value;
    if (const std::string value = SPrefs::GetString(key, "0"); value == SPrefs::GetString(key, "1")) return value;
    return {};
}

}  // namespace

void addCoreCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("set KEY VALUE", "Stores a value in the save. Its form gives the type: 3, 0.5, true, or else text.",
                 [](const Arguments& arguments) { store(arguments.at(1, "a key"), arguments.at(2, "a value")); });
    commands.addValue("stored:KEY", "A value in the save.", stored);
    commands.add("network on|off", "Connects or disconnects the device.", [](const Arguments& arguments) {
        state<InternetConnection>().setOnline(arguments.either(1, "on", "off"));
    });
    // On a simulated device the value lasts. On the user's computer the next measureSpace replaces
    // it if it can read the disk.
    commands.add("free_space MEGABYTES", "Sets the free space on the device.",
                 [](const Arguments& arguments) { platform().freeSpace = arguments.number(1, "megabytes"); });
    commands.add("memory FREE TOTAL", "Sets the device's memory, in megabytes, and the drawing quality that suits it.",
                 [](const Arguments& arguments) {
                     platform().freeMemory = int(arguments.number(1, "the free megabytes"));
                     platform().memory = int(arguments.number(2, "the total megabytes"));
                     // Called after both figures are set, so that the quality isn't chosen from a
                     // mix of old and new.
                     DeviceGraphicsSetup::callMethod();
                 });
    commands.add("automatic_time on|off", "Says whether the device sets its clock from the network.",
                 [](const Arguments& arguments) { platform().automaticTime = arguments.either(1, "on", "off"); });
}

}  // namespace vantorel
