/*
 * Turns CSV text into rows of cells, rows back into text, and a worksheet into a list of objects
 * keyed by its headers. Reading takes two passes: backslash escapes are first rewritten as
 * standard CSV, and libcsv then reports each cell and each row end to the Collector. The writer
 * quotes empty cells, because the reader drops an unquoted empty cell at the end of a row.
 */
#include "leveldata/import/csv_parser.h"

#include <csv.h>

#include <algorithm>
#include <utility>

namespace vantorel {
namespace {

/// Rewrites the backslash escapes inside quotes as standard CSV.
std::string withoutEscapes(std::string_view text) {
    std::string result;
    bool inQuotes = false;
    for (size_t i = 0; i < text.size(); i++) {
        // Outside quotes the pair stays empty, so a backslash there is copied as it is.
        const std::string_view pair = inQuotes ? text.substr(i, 2) : "";
        if (pair == "\\\"" || pair == "\\n") {
            result += pair == "\\n" ? "\n" : "\"\"";
            i++;
            continue;
        }
        // A doubled quote flips the flag twice, so the state is right again after it.
        inQuotes ^= text[i] == '"';
        result += text[i];
    }
    return result;
}

/// Quotes a cell only if it needs it, because ParseCSV can read a backslash inside quotes as an escape.
std::string cellText(const std::string& cell) {
    if (!cell.empty() && cell.find_first_of(",\"\r\n") == std::string::npos) return cell;
    // Without a buffer csv_write only returns the length it needs: a"b takes 6 characters, its own
    // 3, one for the doubled quote and 2 around it.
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
        // Only one cell is dropped, so "a,," still gives two cells, a and an empty one.
        if (collector.endsEmpty && !collector.row.empty()) collector.row.pop_back();
        if (!collector.row.empty()) collector.rows.push_back(std::exchange(collector.row, {}));
    }
};

}  // namespace

CsvRows CSVParser::ParseCSV(std::string_view text, char separator) {
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";  // spreadsheet programs export one
    // If it stayed, the mark would become part of the first header's name.
    if (text.starts_with(ByteOrderMark)) text.remove_prefix(ByteOrderMark.size());
    const std::string standard = withoutEscapes(text);
    csv_parser parser{};
    csv_init(&parser, CSV_EMPTY_IS_NULL);
    csv_set_delim(&parser, static_cast<unsigned char>(separator));
    csv_set_space_func(&parser, [](unsigned char) { return 0; });  // keeps the spaces around a cell
    Collector collector;
    csv_parse(&parser, standard.data(), standard.size(), Collector::addCell, Collector::endRow, &collector);
    // The last line may have no line break. This call then delivers its last cell and ends its
    // row.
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

Data sheetRowsOf(const CsvRows& worksheet) {
    Data::List rows;
    if (worksheet.empty()) return rows;
    for (const std::string& header : worksheet[0])
        if (!header.empty() && std::ranges::count(worksheet[0], header) > 1)
            throw DataError("the header '" + header + "' is repeated");
    for (size_t i = 1; i < worksheet.size(); i++) {
        // A shorter row is fine, since the parser may have dropped its empty last cell.
        if (worksheet[i].size() > worksheet[0].size())
            throw DataError("row " + std::to_string(i) + ": it has too many cells");
        // The object is added even if all cells of the row are empty, so entry 0 belongs to the
        // first row below the headers.
        Data& row = rows.emplace_back(Data::Map());
        for (size_t column = 0; column < worksheet[i].size(); column++) {
            const std::string& cell = worksheet[i][column];
            if (const auto number = numberIn<int>(cell); !cell.empty())
                row[worksheet[0][column]] = number ? Data(*number) : Data(cell);
        }
    }
    return rows;
}

}  // namespace vantorel
