// What is kept on the device: texts by key, safe against a process that is killed at any moment.
#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

namespace engine {

/// Texts by key. Reading never touches the disk; all changes since the last flush reach it together or not at all.
class Preferences {
public:
    /// Opens or creates the file. One that cannot be read is set aside as FILE.broken-N and told by `setAside`.
    explicit Preferences(const std::filesystem::path& file);
    Preferences();   // in memory only
    ~Preferences();  // flushes

    const std::string* find(const std::string& key) const;  // until the next change
    bool has(const std::string& key) const { return find(key); }
    void set(const std::string& key, std::string value);
    void remove(const std::string& key);
    void clear();
    void each(const std::function<void(const std::string& key, const std::string& value)>&) const;

    bool flush();  // false: the disk refused; the changes stay waiting and the next flush tries again
    const std::filesystem::path& setAside() const;
    bool unread() const;  // there is a file, but the disk doesn't give its content now

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

/// While it lives, no other process makes or sets aside files in this folder.
class FolderLock {
public:
    explicit FolderLock(const std::filesystem::path& folder);  // made when absent
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    int handle_;
};

/// Moves a file that cannot be read to FILE.broken-N, and answers that path; an empty one when the disk refuses.
std::filesystem::path moveAside(const std::filesystem::path& file);

/// The folders of this user, made when absent.
struct Folders {
    std::filesystem::path data, cache;
    static Folders ofUser(const std::string& application);  // XDG folders
};

/// Writes beside the file and renames, so that readers see the old text or the new one.
bool writeFile(const std::filesystem::path&, const std::string& text, bool onlyForUser = false);
bool readFile(const std::filesystem::path&, std::string& text);  // false: not to its end, and `text` stays

}  // namespace engine
