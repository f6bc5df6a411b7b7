#include "engine/platform/storage.h"

#include <fcntl.h>
#include <pwd.h>
#include <sqlite3.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>
#include <optional>
#include <set>
#include <string_view>
#include <system_error>
#include <utility>
#include <vector>

#include "engine/platform/user_folder.h"

namespace engine {

namespace fs = std::filesystem;

namespace {

std::atomic<bool> writesDiscarded = false;

struct CloseDatabase {
    void operator()(sqlite3* database) const { sqlite3_close(database); }
};
struct FinalizeStatement {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Database = std::unique_ptr<sqlite3, CloseDatabase>;
using Statement = std::unique_ptr<sqlite3_stmt, FinalizeStatement>;

class FileHandle {
public:
    explicit FileHandle(int handle) : handle_(handle) {}
    FileHandle(const FileHandle&) = delete;
    FileHandle& operator=(const FileHandle&) = delete;
    ~FileHandle() { close(); }

    int get() const { return handle_; }
    bool close() { return handle_ >= 0 && ::close(std::exchange(handle_, -1)) == 0; }

private:
    int handle_;
};

/// While it exists, no other process creates or renames a database in this folder.
class FolderLock {
public:
    explicit FolderLock(const fs::path& folder) : handle_(openFolder(folder)) { flock(handle_.get(), LOCK_EX); }

private:
    static int openFolder(const fs::path& folder) {
        std::error_code error;
        fs::create_directories(folder, error);
        return ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    }
    FileHandle handle_;
};

/// 64-bit FNV-1a. Checksums are stored in files, so unlike std::hash this must never change.
uint64_t hashOf(std::string_view text, uint64_t hash = 0xcbf29ce484222325) {
    for (const unsigned char byte : text) hash = (hash ^ byte) * 0x100000001b3;
    return hash;
}
uint64_t hashOf(const std::string& key, const std::string& value) { return hashOf(value, hashOf(key) + key.size()); }

bool run(const Database& database, const char* sql) {
    return sqlite3_exec(database.get(), sql, nullptr, nullptr, nullptr) == SQLITE_OK;
}

/// Binds the texts to the parameters of a statement that returns no rows, and runs it.
template <class... Texts>
bool run(const Statement& statement, const Texts&... texts) {
    int index = 0;
    (sqlite3_bind_text64(statement.get(), ++index, texts.data(), texts.size(), SQLITE_STATIC, SQLITE_UTF8), ...);
    sqlite3_step(statement.get());
    return sqlite3_reset(statement.get()) == SQLITE_OK;
}

Statement prepare(const Database& database, const char* sql) {
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(database.get(), sql, -1, &statement, nullptr);
    return Statement(statement);
}

std::string column(const Statement& statement, int index) {
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(statement.get(), index));
    return bytes ? std::string(bytes, static_cast<size_t>(sqlite3_column_bytes(statement.get(), index))) : "";
}

Database open(const std::string& name, int flags) {
    sqlite3* database = nullptr;
    sqlite3_open_v2(name.c_str(), &database, flags | SQLITE_OPEN_NOMUTEX, nullptr);
    return Database(database);
}

/// Opens a database read-only, on a disk where SQLite can't create its -wal and -shm files.
Database openImmutable(const fs::path& file) {
    std::string address = "file:";
    for (const char letter : file.string()) {
        address += letter == '%' ? "%25" : letter == '?' ? "%3f" : letter == '#' ? "%23" : std::string(1, letter);
    }
    return open(address + "?immutable=1", SQLITE_OPEN_READONLY | SQLITE_OPEN_URI);
}

/// Returns the bytes of an empty database. Writing them with writeFile() means that no half-created file is ever seen.
std::string emptyDatabase() {
    const Database database = open(":memory:", SQLITE_OPEN_READWRITE);
    run(database, "CREATE TABLE preferences (key TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID");
    sqlite3_int64 size = 0;
    unsigned char* bytes = sqlite3_serialize(database.get(), "main", &size, 0);
    if (!bytes) return {};
    std::string text(reinterpret_cast<const char*>(bytes), static_cast<size_t>(size));
    sqlite3_free(bytes);
    // These two version bytes select write-ahead logging, which saves converting the file when it is opened.
    text[18] = text[19] = 2;
    return text;
}

}  // namespace

fs::path moveAside(const fs::path& file) {
    for (int number = 1;; number++) {
        const std::string target = file.string() + ".broken-" + std::to_string(number);
        std::error_code error;
        if (fs::exists(target, error) || fs::exists(target + "-wal", error)) continue;
        // The write-ahead log moves too, because it must never be applied to the next database.
        fs::remove(file.string() + "-shm", error);
        fs::rename(file.string() + "-wal", target + "-wal", error);
        fs::rename(file, target, error);
        return error ? fs::path() : fs::path(target);
    }
}

struct Preferences::Impl {
    enum class Opened { Ok, Broken, Refused };

    fs::path file;  // empty: in memory only
    fs::path setAside;
    Database database;  // null while the disk refuses the file
    bool unread = false;
    std::map<std::string, std::string> values;
    std::set<std::string> changed;  // since the last flush
    bool cleared = false;           // clear() was called before those changes

    std::optional<std::set<std::string>> untaken;  // keys flushed since takeChanges(); nothing stands for all keys
    uint64_t sum = 0;                              // of the hashes of all values, updated at each change
    std::optional<std::string> secret;             // set by seal()
    std::string storedChecksum;                    // as loaded; empty when the file has none
    int64_t revision = 0;

    std::string checksum(const std::string& withSecret, int64_t atRevision) const {
        return std::to_string(sum + hashOf(withSecret, std::to_string(atRevision)));
    }
    bool open();
    Opened tryToOpen();
    int load(const Database&);  // returns an SQLite result code
    bool write();
};

bool Preferences::Impl::open() {
    const FolderLock lock(file.parent_path());
    Opened opened = tryToOpen();
    if (opened == Opened::Broken) {
        setAside = moveAside(file);
        opened = setAside.empty() ? Opened::Refused : tryToOpen();
    }
    return opened == Opened::Ok;
}

Preferences::Impl::Opened Preferences::Impl::tryToOpen() {
    std::error_code error;
    if (!fs::exists(file, error) && !writeFile(file, emptyDatabase(), true)) return Opened::Refused;
    if (fs::is_regular_file(file, error) && fs::file_size(file, error) == 0) return Opened::Broken;

    Database candidate = engine::open(file, SQLITE_OPEN_READWRITE);
    sqlite3_busy_timeout(candidate.get(), 1000);
    switch (load(candidate)) {
        case SQLITE_OK:
            // SQLite treats a file with a damaged version number as read-only.
            if (sqlite3_db_readonly(candidate.get(), "main") == 1 && access(file.c_str(), W_OK) == 0)
                return Opened::Broken;
            // With write-ahead logging a killed process loses nothing, and no flush waits for the disk. A power failure
            // may lose the newest flushes but leaves the file intact. Checkpoints do wait for the disk, so they run
            // only here, on closing, and when the log has grown long. Deleted values must not stay readable in the
            // file.
            if (!run(candidate,
                     "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA secure_delete = ON;"
                     "PRAGMA wal_autocheckpoint = 10000; PRAGMA wal_checkpoint(TRUNCATE)")) {
                return Opened::Refused;
            }
            database = std::move(candidate);
            unread = false;
            return Opened::Ok;
        case SQLITE_NOTADB:
        case SQLITE_CORRUPT:
        case SQLITE_ERROR:  // the database of another program
            return Opened::Broken;
        default:
            // A full or read-only disk can still be read.
            unread = load(openImmutable(file)) != SQLITE_OK;
            return Opened::Refused;
    }
}

int Preferences::Impl::load(const Database& from) {
    // Without this check, some damage would only show as writes that fail for ever.
    const Statement check = prepare(from, "PRAGMA quick_check(1)");
    if (sqlite3_step(check.get()) == SQLITE_ROW && column(check, 0) != "ok") return SQLITE_CORRUPT;

    std::map<std::string, std::string> loaded;
    const Statement rows = prepare(from, "SELECT key, value FROM preferences");
    while (sqlite3_step(rows.get()) == SQLITE_ROW) loaded.insert_or_assign(column(rows, 0), column(rows, 1));
    if (const int result = sqlite3_errcode(from.get()); result != SQLITE_DONE) return result;

    // Changes that have not been flushed are newer than the file.
    if (cleared) loaded.clear();
    for (const std::string& key : changed) {
        const auto value = values.find(key);
        if (value == values.end()) {
            loaded.erase(key);
        } else {
            loaded.insert_or_assign(key, value->second);
        }
    }
    values = std::move(loaded);
    sum = 0;
    for (const auto& [key, value] : values) sum += hashOf(key, value);

    const Statement seal = prepare(from, "SELECT revision, checksum FROM seal");  // null without that table
    if (seal && sqlite3_step(seal.get()) == SQLITE_ROW) {
        revision = sqlite3_column_int64(seal.get(), 0);
        storedChecksum = column(seal, 1);
    }
    return SQLITE_OK;
}

bool Preferences::Impl::write() {
    const Statement put = prepare(database, "INSERT OR REPLACE INTO preferences VALUES (?, ?)");
    const Statement drop = prepare(database, "DELETE FROM preferences WHERE key = ?");
    if (cleared && !run(database, "DELETE FROM preferences")) return false;
    for (const std::string& key : changed) {
        const auto value = values.find(key);
        if (!(value == values.end() ? run(drop, key) : run(put, key, value->second))) return false;
    }
    return !secret ||
           (run(database, "CREATE TABLE IF NOT EXISTS seal (revision INTEGER, checksum TEXT)") &&
            run(prepare(database, "INSERT OR REPLACE INTO seal (rowid, revision, checksum) VALUES (1, ?, ?)"),
                std::to_string(revision + 1), checksum(*secret, revision + 1)));
}

Preferences::Preferences() : impl_(std::make_unique<Impl>()) {}

Preferences::Preferences(const fs::path& file) : Preferences() {
    impl_->file = fs::absolute(file);
    impl_->open();
}

Preferences::~Preferences() { flush(); }

const std::string* Preferences::find(const std::string& key) const {
    const auto value = impl_->values.find(key);
    return value == impl_->values.end() ? nullptr : &value->second;
}

void Preferences::set(const std::string& key, std::string value) {
    const std::string* old = find(key);
    if (old && *old == value) return;
    impl_->sum += hashOf(key, value) - (old ? hashOf(key, *old) : 0);
    impl_->values.insert_or_assign(key, std::move(value));
    impl_->changed.insert(key);
}

void Preferences::remove(const std::string& key) {
    const std::string* old = find(key);
    if (!old) return;
    impl_->sum -= hashOf(key, *old);
    impl_->changed.insert(key);
    impl_->values.erase(key);
}

void Preferences::clear() {
    impl_->values.clear();
    impl_->sum = 0;
    impl_->changed.clear();
    impl_->cleared = true;
}

void Preferences::each(const std::function<void(const std::string&, const std::string&)>& visit) const {
    for (const auto& [key, value] : impl_->values) visit(key, value);
}

bool Preferences::flush() {
    Impl& impl = *impl_;
    if (!writesDiscarded && !impl.file.empty() && (impl.cleared || !impl.changed.empty())) {
        if (!impl.database && !impl.open()) return false;
        if (!run(impl.database, "BEGIN IMMEDIATE")) return false;
        if (!impl.write() || !run(impl.database, "COMMIT")) {
            run(impl.database, "ROLLBACK");
            return false;
        }
        if (impl.secret) impl.revision++;
        // Otherwise the deleted values would stay readable in the log until the game closes.
        if (impl.cleared) run(impl.database, "PRAGMA wal_checkpoint(TRUNCATE)");
    }
    if (impl.cleared) impl.untaken.reset();
    if (impl.untaken) impl.untaken->merge(impl.changed);
    impl.changed.clear();
    impl.cleared = false;
    return true;
}

bool Preferences::seal(const std::string& secret, int64_t minimumRevision) {
    Impl& impl = *impl_;
    if ((impl.revision != 0 || !impl.storedChecksum.empty()) &&
        impl.storedChecksum != impl.checksum(secret, impl.revision))
        return false;
    impl.secret = secret;
    impl.revision = std::max(impl.revision, minimumRevision);
    return true;
}

std::function<void(Preferences::Values&)> Preferences::takeChanges() {
    const auto keys = std::exchange(impl_->untaken, std::set<std::string>());
    if (!keys) return [all = impl_->values](Values& copy) { copy = all; };

    std::vector<std::pair<std::string, std::optional<std::string>>> changes;
    for (const std::string& key : *keys) changes.emplace_back(key, has(key) ? std::optional(*find(key)) : std::nullopt);
    return [changes = std::move(changes)](Values& copy) {
        for (const auto& [key, value] : changes) {
            if (value) {
                copy.insert_or_assign(key, *value);
            } else {
                copy.erase(key);
            }
        }
    };
}

int64_t Preferences::revision() const { return impl_->revision; }
bool Preferences::empty() const { return impl_->values.empty(); }
const fs::path& Preferences::setAside() const { return impl_->setAside; }
bool Preferences::unread() const { return impl_->unread; }

fs::path userFolder(const char* variable, const char* usual) {
    const char* set = std::getenv(variable);
    if (set && fs::path(set).is_absolute()) return set;
    const char* home = std::getenv("HOME");
    if (!home || !*home) {
        const passwd* user = getpwuid(getuid());
        home = user ? user->pw_dir : "/";
    }
    return fs::path(home) / usual;
}

Folders Folders::ofUser(const std::string& application) {
    const auto folder = [&](const fs::path& base) {
        std::error_code error;  // a failure is reported later, when a write to the folder fails
        fs::create_directories(base / application, error);
        fs::permissions(base / application, fs::perms::owner_all, error);
        return base / application;
    };
    return {folder(userFolder("XDG_DATA_HOME", ".local/share")), folder(userFolder("XDG_CACHE_HOME", ".cache"))};
}

void discardAllWrites() { writesDiscarded = true; }
bool areWritesDiscarded() { return writesDiscarded; }

bool writeFile(const fs::path& file, const std::string& text, bool onlyForUser) {
    if (writesDiscarded) return true;
    static std::atomic<int> count = 0;
    const std::string temporary =
        file.string() + "." + std::to_string(getpid()) + "-" + std::to_string(count++) + ".new";

    std::error_code error;
    if (file.has_parent_path()) fs::create_directories(file.parent_path(), error);
    FileHandle handle(::open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, onlyForUser ? 0600 : 0666));
    if (handle.get() < 0) return false;

    bool written = true;
    for (std::string_view rest = text; written && !rest.empty();) {
        const ssize_t bytesWritten = ::write(handle.get(), rest.data(), rest.size());
        written = bytesWritten > 0;
        if (written) rest.remove_prefix(static_cast<size_t>(bytesWritten));
    }
    // Without the fsync, a power failure could leave an empty file under the new name.
    written = written && fsync(handle.get()) == 0;
    if (handle.close() && written && std::rename(temporary.c_str(), file.c_str()) == 0) return true;
    std::remove(temporary.c_str());
    return false;
}

void removeUnfinishedWrites(const fs::path& file) {
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(file.parent_path(), error)) {
        const std::string name = entry.path().filename();
        if (name.starts_with(file.filename().string() + ".") && name.ends_with(".new")) fs::remove(entry, error);
    }
}

bool appendToFile(const fs::path& file, const std::string& text) {
    if (writesDiscarded) return true;
    const FileHandle handle(::open(file.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0666));
    return ::write(handle.get(), text.data(), text.size()) == ssize_t(text.size());
}

bool readFile(const fs::path& file, std::string& text) {
    std::ifstream stream(file, std::ios::binary);
    std::string read;
    char buffer[1 << 16];
    while (stream.read(buffer, sizeof buffer), stream.gcount() > 0)
        read.append(buffer, static_cast<size_t>(stream.gcount()));
    if (!stream.eof()) return false;
    text = std::move(read);
    return true;
}

}  // namespace engine
