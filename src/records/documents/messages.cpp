/*
 * Translates documents, queries, commits and credentials to JSON messages and back, and declares
 * what each request may contain. Each `toMessage` has a reading counterpart that must agree with
 * it on keys, the order of list elements and the word tables. Long documents can travel as
 * differences: `piecesOf` describes what the client has, `toMessage` leaves out what still matches
 * or sends edits of texts, and `documentFrom` puts the result together from the known version.
 * Readers throw DataError for malformed content, while an invalid path becomes an empty one that
 * the caller must check.
 */
#include "records/documents/messages.h"

#include <algorithm>
#include <array>
#include <utility>

#include "core/store/cryptor.h"

namespace vantorel {

namespace {

// The position of a word in these four tables is the value of its enumerator, in both directions.
// Reordering a table or its enum alone would silently change what messages mean.
constexpr std::array<std::string_view, 7> Errors = {"",         "BadPath", "Denied", "Missing",
                                                    "Conflict", "Offline", "Failed"};
constexpr std::array<std::string_view, 4> WriteKinds = {"set", "merge", "update", "remove"};
constexpr std::array<std::string_view, 4> FieldKinds = {"value", "increment", "serverTime", "removed"};
constexpr std::array<std::string_view, 4> Tests = {"equal", "greater", "less", "contains"};

// Turns a word into the enumerator at the same position: "less" is third in Tests, so it becomes
// Query::Test(2). An unknown word throws, so no value outside the table can arise.
template <class Kind, size_t N>
Kind kindNamed(const std::array<std::string_view, N>& names, std::string_view name) {
    const auto found = std::ranges::find(names, name);
    if (found == names.end()) throw DataError("unknown word '" + std::string(name) + "'");
    return Kind(found - names.begin());
}

std::string pathText(const Query& query) {
    return query.id.empty() ? query.collection.text() : query.collection.text() + "/" + query.id;
}

bool isWithinLetter(char byte) { return (static_cast<unsigned char>(byte) & 0xc0) == 0x80; }  // in UTF-8

// Stops at the end of the shorter text, so the result is a valid length in both.
size_t equalBytes(std::string_view a, std::string_view b) {
    return size_t(std::ranges::mismatch(a, b).in1 - a.begin());
}

/// Describes a text by the parts of an earlier one that it keeps, and what is new. A chat loses its oldest messages and
/// gets new ones at the end, but a player may also delete others. Returns null if that isn't shorter than the text.
Data editOf(const std::string& text, std::string_view earlier) {
    // Each round keeps what continues at `from`, then looks for the place where the two texts
    // agree again. If 2,000 bytes lose their first 300 and gain 50 at the end, the first sample is
    // found at 300, the next round keeps 1,700 bytes from there, and the result is [[300, 1700],
    // "the 50 new bytes"].
    constexpr size_t Shortest = 1'000, Sample = 128;  // bytes; a sample holds a message and the time of the next one
    constexpr int MostSearches = 32;                  // in vain, because each reads the rest of the earlier text
    if (text.size() < Shortest) return {};
    Data::List parts;
    size_t added = 0;
    const auto keep = [&](size_t start, size_t length) {
        if (length > 0) parts.push_back(Data::List{int64_t(start), int64_t(length)});
    };
    const auto add = [&](std::string_view fresh) {
        if (!fresh.empty()) parts.emplace_back(fresh);
        added += fresh.size();
    };
    size_t from = 0, end = earlier.size();
    std::string_view rest = text;
    int searches = 0;
    while (true) {
        size_t same = equalBytes(rest, earlier.substr(from)), fresh = 0, next = earlier.npos;
        // Looks further and further away for the end of what is new.
        for (size_t step = Sample; rest.size() >= same + fresh + Sample && searches < MostSearches; step *= 2) {
            // Samples start 0, 128, 384, 896 bytes and so on after the equal part, until one is
            // found. Searching only from `from + same` keeps the parts in the order of the earlier
            // text.
            next = earlier.find(rest.substr(same + fresh, Sample), from + same);
            if (next != earlier.npos) break;
            fresh += step;
            searches++;
        }
        const bool isFound = next != earlier.npos;
        // The sample may lie well behind the true end of what is new, so both positions go back
        // while the bytes before them agree. If the sample at 128 was found at 500 and 28 bytes
        // before it agree too, `fresh` becomes 100 and `next` 472. The bound on `next` stops this
        // at what is already kept.
        while (isFound && fresh > 0 && next > from + same && rest[same + fresh - 1] == earlier[next - 1])
            fresh--, next--;
        while (same > 0 && same < rest.size() && (fresh > 0 || !isFound) && isWithinLetter(rest[same])) same--, fresh++;
        // New text must start and end at whole letters, because it becomes a JSON text of its own.
        // So the cut before it moves back, and the one after it moves on, past bytes within a
        // UTF-8 letter. Kept parts are mere numbers and may meet within a letter.
        keep(from, same);
        rest.remove_prefix(same);
        from += same;
        if (!isFound) break;
        while (fresh > 0 && isWithinLetter(rest[fresh])) fresh++, next++;
        add(rest.substr(0, fresh));
        rest.remove_prefix(fresh);
        from = next;
    }
    // No further sample was found, so the remainder is compared from its end. This still keeps an
    // unchanged ending after a long new passage: if the last 300 of 500 bytes agree, only 200 are
    // added. `end` can't go below `from`, so no part reaches back into the one kept before.
    size_t fresh = rest.size();
    while (fresh > 0 && end > from && rest[fresh - 1] == earlier[end - 1]) fresh--, end--;
    while (fresh < rest.size() && isWithinLetter(rest[fresh])) fresh++, end++;
    add(rest.substr(0, fresh));
    // An edit has to save at least one sample's length: for a text of 1,000 bytes, up to 872 may
    // be new.
    if (added + Sample > text.size()) return {};
    keep(end, rest.size() - fresh);
    return parts;
}
// Reverses `editOf`: texts are appended as they are, and pairs of start and length are copied from
// the earlier text.
std::string edited(const Data& parts, const std::string& earlier) {
    constexpr int64_t Longest = 4'000'000;  // bytes; a dishonest server could repeat a part endlessly
    std::string text;
    for (const Data& part : parts.list()) {
        if (part.isText()) {
            text += part.text();
            continue;
        }
        if (part.list().size() != 2) throw DataError("a kept part must have a start and a length");
        const int64_t from = part.list()[0].asInt(), length = part.list()[1].asInt();
        // Compares the length with what is left after `from`, because the sum of two large numbers
        // could overflow. With 1,000 earlier bytes, [900, 200] is refused, as only 100 are left.
        if (from < 0 || length < 0 || from > int64_t(earlier.size()) || length > int64_t(earlier.size()) - from)
            throw DataError("a kept part is not in the earlier text");
        if (int64_t(text.size()) + length > Longest) throw DataError("an edited text is too long");
        text.append(earlier, size_t(from), size_t(length));
    }
    return text;
}

/// Cuts the fields of a long document, which always gives the same pieces.
std::vector<Data::Map> cut(const Data::Map& fields) {
    constexpr size_t Length = 8'000;  // bytes
    std::vector<Data::Map> pieces;
    // Starts as if a piece were full, so the first field opens one and an empty document has none.
    // A piece is closed only after it has reached the length: of three texts of 5,000 bytes, two
    // share a piece and the third opens another.
    size_t bytes = Length;
    for (const auto& [field, value] : fields) {
        if (bytes >= Length) pieces.emplace_back(), bytes = 0;
        bytes += field.size() + (value.isText() ? value.text().size() : 10);
        pieces.back().emplace_hint(pieces.back().end(), field, value);
    }
    return pieces;
}
// The client sends this and the server compares it with its own, so both must write the same
// fields as the same JSON.
std::string fingerprintOf(const Data::Map& piece) { return Cryptor::Hash(Data(piece).toJson()).substr(0, 16); }

// Rebuilds the base of a difference from those pieces that the server has confirmed by number.
// Cutting the known document again must give the pieces that `piecesOf` described, or the numbers
// would mean other fields. Fields of unconfirmed pieces are left out, so those deleted meanwhile
// vanish without being named.
Data keptOf(const Document& known, const Data& numbers) {
    const std::vector<Data::Map> pieces = cut(known.fields.map());
    Data kept = Data::Map();
    for (const Data& number : numbers.list()) {
        if (number.asInt() < 0 || number.asInt() >= std::ssize(pieces)) throw DataError("a kept piece is missing");
        const Data::Map& piece = pieces[size_t(number.asInt())];
        kept.map().insert(piece.begin(), piece.end());
    }
    return kept;
}

/// Returns the collection or the document that the path names, and neither if it isn't valid. It goes from name to
/// name, so it notices early that a path is too long.
std::pair<CollectionPath, DocumentPath> parsePath(std::string_view text) {
    size_t slash = text.find('/');
    CollectionPath collection(text.substr(0, slash));
    DocumentPath document;
    // Collections and documents alternate, and the exchange empties one while the other is filled.
    // "Teams/t7/Messages" goes from the collection Teams to the document t7 to the collection
    // Messages, so only the first of the pair is set at the end. An invalid name leaves both
    // empty, which ends the loop.
    while (slash != text.npos && (collection || document)) {
        const size_t next = text.find('/', slash + 1);
        // After the last slash `next` is npos, so the length is huge and substr cuts it to the
        // rest of the text.
        const std::string_view name = text.substr(slash + 1, next - slash - 1);
        if (collection)
            document = std::exchange(collection, {}) / name;
        else
            collection = std::exchange(document, {}) / name;
        slash = next;
    }
    return {collection, document};
}

}  // namespace

// Built at the first call and kept until the program ends, so callers may hold the reference. A
// field that a reader below needs must be described here too, or `fit` removes it before the
// reader sees it.
const std::map<std::string, MessageFormat, std::less<>>& requestFormats() {
    using Format = MessageFormat;
    static const Format fieldName = Format::text(1500), accountId = Format::text(1500);
    // The limit of one value lets a condition compare with a number or text, but not with a list
    // that has elements.
    static const Format condition = Format::parts({fieldName, Format::word(Tests), Format::value(1)});
    static const Format query = Format::record({{"collection", Format::path()},  // or a document
                                                {"document", Format::path()},
                                                {"where", Format::list(condition, 10)},
                                                {"order", Format::list(Format::parts({fieldName, Format::flag()}), 10)},
                                                {"limit", Format::number()}});
    static const Format fields = Format::map(Format::parts({Format::word(FieldKinds), Format::value()}));
    static const Format account =
        Format::record({{"platform", Format::text(100)}, {"id", accountId}, {"token", Format::text(100'000)}});
    static const std::map<std::string, Format, std::less<>> all{
        {"identify", Format::record({{"protocol", Format::number()},
                                     {"run", Format::name(100)},  // the game draws 24 letters
                                     {"deviceKey", Format::text(1000)},
                                     {"accounts", Format::list(account, 20)},
                                     {"player", Format::name()}})},
        {"get", Format::record({{"paths", Format::list(Format::path())}})},
        {"find", Format::record({{"query", query}, {"fields", Format::list(fieldName, 20)}})},
        {"listen", Format::record({{"query", query},
                                   {"inParts", Format::flag()},
                                   {"known", Format::list(Format::parts({Format::name(100), Format::number()}), 300)},
                                   {"pieces", Format::map(Format::list(
                                                  Format::parts({Format::text(100), Format::text(40)}), 100))}})},
        {"more", Format::record({})},
        {"stop", Format::record({})},
        {"commit",
         Format::record({{"number", Format::number()},
                         {"writes", Format::list(Format::parts({Format::word(WriteKinds), Format::path(), fields}))},
                         {"unchanged", Format::list(Format::record({{"path", Format::path()},
                                                                    {"version", Format::number()},
                                                                    {"fields", Format::map(Format::value())}}))}})}};
    return all;
}

// Both return an empty path if the text names the other sort: "Teams" is no document, and
// "Teams/t7" is no collection.
DocumentPath documentPath(std::string_view text) { return parsePath(text).second; }
CollectionPath collectionPath(std::string_view text) { return parsePath(text).first; }

Data toMessage(const Document& document) {
    Data message = Data::Map{{"path", document.path.text()}, {"version", document.version}};
    message["fields"] = document.fields;  // copies them once, and not twice
    return message;
}
Document documentFrom(const Data& message) {
    const Data& fields = message["fields"];
    // Null is accepted beside a map, because it stands for a document that doesn't exist.
    if (!fields.isMap() && !fields.isNull()) throw DataError("the fields of a document must be a map");
    return {documentPath(message["path"].text()), fields, message["version"].asInt()};
}

Data toMessage(const Document& document, const Document& known, bool editsTexts) {
    Data::Map changed, edits;
    Data::List removed;
    for (const auto& [field, value] : document.fields.map()) {
        const Data& old = known[field];
        // The test for presence matters for a new field whose value is null, which could otherwise
        // pass for unchanged.
        if (known.fields.has(field) && old == value) continue;
        // Stays null if either side isn't a text or if an edit wouldn't be short enough, and then
        // the whole value is sent.
        Data edit = editsTexts && value.isText() && old.isText() ? editOf(value.text(), old.text()) : Data();
        if (edit.isNull())
            changed.emplace(field, value);
        else
            edits.emplace(field, std::move(edit));
    }
    for (const auto& [field, value] : known.fields.map())
        if (!document.fields.has(field)) removed.emplace_back(field);
    // For a document whose score went from 5 to 6 and that lost its title, the message has the
    // fields {"score": 6}, the known version as "since", and "removed" with the title.
    Data message = toMessage(Document{document.path, std::move(changed), document.version});
    message["since"] = known.version;
    if (!removed.empty()) message["removed"] = std::move(removed);
    if (!edits.empty()) message["edited"] = std::move(edits);
    return message;
}
Document documentFrom(const Data& message, const Document& known) {
    Document document = documentFrom(message);
    if (!message.has("since")) return document;
    // Differences make sense only on top of the very version they were made from, so any other one
    // is refused instead of giving a mixed document.
    if (!known.exists() || message["since"] != known.version) throw DataError("an earlier version is missing");
    Data fields = message.has("keeps") ? keptOf(known, message["keeps"]) : known.fields;
    for (const auto& [field, value] : document.fields.map()) fields[field] = value;
    // Edits refer to the earlier text, so they read it from the base before replacing it.
    // `toMessage` puts a field either among the whole values or among the edits, so the step
    // before hasn't overwritten that text.
    if (message.has("edited"))
        for (const auto& [field, parts] : message["edited"].map()) fields[field] = edited(parts, fields[field].text());
    if (message.has("removed"))
        for (const Data& field : message["removed"].list()) fields.map().erase(field.text());
    document.fields = std::move(fields);
    return document;
}

Data piecesOf(const Document& document) {
    Data::List pieces;
    for (const Data::Map& piece : cut(document.fields.map()))
        pieces.push_back(Data::List{piece.rbegin()->first, fingerprintOf(piece)});
    return pieces;
}
// Finds the client's pieces in the present document and treats those with an equal fingerprint as
// the known version. Everything else is sent as changed.
Data toMessage(const Document& document, const Data& pieces, int64_t version, bool editsTexts) {
    if (!document.exists()) return toMessage(document);
    const Data::Map& fields = document.fields.map();
    Document known{document.path, Data::Map(), version};
    Data::List kept;
    auto begin = fields.begin();
    for (size_t i = 0; i < pieces.list().size(); i++) {
        const Data::List& piece = pieces.list()[i].list();
        // Takes all present fields up to the piece's last name, including ones added in between.
        // With pieces that end at "d" and "h", the fields a, d, e, h, k give the ranges a to d and
        // e to h, while k belongs to none and is sent.
        const auto end = fields.upper_bound(piece.at(0).text());
        // Also protects the range below: if the names aren't in ascending order, `end` would not
        // lie after `begin`.
        if (begin == fields.end() || piece.at(0).text() < begin->first) continue;  // nothing of it is left
        const Data::Map now(begin, end);
        // Moves on even if the fingerprint differs, or the next range would include this piece's
        // fields and couldn't match.
        begin = end;
        if (fingerprintOf(now) != piece.at(1).text()) continue;
        known.fields.map().insert(now.begin(), now.end());
        // The number counts all the pieces the client has listed, also skipped ones, because
        // `keptOf` uses it as an index.
        kept.emplace_back(int64_t(i));
    }
    // Without a common piece the document goes out whole and without "since", so the reader needs
    // no earlier version.
    if (kept.empty()) return toMessage(document);
    Data message = toMessage(document, known, editsTexts);
    message["keeps"] = std::move(kept);
    return message;
}

Data toMessage(const Query& query) {
    Data::List conditions, orders;
    for (const auto& condition : query.conditions)
        conditions.push_back(Data::List{condition.field, Tests[size_t(condition.test)], condition.value});
    for (const auto& order : query.orders) orders.push_back(Data::List{order.field, order.descending});
    // The key tells whether the query is for one document or for a collection, and `queryFrom`
    // chooses the path parser by it.
    return Data::Map{{query.id.empty() ? "collection" : "document", pathText(query)},
                     {"where", std::move(conditions)},
                     {"order", std::move(orders)},
                     {"limit", query.maxResults}};
}
Query queryFrom(const Data& message) {
    Query query = message.has("document") ? Query(documentPath(message["document"].text()))
                                          : Query(collectionPath(message["collection"].text()));
    for (const Data& condition : message["where"].list()) {
        const Data::List& parts = condition.list();
        // `fit` limits only how many parts there are at most, so the exact number must be checked
        // before they are indexed.
        if (parts.size() != 3) throw DataError("a condition must have a field, a test and a value");
        query.conditions.push_back({parts[0].text(), kindNamed<Query::Test>(Tests, parts[1].text()), parts[2]});
    }
    for (const Data& order : message["order"].list()) {
        const Data::List& parts = order.list();
        if (parts.size() != 2 || !parts[1].isBool()) throw DataError("an order must have a field and a direction");
        query.orders.push_back({parts[0].text(), parts[1].asBool()});
    }
    // Checked in 64 bits, because narrowing to int first could turn a huge number into one within
    // the range.
    const int64_t limit = message["limit"].asInt();
    if (limit < 0 || limit > 1'000'000) throw DataError("the limit is out of range");
    query.maxResults = int(limit);
    return query;
}

Data toMessage(const Batch& batch) {
    Data::List writes;
    for (const Batch::Write& write : batch.writes) {
        Data::Map fields;
        for (const auto& [name, value] : write.fields) {
            // Only a value and an increment carry data. A write may look like ["set", "Teams/t7",
            // {"name": ["value", "Owls"], "time": ["serverTime"]}].
            Data::List parts{FieldKinds[size_t(value.kind)]};
            if (value.kind == FieldValue::Kind::Data || value.kind == FieldValue::Kind::Increment)
                parts.push_back(value.data);
            fields[name] = std::move(parts);
        }
        writes.push_back(Data::List{WriteKinds[size_t(write.kind)], write.document.text(), std::move(fields)});
    }
    return writes;
}
Batch batchFrom(const Data& message) {
    Batch batch;
    for (const Data& write : message.list()) {
        const Data::List& parts = write.list();
        if (parts.size() != 3) throw DataError("a write must have a kind, a path and fields");
        FieldValues fields;
        for (const auto& [name, value] : parts[2].map()) {
            const Data::List& field = value.list();
            if (field.empty()) throw DataError("a field must have a kind");
            const auto kind = kindNamed<FieldValue::Kind>(FieldKinds, field[0].text());
            const bool hasData = kind == FieldValue::Kind::Data || kind == FieldValue::Kind::Increment;
            // The number of parts must suit the kind exactly: ["increment"] lacks its amount, and
            // ["removed", 1] has one too many.
            if (field.size() != (hasData ? 2 : 1)) throw DataError("a field has too few or too many parts");
            fields.insert_or_assign(name, FieldValue(kind, hasData ? field[1] : Data()));
        }
        // An invalid path doesn't throw here but stays empty, and `decideCommit` answers it with
        // BadPath.
        batch.writes.push_back(
            {kindNamed<Batch::Kind>(WriteKinds, parts[0].text()), documentPath(parts[1].text()), std::move(fields)});
    }
    return batch;
}

Data toMessage(const std::vector<Document>& unchanged, const Batch& batch) {
    Data::List all;
    for (const Document& document : unchanged) {
        Data::Map message{{"path", document.path.text()}, {"version", document.version}};
        const auto dependencies = batch.dependencies.find(document.path);
        // Without "fields" only the version counts. They are left out for a document that doesn't
        // exist or for which the batch names no dependencies.
        if (dependencies != batch.dependencies.end() && document.exists()) {
            Data::Map fields;
            for (const std::string& field : dependencies->second) fields.emplace(field, document[field]);
            message.emplace("fields", std::move(fields));
        }
        all.emplace_back(std::move(message));
    }
    return all;
}
std::vector<Document> unchangedFrom(const Data& message, Batch& batch) {
    std::vector<Document> unchanged;
    for (const Data& each : message.list()) {
        const Document& document = unchanged.emplace_back(documentFrom(each));
        if (!document.exists()) continue;
        // Creates the entry even if the map of fields is empty. `isAsRead` tells the two apart: no
        // entry means that a changed version is a conflict, while an empty one asks for no
        // particular field to stay the same.
        std::set<std::string>& fields = batch.dependencies[document.path];
        for (const auto& [field, value] : document.fields.map()) fields.insert(field);
    }
    return unchanged;
}

Data toMessage(const Credentials& credentials) {
    Data::List accounts;
    for (const auto& account : credentials.accounts)
        accounts.push_back(Data::Map{{"platform", account.platform}, {"id", account.id}, {"token", account.token}});
    return Data::Map{
        {"deviceKey", credentials.deviceKey}, {"accounts", std::move(accounts)}, {"player", credentials.player}};
}
Credentials credentialsFrom(const Data& message) {
    // These keys are the ones that "identify" describes in `requestFormats`. Its protocol and run
    // are not part of the credentials.
    Credentials credentials{message["deviceKey"].text(), {}, message["player"].text()};
    for (const Data& account : message["accounts"].list())
        credentials.accounts.push_back({account["platform"].text(), account["id"].text(), account["token"].text()});
    return credentials;
}

std::string_view nameOf(Reply::Error error) { return Errors[size_t(error)]; }
// The empty name is the first in the table, so it reads back as no error, while an unknown one
// throws DataError.
Reply::Error errorNamed(std::string_view name) { return kindNamed<Reply::Error>(Errors, name); }

}  // namespace vantorel
