/*
 * Decides whether this is a tester's device and, only there, writes messages both to the printed
 * log and to LogLines. The four message functions differ in the kind, prefix or colour that they
 * pass to write(), which makes the check.
 */
#include "core/diagnostics/debug_class.h"

#include <algorithm>

#include "core/diagnostics/log_lines.h"
#include "core/platform.h"
#include "core/session/global_variable.h"
#include "core/store/sprefs.h"
#include "engine/base/guard.h"
#include "engine/platform/storage.h"

namespace vantorel {

namespace {
constexpr const char* AdToggle = "AdToggleNew";
}

bool CheckQNL_STORE::IsTester() {
    struct Found {
        bool any = std::ranges::any_of(platform().testerFolders, [](const std::filesystem::path& folder) {
            // With an error code, a folder that can't be read counts as absent instead of
            // throwing.
            std::error_code unreadable;
            return std::filesystem::is_directory(folder, unreadable);
        });
    };
    // hasGame() must come first, because state() needs a game.
    return hasGame() && state<Found>().any;  // the server has none
}

bool CheckQNL_STORE::CheckIsTester() { return IsTester() && state<GlobalVariable>().IsPassCodeVerified; }

bool CheckQNL_STORE::isAdToggleOn() {
    const std::string* stored = SPrefs::plainPreferences().find(AdToggle);
    // A switch that was never stored counts as off.
    return stored && *stored == "1";
}
void CheckQNL_STORE::setAdToggle(bool on) { SPrefs::plainPreferences().set(AdToggle, on ? "1" : "0"); }

namespace {

void write(const std::string& printed, const LogLines::Line& line) {
    if (!CheckQNL_STORE::IsTester()) return;
    log(printed);
    state<LogLines>().add(line);
}

}  // namespace

void DebugClass::DebugNormalMessage(const std::string& text) { write(text, {LogKind::Information, text, ""}); }
void DebugClass::DebugWarningMessage(const std::string& text) {
    // The prefix is only for the printed log; the viewer's line carries the kind separately.
    write("warning: " + text, {LogKind::Warning, text, ""});
}
void DebugClass::DebugErrorMessage(const std::string& text) { write("error: " + text, {LogKind::Error, text, ""}); }
void DebugClass::DebugMessageWithColor(const std::string& text, const std::string& colour) {
    write("<color=" + colour + ">" + text + "</color>", {LogKind::Information, text, colour});
}

void DebugClass::debug(RequestType kind, const std::string& function) {
    auto& self = state<DebugClass>();
    int& count = kind == RequestType::Read     ? self.readCount
                 : kind == RequestType::Update ? self.updateCount
                                               : self.deleteCount;
    // The count rises while the text is built, before write() checks for a tester, so it is right
    // on every device. The third read by "Load" ends in "Load  Total :: 3".
    DebugNormalMessage(nameOf(kind) + " Condition Check ::  " + function + "  Total :: " + std::to_string(++count));
}

}  // namespace vantorel
