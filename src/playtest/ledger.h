// Where every coin and diamond came from and went, told by the game's own events and compared with the purse after
// each frame. What doesn't fit is reported as an error of the game.
//
// It lies beside the save and outlives the process. A frame's page is written before the frame reaches the save, so
// that after a cut the save must be the one of the last page or of the page before it.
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

/// state<Ledger>(): from then on it is kept. After a restart it goes on when it is asked for before the game starts.
class Ledger : public Mortal {
public:
    Ledger();
    static bool isKept();  // by an earlier process

    const std::map<std::string, Money>& totals() const { return totals_; }
    const std::string& date() const { return date_; }  // of the last page

private:
    struct Page {
        std::string save;  // its fingerprint
        std::string date;
        std::map<std::string, Money> booked;
        RECORD(Page, save, date, booked)
    };
    void open();
    void listen();
    void book(const std::string& what, const Money&);
    void endPage();
    /// Nobody tells of these; the price and what it bought do.
    void bookPurchase(const Money& unexplained);

    std::map<std::string, Money> totals_, booked_;
    std::string save_, date_;
    Money purse_;
    int lives_ = 0;
};

}  // namespace vantorel
