#include "core/store/receipts.h"

#include <algorithm>
#include <ranges>
#include <utility>
#include <vector>

#include "core/store/stored_texts.h"

namespace vantorel {

bool Receipts::has(const std::string& receipt) { return isStored(PaidReceipts, receipt); }

void Receipts::add(const std::string& receipt) {
    if (!has(receipt)) addToStored(PaidReceipts, {receipt});
}

std::string Receipts::withoutOld(const std::string& receipts) {
    // More than all events of two months have. A limit by today's date would let one wrong clock delete them all.
    constexpr size_t MostDated = 40;
    std::vector<std::pair<Date, std::string>> events;
    std::string kept;
    const auto keep = [&](const std::string& receipt) { kept += (kept.empty() ? "" : "$") + receipt; };
    for (const auto part : receipts | std::views::split('$')) {
        const std::string receipt(part.begin(), part.end());
        if (const auto date = Date::parse(std::string_view(receipt).substr(receipt.rfind(' ') + 1)))
            events.emplace_back(*date, receipt);
        else
            keep(receipt);
    }
    std::ranges::sort(events, std::ranges::greater());
    for (const auto& [date, receipt] : events | std::views::take(MostDated)) keep(receipt);
    return kept;
}

}  // namespace vantorel
