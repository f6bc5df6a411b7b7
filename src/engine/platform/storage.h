// Local storage that survives a process being killed at any moment.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>

namespace engine {

/// A key-value store of strings. Reads never touch the disk, and each flush writes all changes or none.
class Preferences {
public:
    /// Opens or creates the file. A corrupt file is renamed to FILE.broken-N and replaced by an empty one.
    explicit Preferences(const std::filesystem::path& file);
    Preferences();   // in memory only
    ~Preferences();  // flushes

    const std::string* find(const std::string& key) const;  // the pointer is valid until the next change
    bool has(const std::string& key) const { return find(key); }
    bool empty() const;
    void set(const std::string& key, std::string value);
    void remove(const std::string& key);
    void clear();
    void each(const std::function<void(const std::string& key, const std::string& value)>&) const;

    /// Returns false when the disk refuses the write. The changes are kept, and the next flush retries them.
    bool flush();

    /// Makes each flush store a revision number and a checksum of all values and of `secret`. Returns false when the
    /// file already has a checksum that doesn't match: it is damaged, or was sealed with another secret.
    /// Call it before any change, and only for a file that one process writes at a time.
    bool seal(const std::string& secret, int64_t minimumRevision = 0);
    int64_t revision() const;  // counts the sealed flushes that changed something

    using Values = std::map<std::string, std::string>;
    /// Returns a function that applies the changes since the last call to a copy of the values. Any thread may run it.
    /// Only the first call copies all values. Call it right after a successful flush.
    std::function<void(Values&)> takeChanges();

    const std::filesystem::path& setAside() const;  // the new name of a corrupt file; empty when there was none
    bool unread() const;                            // the file exists, but the disk refuses to read it

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

/// Renames a damaged file to FILE.broken-N. Returns the new path, or an empty one when the disk refuses.
std::filesystem::path moveAside(const std::filesystem::path& file);

/// The user's XDG folders for an application.
struct Folders {
    std::filesystem::path data, cache;
    /// Creates them when they are missing. Other users of the computer can't read them.
    static Folders ofUser(const std::string& application);
};

/// Writes a temporary file and renames it, so that readers see either the old text or the new one.
bool writeFile(const std::filesystem::path&, const std::string& text, bool onlyForUser = false);
/// Deletes the temporary files that killed processes left while writing this file. Nobody may be writing it now.
void removeUnfinishedWrites(const std::filesystem::path&);
/// Returns false, and leaves `text` as it is, when the file can't be read to its end.
bool readFile(const std::filesystem::path&, std::string& text);
bool appendToFile(const std::filesystem::path&, const std::string& text);  // in a single write

/// From now on writeFile, appendToFile and Preferences::flush report success without writing. This is for a forked
/// process, which must not change its parent's files.
void discardAllWrites();
bool areWritesDiscarded();

}  // namespace engine
