#include "server/commit_attempt.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <iterator>
#include <limits>

#include "core/store/cryptor.h"
#include "records/access/save_access.h"
#include "records/documents/document_field.h"
#include "records/documents/document_rules.h"
#include "records/documents/messages.h"
#include "server/request_cost.h"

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
// documents. Commits with more take turns, so that those of a few clients can't use up the locks of all. Guests can
// make up any number of devices, so nobody else waits for their turns.
constexpr size_t MostWithoutTurn = 60;
constexpr int64_t Turn = std::numeric_limits<int64_t>::min();  // the first key that several devices lock
constexpr int64_t TurnOfGuests = Turn + 1;

// What a commit may look up beyond what it names. The access rules need the 50 members of a team at most, and a
// deletion the friends, private chats and requests of a player.
constexpr int MostLookedUp = 300;

// What a commit writes at most, and as much again by what follows from it, because others may wait for it. Games send
// no more, and the longest chat of a team that its leader clears is shorter.
constexpr size_t MostBytesAtOnce = 4 << 20;
constexpr size_t LongCommit = 100'000;   // it locks and checks in a round trip of its own
constexpr size_t BytesOfCommit = 1'000;  // of its rows in the tables beside the documents
constexpr size_t BytesOfDocument = 200;  // that the database writes beside its JSON, also when it goes

/// Ends a decision that others wait for. An attacker can make it slow after quick attempts, by changing what it reads.
class TimeWithLocks : public engine::WorkMeter {
public:
    struct IsOver {};

private:
    using Clock = std::chrono::steady_clock;
    void onWork(size_t values) override {
        countOutside(values);
        if (Clock::now() - begin_ > std::chrono::milliseconds(200)) throw IsOver();
    }
    const Clock::time_point begin_ = Clock::now();
};

std::string runOf(const CommitNumber& number) { return "run " + number.device + " " + number.run; }

// The statements that store a commit are sent together with those that check it, and do nothing after a failed check.
// Only the transaction remembers that.
const std::string Fail = "set_config('vantorel.check', 'failed', true)";
const std::string HasPassed = "current_setting('vantorel.check', true) IS DISTINCT FROM 'failed'";

/// Returns what LIKE takes for the patterns. There, a star also stands for several names, but nobody may write such
/// paths.
std::string likePatterns(std::vector<std::string> patterns) {
    for (std::string& pattern : patterns) {
        std::string like;
        for (const char c : pattern) {
            if (c == '%' || c == '_' || c == '\\') like += '\\';
            like += c == '*' ? '%' : c;
        }
        pattern = std::move(like);
    }
    return arrayOf(patterns);
}

std::string versionsIn(const Rows& found) {
    std::string all;
    for (int row = 0; row < found.size(); row++)
        all += std::string(found.text(row, 0)) + " " + std::string(found.text(row, 1)) + ",";
    return all;
}

}  // namespace

void LockedNames::add(const std::string& name, bool isExclusive) { keys_[{true, keyOf(name)}] |= isExclusive; }
void LockedNames::addOwn(const std::string& name) { keys_[{false, keyOf(name)}] = true; }
void LockedNames::takeTurn(bool isGuest) {
    if (keys_.size() > MostWithoutTurn) keys_[{true, isGuest ? TurnOfGuests : Turn}] = true;
}

bool LockedNames::includes(const LockedNames& others) const {
    return std::ranges::all_of(others.keys_, [&](const auto& other) {
        const auto key = keys_.find(other.first);
        return key != keys_.end() && (key->second || !other.second);
    });
}

Database::Statement LockedNames::lockAll() const {
    std::vector<std::string> keys, own, exclusive;
    for (const auto& [key, isExclusive] : keys_) {
        keys.push_back(std::to_string(key.second));
        own.emplace_back(key.first ? "f" : "t");
        exclusive.emplace_back(isExclusive ? "t" : "f");
    }
    // PostgreSQL keeps locks of two numbers apart from those of one. Otherwise somebody could find a run and a path
    // with the same key, and make commits wait for each other.
    return {
        "SELECT CASE WHEN own THEN pg_advisory_xact_lock((key >> 32)::int, (key << 32 >> 32)::int)"
        " WHEN exclusive THEN pg_advisory_xact_lock(key) ELSE pg_advisory_xact_lock_shared(key) END"
        " FROM unnest($1::bigint[], $2::bool[], $3::bool[]) AS names (key, own, exclusive)",
        {arrayOf(keys), arrayOf(own), arrayOf(exclusive)}};
}

Rows CommitAttempt::read(const Database::Statement& statement, const std::string& what, bool isQuery) {
    if (++lookedUp_ > MostLookedUp && !request_.caller.isOperator) throw CostsTooMuch();
    hasReadOnce_ = false;
    Rows rows = database_.run(statement);
    if (isQuery) queries_.push_back({what, statement, versionsIn(rows)});
    return rows;
}

void CommitAttempt::beginConsequences() {
    DatabaseDocuments::beginConsequences();
    lookedUp_ = 0;
}

std::optional<Reply> CommitAttempt::run() {
    std::set<DocumentPath> paths = proofsOf(request_.caller);
    for (const Document& document : request_.unchanged) paths.insert(document.path);
    for (const Batch::Write& write : request_.batch.writes) paths.insert(write.document);
    if (request_.batch.writes.size() == 1)  // as most commits have
        paths.merge(neededBy(request_.caller, request_.batch.writes.front().document, true));
    paths.erase(DocumentPath());

    // Each statement sees what was committed before it began, so the locks come first.
    std::vector<Database::Statement> statements;
    if (isLocked_) statements = {{"BEGIN", {}}, names_.lockAll()};
    const CommitNumber number = request_.number ? *request_.number : CommitNumber();
    statements.push_back(
        {"SELECT (extract(epoch FROM clock_timestamp()) * 10000000)::bigint, number, error, explanation"
         " FROM (SELECT) AS always LEFT JOIN receipts ON device = $1 AND run = $2",
         {number.device, number.run}});
    const std::set<DocumentPath> first = takeSome(paths);
    statements.push_back(select(first));
    const std::vector<Rows> results = database_.runTogether(statements);

    const Rows& receipt = results[results.size() - 2];
    const Date time{Date::fromUnix(0).ticks + receipt.number(0, 0)};
    isFirstOfRun_ = receipt.isNull(0, 1);
    if (request_.number && !isFirstOfRun_ && receipt.number(0, 1) >= number.number) {
        database_.endReading();
        if (receipt.number(0, 1) > number.number)
            return Reply{Reply::Error::Failed, "a later commit of this run is stored"};
        return Reply{errorNamed(receipt.text(0, 2)), std::string(receipt.text(0, 3))};
    }
    std::vector<ChangedDocument> changes;
    Reply reply;
    try {
        std::optional<TimeWithLocks> limit;
        if (isLocked_) limit.emplace();
        remember(first, results.back());
        hasReadOnce_ = paths.empty();
        readTogether(std::move(paths));
        reply = decideCommit(request_.caller, request_.batch, request_.unchanged, *this, time, limits_, changes);
    } catch (const TimeWithLocks::IsOver&) {
        hasDelayedOthers_ = true;
        return {};
    }
    return store(changes, reply);
}

std::optional<Reply> CommitAttempt::store(const std::vector<ChangedDocument>& changes, const Reply& reply) {
    const Caller& caller = request_.caller;
    const std::string creator = request_.creator(), player = provenPlayer();
    const bool leavesReceipt = request_.number && isFirstOfRun_;  // for a week, also of what is refused
    int64_t growth = leavesReceipt ? int64_t(BytesOfCommit) : 0, deviceGrowth = 0;
    size_t bytes = BytesOfCommit, ownBytes = BytesOfCommit, bytesOfOthers = 0, written = BytesOfCommit, caused = 0;
    std::set<DocumentPath> named;
    for (const Batch::Write& write : request_.batch.writes) named.insert(write.document);
    for (const auto& [document, json] : changes) {
        const size_t before = storedBytes(document.path), after = json.size();
        const bool isMine = isOwn(document.path, player);
        growth += int64_t(after) - int64_t(before);
        deviceGrowth +=
            isMine ? int64_t(after) - int64_t(before) : int64_t(roughBytes(after)) - int64_t(roughBytes(before));
        bytes += BytesOfDocument + after;
        const size_t own = BytesOfDocument + (isMine ? after : 0),
                     ofOthers = !isMine && document.exists() ? roughBytes(after) : 0;
        ownBytes += own;
        bytesOfOthers += ofOthers;
        (named.contains(document.path) ? written : caused) += own + ofOthers;
    }
    const bool isLimited = !caller.isOperator;
    if (isLimited && std::max(written, caused) > MostBytesAtOnce) throw CostsTooMuch();  // see beginConsequences
    const std::string group = request_.group();
    const bool mayWrite = !isLimited || (storage_.mayWriteToOthers(creator, group, bytesOfOthers) &&
                                         storage_.mayWrite(creator, group, ownBytes, growth));
    // An answer that writes nothing counts if all that it depends on was true at the same time.
    const bool isConflict = reply.error == Reply::Error::Conflict;
    const bool dependsOnDocuments = !changes.empty() || (!isConflict && !hasReadOnce_);
    if (!mayWrite || (!dependsOnDocuments && !request_.number)) {
        database_.endReading();
        return mayWrite ? reply : WritesTooMuch;
    }
    const bool addsUp = isLimited && deviceGrowth > 0 && !storage_.mayGrow(creator, deviceGrowth);

    const LockedNames names = namesFor(changes, addsUp);
    if (isLocked_ && !names_.includes(names)) {
        names_ = names;
        return {};
    }
    std::vector<Database::Statement> statements;
    if (!std::exchange(isLocked_, false)) {
        statements = {{"BEGIN", {}}, names.lockAll()};
        names_ = names;
    }
    const size_t firstCheck = statements.size();
    addChecks(dependsOnDocuments, statements);
    const size_t lastCheck = statements.size();
    if (addsUp)
        statements.push_back(
            {"SELECT stored, CASE WHEN stored + $2::bigint > $3::bigint THEN " + Fail +
                 " END FROM (SELECT coalesce(sum(CASE WHEN collection || '/' || id LIKE ANY ($4::text[])"
                 " THEN octet_length(body) ELSE octet_length(body) / $5::int * $5::int END), 0) AS stored"
                 " FROM documents WHERE creator = $1) AS sums",
             {std::to_string(keyOf(creator)), std::to_string(deviceGrowth), std::to_string(limits_.deviceBytes),
              likePatterns(ownDocuments(player)), std::to_string(RoughDocument.step)}});
    std::vector<Rows> results;
    const auto runUnlessOthersWereFaster = [&] {
        std::ranges::move(database_.runTogether(std::exchange(statements, {})), std::back_inserter(results));
        return std::all_of(results.begin() + ptrdiff_t(firstCheck), results.begin() + ptrdiff_t(lastCheck),
                           [](const Rows& found) { return found.size() == 0; });
    };
    // The database takes a while to read long documents. Others would wait for the locks meanwhile, and often in vain.
    if (bytes > LongCommit && !runUnlessOthersWereFaster()) return {};
    addWrites(changes, reply, statements);
    statements.push_back({"COMMIT", {}});
    if (!runUnlessOthersWereFaster()) return {};
    if (addsUp && !results[lastCheck].isNull(0, 1))
        return store({}, {Reply::Error::Failed, "the device stores too much"});
    if (addsUp) storage_.setStored(creator, results[lastCheck].number(0, 0) + deviceGrowth);
    Reply stored = reply;
    for (const ChangedDocument& change : changes) stored.changed.push_back(change.document.path);
    return stored;
}

/// Whoever is refused locks only the run.
LockedNames CommitAttempt::namesFor(const std::vector<ChangedDocument>& changes, bool addsUp) const {
    LockedNames names;
    if (request_.number) names.addOwn(runOf(*request_.number));
    if (changes.empty()) return names;
    for (const auto& [path, document] : known()) names.add(path.text(), false);
    for (const ChangedDocument& change : changes) names.add(change.document.path.text(), true);
    // Two commits that make a query's result true would both find it false under a shared lock.
    for (const FoundByQuery& found : queries_) names.add(found.name, true);
    if (addsUp) names.addOwn("documents of " + request_.creator());
    names.takeTurn(request_.caller.needsAccount && request_.caller.accounts.empty());
    return names;
}

/// Each of these finds a row when another commit was faster.
void CommitAttempt::addChecks(bool ofDocuments, std::vector<Database::Statement>& statements) const {
    std::vector<std::string> collections, ids, versions;
    for (const auto& [path, document] : known()) {
        if (!ofDocuments) break;
        collections.push_back(path.collection().text());
        ids.push_back(path.id());
        versions.push_back(std::to_string(document->version));
    }
    Database::Statement check{
        "SELECT " + Fail +
            " WHERE EXISTS (SELECT FROM unnest($1::text[], $2::text[], $3::bigint[]) AS known (collection, id, version)"
            " LEFT JOIN documents USING (collection, id) WHERE coalesce(documents.version, 0) <> known.version)",
        {arrayOf(collections), arrayOf(ids), arrayOf(versions)}};
    if (const CommitNumber* const number = request_.number) {
        check.sql += " OR EXISTS (SELECT FROM receipts WHERE device = $4 AND run = $5 AND number >= $6)";
        check.values.insert(check.values.end(), {number->device, number->run, std::to_string(number->number)});
    }
    statements.push_back(std::move(check));
    if (!ofDocuments) return;
    for (const auto& [name, query, found] : queries_) {
        std::vector<std::string> values = query.values;
        values.push_back(found);
        statements.push_back({"SELECT " + Fail + " WHERE $" + std::to_string(values.size()) +
                                  " <> (SELECT coalesce(string_agg(id || ' ' || version || ',', ''), '') FROM (" +
                                  query.sql + ") AS found)",
                              std::move(values)});
    }
}

/// When a save is deleted, no device keeps the accounts that it had.
void CommitAttempt::forgetSignIns(const DocumentPath& deleted, std::vector<Database::Statement>& statements) const {
    const auto mapping = known().find(deleted);
    if (deleted.collection() != saveMappings() || mapping == known().end() || !mapping->second->exists() ||
        request_.caller.isOperator)
        return;
    for (const auto& [platform, accounts] : mapping->second->fields.map())
        if (accounts.isList())
            for (const Data& account : accounts.list())
                statements.push_back({"DELETE FROM sign_ins WHERE platform = $1 AND account = $2 AND " + HasPassed,
                                      {platform, account.asText()}});
}

void CommitAttempt::addWrites(const std::vector<ChangedDocument>& changes, const Reply& reply,
                              std::vector<Database::Statement>& statements) const {
    std::vector<std::string> collections, ids, keys, bodies, removedCollections, removedIds, paths;
    for (const auto& [document, json] : changes) {
        const bool exists = document.exists();
        (exists ? collections : removedCollections).push_back(document.path.collection().text());
        (exists ? ids : removedIds).push_back(document.id());
        paths.push_back(document.path.text());
        if (!exists) forgetSignIns(document.path, statements);
        if (!exists) continue;
        keys.push_back(Data(indexedFields(document)).toJson());
        bodies.push_back(json);
    }
    if (!ids.empty()) {
        // An operator names no creator, because the column is missing until a server of this version has started.
        const bool hasCreator = !request_.caller.device.empty();
        const std::string creator = hasCreator ? ", $5::bigint" : "";
        std::vector<std::string> values{arrayOf(collections), arrayOf(ids), arrayOf(keys), binaryArrayOf(bodies)};
        if (hasCreator) values.push_back(std::to_string(keyOf(request_.creator())));
        statements.push_back(
            {"INSERT INTO documents SELECT collection, id, pg_current_xact_id()::text::bigint,"
             " keys::jsonb, body" +
                 creator +
                 " FROM unnest($1::text[], $2::text[], $3::text[], $4::text[])"
                 " AS changed (collection, id, keys, body) WHERE " +
                 HasPassed +
                 " ON CONFLICT (collection, id) DO UPDATE"
                 " SET version = excluded.version, keys = excluded.keys, body = excluded.body",
             std::move(values), /*binaryValue=*/3});
    }
    if (!removedIds.empty())
        statements.push_back(
            {"DELETE FROM documents USING unnest($1::text[], $2::text[]) AS removed (collection, id)"
             " WHERE documents.collection = removed.collection AND documents.id = removed.id AND " +
                 HasPassed,
             {arrayOf(removedCollections), arrayOf(removedIds)}});
    if (!paths.empty())
        statements.push_back({"INSERT INTO commits (paths) SELECT $1::text[] WHERE " + HasPassed, {arrayOf(paths)}});
    constexpr size_t LongestExplanation = 100;  // letters; it can quote a long path that the client has made up
    if (request_.number)
        statements.push_back({"INSERT INTO receipts SELECT $1, $2, $3::bigint, $4, $5 WHERE " + HasPassed +
                                  " ON CONFLICT (device, run) DO UPDATE"
                                  " SET number = excluded.number, error = excluded.error,"
                                  " explanation = excluded.explanation, at = now()",
                              {request_.number->device, request_.number->run, std::to_string(request_.number->number),
                               std::string(nameOf(reply.error)), firstLetters(reply.text, LongestExplanation)}});
    if (request_.number && isFirstOfRun_)  // a device plays one run at a time
        statements.push_back(
            {"DELETE FROM receipts WHERE device = $1 AND at <"
             " (SELECT at FROM receipts WHERE device = $1 ORDER BY at DESC OFFSET 99 LIMIT 1)",
             {request_.number->device}});
}

}  // namespace vantorel
