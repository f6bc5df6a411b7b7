// One row of a settings sheet.
#pragma once
#include <string>
#include <string_view>

#include "core/store/reward.h"

namespace vantorel {

/// Returns the member with this exact name or this number. Throws DataError.
template <NamedEnum T>
T memberNamed(std::string_view text) {
    const auto number = numberIn<int>(trimmed(text));
    return T(namesOf(T{}).value(number ? Data(*number) : Data(trimmed(text))));
}

/// Keys match without regard to case. A missing number reads as 0, and a missing text as empty. The functions throw
/// DataError for a cell of the wrong type.
class SheetRow {
public:
    explicit SheetRow(const Data& row) : cells_(row.map()) {}

    int number(std::string_view key) const;
    std::string text(std::string_view key) const;
    template <NamedEnum T>
    T member(std::string_view key) const {
        return memberNamed<T>(text(key));
    }
    RewardDataType reward() const { return {member<RewardType>("RewardType"), number("RewardAmount")}; }

private:
    const Data* find(std::string_view key) const;
    const Data::Map& cells_;
};

}  // namespace vantorel
