/*
 * Runs statements on one PostgreSQL connection through libpq's pipeline mode. A statement's text
 * is prepared at its first use and then called by the hash of that text, so a batch can mix
 * preparations and executions, and the results are read back in the order of sending. A failure
 * ends an open transaction before the exception leaves, while a failure to send drops the
 * connection itself. A commit sent by endReading() stays unanswered until the next statement or
 * script collects its result.
 */
#include "server/database.h"

#include <libpq-fe.h>
#include <poll.h>

#include <algorithm>
#include <charconv>
#include <utility>

#include "core/store/cryptor.h"
#include "engine/base/work_meter.h"

namespace vantorel {

namespace {

/// Returns whether the database would refuse the statement each time.
bool isRefusal(const PGresult* result) {
    // The first two characters of the code are its class: 22 is bad data, 23 a violated
    // constraint, 42 a syntax error or missing right, 54 an exceeded limit. Errors that libpq
    // reports itself, such as a lost connection, have no code, so they count as no refusal.
    const char* const code = PQresultErrorField(result, PG_DIAG_SQLSTATE);
    const std::string_view kind = code ? std::string_view(code).substr(0, 2) : "";
    return kind == "22" || kind == "23" || kind == "42" || kind == "54";
}

/// Returns libpq's message in one line.
std::string errorOf(const PGconn* connection) {
    std::string text = PQerrorMessage(connection);
    // For an empty message, npos + 1 wraps to 0, and erasing from there is harmless.
    text.erase(text.find_last_not_of('\n') + 1);
    std::erase(text, '\t');
    std::ranges::replace(text, '\n', ' ');
    return text;
}

}  // namespace

Rows::Rows(PGresult* result) : result_(result, PQclear) {}
int Rows::size() const { return PQntuples(result_.get()); }
bool Rows::isNull(int row, int column) const { return PQgetisnull(result_.get(), row, column); }
std::string_view Rows::text(int row, int column) const {
    return {PQgetvalue(result_.get(), row, column), size_t(PQgetlength(result_.get(), row, column))};
}
int64_t Rows::number(int row, int column) const {
    // A null arrives as empty text, from which from_chars reads nothing, so the result is 0.
    const std::string_view digits = text(row, column);
    int64_t number = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), number);
    return number;
}

Database::Database(const std::string& connection) {
    // Without these, a request to a host that has vanished would wait for minutes. The connection string may change
    // them.
    const char* const names[] = {"connect_timeout", "tcp_user_timeout", "dbname", nullptr};
    // The order matters: the final true makes libpq expand "dbname" as a whole connection string,
    // and later settings override earlier ones.
    const char* const values[] = {"5", "10000", connection.c_str(), nullptr};
    connection_.reset(PQconnectdbParams(names, values, true), PQfinish);
    if (!isConnected())
        throw DatabaseError((connection.empty() ? "no 'database' is named: " : "") + errorOf(connection_.get()));
    // By default, libpq would print the database's notices to stderr.
    PQsetNoticeProcessor(connection_.get(), [](void*, const char*) {}, nullptr);
    PQsetErrorVerbosity(connection_.get(), PQERRORS_TERSE);  // details may quote what players have stored
}

bool Database::isConnected() const { return PQstatus(connection_.get()) == CONNECTION_OK; }

bool Database::isStillConnected() {
    // The first call may read the database's reason, and the second then finds the end.
    return PQconsumeInput(connection_.get()) && PQconsumeInput(connection_.get()) && isConnected();
}

bool Database::isInTransaction() const {
    // While the COMMIT of endReading() is unanswered, libpq reports a busy connection. The flag
    // makes the transaction count as over, so nobody sends a ROLLBACK after it.
    return !isEndingReading_ && PQtransactionStatus(connection_.get()) != PQTRANS_IDLE;
}

void Database::endReading() {
    if (isInTransaction()) isEndingReading_ = PQsendQuery(connection_.get(), "COMMIT");
}

/// Waits for a result, and cancels the statement when somebody ends the thread's work.
pg_result* Database::nextResult(std::exception_ptr& ended) {
    constexpr int Interval = 50;  // milliseconds
    PGconn* const connection = connection_.get();
    // The wait is cut into short polls, because only count() can notice that the work should end,
    // and it does so by throwing. The exception is kept rather than passed on, since the pipeline
    // must still be read to its end. Once it is set, later calls skip the loop and just block in
    // PQgetResult() for what the cancelled database answers.
    while (!ended && PQisBusy(connection)) {
        pollfd answer{PQsocket(connection), POLLIN, 0};
        try {
            if (poll(&answer, 1, Interval) == 0) engine::WorkMeter::count(0);
        } catch (...) {
            ended = std::current_exception();
            const std::unique_ptr<PGcancel, decltype(&PQfreeCancel)> cancel(PQgetCancel(connection), PQfreeCancel);
            char error[256];
            PQcancel(cancel.get(), error, sizeof error);
        }
        if (answer.revents != 0 && !PQconsumeInput(connection)) break;
    }
    return PQgetResult(connection);
}

std::vector<Rows> Database::runTogether(const std::vector<Statement>& statements) {
    PGconn* const connection = connection_.get();
    const auto check = [&](bool sent) {
        if (sent) return;
        // The text must be fetched before the reset, which closes the connection that holds it.
        const std::string error = errorOf(connection);
        connection_.reset();
        throw DatabaseError(error);
    };
    // Pipeline mode can only begin on an idle connection, so the answer to the earlier COMMIT is
    // read first.
    if (std::exchange(isEndingReading_, false))
        while (PGresult* const result = PQgetResult(connection)) PQclear(result);
    check(PQenterPipelineMode(connection));
    std::vector<const std::string*> sent;  // the statement that is prepared, or null for one that runs
    for (const auto& [sql, values, binaryValue] : statements) {
        std::string& name = prepared_[sql];
        if (name.empty()) {
            name = Cryptor::Hash(sql);
            check(PQsendPrepare(connection, name.c_str(), sql.c_str(), 0, nullptr));
            sent.push_back(&sql);
        }
        std::vector<const char*> texts;
        std::vector<int> lengths, areBinary(values.size(), 0);
        for (const std::string& value : values) {
            texts.push_back(value.c_str());
            lengths.push_back(int(value.size()));
        }
        if (binaryValue) areBinary.at(*binaryValue) = 1;
        check(PQsendQueryPrepared(connection, name.c_str(), int(texts.size()), texts.data(), lengths.data(),
                                  areBinary.data(), 0));
        sent.push_back(nullptr);
    }
    // The database skips everything after a failed statement up to this point.
    check(PQpipelineSync(connection));

    std::vector<Rows> results;
    std::string failure;
    bool isRefused = false;
    std::exception_ptr ended;
    for (const std::string* preparedSql : sent) {
        Rows rows(nextResult(ended));
        const ExecStatusType status = PQresultStatus(rows.get());
        const bool succeeded = status == PGRES_TUPLES_OK || status == PGRES_COMMAND_OK;
        // Only the first failure tells the reason. The statements after it merely report that the
        // pipeline was aborted.
        if (!succeeded && failure.empty()) {
            failure = errorOf(connection);
            isRefused = isRefusal(rows.get());
        }
        // A preparation that failed or was skipped must be sent again next time. With two new
        // statements A and B, `sent` is A, null, B, null. If running A fails, B's preparation is
        // skipped and B is forgotten, but A stays prepared.
        if (!succeeded && preparedSql) prepared_.erase(*preparedSql);
        if (!preparedSql) results.push_back(std::move(rows));
        if (!isConnected()) throw DatabaseError(failure);
        PQgetResult(connection);  // the null that ends each result
    }
    PQclear(PQgetResult(connection));  // the answer to the sync
    PQexitPipelineMode(connection);
    if (!failure.empty()) {
        // This has to wait until pipeline mode has ended, because PQexec() isn't allowed in it.
        if (isInTransaction()) runScript("ROLLBACK");
        // After a cancellation, the caller gets the exception that ended the work, not the
        // database's message about it. If the statements finished before the cancellation reached
        // them, there is no failure, and their results are returned.
        if (ended) std::rethrow_exception(ended);
        throw DatabaseError(failure, isRefused);
    }
    return results;
}

void Database::runScript(const std::string& sql) {
    isEndingReading_ = false;  // PQexec waits for earlier statements
    const Rows result(PQexec(connection_.get(), sql.c_str()));
    const ExecStatusType status = PQresultStatus(result.get());
    if (status != PGRES_COMMAND_OK && status != PGRES_TUPLES_OK) throw DatabaseError(errorOf(connection_.get()));
}

std::string arrayOf(const std::vector<std::string>& values) {
    std::string array = "{";
    for (const std::string& value : values) {
        // Each value is quoted, so commas, braces, empty texts and the word NULL stay plain text.
        // The values a"b and c become {"a\"b","c"}.
        array += array.size() > 1 ? ",\"" : "\"";
        for (const char c : value) {
            if (c == '"' || c == '\\') array += '\\';
            array += c;
        }
        array += '"';
    }
    return array + "}";
}

std::string binaryArrayOf(const std::vector<std::string>& texts) {
    constexpr uint32_t Dimensions = 1, HasNull = 0, TypeOfText = 25, FirstIndex = 1;
    std::string array;
    const auto add = [&](uint32_t number) {
        // Sends the highest byte first, as PostgreSQL's binary format wants: 300 becomes the bytes
        // 0, 0, 1, 44.
        for (int shift = 24; shift >= 0; shift -= 8) array += char(number >> shift);
    };
    // This header takes 20 bytes, and each text follows its own length. A list with just "ab" has
    // 20 + 4 + 2 = 26 bytes, many of them zero, so the value depends on the length that
    // runTogether() passes along.
    for (const uint32_t number : {Dimensions, HasNull, TypeOfText, uint32_t(texts.size()), FirstIndex}) add(number);
    for (const std::string& text : texts) {
        add(uint32_t(text.size()));
        array += text;
    }
    return array;
}

std::string sqlText(std::string_view text) {
    std::string result = "'";
    // Doubles each single quote: it's becomes 'it''s'.
    for (const char c : text) result.append(c == '\'' ? 2 : 1, c);
    return result + "'";
}

}  // namespace vantorel
