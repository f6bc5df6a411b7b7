/*
 * Turns a property list into nested dictionaries. The constructor loads the resource, reads its
 * first <dict> recursively and then trims surplus keys, all inside one guard, so an error in any
 * of these steps leaves Read false.
 */
#include "ui/faq/faq_reader.h"

#include <algorithm>

#include "engine/assets/resource.h"
#include "engine/base/guard.h"

namespace vantorel {
namespace {

/// Returns the nested elements of this name, in the order of the file.
Data::List elementsOf(const Data& parent, const char* name) {
    const Data& found = parent[name];
    if (found.isNull()) return {};
    // A name that occurs once gives a single element, which is wrapped so that callers can loop
    // either way.
    return found.isList() ? found.list() : Data::List(1, found);
}

FAQReader::Dict readDict(const Data& element) {
    FAQReader::Dict dict;
    for (const Data& key : elementsOf(element, "key")) dict.Key.push_back(key.text());
    for (const Data& text : elementsOf(element, "string")) dict.String.push_back(text.text());
    for (const Data& inner : elementsOf(element, "dict")) dict.Dict2.push_back(readDict(inner));
    return dict;
}

// Cuts keys that have no value: 3 questions with 2 answers keep 2 questions. Surplus values stay.
void keepPairs(FAQReader::Dict& top) {
    top.Key.resize(std::min(top.Key.size(), top.Dict2.size()));
    for (FAQReader::Dict& topic : top.Dict2) topic.Key.resize(std::min(topic.Key.size(), topic.String.size()));
}

}  // namespace

FAQReader::FAQReader(const std::string& name) {
    Read = guard("Exception importing xml file", [&] {
        const Data::List top = elementsOf(resource<Data>(name), "dict");
        if (top.empty()) throw DataError(name + ": the property list has no <dict>");
        plist = readDict(top.front());
        keepPairs(plist);
    });
}

}  // namespace vantorel
