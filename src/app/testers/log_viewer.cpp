/*
 * Shows the game's log to testers, with filters by kind and a view of the full text of a selected
 * line. A run of taps opens the way to it, and the reporter is destroyed on devices of other
 * players. LogViewer keeps its own filtered list and rebuilds it when the log's change counter
 * moves.
 */
#include "app/testers/log_viewer.h"

#include <algorithm>
#include <map>
#include <string>

#include "core/diagnostics/debug_class.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(ReporterController)
DEFINE_COMPONENT(ReporterClickChecker)
DEFINE_COMPONENT(LogViewerRow)
DEFINE_COMPONENT(LogViewer)

namespace {

constexpr double SecondsBetweenTaps = 1;
constexpr size_t LettersInRow = 220;

Colour colourOf(const LogLines::Line& line) {
    static const std::map<std::string, uint32_t> named{
        {"red", 0xFF8A80}, {"yellow", 0xFFE27A}, {"green", 0x9BE88F}, {"cyan", 0x8CE9F2}, {"blue", 0x9DBBFF}};
    // The kind goes before the line's own colour: a warning marked "red" is still yellow. Unknown
    // colour names get the light default.
    if (line.kind == LogKind::Error) return Colour::hex(0xFF8A80);
    if (line.kind == LogKind::Warning) return Colour::hex(0xFFE27A);
    const auto found = named.find(line.colour);
    return Colour::hex(found == named.end() ? 0xFFF8EA : found->second);
}

}  // namespace

bool ReporterController::CheckIsTester() { return CheckQNL_STORE::IsTester(); }
void ReporterController::DetectPlatForm() {
    if (Reporter && !CheckIsTester()) destroy(*Reporter);
}

void ReporterClickChecker::BtnClicked() {
    clicke_++;
    // Stops the reset that the previous tap planned. The count therefore survives as long as no
    // gap between taps reaches a second of real time.
    pause_.stop();
    if (IsUserAuthorized()) {
        ResetClick();
        authorized();
    } else {
        pause_ = afterReal(*this, SecondsBetweenTaps, [this] { ResetClick(); });
    }
}

void LogViewerRow::show(const LogLines::Line& line) {
    // Kept in full for Select, since the row may show less: of 300 characters it shows 220 and
    // three dots.
    whole_ = line.text;
    text->text = whole_.size() > LettersInRow ? whole_.substr(0, LettersInRow) + "..." : whole_;
    text->colour = colourOf(line);
}
void LogViewerRow::Select() { LogViewer::instance->Select(whole_); }

bool LogViewer::isWanted(LogKind kind) const {
    // A kind that is neither information nor a warning follows the switch for errors.
    return (kind == LogKind::Information ? information : kind == LogKind::Warning ? warnings : errors)->on;
}

void LogViewer::onEnable() { Filter(); }

void LogViewer::onUpdate(float) {
    if (changes_ != state<LogLines>().changes()) Filter();
}

void LogViewer::Filter() {
    // Noted here, so that onUpdate doesn't filter again for the same state.
    changes_ = state<LogLines>().changes();
    shown_.clear();
    for (const auto& line : state<LogLines>().all())
        if (isWanted(line.kind)) shown_.push_back(line);
    // Puts the end of the log into row 0. The rows read shown_ by index, so its order and the
    // count given to the list must match.
    std::ranges::reverse(shown_);
    list->show(int(shown_.size()),
               [this](Object& row, int index) { row.need<LogViewerRow>().show(shown_[size_t(index)]); });
}

void LogViewer::Clear() {
    state<LogLines>().clear();
    // The selected text belonged to a line that is now gone.
    selected->text.clear();
    Filter();
}

}  // namespace vantorel
