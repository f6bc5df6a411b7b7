// Reads the CSV files that designers export from their spreadsheets, and writes CSV for spreadsheet programs.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

using CsvRows = std::vector<std::vector<std::string>>;

class CSVParser {
public:
    /// Inside quotes, \" and "" are a quote and \n is a line feed. Blank lines and a row's empty last cell are dropped.
    static CsvRows ParseCSV(std::string_view text, char separator = ',');
    static std::string writeCSV(const CsvRows&);
};

/// Returns a worksheet as the settings file has it: an object for each row after the headers, without its empty cells.
/// Throws DataError for a repeated header, or a row that is longer than the headers.
Data sheetRowsOf(const CsvRows& worksheet);

}  // namespace vantorel
