#include "server/commit_attempt.h"

#include <charconv>
#include <limits>

#include "core/store/cryptor.h"
#include "records/documents/messages.h"

namespace vantorel {

namespace {

/// Two names with one key only wait for each other now and then.
int64_t keyOf(const std::string& name) {
    const std::string digits = Cryptor::Hash(name);
    uint64_t key = 0;
    std::from_chars(digits.data(), digits.data() + 16, key, 16);
    return int64_t(key);
}

// PostgreSQL has room for 64 locks of each connection, by default. A game names the 50 members of a team and a few more
// documents. Commits with more take turns, so that those of a few clients can't use up the locks of all.
constexpr size_t MostWithoutTurn = 60;
constexpr int64_t Turn = std::numeric_limits<int64_t>::min();  // the first key in the order in which all commits lock

// What the access rules of a commit may look up beyond what it names. They need the 50 members of a team at most.
constexpr int MostLookedUp = 200;

std::string runOf(const CommitNumber& number) { return "run " + number.device + " " + number.run; }

}  // namespace

void LockedNames::add(const std::string& name, bool isExclusive) { keys_[keyOf(name)] |= isExclusive; }

bool LockedNames::has(const std::string& name, bool isExclusive) const {
    const auto key = keys_.find(keyOf(name));
    return key != keys_.end() && (key->second || !isExclusive);
}

Database::Statement LockedNames::lockAll() const {
    std::vector<std::string> keys, exclusive;
    std::map<int64_t, bool> all = keys_;
    if (all.size() > MostWithoutTurn) all[Turn] = true;
    for (const auto& [key, isExclusive] : all) {
        keys.push_back(std::to_string(key));
        exclusive.emplace_back(isExclusive ? "t" : "f");
    }
    return {
        "SELECT CASE WHEN exclusive THEN pg_advisory_xact_lock(key) ELSE pg_advisory_xact_lock_shared(key) END"
        " FROM unnest($1::bigint[], $2::bool[]) AS names (key, exclusive)",
        {arrayOf(keys), arrayOf(exclusive)}};
}

Database::Statement LockedNames::tryLock(const std::string& name, bool isExclusive) {
    return {isExclusive ? "SELECT pg_try_advisory_xact_lock($1)" : "SELECT pg_try_advisory_xact_lock_shared($1)",
            {std::to_string(keyOf(name))}};
}

Rows CommitAttempt::read(const Database::Statement& statement, const std::string& what, bool isQuery) {
    if (++lookedUp_ > MostLookedUp && !request_.caller.isOperator) throw ReadsTooMuch();
    if (names_.has(what, isQuery)) return database_.run(statement);
    // Two commits that make a query's result true would both find it false under a shared lock.
    const std::vector<Rows> results = database_.runTogether({LockedNames::tryLock(what, isQuery), statement});
    names_.add(what, isQuery);
    if (results[0].text(0, 0) != "t") throw Busy();
    return results[1];
}

Reply CommitAttempt::run(const StoreLimits& limits) {
    std::set<DocumentPath> paths = proofsOf(request_.caller);
    for (const DocumentPath& path : paths) names_.add(path.text(), false);
    for (const Document& document : request_.unchanged) {
        names_.add(document.path.text(), false);
        if (document.path) paths.insert(document.path);
    }
    for (const Batch::Write& write : request_.batch.writes) {
        names_.add(write.document.text(), true);
        if (write.document) paths.insert(write.document);
    }
    if (request_.batch.writes.size() == 1)  // as most commits have
        for (const DocumentPath& path : neededBy(request_.caller, request_.batch.writes.front().document, true)) {
            names_.add(path.text(), false);
            paths.insert(path);
        }
    const CommitNumber number = request_.number ? *request_.number : CommitNumber();
    if (request_.number) names_.add(runOf(number), true);

    const std::set<DocumentPath> first = takeSome(paths);
    // Each statement sees what was committed before it began, so the locks come first.
    const std::vector<Rows> results = database_.runTogether(
        {{"BEGIN", {}},
         names_.lockAll(),
         {"SELECT (extract(epoch FROM clock_timestamp()) * 10000000)::bigint, number, error, explanation"
          " FROM (SELECT) AS always LEFT JOIN receipts ON device = $1 AND run = $2",
          {number.device, number.run}},
         select(first)});
    const Rows& receipt = results[2];
    const Date time{Date::fromUnix(0).ticks + receipt.number(0, 0)};
    if (request_.number && !receipt.isNull(0, 1) && receipt.number(0, 1) >= number.number) {
        database_.runScript("ROLLBACK");
        if (receipt.number(0, 1) > number.number) return {Reply::Error::Failed, "a later commit of this run is stored"};
        return {errorNamed(receipt.text(0, 2)), std::string(receipt.text(0, 3))};
    }
    remember(first, results[3]);
    readTogether(std::move(paths));

    std::vector<ChangedDocument> changes;
    Reply reply = decideCommit(request_.caller, request_.batch, request_.unchanged, *this, time, limits, changes);
    if (reply && !request_.caller.isOperator && exceeds(limits.deviceBytes, changes)) {
        reply = {Reply::Error::Failed, "the device stores too much"};
        changes.clear();
    }
    store(changes, reply, receipt.isNull(0, 1));
    return reply;
}

/// Counts only when a document is new or has grown notably, because most commits change a few numbers.
bool CommitAttempt::exceeds(int deviceBytes, const std::vector<ChangedDocument>& changes) {
    constexpr size_t Notable = 16'000;
    int64_t growth = 0;
    bool isNotable = false;
    for (const auto& [document, json] : changes) {
        const size_t before = storedBytes(document.path);
        growth += int64_t(json.size()) - int64_t(before);
        isNotable |= json.size() > before && (before == 0 || json.size() / Notable > before / Notable);
    }
    if (!isNotable || growth <= 0) return false;
    const std::string& device = request_.caller.device;
    const Rows stored = read({"SELECT coalesce(sum(octet_length(body)), 0) FROM documents WHERE creator = $1",
                              {std::to_string(keyOf(device))}},
                             "documents of " + device, true);
    return stored.number(0, 0) + growth > deviceBytes;
}

void CommitAttempt::store(const std::vector<ChangedDocument>& changes, const Reply& reply, bool isFirstOfRun) {
    std::vector<Database::Statement> statements;
    std::vector<std::string> collections, ids, keys, bodies, removedCollections, removedIds, paths;
    for (const auto& [document, json] : changes) {
        const bool exists = document.exists();
        (exists ? collections : removedCollections).push_back(document.path.collection().text());
        (exists ? ids : removedIds).push_back(document.id());
        paths.push_back(document.path.text());
        if (!exists) continue;
        keys.push_back(Data(indexedFields(document)).toJson());
        bodies.push_back(json);
    }
    if (!ids.empty()) {
        // An operator names no creator, because the column is missing until a server of this version has started.
        const std::string& device = request_.caller.device;
        const std::string creator = device.empty() ? "" : ", $5::bigint";
        std::vector<std::string> values{arrayOf(collections), arrayOf(ids), arrayOf(keys), arrayOf(bodies)};
        if (!device.empty()) values.push_back(std::to_string(keyOf(device)));
        statements.push_back(
            {"INSERT INTO documents SELECT collection, id, pg_current_xact_id()::text::bigint,"
             " keys::jsonb, body" +
                 creator +
                 " FROM unnest($1::text[], $2::text[], $3::text[], $4::text[])"
                 " AS changed (collection, id, keys, body) ON CONFLICT (collection, id) DO UPDATE"
                 " SET version = excluded.version, keys = excluded.keys, body = excluded.body",
             std::move(values)});
    }
    if (!removedIds.empty())
        statements.push_back(
            {"DELETE FROM documents USING unnest($1::text[], $2::text[]) AS removed (collection, id)"
             " WHERE documents.collection = removed.collection AND documents.id = removed.id",
             {arrayOf(removedCollections), arrayOf(removedIds)}});
    if (!paths.empty()) statements.push_back({"INSERT INTO commits (paths) VALUES ($1)", {arrayOf(paths)}});
    if (request_.number)
        statements.push_back(
            {"INSERT INTO receipts VALUES ($1, $2, $3, $4, $5) ON CONFLICT (device, run) DO UPDATE"
             " SET number = excluded.number, error = excluded.error,"
             " explanation = excluded.explanation, at = now()",
             {request_.number->device, request_.number->run, std::to_string(request_.number->number),
              std::string(nameOf(reply.error)), reply.text}});
    if (request_.number && isFirstOfRun)  // a device plays one run at a time
        statements.push_back(
            {"DELETE FROM receipts WHERE device = $1 AND at <"
             " (SELECT at FROM receipts WHERE device = $1 ORDER BY at DESC OFFSET 99 LIMIT 1)",
             {request_.number->device}});
    statements.push_back({"COMMIT", {}});
    database_.runTogether(statements);
}

}  // namespace vantorel
