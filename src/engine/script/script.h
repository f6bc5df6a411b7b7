// Plays the game from a script, one command per line, under a clock that only the script moves.
// docs/play.md lists the commands; commands.h shows how to add one.
#pragma once
#include <string>
#include <vector>

#include "engine/script/commands.h"
#include "engine/script/lookup.h"

namespace engine {

class Script {
public:
    enum class End { Done, Failed, Restart, Kill };

    /// `name` appears in error messages. `width` and `height` are the size of screenshots in pixels.
    Script(std::string name, const std::string& text, int width = 1212, int height = 540);

    /// Applies the `setting` lines that come before any other command. Call it before the game boots.
    void applyLeadingSettings(int firstLine) const;
    /// Runs from `firstLine`, counted from 1, and prints the reason when a line fails.
    End run(int firstLine);
    /// Returns the line that failed or, after `restart` or `kill`, the line at which the next run continues.
    int line() const { return line_; }

    bool skipsScreenshots = false;  // `shot` does nothing

private:
    End fail(const std::string& reason) const;

    std::string name_;
    std::vector<std::string> lines_;
    int width_, height_;
    int line_ = 0;
};

inline constexpr double ScriptFrame = 1. / 60;  // seconds
/// Waits for the thread pool to finish, so that every run is the same, and then steps the game once.
void playFrame(double seconds = ScriptFrame);
/// Whether the running line is going to fail, so that a long one can end early.
bool hasUnexpectedError();

}  // namespace engine
