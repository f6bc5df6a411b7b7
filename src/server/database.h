// A connection to PostgreSQL:
//
//     Database database("host=/run/postgresql dbname=vantorel");
//     const Rows rows = database.run({"SELECT body FROM documents WHERE id = $1", {id}});
//
// Values are always parameters. Never build a statement from them.
#pragma once
#include <cstdint>
#include <exception>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

struct pg_conn;
struct pg_result;

namespace vantorel {

/// The connection is lost, or the database refused a statement. The transaction is over in both cases, but one that was
/// being committed may have succeeded.
struct DatabaseError : std::runtime_error {
    explicit DatabaseError(const std::string& text, bool refused = false)
        : std::runtime_error(text), isRefusal(refused) {}
    bool isRefusal;  // the same statement would fail again, because of its values or for a lack of rights
};

/// The result of a statement.
class Rows {
public:
    explicit Rows(pg_result*);
    int size() const;
    bool isNull(int row, int column) const;
    std::string_view text(int row, int column) const;  // valid as long as the Rows
    int64_t number(int row, int column) const;
    const pg_result* get() const { return result_.get(); }

private:
    std::shared_ptr<pg_result> result_;
};

/// One thread at a time uses it.
class Database {
public:
    struct Statement {
        std::string sql;                         // prepared at its first use, so it should be one of a few
        std::vector<std::string> values;         // in PostgreSQL's text format, without zero characters
        std::optional<size_t> binaryValue = {};  // the index of one that is a binaryArrayOf()
    };

    explicit Database(const std::string& connection);  // a libpq connection string

    /// Runs the statements in one round trip. If one fails, the later ones don't run. When the thread's WorkMeter ends
    /// the work meanwhile, the database stops too.
    std::vector<Rows> runTogether(const std::vector<Statement>&);
    Rows run(const Statement& statement) { return runTogether({statement}).front(); }
    /// Runs a text with several statements that have no values.
    void runScript(const std::string& sql);
    /// Ends a transaction that has only read. The next statement waits for the database, and not this one.
    void endReading();

    /// False after a lost connection. Create another Database then.
    bool isConnected() const;
    /// Also notices when the database has ended the connection since the last statement.
    bool isStillConnected();
    bool isInTransaction() const;

private:
    pg_result* nextResult(std::exception_ptr& ended);

    std::shared_ptr<pg_conn> connection_;
    std::unordered_map<std::string, std::string> prepared_;  // the names of the statements, by their texts
    bool isEndingReading_ = false;
};

/// Formats a list as a value for a parameter like "$1::text[]".
std::string arrayOf(const std::vector<std::string>&);
/// Formats a list of at least one text for a parameter like "$1::text[]" that is the statement's `binaryValue`. The
/// database reads long texts three times as fast in this format.
std::string binaryArrayOf(const std::vector<std::string>&);
/// Quotes a name or a constant for a statement that is built once. Values of players are parameters instead.
std::string sqlText(std::string_view);

}  // namespace vantorel
