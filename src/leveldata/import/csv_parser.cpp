#include "leveldata/import/csv_parser.h"

#include <csv.h>

#include <cctype>
#include <cmath>
#include <map>
#include <utility>

#include "core/diagnostics/debug_class.h"

namespace vantorel {
namespace {

/// Rewrites the backslash escapes inside quotes as standard CSV.
std::string withoutEscapes(std::string_view text) {
    std::string result;
    bool inQuotes = false;
    for (size_t i = 0; i < text.size(); i++) {
        const std::string_view pair = inQuotes ? text.substr(i, 2) : "";
        if (pair == "\\\"" || pair == "\\n") {
            result += pair == "\\n" ? "\n" : "\"\"";
            i++;
            continue;
        }
        inQuotes ^= text[i] == '"';
        result += text[i];
    }
    return result;
}

/// Quotes a cell only if it needs it, because ParseCSV can read a backslash inside quotes as an escape.
std::string cellText(const std::string& cell) {
    if (!cell.empty() && cell.find_first_of(",\"\r\n") == std::string::npos) return cell;
    std::string quoted(csv_write(nullptr, 0, cell.data(), cell.size()), ' ');
    csv_write(quoted.data(), quoted.size(), cell.data(), cell.size());
    return quoted;
}

struct Collector {
    CsvRows rows;
    std::vector<std::string> row;
    bool endsEmpty = false;  // the last cell has no text and no quotes

    static void addCell(void* text, size_t length, void* self) {
        auto& collector = *static_cast<Collector*>(self);
        collector.endsEmpty = !text;
        collector.row.push_back(text ? std::string(static_cast<const char*>(text), length) : "");
    }
    static void endRow(int /*terminator*/, void* self) {
        auto& collector = *static_cast<Collector*>(self);
        if (collector.endsEmpty && !collector.row.empty()) collector.row.pop_back();
        if (!collector.row.empty()) collector.rows.push_back(std::exchange(collector.row, {}));
    }
};

std::string normalised(const std::string& header) {
    std::string result;
    for (const unsigned char letter : header)
        if (std::isalnum(letter)) result += char(std::tolower(letter));
    return result;
}

std::map<std::string, size_t> columnsOf(const std::vector<std::string>& headers) {
    std::map<std::string, size_t> columns;
    for (size_t i = 0; i < headers.size(); i++) {
        if (!columns.emplace(headers[i], i).second) throw DataError("the header '" + headers[i] + "' is repeated");
        columns.emplace(normalised(headers[i]), i);
        DebugClass::DebugNormalMessage(headers[i] + ": column " + std::to_string(i));
    }
    return columns;
}

/// Returns the value for a field that is like `example`. The field's own codec converts it further.
Data valueOf(const std::string& cell, const Data& example) {
    if (example.isBool()) return normalised(cell);  // spreadsheets write TRUE and FALSE
    if (example.isInt() && cell.find('.') != std::string::npos) return std::nearbyint(Data(trimmed(cell)).asNumber());
    if (example.isInt() || example.isNumber()) return trimmed(cell);
    if (!example.isList()) return cell;
    Data::List parts;
    for (size_t start = 0, end = 0; end != std::string::npos; start = end + 1) {
        end = cell.find(',', start);
        const std::string part = cell.substr(start, end - start);
        parts.emplace_back(numberIn<double>(trimmed(part)) ? std::string(trimmed(part)) : part);
    }
    return parts;
}

void setField(Data& record, const std::string& name, const Data& example, const std::vector<std::string>& row,
              size_t column) {
    if (column < row.size() && !row[column].empty()) record[name] = valueOf(row[column], example);
}

}  // namespace

CsvRows CSVParser::ParseCSV(std::string_view text, char separator) {
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";  // spreadsheet programs export one
    if (text.starts_with(ByteOrderMark)) text.remove_prefix(ByteOrderMark.size());
    const std::string standard = withoutEscapes(text);
    csv_parser parser{};
    csv_init(&parser, CSV_EMPTY_IS_NULL);
    csv_set_delim(&parser, static_cast<unsigned char>(separator));
    csv_set_space_func(&parser, [](unsigned char) { return 0; });  // keeps the spaces around a cell
    Collector collector;
    csv_parse(&parser, standard.data(), standard.size(), Collector::addCell, Collector::endRow, &collector);
    csv_fini(&parser, Collector::addCell, Collector::endRow, &collector);
    csv_free(&parser);
    return collector.rows;
}

std::string CSVParser::writeCSV(const CsvRows& rows) {
    std::string text;
    for (const auto& row : rows) {
        if (row.empty()) text += "\"\"";  // a blank line would be dropped
        for (const std::string& cell : row) text += (&cell == row.data() ? "" : ",") + cellText(cell);
        text += '\n';
    }
    return text;
}

void CSVParser::checkCells(const CsvRows& rows) {
    for (const auto& row : rows)
        for (const std::string& cell : row) {
            const std::string text = cellText(cell);
            if (text.starts_with('"') && (text.find("\\\"") != text.npos || text.find("\\n") != text.npos))
                throw DataError("the backslash in " + text + " would be read as an escape");
        }
}

Data::List CSVParser::CreateArray(const CsvRows& rows, const Data& model) {
    Data::List records;
    if (rows.empty()) return records;
    const auto columns = columnsOf(rows.front());
    for (auto row = rows.begin() + 1; row != rows.end(); ++row) {
        Data record = Data::Map();
        for (const auto& [name, example] : model.map())
            if (auto column = columns.find(name); column != columns.end())
                setField(record, name, example, *row, column->second);
        DebugClass::DebugNormalMessage(record.toJson());
        records.push_back(std::move(record));
    }
    return records;
}

Data CSVParser::CreateIdValue(const CsvRows& rows, size_t idColumn, size_t valueColumn, const Data& model) {
    std::map<std::string, const std::vector<std::string>*> rowsById;
    for (size_t i = 1; i < rows.size(); i++) {
        if (idColumn >= rows[i].size()) continue;
        const std::string& id = rows[i][idColumn];
        rowsById.emplace(id.substr(0, id.find_last_not_of(' ') + 1), &rows[i]);
    }
    Data record = Data::Map();
    for (const auto& [name, example] : model.map()) {
        if (auto row = rowsById.find(name); row != rowsById.end())
            setField(record, name, example, *row->second, valueColumn);
        else
            DebugClass::DebugNormalMessage("Miss " + name);
    }
    return record;
}

}  // namespace vantorel
