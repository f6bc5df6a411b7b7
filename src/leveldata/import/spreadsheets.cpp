/*
 * Keeps each worksheet in a CSV file and turns worksheets into lists of maps. Reading, appending
 * and writing all go through open(), which parses the file, lets an optional function edit the
 * rows in memory, checks them, saves them and returns the rows or an error text. A DataError from
 * parsing, editing or checking comes before the file is written, so a refused change leaves the
 * file as it was. The callback runs before the call returns.
 */
#include "leveldata/import/spreadsheets.h"

#include <algorithm>

#include "engine/platform/asset_path.h"
#include "engine/platform/storage.h"

namespace vantorel {
namespace {

/// A cell's position, counted from 0.
struct GoogleSheetIndexing {
    size_t rowId = 0, columnId = 0;
};

// Reads the letters as base 26 digits from A = 1 to Z = 26. For "AB12" the column goes from 1 to 1
// * 26 + 2 = 28, so the result is row 11 and column 27.
GoogleSheetIndexing cellNamed(const std::string& name) {
    constexpr size_t MostLetters = 3;
    const size_t letters = name.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ");
    // A name without letters gives 0 here and one without a row number gives npos. The range test
    // turns both down before substr() could throw for npos.
    const auto row = letters >= 1 && letters <= MostLetters ? numberIn<size_t>(name.substr(letters)) : std::nullopt;
    if (!row || *row < 1) throw DataError("'" + name + "' is not a cell");
    size_t column = 0;
    for (const char letter : name.substr(0, letters)) column = column * 26 + size_t(letter - 'A' + 1);
    return {*row - 1, column - 1};
}

}  // namespace

Data sheetRowsOf(const CsvRows& worksheet) {
    Data::List rows;
    if (worksheet.empty()) return rows;
    // The headers become the keys of a map, where a repeated one would overwrite the earlier cell.
    for (const std::string& header : worksheet[0])
        if (!header.empty() && std::ranges::count(worksheet[0], header) > 1)
            throw DataError("the header '" + header + "' is repeated");
    for (size_t i = 1; i < worksheet.size(); i++) {
        // The loop below uses the cell's index on the headers too, so a longer row would read past
        // them. A shorter row is fine.
        if (worksheet[i].size() > worksheet[0].size())
            throw DataError("row " + std::to_string(i) + ": it has too many cells");
        Data& row = rows.emplace_back(Data::Map());
        for (size_t column = 0; column < worksheet[i].size(); column++) {
            const std::string& cell = worksheet[i][column];
            if (const auto number = numberIn<int>(cell); !cell.empty())
                row[worksheet[0][column]] = number ? Data(*number) : Data(cell);
        }
    }
    return rows;
}

WorksheetReply SpreadsheetFolder::open(const SheetDataSo& sheet, const std::function<void(CsvRows&)>& change) const {
    try {
        const auto file = assetPath(folder_, sheet.associatedSheet + "/" + sheet.associatedWorksheet + ".csv");
        std::string text;
        if (!readFile(file, text)) return {file.string() + " can't be read"};
        CsvRows rows = CSVParser::ParseCSV(text);
        // An empty function means that nothing is to be changed, so the file isn't written.
        if (!change) return {{}, std::move(rows)};
        change(rows);
        CSVParser::checkCells(rows);
        if (!writeFile(file, CSVParser::writeCSV(rows))) return {file.string() + " can't be written"};
        return {{}, std::move(rows)};
    } catch (const DataError& error) {
        return {error.what()};
    }
}

void SpreadsheetFolder::read(const SheetDataSo& sheet, bool, const WorksheetCallback& done) { done(open(sheet, {})); }

void SpreadsheetFolder::append(const SheetDataSo& sheet, const std::vector<std::string>& row,
                               const WorksheetCallback& done) {
    done(open(sheet, [&](CsvRows& rows) { rows.push_back(row); }));
}

void SpreadsheetFolder::write(const SheetDataSo& sheet, const CsvRows& block, const WorksheetCallback& done) {
    done(open(sheet, [&](CsvRows& rows) {
        const auto [top, left] = cellNamed(sheet.StartLimit);
        const auto [bottom, right] = cellNamed(sheet.EndLimit);
        for (size_t i = 0; i < block.size(); i++) {
            // Both limits are inclusive, hence the + 1. From B2 to C3, left is 1 and right is 2:
            // two cells end at 3 and fit, three end at 4 and don't.
            if (top + i > bottom || left + block[i].size() > right + 1)
                throw DataError("the cells don't fit the range");
            // The sheet and its rows only grow, so cells outside the block keep their text and
            // gaps are filled with empty cells.
            rows.resize(std::max(rows.size(), top + i + 1));
            auto& row = rows[top + i];
            row.resize(std::max(row.size(), left + block[i].size()));
            std::ranges::copy(block[i], row.begin() + long(left));
        }
    }));
}

}  // namespace vantorel
