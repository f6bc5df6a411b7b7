// One row of a settings sheet.
#pragma once
#include <string>
#include <string_view>

#include "core/store/reward.h"

namespace vantorel {

/// Returns the member with this exact name or this number. Throws DataError if there is none.
template <NamedEnum T>
T memberNamed(std::string_view text) {
    const int value = namesOf(T{}).value(Data(trimmed(text)));
    if (namesOf(T{}).name(value).empty()) throw DataError("no member has the number " + std::to_string(value));
    return T(value);
}

/// Keys match without regard to case. A missing number reads as 0, and a missing text as empty. The functions throw
/// DataError for a cell of the wrong type.
class SheetRow {
public:
    explicit SheetRow(const Data& row) : cells_(row.map()) {}

    const Data& cell(std::string_view key) const;  // null if it is missing
    int number(std::string_view key) const;
    std::string text(std::string_view key) const;
    template <NamedEnum T>
    T member(std::string_view key) const {
        return memberNamed<T>(text(key));
    }
    /// Also throws for an amount below 1, which would pay nothing or take something away.
    RewardDataType reward() const;

private:
    const Data::Map& cells_;
};

}  // namespace vantorel
