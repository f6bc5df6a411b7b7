#include "records/documents/document_field.h"

#include <algorithm>
#include <cctype>

namespace vantorel {
namespace {

std::string textOf(const Data& value) {
    return value.isText() ? value.text() : value.isList() || value.isMap() ? value.toJson() : value.asText();
}

template <class Number>
void readNumber(const Data& value, Number& field) {
    field = numberIn<Number>(trimmed(textOf(value))).value_or(0);
}

}  // namespace

void readField(const Data& value, int& field) { readNumber(value, field); }
void readField(const Data& value, int64_t& field) { readNumber(value, field); }
void readField(const Data& value, bool& field) {
    std::string text(trimmed(textOf(value)));
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    field = text == "true";
}
void readField(const Data& value, std::string& field) { field = textOf(value); }

std::string logText(const Data& value) { return value.isBool() ? value.asBool() ? "True" : "False" : textOf(value); }

}  // namespace vantorel
