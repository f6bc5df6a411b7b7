/*
 * Books changes of the balances to the source files that made them, and holds the sum against the
 * save. Events fill booked_ during a frame; endPage() compares it with the change since stored_,
 * books the rest as "unexplained" and appends a page to the file. At a start open() reads the
 * pages back, drops a last page that the save never reached, and rebuilds weeks_, from which sum()
 * and report() draw. It must run before listen(), whose handler picks the types to book by
 * stored_.
 */
#include "playtest/ledger.h"

#include <algorithm>
#include <iomanip>
#include <numeric>
#include <sstream>

#include "accounts/cloud_save/game_sync_device.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "rewards/payout.h"

namespace vantorel {
namespace {

std::filesystem::path file() { return game().options.data / "ledger"; }

// The hashes are added up, so the order of the keys doesn't matter. An empty save gives "0", which
// open() expects when no page is left.
std::string fingerprint() {
    size_t sum = 0;
    SPrefs::plainPreferences().each([&](const std::string& key, const std::string& value) {
        sum += std::hash<std::string>()(key) * 31 ^ std::hash<std::string>()(value);
    });
    return std::to_string(sum);
}

const std::vector<RewardType>& allTypes() {
    static const std::vector<RewardType> all = [] {
        std::vector<RewardType> types;
        for (const LedgerGroup& group : ledgerGroups())
            types.insert(types.end(), group.types.begin(), group.types.end());
        return types;
    }();
    return all;
}

/// ".../src/shop/candy/candy_refill.cpp" becomes "shop/candy/candy_refill".
std::string accountOf(const std::source_location& code) {
    const std::string path = std::filesystem::path(code.file_name()).replace_extension().generic_string();
    // The last "src/" counts, so a parent folder of that name does no harm:
    // "/src/game/src/shop/a.cpp" gives "shop/a".
    const size_t sources = path.rfind("src/");
    return sources == path.npos ? path : path.substr(sources + 4);
}

/// Returns a line for each account, with a column for each week and one for their sum. The largest sum comes first.
std::string tableOf(const std::string& title, std::vector<std::pair<std::string, std::vector<int>>> rows,
                    const std::vector<int>& all) {
    const auto sum = [](const auto& row) { return std::accumulate(row.second.begin(), row.second.end(), 0); };
    std::ranges::sort(rows, std::greater(), sum);
    // Added after the sort, so the total stays last although its sum may be the largest.
    rows.emplace_back("all together", all);
    std::ostringstream table;
    table << title;
    for (const auto& row : rows) {
        table << "\n";
        for (const int amount : row.second) table << std::setw(8) << amount;
        table << std::setw(9) << sum(row) << "  " << row.first;
    }
    table << "\n\n";
    return table.str();
}

void reportMismatch(const std::string& what) { reportError("The ledger", what); }

}  // namespace

const std::vector<LedgerGroup>& ledgerGroups() {
    using enum RewardType;
    static const std::vector<LedgerGroup> groups{
        {"Coins", {Coin}},
        {"Diamonds", {Diamond}},
        {"Boosters", {MagicBooster, InstaServe, CandyBooster, InstaCook, NoBurn, TwoXCoin, AutoServeBooster}},
        {"Extra chances", {ExtraChanceCustomer, ExtraChanceTime, ExtraChanceThreeConstraint}},
        {"Lives", {NormalHeart}},
        {"Minutes of unlimited lives", {InfiniteHeartTime}},
        {"Minutes of unlimited boosters", {NoBurnInfinite, InstaCookInfinite, TwoXCoinInfinite, AutoServeInfinite}},
    };
    return groups;
}

// The unit depends on the type. With a timer it is the end in ticks, or that of Date{} if none is
// stored, so it can't be compared with booked minutes.
int64_t storedBalance(RewardType type) {
    if (type == RewardType::NormalHeart) return SPrefs::GetInt(DBKeys::LifeStorage);
    const std::string timer = MyDB::timerOf(type);
    return timer.empty() ? MyDB::GetRewardData(type) : MyDB::getTimerEnd(timer).value_or(Date{}).ticks;
}

bool Ledger::isKept() { return std::filesystem::exists(file()); }

Ledger::Ledger() {
    // This listener must come before the save's, which is added when the save is first read.
    game().frameEnded.listen(*this, [this] { endPage(); });
    open();
    listen();
}

/// The save also keeps what was stored after the last frame's page, such as the answer to a request.
Ledger::~Ledger() {
    guard("the ledger's last page", [this] { endPage(); });
}

std::vector<Ledger::Page> Ledger::pagesIn(const std::string& written) {
    std::vector<Page> pages;
    // Takes whole lines only. Without a line break rfind() gives npos, npos + 1 is 0, and no page
    // is read.
    std::istringstream lines(written.substr(0, written.rfind('\n') + 1));
    for (std::string line; std::getline(lines, line);) pages.push_back(fromJson<Page>(line));
    return pages;
}

// Adds up the files in all folders beside this player's, its own included. What is still in
// booked_ is not part of the result.
Accounts Ledger::ofAllPlayers() {
    Accounts together;
    for (const auto& player : std::filesystem::directory_iterator(game().options.data.parent_path())) {
        std::string written;
        readFile(player.path() / "ledger", written);
        for (const Page& page : pagesIn(written))
            for (const auto& [account, booked] : page.booked)
                for (const auto& [type, turnover] : booked) together[account][type].add(turnover);
    }
    return together;
}

void Ledger::open() {
    save_ = fingerprint();
    std::string written;
    readFile(file(), written);
    std::vector<Page> pages = pagesIn(written);

    // Pages are written before the save, so another fingerprint on the last page means that its
    // frame was not saved. Its amounts aren't in the save either and must go. Then the page before
    // it has to match, or the save has to be empty.
    const bool isLastUnsaved = !pages.empty() && pages.back().save != save_;
    if (isLastUnsaved) {
        pages.pop_back();
        if ((pages.empty() ? "0" : pages.back().save) != save_)
            reportMismatch("the save matches neither of the last two pages");
    }
    if (isLastUnsaved || (!written.empty() && written.back() != '\n')) {  // a kill can cut the last line short
        std::string kept;
        for (const Page& page : pages) kept += toJson(page) + "\n";
        writeFile(file(), kept);
    }
    for (const Page& page : pages) addToWeek(page);
    // Without pages each balance counts as 0 before, so a save with 200 coins books 200 earned as
    // "start". They wait in booked_ until endPage() sees a changed save.
    for (const RewardType type : allTypes()) stored_[type] = pages.empty() ? 0 : storedBalance(type);
    if (pages.empty()) return bookUnbooked("start", allTypes());
    // Every name ends with "", so this sums all accounts. Timed types are left out, as their
    // stored value is an end and not an amount.
    for (const RewardType type : allTypes())
        if (const int all = sum("", {type}).balance(); MyDB::timerOf(type).empty() && all != stored_[type])
            reportMismatch("it has " + std::to_string(all) + " " + nameOf(type) + ", and the save " +
                           std::to_string(stored_[type]));
}

void Ledger::listen() {
    MyDB::rewardChanged().listen(*this, [this](RewardType type, int amount, const std::source_location& by) {
        if (stored_.contains(type)) book(accountOf(by), type, amount);
    });
    state<RewardsPaid>().listen(*this, [this](const RewardSource& source, const std::vector<RewardDataType>& rewards) {
        const std::string account = accountOf(source.paidBy);
        for (const RewardDataType& reward : rewards) addHeader(account, source.header, reward.rewardType);
    });
    // Only noted here; endPage() books the differences as "start" before it looks for mismatches.
    MyDB::wasReset().listen(*this, [this] { wasReset_ = true; });
    state<CloudSaveMerged>().listen(*this, [this] {
        // The cloud save keeps the greater number of lives. Only another device can bring anything else.
        const std::filesystem::directory_iterator players(game().options.data.parent_path());
        // With a single folder there is no second device, so only lives are booked, and endPage()
        // still reports other changes.
        const bool isAlone = std::ranges::distance(players) < 2;
        bookUnbooked("accounts/cloud_save", isAlone ? std::vector{RewardType::NormalHeart} : allTypes());
    });
}

void Ledger::book(const std::string& account, RewardType type, int amount) { booked_[account][type].add(amount); }

/// Several events may be paid by one file.
void Ledger::addHeader(const std::string& account, const std::string& header, RewardType type) {
    const auto paid = booked_.find(account);
    if (paid == booked_.end() || !paid->second.contains(type)) return;  // the rewards were only shown
    // Moves what the file has earned and leaves what it has spent. Of 50 earned and 20 spent, the
    // 50 go to the header's account, and the balance of both together stays 30. A second reward of
    // the same type then moves 0.
    const int amount = std::exchange(paid->second[type].earned, 0);
    book(account + ": " + header, type, amount);
}

// For a counted type, the save's change less what is booked: from 100 to 130, with 50 earned and
// 30 spent, leaves 30 - 20 = 10. For a timer that isn't booked, the added minutes. A type that
// stored_ lacks throws.
int Ledger::unbooked(RewardType type) const {
    int explained = 0;
    bool isBooked = false;
    for (const auto& [account, booked] : booked_)
        if (const auto found = booked.find(type); found != booked.end())
            explained += found->second.balance(), isBooked = true;
    const int64_t before = stored_.at(type), after = storedBalance(type);
    if (MyDB::timerOf(type).empty()) return int(after - before) - explained;
    if (isBooked) return 0;  // MyDB has already measured how much longer the timer runs
    const Date now = MyDB::Now();
    // An end in the past counts as now. If the timer ended an hour ago and now ends in 30 minutes,
    // that gives 30 and not 90; one that merely ran out gives 0.
    return int((std::max(Date{after}, now) - std::max(Date{before}, now)).totalMinutes());
}

void Ledger::bookUnbooked(const std::string& account, const std::vector<RewardType>& types) {
    for (const RewardType type : types)
        if (const int amount = unbooked(type)) book(account, type, amount);
}

// Must come before the frame's endPage(), which would report these changes as unexplained.
void Ledger::acceptChanges() { bookUnbooked("script", allTypes()); }

void Ledger::endPage() {
    const std::string save = fingerprint();
    // An unchanged save gets no page, and whatever is booked waits for the next one.
    if (save == save_) return;
    save_ = save;
    if (std::exchange(wasReset_, false)) bookUnbooked("start", allTypes());
    for (const RewardType type : allTypes()) {
        if (const int amount = unbooked(type)) {
            reportMismatch("nothing explains a change of " + std::to_string(amount) + " " + nameOf(type));
            // Booked as well, so that the ledger's sum agrees with the save again when open()
            // compares them.
            book("unexplained", type, amount);
        }
        stored_[type] = storedBalance(type);
    }
    date_ = game().clock.utc.text("yyyy-MM-ddTHH:mm:ss");
    // Every page repeats the first page's begin, from which the weeks are counted. The exchange
    // empties booked_ for the next page.
    const Page page{save_, begin_.empty() ? date_ : begin_, date_, std::exchange(booked_, {})};
    addToWeek(page);
    if (!appendToFile(file(), toJson(page) + "\n")) reportError("The ledger", "a page couldn't be written");
}

void Ledger::addToWeek(const Page& page) {
    begin_ = page.begin;
    date_ = page.date;
    const double days = (Date::parse(page.date).value() - Date::parse(page.begin).value()).totalDays();
    // 15 days after the begin give 15 / 7 = 2, the third week; weeks without pages stay empty. A
    // date before the begin, as after the clock was set back, counts as week 0.
    const size_t week = size_t(std::max(0., days) / 7);
    if (week >= weeks_.size()) weeks_.resize(week + 1);
    for (const auto& [account, booked] : page.booked)
        for (const auto& [type, turnover] : booked) weeks_[week][account][type].add(turnover);
}

Turnover Ledger::sum(std::string_view ending, const std::vector<RewardType>& types) const {
    Turnover sum;
    for (const Accounts& week : weeks_)
        for (const auto& [account, booked] : week)
            for (const auto& [type, turnover] : booked)
                if (account.ends_with(ending) && std::ranges::find(types, type) != types.end()) sum.add(turnover);
    return sum;
}

std::string Ledger::report() const {
    std::string report;
    for (const LedgerGroup& group : ledgerGroups())
        for (const auto& [direction, amount] : {std::pair{"earned", &Turnover::earned}, {"spent", &Turnover::spent}}) {
            std::map<std::string, std::vector<int>> rows;
            std::vector<int> all(weeks_.size());
            for (size_t week = 0; week < weeks_.size(); week++)
                for (const auto& [account, booked] : weeks_[week])
                    for (const auto& [type, turnover] : booked) {
                        // An account with nothing in this direction gets no row, and a table
                        // without rows is left out.
                        if (std::ranges::find(group.types, type) == group.types.end() || !(turnover.*amount)) continue;
                        rows.try_emplace(account, weeks_.size()).first->second[week] += turnover.*amount;
                        all[week] += turnover.*amount;
                    }
            if (!rows.empty()) report += tableOf(group.title + " " + direction, {rows.begin(), rows.end()}, all);
        }
    return report;
}

}  // namespace vantorel
