// Opens the save's files, keeps a backup of them, and recovers from damage. docs/saves.md describes the files.
#pragma once
#include <filesystem>
#include <future>
#include <memory>
#include <optional>

#include "core/store/save_backup.h"
#include "engine/base/signal.h"
#include "engine/platform/storage.h"

namespace vantorel {

/// The problem with the save that the title screen reports to the player.
enum class SaveProblem {
    None,
    Restored,    // it was damaged, and the game continues from the backup
    Lost,        // it was damaged and there was no usable backup, so the game starts afresh
    Unavailable  // the disk refuses the files, so this run saves nothing
};

/// Use it as state<SaveFiles>(). Game code reads and writes values through SPrefs.
class SaveFiles {
public:
    static constexpr double BackupInterval = 10;  // seconds

    SaveFiles();
    ~SaveFiles();  // flushes, and brings the backup up to date

    Preferences& preferences() { return *preferences_; }
    const StoreSettings& settings() const { return settings_; }

    /// Fills the save of a run that has no folder, so that a test can restart a game in memory. Call it before SPrefs
    /// is first used.
    void continueFrom(const SaveBackup&);

    /// Restored and Lost are returned in later runs too, until acknowledgeProblem() is called.
    SaveProblem problem() const { return problem_; }
    void acknowledgeProblem();

    /// False while the disk refuses the changes.
    bool isSaved() const { return nextFlush_ == 0; }
    /// Whether the disk refused the save at the start, so that this run's progress ends with it.
    bool isTemporary() const { return isTemporary_; }

    Signal<> flushed;  // raised at the end of each frame after which all changes are on disk
    Signal<> refused;  // raised every ten seconds while the disk refuses the changes

private:
    // These return false when the disk refuses a file.
    bool open();
    bool isOfOldRelease() const;
    bool startOver(const std::optional<SaveBackup>&);
    bool writeKeyFile();
    bool recordProblem(SaveProblem);

    bool fits(const StoreSettings&, const std::optional<SaveBackup>&);
    void endFrame();
    void startBackup();
    void finishBackup();

    std::filesystem::path folder_;  // empty when nothing is written
    std::unique_ptr<Preferences> preferences_;
    StoreSettings settings_;
    SaveProblem problem_ = SaveProblem::None;
    bool isTemporary_ = false;
    double nextFlush_ = 0, nextBackup_ = 0, nextWarning_ = 0;  // in real time
    int64_t backedUpRevision_ = 0;
    SaveBackup backup_;                // only the background thread may use it while runningBackup_ is valid
    std::future<bool> runningBackup_;  // gives whether the file was written
};

}  // namespace vantorel
