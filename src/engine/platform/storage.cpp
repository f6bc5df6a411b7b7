#include "engine/platform/storage.h"

#include <fcntl.h>
#include <pwd.h>
#include <sqlite3.h>
#include <sys/file.h>
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>
#include <set>
#include <string_view>
#include <system_error>
#include <utility>

namespace engine {

namespace fs = std::filesystem;

namespace {

struct CloseDatabase {
    void operator()(sqlite3* database) const { sqlite3_close(database); }
};
struct EndStatement {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Database = std::unique_ptr<sqlite3, CloseDatabase>;
using Statement = std::unique_ptr<sqlite3_stmt, EndStatement>;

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

bool run(const Database& database, const char* sql) {
    return sqlite3_exec(database.get(), sql, nullptr, nullptr, nullptr) == SQLITE_OK;
}

/// Runs a statement that gives no rows, with these texts for its question marks.
template <class... Texts>
bool run(const Statement& statement, const Texts&... texts) {
    int place = 0;
    (sqlite3_bind_text64(statement.get(), ++place, texts.data(), texts.size(), SQLITE_STATIC, SQLITE_UTF8), ...);
    sqlite3_step(statement.get());
    return sqlite3_reset(statement.get()) == SQLITE_OK;
}

Statement prepare(const Database& database, const char* sql) {
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(database.get(), sql, -1, &statement, nullptr);
    return Statement(statement);
}

std::string column(const Statement& statement, int place) {
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(statement.get(), place));
    return bytes ? std::string(bytes, static_cast<size_t>(sqlite3_column_bytes(statement.get(), place))) : "";
}

Database open(const std::string& name, int flags) {
    sqlite3* database = nullptr;
    sqlite3_open_v2(name.c_str(), &database, flags | SQLITE_OPEN_NOMUTEX, nullptr);
    return Database(database);
}

/// Opens a file where not even the files that belong to a common use of it can be made.
Database openUnchanging(const fs::path& file) {
    std::string address = "file:";
    for (const char letter : file.string()) {
        address += letter == '%' ? "%25" : letter == '?' ? "%3f" : letter == '#' ? "%23" : std::string(1, letter);
    }
    return open(address + "?immutable=1", SQLITE_OPEN_READONLY | SQLITE_OPEN_URI);
}

/// The bytes of a database without values. Put in place as a whole, a file is never seen half made.
std::string emptyDatabase() {
    const Database database = open(":memory:", SQLITE_OPEN_READWRITE);
    run(database, "CREATE TABLE preferences (key TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID");
    sqlite3_int64 size = 0;
    unsigned char* bytes = sqlite3_serialize(database.get(), "main", &size, 0);
    if (!bytes) return {};
    std::string text(reinterpret_cast<const char*>(bytes), static_cast<size_t>(size));
    sqlite3_free(bytes);
    // The file format's two version numbers: from the start a database with a log of changes, which saves converting
    // it.
    text[18] = text[19] = 2;
    return text;
}

}  // namespace

FolderLock::FolderLock(const fs::path& folder) {
    std::error_code error;
    fs::create_directories(folder, error);
    handle_ = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    flock(handle_, LOCK_EX);
}

FolderLock::~FolderLock() { ::close(handle_); }

fs::path moveAside(const fs::path& file) {
    for (int number = 1;; number++) {
        const std::string target = file.string() + ".broken-" + std::to_string(number);
        std::error_code error;
        if (fs::exists(target, error) || fs::exists(target + "-wal", error)) continue;
        // A database's log of newest changes goes too: it must never be applied to the next database.
        fs::remove(file.string() + "-shm", error);
        fs::rename(file.string() + "-wal", target + "-wal", error);
        fs::rename(file, target, error);
        return error ? fs::path() : fs::path(target);
    }
}

struct Preferences::Inside {
    enum class Opened { Well, Broken, Refused };

    fs::path file;  // empty: in memory only
    fs::path setAside;
    Database database;  // none while the disk refuses it
    bool unread = false;
    std::map<std::string, std::string> values;
    std::set<std::string> changed;  // since the last flush
    bool cleared = false;           // before those changes

    bool open();
    Opened tryToOpen();
    int load(const Database&);  // a result code of SQLite
    bool write();
};

bool Preferences::Inside::open() {
    const FolderLock lock(file.parent_path());
    Opened opened = tryToOpen();
    if (opened == Opened::Broken) {
        setAside = moveAside(file);
        opened = setAside.empty() ? Opened::Refused : tryToOpen();
    }
    return opened == Opened::Well;
}

Preferences::Inside::Opened Preferences::Inside::tryToOpen() {
    std::error_code error;
    if (!fs::exists(file, error) && !writeFile(file, emptyDatabase(), true)) return Opened::Refused;
    if (fs::is_regular_file(file, error) && fs::file_size(file, error) == 0) return Opened::Broken;

    Database candidate = engine::open(file, SQLITE_OPEN_READWRITE);
    sqlite3_busy_timeout(candidate.get(), 1000);
    switch (load(candidate)) {
        case SQLITE_OK:
            // With a log of changes a killed process loses nothing, and no flush waits for the disk; a power failure
            // may cost the newest flushes but leaves the file whole. The log is worked into the file, which does wait,
            // here and at the end, and between them only when it has grown long.
            if (!run(candidate,
                     "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;"
                     "PRAGMA wal_autocheckpoint = 10000; PRAGMA wal_checkpoint")) {
                return Opened::Refused;
            }
            database = std::move(candidate);
            unread = false;
            return Opened::Well;
        case SQLITE_NOTADB:
        case SQLITE_CORRUPT:
        case SQLITE_ERROR:  // the database of another program
            return Opened::Broken;
        default:
            // A full or read-only disk still shows what it holds.
            unread = load(openUnchanging(file)) != SQLITE_OK;
            return Opened::Refused;
    }
}

int Preferences::Inside::load(const Database& from) {
    // Some damage shows only when something is written, which would then be refused for ever.
    const Statement check = prepare(from, "PRAGMA quick_check(1)");
    if (sqlite3_step(check.get()) == SQLITE_ROW && column(check, 0) != "ok") return SQLITE_CORRUPT;

    std::map<std::string, std::string> loaded;
    const Statement rows = prepare(from, "SELECT key, value FROM preferences");
    while (sqlite3_step(rows.get()) == SQLITE_ROW) loaded.insert_or_assign(column(rows, 0), column(rows, 1));
    if (const int result = sqlite3_errcode(from.get()); result != SQLITE_DONE) return result;

    // Changes that still wait are newer than the file.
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
    return SQLITE_OK;
}

bool Preferences::Inside::write() {
    const Statement put = prepare(database, "INSERT OR REPLACE INTO preferences VALUES (?, ?)");
    const Statement drop = prepare(database, "DELETE FROM preferences WHERE key = ?");
    if (cleared && !run(database, "DELETE FROM preferences")) return false;
    for (const std::string& key : changed) {
        const auto value = values.find(key);
        if (!(value == values.end() ? run(drop, key) : run(put, key, value->second))) return false;
    }
    return true;
}

Preferences::Preferences() : inside_(std::make_unique<Inside>()) {}

Preferences::Preferences(const fs::path& file) : Preferences() {
    inside_->file = fs::absolute(file);
    inside_->open();
}

Preferences::~Preferences() { flush(); }

const std::string* Preferences::find(const std::string& key) const {
    const auto value = inside_->values.find(key);
    return value == inside_->values.end() ? nullptr : &value->second;
}

void Preferences::set(const std::string& key, std::string value) {
    const std::string* old = find(key);
    if (old && *old == value) return;
    inside_->values.insert_or_assign(key, std::move(value));
    inside_->changed.insert(key);
}

void Preferences::remove(const std::string& key) {
    if (inside_->values.erase(key)) inside_->changed.insert(key);
}

void Preferences::clear() {
    inside_->values.clear();
    inside_->changed.clear();
    inside_->cleared = true;
}

void Preferences::each(const std::function<void(const std::string&, const std::string&)>& visit) const {
    for (const auto& [key, value] : inside_->values) visit(key, value);
}

bool Preferences::flush() {
    Inside& inside = *inside_;
    if (!inside.file.empty() && (inside.cleared || !inside.changed.empty())) {
        if (!inside.database && !inside.open()) return false;
        if (!run(inside.database, "BEGIN IMMEDIATE")) return false;
        if (!inside.write() || !run(inside.database, "COMMIT")) {
            run(inside.database, "ROLLBACK");
            return false;
        }
    }
    inside.changed.clear();
    inside.cleared = false;
    return true;
}

const fs::path& Preferences::setAside() const { return inside_->setAside; }
bool Preferences::unread() const { return inside_->unread; }

Folders Folders::ofUser(const std::string& application) {
    const char* home = std::getenv("HOME");
    if (!home || !*home) {
        const passwd* user = getpwuid(getuid());
        home = user ? user->pw_dir : "/";
    }
    const auto folder = [&](const char* variable, const char* usual) {
        const char* set = std::getenv(variable);
        const fs::path base = set && fs::path(set).is_absolute() ? fs::path(set) : fs::path(home) / usual;
        std::error_code error;  // a folder that cannot be made shows when something is written there
        fs::create_directories(base / application, error);
        return base / application;
    };
    return {folder("XDG_DATA_HOME", ".local/share"), folder("XDG_CACHE_HOME", ".cache")};
}

bool writeFile(const fs::path& file, const std::string& text, bool onlyForUser) {
    static std::atomic<int> count = 0;
    const std::string beside = file.string() + "." + std::to_string(getpid()) + "-" + std::to_string(count++) + ".new";

    std::error_code error;
    if (file.has_parent_path()) fs::create_directories(file.parent_path(), error);
    FileHandle handle(::open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, onlyForUser ? 0600 : 0666));
    if (handle.get() < 0) return false;

    bool written = true;
    for (std::string_view rest = text; written && !rest.empty();) {
        const ssize_t count_written = ::write(handle.get(), rest.data(), rest.size());
        written = count_written > 0;
        if (written) rest.remove_prefix(static_cast<size_t>(count_written));
    }
    // Without reaching the disk first, a power failure could leave an empty file under the new name.
    written = written && fsync(handle.get()) == 0;
    if (handle.close() && written && std::rename(beside.c_str(), file.c_str()) == 0) return true;
    std::remove(beside.c_str());
    return false;
}

bool readFile(const fs::path& file, std::string& text) {
    std::ifstream stream(file, std::ios::binary);
    std::string read;
    char part[1 << 16];
    while (stream.read(part, sizeof part), stream.gcount() > 0) read.append(part, static_cast<size_t>(stream.gcount()));
    if (!stream.eof()) return false;
    text = std::move(read);
    return true;
}

}  // namespace engine
