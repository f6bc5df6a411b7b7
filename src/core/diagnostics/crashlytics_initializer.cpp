/*
 * Collects errors from three sources and passes them to the CrashReports service: a trace left by
 * a crash, the engine's list of error texts, and exceptions that other code caught. Reports made
 * through send() are followed by AddRemaingKeys(), which adds the scene, popup and level. On a
 * tester's device nothing reaches the service, and errors and caught exceptions go to the log
 * viewer's lines instead.
 */
#include "core/diagnostics/crashlytics_initializer.h"

#include <fstream>

#include "core/diagnostics/debug_class.h"
#include "core/diagnostics/log_lines.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/platform/crash_trace.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(CrashlyticsInitializer)

void CrashReports::write(const std::string& line) {
    if (game().options.data.empty()) return;
    auto file = game().options.data / FileName;
    std::error_code absent;
    constexpr uintmax_t enough = 1 << 20;
    // Above 1 MiB the file starts over with this line. For a missing file, file_size() returns the
    // largest number, which would count as full without the check of the error.
    bool full = std::filesystem::file_size(file, absent) > enough && !absent;
    std::ofstream(file, full ? std::ios::trunc : std::ios::app) << line << '\n';
}

void CrashReports::report(const std::string& text) { write(GameUtilities::Now().text() + " " + text); }

void CrashReports::setKey(const std::string& key, const std::string& value) {
    if (key == "UserID") return;  // the id gives access to the cloud save, and logs get shared
    // Only a changed value is written: setting "Country" to the same text twice gives one line.
    if (std::exchange(keys_[key], value) != value) write("    " + key + ": " + value);
}

void CrashlyticsInitializer::onWake() {
    if (!firstStays(instance, *this)) return;
    keep(object());
    if (game().options.data.empty()) return;
    const std::string crash = takeCrashTrace(game().options.data);
    // The trace is taken on a tester's device too, but not reported there.
    if (!crash.empty() && !CheckQNL_STORE::IsTester()) service<CrashReports>().report("Crash : " + crash);
    GameDelegates::onUICurrentPanelChange().listen(*this, [this](Ref<Object> popup) { popup_ = popup; });
}

void CrashlyticsInitializer::onLateUpdate(float) {
    const auto& errors = game().errorTexts();
    // Goes on where the last frame stopped. If the list was emptied meanwhile, seen_ drops from,
    // say, 5 to 0; otherwise the next five errors would be skipped.
    for (seen_ = std::min(seen_, errors.size()); seen_ < errors.size(); seen_++) {
        if (CheckQNL_STORE::IsTester()) state<LogLines>().add({LogKind::Error, errors[seen_], ""});
        send("Error : " + errors[seen_]);
    }
}

void CrashlyticsInitializer::ReportCaughtException(const std::exception& error) {
    DebugClass::DebugMessageWithColor(std::string("ReportCaughtException : ") + error.what(), "yellow");
    send(std::string("Exception : ") + error.what());
}

// Makes no report of its own: the text becomes the value of a key.
void CrashlyticsInitializer::ReportCustomKeyException(CustomKey key, const std::string& text) {
    DebugClass::DebugMessageWithColor("ReportCustomKeyException: " + text, "cyan");
    if (CheckQNL_STORE::IsTester()) return;
    service<CrashReports>().setKey(nameOf(key), text);
    AddRemaingKeys();
}

void CrashlyticsInitializer::send(const std::string& text) {
    if (CheckQNL_STORE::IsTester()) return;
    service<CrashReports>().report(text);
    AddRemaingKeys();
}

void CrashlyticsInitializer::AddRemaingKeys() {
    CrashReports& reports = service<CrashReports>();
    reports.setKey("CurrentScene", world().scene().name);
    for (auto [key, stored] : {std::pair{"UserID", DBKeys::Login_UserID}, {"Country", DBKeys::Country}})
        if (std::string value = SPrefs::GetString(stored); !value.empty()) reports.setKey(key, value);
    // The static functions can be called before onWake() has set the instance, and the popup may
    // have closed since it was noted.
    if (instance && instance->popup_ && instance->popup_->activeInTree())
        reports.setKey("OpenedPopup", instance->popup_->name);

    if (!AlwaysAliveScript::instance) return;
    auto [truck, level, sub] = AlwaysAliveScript::instance->GetCurrentTruck_Level_SublevelValues();
    std::string t = std::to_string(truck), l = std::to_string(level), s = std::to_string(sub);
    // Truck 2, level 5, sublevel 1 give "T: 2, L: 5, sub: 1" here and "ThiscurrentLevel_5_1"
    // below.
    reports.setKey("CurrentLevelPlayed", "T: " + t + ", L: " + l + ", sub: " + s);
    reports.setKey("ThiscurrentLevel", "ThiscurrentLevel_" + l + "_" + s);
    reports.setKey("LevelKey", "TruckNo_" + t + "_Level_" + l + "_SubLevel_" + s + "_______LastUnlockedLevel_" +
                                   std::to_string(highestLevelUnlocked()));
}

}  // namespace vantorel
