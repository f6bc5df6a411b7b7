/*
 * Holds messages to a declared format before other code reads them. The static functions build a
 * tree of formats, in which a list, map, parts or record keeps the formats of its contents in
 * `fields`. `fit` walks a message along that tree, throws DataError where something is over its
 * limit, and changes the message in place by dropping record fields that aren't described.
 * Numbers, flags, paths and words pass through unexamined, so their readers must still check them.
 */
#include "records/documents/message_format.h"

#include <algorithm>

#include "records/documents/documents.h"

namespace vantorel {

namespace {

using Kind = MessageFormat::Kind;

// Counts containers as well as what they hold: {"a": [1, 2]} gives 4, for the map, the list and
// two numbers.
size_t valuesIn(const Data& data) {
    size_t count = 1;
    if (data.isList())
        for (const Data& element : data.list()) count += valuesIn(element);
    if (data.isMap())
        for (const auto& [name, value] : data.map()) count += valuesIn(value);
    return count;
}

void checkSize(size_t size, const MessageFormat& format) {
    if (format.most > 0 && size > format.most)
        throw DataError("a part of the message is over the limit of " + std::to_string(format.most));
}

// Drops unknown entries first, so no time goes into checking them. Described fields that are
// absent stay absent and cause no error, so a reader can't count on them.
void fitRecord(Data::Map& record, const std::vector<MessageFormat::Field>& fields) {
    std::erase_if(record, [&](const auto& entry) {
        return std::ranges::find(fields, entry.first, &MessageFormat::Field::name) == fields.end();
    });
    for (const auto& [name, format] : fields)
        if (const auto entry = record.find(name); entry != record.end()) fit(entry->second, format);
}

}  // namespace

MessageFormat MessageFormat::value(size_t most) { return {Kind::Value, most, {}, {}}; }
MessageFormat MessageFormat::number() { return {Kind::Number, 0, {}, {}}; }
MessageFormat MessageFormat::flag() { return {Kind::Flag, 0, {}, {}}; }
MessageFormat MessageFormat::text(size_t most) { return {Kind::Text, most, {}, {}}; }
MessageFormat MessageFormat::name(size_t most) { return {Kind::Name, most, {}, {}}; }
MessageFormat MessageFormat::path() { return {Kind::Path, 0, {}, {}}; }
MessageFormat MessageFormat::word(std::span<const std::string_view> words) { return {Kind::Word, 0, words, {}}; }
MessageFormat MessageFormat::list(const MessageFormat& of, size_t most) { return {Kind::List, most, {}, {{"", of}}}; }
MessageFormat MessageFormat::map(const MessageFormat& of) { return {Kind::Map, 0, {}, {{"", of}}}; }
MessageFormat MessageFormat::parts(const std::vector<MessageFormat>& formats) {
    MessageFormat all{Kind::Parts, formats.size(), {}, {}};
    for (const MessageFormat& format : formats) all.fields.push_back({"", format});
    return all;
}
MessageFormat MessageFormat::record(const std::vector<Field>& fields) { return {Kind::Record, 0, {}, fields}; }

void fit(Data& message, const MessageFormat& format) {
    // Null fits every format, which makes each field and element optional.
    if (message.isNull()) return;
    switch (format.kind) {
        case Kind::Value:
            // Counting visits the whole value, so it is left out when there is no limit.
            if (format.most > 0) checkSize(valuesIn(message), format);
            break;
        case Kind::Text:
            checkSize(message.text().size(), format);
            break;
        case Kind::Name:
            checkSize(message.text().size(), format);
            if (!message.text().empty() && !CollectionPath(message.text()))
                throw DataError("a document's name is not valid");
            break;
        case Kind::List:
        case Kind::Parts:
            checkSize(message.list().size(), format);
            // A list has one format, so the index is held at 0 for all its elements. Parts have
            // one for each position, and their limit is the number of formats, but a shorter list
            // passes.
            for (size_t i = 0; i < message.list().size(); i++)
                fit(message.list()[i], format.fields[std::min(i, format.fields.size() - 1)].format);
            break;
        case Kind::Map:
            for (auto& [name, value] : message.map()) fit(value, format.fields.front().format);
            break;
        case Kind::Record:
            fitRecord(message.map(), format.fields);
            break;
        case Kind::Number:
        case Kind::Flag:
        case Kind::Path:
        case Kind::Word:
            break;
    }
}

}  // namespace vantorel
