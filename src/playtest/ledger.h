// Accounts for every coin and diamond. It books the game's own events and compares the result with the player's balance
// after each frame. A difference is reported as an error.
//
// The ledger is a file beside the save, with one page for each frame that changed the save. A page is written before
// its frame is saved, so after a kill the save must match the last page or the one before it.
#pragma once
#include <filesystem>
#include <map>
#include <string>

#include "core/vantorel.h"
#include "engine/base/ref.h"
#include "engine/data/describe.h"

namespace vantorel {

struct Money {
    int coins = 0, diamonds = 0;
    RECORD(Money, coins, diamonds)

    void add(const Money& more) { coins += more.coins, diamonds += more.diamonds; }
    bool operator==(const Money&) const = default;
    static Money inPurse();
};

/// The first call of state<Ledger>() starts it. After a restart, call that before the game starts to continue it.
class Ledger : public Mortal {
public:
    Ledger();
    static bool isKept();  // true when an earlier process has started a ledger

    const std::map<std::string, Money>& totals() const { return totals_; }
    const std::string& date() const { return date_; }  // of the last page

private:
    struct Page {
        std::string save;  // the save's fingerprint
        std::string date;
        std::map<std::string, Money> booked;
        RECORD(Page, save, date, booked)
    };
    void open();
    void listen();
    void book(const std::string& what, const Money&);
    void endPage();
    Money unbooked() const;  // the change in this frame that no event has explained yet
    void bookMerge();
    /// Books a purchase that raises no signal, recognising it by its price.
    void bookPurchase(const Money& unexplained);

    std::map<std::string, Money> totals_, booked_;
    std::string save_, date_;
    Money purse_;
    int lives_ = 0;
    Money doubledByAd_;  // the latest win or truck gift, which an ad may pay a second time
    uint64_t adPaidInFrame_ = 0;
    Money purchased_;  // in this frame, with money from the store
};

}  // namespace vantorel
