/*
 * Takes a database through numbered SQL scripts and then matches its indexes to the list from
 * documentIndexes(). The scripts are recorded by number, so a finished one doesn't run again,
 * while the indexes are compared by name on each call. migrate() holds an advisory lock
 * throughout, so a second process waits and then finds the work done. The order matters: the check
 * of transaction ids reads tables that the scripts create, and the column "keys" is filled before
 * the indexes are built.
 */
#include "server/migrations.h"

#include <unistd.h>

#include <algorithm>
#include <map>
#include <set>

#include "core/store/cryptor.h"
#include "engine/base/guard.h"
#include "records/documents/messages.h"
#include "server/indexed_query.h"

namespace vantorel {

namespace {

/// The first is number 1. Never change one that a database may have run: add another.
const char* const Migrations[] = {
    R"(
    CREATE TABLE documents (
        collection text COLLATE "C" NOT NULL,
        id text COLLATE "C" NOT NULL,
        version bigint NOT NULL,  -- the transaction that wrote it
        keys jsonb NOT NULL,      -- the fields that the collection's indexes name
        body text NOT NULL,       -- all fields; jsonb would refuse zero characters and change some numbers
        PRIMARY KEY (collection, id));
    CREATE TABLE indexed_fields (collection text PRIMARY KEY, fields text NOT NULL);  -- what "keys" holds

    CREATE TABLE commits (
        transaction xid8 NOT NULL DEFAULT pg_current_xact_id(),
        paths text[] NOT NULL,
        at timestamptz NOT NULL DEFAULT now());
    CREATE INDEX ON commits (transaction);

    CREATE TABLE receipts (  -- the answer to the last commit of each run of the game
        device text,
        run text,
        number bigint NOT NULL,
        error text NOT NULL,
        explanation text NOT NULL,
        at timestamptz NOT NULL DEFAULT now(),
        PRIMARY KEY (device, run));
    CREATE TABLE sign_ins (
        device text,
        platform text,
        account text NOT NULL,
        at timestamptz NOT NULL DEFAULT now(),
        PRIMARY KEY (device, platform));
    )",
    R"(
    -- Who has created the document: keyOf(CommitRequest::creator()). Null for operators' documents.
    ALTER TABLE documents ADD COLUMN creator bigint;
    CREATE INDEX documents_of_creator ON documents (creator) WHERE creator IS NOT NULL;
    )",
    R"(
    -- What goes with a player's save: the messages in all chats, and the sign-ins on all devices.
    CREATE INDEX messages_of_sender ON documents (id) WHERE collection LIKE '%/Messages';
    CREATE INDEX sign_ins_of_account ON sign_ins (account);
    )",
    R"(
    -- No game has written these, and they can keep the player from reading and deleting the save. See save_access.cpp.
    DELETE FROM documents
        WHERE collection LIKE 'SaveUserDataRoot/%' AND id <> 'GlobalData' AND octet_length(body) > 10000;
    )"};

/// While it exists, no other process migrates this database.
class MigrationLock {
public:
    /// It asks again and again, because an index can't be built while another process waits in a statement.
    explicit MigrationLock(Database& database) : database_(database) {
        while (database_.run({"SELECT pg_try_advisory_lock(26, 1)", {}}).text(0, 0) != "t") usleep(100'000);
    }
    // The lock belongs to the session and outlasts transactions, so it must be given back here. If
    // the connection is lost, the session's end releases it.
    ~MigrationLock() {
        if (database_.isConnected())
            guard("a migration", [&] { database_.runScript("SELECT pg_advisory_unlock_all()"); });
    }

private:
    Database& database_;
};

// Runs the scripts above the highest recorded number. A new database yields 0 and gets all of
// them; one with 2 recorded goes on with number 3.
void createTables(Database& database) {
    database.runScript("CREATE TABLE IF NOT EXISTS migrations (number int PRIMARY KEY)");
    const auto last = size_t(database.run({"SELECT coalesce(max(number), 0) FROM migrations", {}}).number(0, 0));
    if (last > std::size(Migrations)) throw DatabaseError("a newer version of the server has used this database");
    // A script and its number are committed together, so an interrupted one leaves neither and
    // runs again next time. Each script must end with a semicolon, as the INSERT is appended to
    // it, and can't contain what PostgreSQL refuses in a transaction, such as CREATE INDEX
    // CONCURRENTLY.
    for (size_t number = last + 1; number <= std::size(Migrations); number++)
        database.runScript("BEGIN; " + std::string(Migrations[number - 1]) + "INSERT INTO migrations VALUES (" +
                           std::to_string(number) + "); COMMIT");
}

/// Fills the column "keys" of a collection's documents for its present indexes.
void fillKeys(Database& database, const CollectionPath& collection) {
    std::string lastId;
    while (true) {
        database.runScript("BEGIN");
        // The row locks last until COMMIT, so nobody can change a body between this reading and
        // the update of its keys. Each page begins after the last id of the one before: 2,500
        // documents take pages of 1,000, 1,000 and 500, and an empty one ends the loop.
        const Rows page =
            database.run({"SELECT id, body FROM documents WHERE collection = $1 AND id > $2"
                          " ORDER BY id LIMIT 1000 FOR UPDATE",
                          {collection.text(), lastId}});
        std::vector<std::string> ids, keys;
        for (int row = 0; row < page.size(); row++) {
            ids.emplace_back(page.text(row, 0));
            const Document document{collection / ids.back(), Data::fromJson(page.text(row, 1)), 0};
            keys.push_back(Data(indexedFields(document)).toJson());
        }
        // The two arrays are paired by position, so one statement updates the page. The version
        // stays as it is, because the document's content hasn't changed.
        database.run(
            {"UPDATE documents SET keys = filled.keys::jsonb FROM unnest($2::text[], $3::text[])"
             " AS filled (id, keys) WHERE collection = $1 AND documents.id = filled.id",
             {collection.text(), arrayOf(ids), arrayOf(keys)}});
        database.runScript("COMMIT");
        // This comes after COMMIT, so that the last, empty page doesn't leave a transaction open.
        if (ids.empty()) return;
        lastId = ids.back();
    }
}

void updateIndexes(Database& database) {
    std::map<CollectionPath, std::set<std::string>> definitions;
    std::map<std::string, std::string> missing;  // the definitions, by name
    for (const DocumentIndex& index : documentIndexes()) {
        const std::string definition = definitionOf(index);
        // The set sorts the definitions and drops duplicates, so the hash below doesn't depend on
        // their order in documentIndexes().
        definitions[index.example().collection].insert(definition);
        // The name follows from the definition. A changed index thus gets a new name, and the old
        // one is dropped as unknown.
        missing["by_" + Cryptor::Hash(definition)] = definition;
    }
    const bool isEmpty = database.run({"SELECT 1 FROM documents LIMIT 1", {}}).size() == 0;
    for (const auto& [collection, all] : definitions) {
        std::string fields;
        for (const std::string& definition : all) fields += definition;
        const std::string hash = Cryptor::Hash(fields);
        const std::vector<std::string> values{collection.text(), hash};
        if (database.run({"SELECT 1 FROM indexed_fields WHERE collection = $1 AND fields = $2", values}).size() > 0)
            continue;
        if (!isEmpty) fillKeys(database, collection);
        // Recorded only after the keys are filled, so an interrupted filling starts again at the
        // next call.
        database.run(
            {"INSERT INTO indexed_fields VALUES ($1, $2)"
             " ON CONFLICT (collection) DO UPDATE SET fields = excluded.fields",
             values});
    }
    // The backslash makes the underscore literal, since LIKE would take it for any character.
    // Indexes from the scripts, such as documents_of_creator, don't match and are left alone.
    const Rows present =
        database.run({"SELECT relname, indisvalid FROM pg_index JOIN pg_class ON oid = indexrelid"
                      " WHERE indrelid = 'documents'::regclass AND relname LIKE 'by\\_%'",
                      {}});
    // A table in use is neither locked nor waited for.
    const std::string concurrently = isEmpty ? "" : "CONCURRENTLY ";
    for (int row = 0; row < present.size(); row++) {
        const std::string name(present.text(row, 0));
        const bool isComplete = present.text(row, 1) == "t";  // not after a killed process
        // An incomplete index is dropped even if it is wanted. It then stays in "missing" and is
        // built anew below.
        if (!isComplete || !missing.contains(name)) database.runScript("DROP INDEX " + concurrently + name);
        if (isComplete) missing.erase(name);
    }
    for (const auto& [name, definition] : missing)
        database.runScript("CREATE INDEX " + concurrently + name + definition);
    // PostgreSQL has no statistics about a new index on an expression until the table is analysed.
    if (!missing.empty() && !isEmpty) database.runScript("ANALYZE documents");
}

}  // namespace

// The snapshot's xmax is the first transaction id not yet given out, so a recorded id that reaches
// it can't come from this cluster. If xmax is 1,000, a commit numbered 5,000 makes this throw.
// Documents are examined only when there are no commits.
void checkTransactionIds(Database& database) {
    // It takes a while to look at all documents, but they are few when nobody has played for ten minutes.
    const Rows later =
        database.run({"SELECT FROM pg_current_snapshot() AS now"
                      " WHERE EXISTS (SELECT FROM commits WHERE transaction >= pg_snapshot_xmax(now))"
                      " OR (NOT EXISTS (SELECT FROM commits)"
                      " AND EXISTS (SELECT FROM documents WHERE version >= pg_snapshot_xmax(now)::text::bigint))",
                      {}});
    // The query selects no columns, so the mere presence of a row is the answer.
    if (later.size() > 0)
        throw DatabaseError(
            "the database was restored from a dump. Raise its transaction ids, as 'Back it up' in server.md describes");
}

void migrate(Database& database) {
    // Checked first, so that nothing is created in a database that is then refused.
    if (database.run({"SHOW server_encoding", {}}).text(0, 0) != "UTF8")
        throw DatabaseError("the database must have the encoding UTF8");
    const MigrationLock lock(database);
    createTables(database);
    checkTransactionIds(database);
    updateIndexes(database);
}

}  // namespace vantorel
