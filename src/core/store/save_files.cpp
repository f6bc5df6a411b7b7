#include "core/store/save_files.h"

#include <chrono>

#include "core/store/cryptor.h"
#include "core/store/my_db.h"
#include "engine/scene/game.h"

namespace vantorel {

namespace {

namespace fs = std::filesystem;

constexpr const char *SaveFile = "save", *KeyFile = "save.settings", *BackupFile = "save.backup",
                     *ProblemFile = "save.problem";

constexpr double WarningInterval = 10;  // seconds

bool isPresent(const fs::path& file) {
    std::error_code error;
    return fs::exists(file, error);
}

bool moveAsideIfPresent(const fs::path& file) { return !isPresent(file) || !moveAside(file).empty(); }

}  // namespace

SaveFiles::SaveFiles() : folder_(game().options.data) {
    if (!folder_.empty() && !open()) {
        reportError("The save", "the files in " + folder_.string() + " can't be used, so this run saves nothing");
        problem_ = SaveProblem::Unavailable;
        isTemporary_ = true;
        folder_.clear();  // what looks like a new player's save must not replace the real one later
    }
    if (folder_.empty()) {
        preferences_ = std::make_unique<Preferences>();
        settings_ = StoreSettings::random();
    }
    game().frameEnded.listen([this] { endFrame(); });
    MyDB::wasReset().listen([this] { nextBackup_ = 0; });  // the backup must not keep what the player has deleted
}

SaveFiles::~SaveFiles() {
    finishBackup();
    if (preferences_->flush()) startBackup();
    finishBackup();
}

// A kill between any two steps leaves files from which the next start reaches the same result.
bool SaveFiles::open() {
    std::string keyText, backupText, problemText;
    if (!readFile(folder_ / KeyFile, keyText) && isPresent(folder_ / KeyFile)) return false;
    readFile(folder_ / BackupFile, backupText);  // an unreadable backup counts as a damaged one
    const auto key = StoreSettings::parse(keyText);
    const auto backup = SaveBackup::parse(backupText);
    if (readFile(folder_ / ProblemFile, problemText))
        problem_ = problemText == "lost" ? SaveProblem::Lost : SaveProblem::Restored;
    removeUnfinishedWrites(folder_ / BackupFile);

    preferences_ = std::make_unique<Preferences>(folder_ / SaveFile);
    if (preferences_->unread()) return false;

    if (key && fits(*key, backup)) {
        settings_ = *key;
        // The player has brought in another save with its key file. The old backup is all that is left of theirs.
        if (backup && backup->settings != settings_) return moveAsideIfPresent(folder_ / BackupFile);
    } else if (backup && fits(backup->settings, backup)) {  // only the key file is damaged
        settings_ = backup->settings;
        if (!recordProblem(SaveProblem::Restored) || !writeKeyFile()) return false;
    } else if (isOfOldRelease()) {
        settings_ = StoreSettings::random();
        if (!writeKeyFile() || !preferences_->seal(settings_.serialise())) return false;
    } else if (!startOver(backup)) {
        return false;
    }
    if (backup) backedUpRevision_ = backup->revision;
    return true;
}

/// Returns whether the open save is undamaged, was written with these settings, and is no older than its backup.
bool SaveFiles::fits(const StoreSettings& settings, const std::optional<SaveBackup>& backup) {
    if (!preferences_->setAside().empty() || !preferences_->seal(settings.serialise())) return false;
    if (backup && backup->settings == settings) return preferences_->revision() >= backup->revision;
    // Any backup, even a damaged one, shows that the save has been written to.
    return preferences_->revision() > 0 || !isPresent(folder_ / BackupFile);
}

/// Old releases had neither a key file nor a backup, and only plain entries.
bool SaveFiles::isOfOldRelease() const {
    if (isPresent(folder_ / KeyFile) || isPresent(folder_ / BackupFile) || preferences_->revision() > 0) return false;
    bool isPlain = preferences_->setAside().empty() && !preferences_->empty();
    preferences_->each([&](const std::string& name, const std::string&) { isPlain &= !Cryptor::isHash(name); });
    return isPlain;
}

/// Replaces the save with the backup, or with an empty one. This is also how the very first start makes its files.
bool SaveFiles::startOver(const std::optional<SaveBackup>& backup) {
    const bool hasContent = !preferences_->empty() || preferences_->revision() > 0;
    const bool isFirstStart = !hasContent && preferences_->setAside().empty() && !isPresent(folder_ / BackupFile);
    if (!isFirstStart && !recordProblem(backup ? SaveProblem::Restored : SaveProblem::Lost)) return false;

    preferences_.reset();
    std::error_code error;
    if (hasContent ? !moveAsideIfPresent(folder_ / SaveFile) : !fs::remove(folder_ / SaveFile, error)) return false;
    if (!backup && !moveAsideIfPresent(folder_ / BackupFile)) return false;
    settings_ = backup ? backup->settings : StoreSettings::random();
    if (!writeKeyFile()) return false;

    preferences_ = std::make_unique<Preferences>(folder_ / SaveFile);
    if (!preferences_->seal(settings_.serialise(), backup ? backup->revision : 0)) return false;
    if (backup)
        for (const auto& [name, value] : backup->entries) preferences_->set(name, value);
    return preferences_->flush();
}

/// A key file with other contents is kept, since a save that was moved aside may need it.
bool SaveFiles::writeKeyFile() {
    std::string old;
    if (readFile(folder_ / KeyFile, old) && StoreSettings::parse(old) == settings_) return true;
    return moveAsideIfPresent(folder_ / KeyFile) && writeFile(folder_ / KeyFile, settings_.serialise(), true);
}

bool SaveFiles::recordProblem(SaveProblem problem) {
    const bool lost = problem == SaveProblem::Lost;
    reportError("The save", std::string("it is damaged, and ") +
                                (lost ? "there is no usable backup" : "the backup is used") +
                                "; the damaged files stay in " + folder_.string());
    problem_ = problem;
    return writeFile(folder_ / ProblemFile, lost ? "lost" : "restored");
}

void SaveFiles::continueFrom(const SaveBackup& backup) {
    settings_ = backup.settings;
    for (const auto& [name, value] : backup.entries) preferences_->set(name, value);
}

void SaveFiles::acknowledgeProblem() {
    problem_ = SaveProblem::None;
    std::error_code error;
    if (!folder_.empty()) fs::remove(folder_ / ProblemFile, error);
}

void SaveFiles::endFrame() {
    const double now = game().clock.realTime;
    if (now < nextFlush_) return;
    if (!preferences_->flush()) {
        if (nextFlush_ == 0) reportError("The save", "the disk refuses the changes; they are retried every second");
        nextFlush_ = now + 1;
        if (now >= nextWarning_) {
            nextWarning_ = now + WarningInterval;
            refused.raise();
        }
        return;
    }
    nextFlush_ = 0;
    flushed.raise();

    // A forked copy must not join the backup thread, which only its parent has.
    if (now < nextBackup_ || areWritesDiscarded()) return;
    if (runningBackup_.valid() && runningBackup_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    finishBackup();
    startBackup();
    if (runningBackup_.valid()) nextBackup_ = now + BackupInterval;
}

/// Call it only after a successful flush. It copies the values in memory, so damage on the disk can't reach the backup.
void SaveFiles::startBackup() {
    if (folder_.empty() || preferences_->revision() == backedUpRevision_) return;
    backup_.settings = settings_;
    backup_.revision = preferences_->revision();
    // Not on the thread pool: that drops waiting work when the game ends.
    runningBackup_ = std::async(std::launch::async, [this, applyChanges = preferences_->takeChanges()] {
        applyChanges(backup_.entries);
        return writeFile(folder_ / BackupFile, backup_.serialise(), true);
    });
}

void SaveFiles::finishBackup() {
    if (runningBackup_.valid() && runningBackup_.get()) backedUpRevision_ = backup_.revision;
}

}  // namespace vantorel
