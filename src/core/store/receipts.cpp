/*
 * Remembers what was paid once, in one list for the current account and one for the other accounts
 * on this device. has searches both lists, add writes to the first, and belongTo moves receipts
 * between them when the account changes.
 */
#include "core/store/receipts.h"

#include <algorithm>
#include <ranges>
#include <utility>
#include <vector>

#include "core/store/sprefs.h"
#include "core/store/stored_texts.h"

namespace vantorel {
namespace {

SAVE_KEYS(ReceiptsAccount)
SAVE_KEYS(ReceiptsOfOtherAccounts)  // "ACCOUNT RECEIPT" for each

void replaceStored(const char* key, const std::vector<std::string>& receipts) {
    // addToStored extends what is there, so the old list has to go first. An empty list leaves no
    // key behind.
    SPrefs::DeleteKey(key);
    if (receipts.empty()) return;
    addToStored(key, receipts);
    SPrefs::SetString(key, Receipts::withoutOld(SPrefs::GetString(key)));
}

/// Returns the account and the receipt.
std::pair<std::string, std::string> split(const std::string& kept) {
    // The first space ends the account, as a receipt may contain spaces itself: "A1 Update 1.10.0"
    // gives "A1" and "Update 1.10.0".
    const size_t space = kept.find(' ');
    return {kept.substr(0, space), kept.substr(space + 1)};
}

}  // namespace

bool Receipts::has(const std::string& receipt) {
    return isStored(PaidReceipts, receipt) ||
           std::ranges::any_of(storedTexts(ReceiptsOfOtherAccounts),
                               [&](const std::string& kept) { return split(kept).second == receipt; });
}

void Receipts::add(const std::string& receipt) {
    if (!has(receipt)) addToStored(PaidReceipts, {receipt});
}

void Receipts::belongTo(const std::string& account) {
    const std::string last = SPrefs::GetString(ReceiptsAccount);
    if (account == last) return;
    std::vector<std::string> own, others;
    // If the last account was A1, "Invitation" is put away as "A1 Invitation", and the loop below
    // brings it back when A1 returns.
    for (const std::string& receipt : storedTexts(PaidReceipts))
        last.empty() ? own.push_back(receipt) : others.push_back(last + " " + receipt);
    for (const std::string& kept : storedTexts(ReceiptsOfOtherAccounts))
        if (const auto& [owner, receipt] = split(kept); owner == account)
            own.push_back(receipt);
        else
            others.push_back(kept);
    replaceStored(PaidReceipts, own);
    replaceStored(ReceiptsOfOtherAccounts, others);
    SPrefs::SetString(ReceiptsAccount, account);
}

std::string Receipts::withoutOld(const std::string& receipts) {
    // More than all events of two months have. A limit by today's date would let one wrong clock delete them all.
    constexpr size_t MostDated = 40;
    std::vector<std::pair<Date, std::string>> events;
    std::string kept;
    const auto keep = [&](const std::string& receipt) { kept += (kept.empty() ? "" : "$") + receipt; };
    for (const auto part : receipts | std::views::split('$')) {
        const std::string receipt(part.begin(), part.end());
        // The date is whatever follows the last space. Without a space, rfind returns npos, and
        // adding 1 wraps to 0, so the whole text is tried and kept as undated.
        if (const auto date = Date::parse(std::string_view(receipt).substr(receipt.rfind(' ') + 1)))
            events.emplace_back(*date, receipt);
        else
            keep(receipt);
    }
    // Newest first, and equal dates are ordered by their text. The same set of receipts therefore
    // loses the same ones on each device, whatever order they came in.
    std::ranges::sort(events, std::ranges::greater());
    for (const auto& [date, receipt] : events | std::views::take(MostDated)) keep(receipt);
    return kept;
}

}  // namespace vantorel
