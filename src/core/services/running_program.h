// The program that runs the game. While it runs, an update may replace it and the game's files, and the old program
// can't open levels with the new files.
#pragma once

namespace vantorel {

/// The default is never replaced.
class RunningProgram {
public:
    virtual ~RunningProgram() = default;
    virtual bool isReplaced() const { return false; }
    /// Ends this process and starts the new program.
    virtual void restart() {}
};

}  // namespace vantorel
