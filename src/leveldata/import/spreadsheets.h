// Reads and writes the designers' spreadsheets. A tool first provides a client:
//
//     provide<SpreadsheetClient>(std::make_unique<SpreadsheetFolder>("content/eventsdata"));
//     GoogleSheetGetData::UpdateStats({"B", "TruckComplete"}, [](const WorksheetReply& reply) { ... });
#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "core/service.h"
#include "leveldata/import/csv_parser.h"

namespace vantorel {

struct SheetDataSo {
    std::string associatedSheet, associatedWorksheet;  // the spreadsheet's id and the worksheet's name
    std::string StartLimit = "A1", EndLimit = "Z10000";
};

struct WorksheetReply {
    std::string error;  // empty on success
    CsvRows rows{};     // the whole worksheet, after a write too
};
using WorksheetCallback = std::function<void(const WorksheetReply&)>;

/// Returns a worksheet as the settings file has it: an object for each row after the headers, without its empty cells.
/// Throws DataError for a repeated header, or a row that is longer than the headers.
Data sheetRowsOf(const CsvRows& worksheet);

/// The default implementation has no spreadsheets.
class SpreadsheetClient {
public:
    virtual ~SpreadsheetClient() = default;
    virtual void read(const SheetDataSo&, bool /*mergedCells*/, const WorksheetCallback& done) { done(unavailable()); }
    virtual void append(const SheetDataSo&, const std::vector<std::string>& /*row*/, const WorksheetCallback& done) {
        done(unavailable());
    }
    /// Writes the block from the sheet's StartLimit on. It fails if the block reaches beyond EndLimit.
    virtual void write(const SheetDataSo&, const CsvRows& /*block*/, const WorksheetCallback& done) {
        done(unavailable());
    }

private:
    static WorksheetReply unavailable() { return {"no spreadsheet client was provided"}; }
};

/// Keeps each worksheet in the file FOLDER/SPREADSHEET/WORKSHEET.csv, and answers at once.
class SpreadsheetFolder : public SpreadsheetClient {
public:
    explicit SpreadsheetFolder(std::filesystem::path folder) : folder_(std::move(folder)) {}

    void read(const SheetDataSo&, bool mergedCells, const WorksheetCallback&) override;
    void append(const SheetDataSo&, const std::vector<std::string>& row, const WorksheetCallback&) override;
    void write(const SheetDataSo&, const CsvRows& block, const WorksheetCallback&) override;

private:
    /// Reads the worksheet, and saves it if there is a change to make.
    WorksheetReply open(const SheetDataSo&, const std::function<void(CsvRows&)>& change) const;
    std::filesystem::path folder_;
};

struct GoogleSheetGetData {
    static void UpdateStats(const SheetDataSo& sheet, const WorksheetCallback& callback, bool mergedCells = false) {
        service<SpreadsheetClient>().read(sheet, mergedCells, callback);
    }
};

struct GoogleSheetSetData {
    static void AppendToSheet(const SheetDataSo& sheet, const std::vector<std::string>& row,
                              const WorksheetCallback& callback) {
        service<SpreadsheetClient>().append(sheet, row, callback);
    }
    /// `starting` and `endLimt` are cells such as "B7".
    static void WriteToSheet(const SheetDataSo& sheet, const CsvRows& block, const std::string& starting,
                             const std::string& endLimt, const WorksheetCallback& callback) {
        service<SpreadsheetClient>().write({sheet.associatedSheet, sheet.associatedWorksheet, starting, endLimt}, block,
                                           callback);
    }
    static void WriteToSheet(const SheetDataSo& sheet, const std::vector<std::string>& row, const std::string& starting,
                             const std::string& endLimt, const WorksheetCallback& callback) {
        WriteToSheet(sheet, CsvRows{row}, starting, endLimt, callback);
    }
};

}  // namespace vantorel
