// Accounts for every coin, diamond, booster and life, and for the minutes of timed rewards. It books what the game says
// it has paid or taken, and compares the result with the save after each frame. A difference is reported as an error.
//
// An account is the source file that changed the balance, such as "shop/candy/candy_refill". For a reward with a
// header, that follows the file: "events/rivals/races: Car Race Rewards!".
//
// The ledger is a file beside the save, with one page for each frame that changed the save. A page is written before
// its frame is saved, so after a kill the save must match the last page or the one before it.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/ref.h"
#include "engine/data/describe.h"

namespace vantorel {

/// What an account has given to the player and taken from the player.
struct Turnover {
    int earned = 0, spent = 0;
    RECORD(Turnover, earned, spent)

    void add(int amount) { (amount > 0 ? earned += amount : spent -= amount); }
    void add(const Turnover& more) { earned += more.earned, spent += more.spent; }
    int balance() const { return earned - spent; }
};

using Accounts = std::map<std::string, std::map<RewardType, Turnover>>;

/// The types of reward that the ledger accounts for. Each group is a table in the report.
struct LedgerGroup {
    std::string title;
    std::vector<RewardType> types;
};
const std::vector<LedgerGroup>& ledgerGroups();
/// Returns the save's amount, or the time at which a timed reward ends.
int64_t storedBalance(RewardType);

/// The first call of state<Ledger>() starts it. After a restart, call that before the game starts to continue it.
class Ledger : public Mortal {
public:
    Ledger();
    ~Ledger();
    static bool isKept();  // true when an earlier process has started a ledger

    const std::vector<Accounts>& weeks() const { return weeks_; }  // since the first page
    const std::string& date() const { return date_; }              // of the last page
    /// Sums up the accounts whose names end with `ending`, such as "races: Car Race Rewards!".
    Turnover sum(std::string_view ending, const std::vector<RewardType>&) const;
    /// Returns what all players of a script have earned together. Each has a ledger of their own.
    static Accounts ofAllPlayers();
    /// Returns a table for each group: what each account has earned and spent in each week.
    std::string report() const;

    /// Books what a script has stored in this frame.
    void acceptChanges();

private:
    struct Page {
        std::string save;  // the save's fingerprint
        std::string begin, date;
        Accounts booked;
        RECORD(Page, save, begin, date, booked)
    };
    static std::vector<Page> pagesIn(const std::string& written);
    void open();
    void listen();
    void book(const std::string& account, RewardType, int amount);
    void addHeader(const std::string& account, const std::string& header, RewardType);
    /// Returns the change in this frame that nothing has explained yet.
    int unbooked(RewardType) const;
    void bookUnbooked(const std::string& account, const std::vector<RewardType>&);
    void endPage();
    void addToWeek(const Page&);

    std::vector<Accounts> weeks_;
    Accounts booked_;
    std::string save_, begin_, date_;
    std::map<RewardType, int64_t> stored_;  // at the end of the last page
    bool wasReset_ = false;
};

}  // namespace vantorel
