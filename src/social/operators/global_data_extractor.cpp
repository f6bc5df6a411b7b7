/*
 * Builds a table of cloud saves. It looks up the players, reads the save of each and turns those
 * with a LastTruckUnlocked into rows. The header and the rows both go through cloudFields() in its
 * order, which keeps each value under its name. The store is held by reference and must outlive
 * the routine.
 */
#include "social/operators/global_data_extractor.h"

#include "accounts/cloud_save/cloud_fields.h"
#include "core/store/db_keys.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"

namespace vantorel {
namespace {

std::vector<std::string> headers() {
    std::vector<std::string> names{"UserID"};
    for (const CloudField& field : cloudFields()) names.emplace_back(field.name);
    return names;
}

/// Players can store any text, and a spreadsheet program runs what begins like a formula. In some countries it begins a
/// new cell at each semicolon, whatever the quotation marks say.
std::string withoutFormulas(const std::string& text) {
    // Keeps numbers such as -5, which would otherwise get an apostrophe and turn into text.
    if (numberIn<double>(text)) return text;
    std::string safe;
    bool isAtStart = true;
    for (const char letter : text) {
        if (isAtStart && std::string_view("=+-@\t\r").find(letter) != std::string_view::npos) safe += '\'';
        safe += letter;
        // So =1+1;-2 becomes '=1+1;'-2 with two apostrophes. A quotation mark at the start doesn't
        // end the start, so the letter after it is checked too.
        isAtStart = std::string_view(";\t\r\n").find(letter) != std::string_view::npos || (isAtStart && letter == '"');
    }
    return safe;
}

std::string cellOf(const Data& value) {
    // A null value still takes a cell, or the later ones would move to the left.
    if (value.isNull()) return "";
    return withoutFormulas(value.isList() || value.isMap() ? value.toJson() : value.asText());
}

std::vector<std::string> rowOf(const std::string& userId, const Document& save) {
    std::vector<std::string> row{userId};
    for (const CloudField& field : cloudFields()) row.push_back(cellOf(save[field.name]));
    return row;
}

}  // namespace

Answer<CsvRows> GlobalDataExtractor::GetAllUsersGlobalData(Documents& store, int mostPlayers) {
    Answer<CsvRows> answer;
    run(lastingHost(), [&store, mostPlayers, answer]() -> Routine {
        const auto [found, users] =
            co_await store.find(Query(FirebaseDocumentPaths::GetLBDataPath()).limit(mostPlayers));
        std::vector<DocumentPath> paths;
        for (const Document& user : users) paths.push_back(saveDocuments(user.id()) / DataStructure::GlobalData);
        const auto [read, saves] = co_await store.get(paths);
        CsvRows rows;
        if (found && read) rows.push_back(headers());
        // Save i belongs to user i, since the paths were built in the order of the users.
        for (size_t i = 0; i < saves.size(); i++)
            if (saves[i].fields.has(DBKeys::LastTruckUnlocked)) rows.push_back(rowOf(users[i].id(), saves[i]));
        answer.give(rows);
    });
    return answer;
}

}  // namespace vantorel
