// Reads the CSV files that designers export from their spreadsheets:
//
//     struct Price { std::string item; int coins = 0; RECORD(Price, item, coins) };
//     const std::vector<Price> prices = CSVParser::Deserialize<Price>(CSVParser::ParseCSV("Item,Coins\nDonut,5"));
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

using CsvRows = std::vector<std::vector<std::string>>;

/// The functions throw DataError for a repeated header, or a cell that doesn't convert to its field's type.
class CSVParser {
public:
    /// Inside quotes, \" and "" are a quote and \n is a line feed. Blank lines and a row's empty last cell are dropped.
    static CsvRows ParseCSV(std::string_view text, char separator = ',');
    /// Writes standard CSV, for spreadsheet programs.
    static std::string writeCSV(const CsvRows&);
    /// Throws DataError for a cell that ParseCSV would read back differently from such a file.
    static void checkCells(const CsvRows&);

    /// Makes a record of each row after the headers. A field takes the column whose header is its name, or becomes its
    /// name when it is reduced to lower-case letters and digits. An empty cell leaves its field as it is.
    template <Record T>
    static std::vector<T> Deserialize(const CsvRows& rows) {
        std::vector<T> records;
        for (const Data& row : CreateArray(rows, toData(T{}))) records.push_back(fromData<T>(row));
        return records;
    }
    /// Makes one record from a sheet that has a field's name and its value in each row after the first.
    template <Record T>
    static T DeserializeIdValue(const CsvRows& rows, size_t id_col = 0, size_t value_col = 1) {
        return fromData<T>(CreateIdValue(rows, id_col, value_col, toData(T{})));
    }

    /// The rows of a sheet as JSON texts.
    struct CSVParseData {
        bool isOperationSuccessful = false;
        std::vector<std::string> modelData;

        template <Record T>
        std::vector<T> GetModelData() const {
            std::vector<T> records;
            records.reserve(modelData.size());
            for (const std::string& json : modelData) records.push_back(fromJson<T>(json));
            return records;
        }
    };
    template <Record T>
    static void DeserializeModel(CSVParseData& parsed, std::string_view text) {
        for (const T& record : Deserialize<T>(ParseCSV(text))) parsed.modelData.push_back(toJson(record));
        parsed.isOperationSuccessful = true;
    }

private:
    // `model` has the record's fields, each with a value of the field's type.
    static Data::List CreateArray(const CsvRows&, const Data& model);
    static Data CreateIdValue(const CsvRows&, size_t idColumn, size_t valueColumn, const Data& model);
};

}  // namespace vantorel
