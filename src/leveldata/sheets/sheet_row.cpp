#include "leveldata/sheets/sheet_row.h"

#include <algorithm>
#include <cctype>

namespace vantorel {

const Data* SheetRow::find(std::string_view key) const {
    const auto lower = [](unsigned char letter) { return std::tolower(letter); };
    for (const auto& [name, cell] : cells_)
        if (std::ranges::equal(name, key, {}, lower, lower)) return cell.isNull() ? nullptr : &cell;
    return nullptr;
}

int SheetRow::number(std::string_view key) const {
    const Data* cell = find(key);
    return cell ? fromData<int>(*cell) : 0;
}

std::string SheetRow::text(std::string_view key) const {
    const Data* cell = find(key);
    return cell ? cell->asText() : "";
}

}  // namespace vantorel
