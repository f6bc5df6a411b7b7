// Three players win levels, open the Team Treasure and change teams in random order, one of them on two devices. Then
// each star has to count for the team and in the window for which it was won. A failure prints the fewest steps that
// lead to it. For a long run: SEEDS=20000 ./test TeamSimulation
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <map>
#include <memory>

#include "accounts/account_keys.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/store/my_db.h"
#include "engine/base/random.h"
#include "events/framework/calendar.h"
#include "events/framework/my_events_initializer.h"
#include "events/team/treasure/team_treasure.h"
#include "records/documents/document_paths.h"
#include "social/start.h"
#include "social/teams/team_membership.h"
#include "support/social_test.h"

using namespace vantorel;

namespace {

using Paths = FirebaseDocumentPaths;

// A step's value is taken modulo the number of teams, and these texts serve as both ids and names.
constexpr std::array Teams{"cooks", "bakers"};  // all begin in the first
// The position is the device's number in `Step` and in `all_`, so the simulation has to create its
// devices in this order. The first two belong to one player.
constexpr std::array DeviceNames{"Ann's phone", "Ann's tablet", "Bob", "Cy"};
constexpr int Others = 9;        // members of each team who never play, so that it is large enough
constexpr int CoinsOfBox = 500;  // the second box pays diamonds, and nobody reaches the third
constexpr double Settling = 4;   // seconds until all devices know all, on a good line

// Without the variable 10 seeds are run. `atoi` gives 0 for text that doesn't begin with a number,
// and then no seed is tried.
int seedCount() {
    const char* wanted = std::getenv("SEEDS");
    return wanted ? std::atoi(wanted) : 10;
}

// The weights below follow the order of these values, so a new act needs a weight at the same
// position. They add up to 100: a win is drawn 30 times in 100, the end of the window once.
ENUM(Act, Win, Open, Join, BeAccepted, Leave, BeRemoved, ReadOfRemoval, Close, Start, GoOffline, GetASlowLine,
     LoseRequests, GetAGoodLine, EndTheWindow, BeginTheNextWindow)
constexpr std::array Weights{30, 14, 7, 6, 4, 7, 4, 3, 6, 3, 3, 4, 6, 1, 2};

// `device` is an index into `DeviceNames`. `value` may exceed the number of teams: 7 modulo 2
// selects the second one.
struct Step {
    Act act;
    size_t device;
    int value;     // the stars, or the number of the team
    double pause;  // seconds until the next step
};

/// What a player's stars may be in the present window.
struct Expected {
    // Empty while the player has no team.
    std::string team = Teams[0];
    std::map<std::string, int> won{{Teams[0], 0}};  // at most, for each team; without one, for any
    bool hasVisited = false;                        // the event, with this team
    bool hasVisitedAny = false;                     // the same with any team
    std::map<std::string, int> kept;                // at least, for each team that the player has left after a visit
    bool keepsResult = false;  // of an earlier window or visit, so that wins may not count until the next visit
};

// `use()` makes this device the current one. It has to come before any access to preferences,
// clock or other global state, and again after time has passed, because the other devices run in
// between.
struct Device : SocialDevice {
    Device(SocialTest& test, const std::string& player, Expected& expected)
        : SocialDevice(test, player, 100), expected(expected) {
        start();
    }
    // Runs for a new device and after each restart. The event is registered anew, so the pointer
    // has to be taken again.
    void start() {
        platform().synchronisedTime = true;
        state<GameCalendar>().load("calendar");
        event = &state<StartChecks>().add<TeamTreasure>();
        startSocial();
        startTeamTreasure();
    }
    int coins() {
        use();
        return MyDB::GetRewardData(RewardType::Coin);
    }
    Expected& expected;  // shared by the player's devices
    TeamTreasure* event = nullptr;
    bool isOpen = true, hasGoodLine = true, hasUnsent = false;
    // Measured in the simulation's `time_`, not in the date, which jumps from window to window.
    double knowsAllFrom = 0;  // the time when it has read all that has happened
    int stars = 0;            // that it surely has for the present team and window
    // Member initialisers run before the constructor's body, so this is read before `start()` has
    // set up the event.
    int coinsBefore = coins();
};

// Runs steps on real devices that share one store, and keeps a simple model beside them. For each
// player the model has a lower bound (`Device::stars`) and an upper bound (`Expected::won`).
// Whenever timing or a bad line makes the result uncertain, the lower bound stays behind rather
// than the check becoming wrong. Problems are returned as text, so that a failing run can be
// repeated with fewer steps.
class Simulation : public SocialTest {
public:
    // The devices come first because the teams need their ids. Each loads after teams and date are
    // set, and then gets the time to learn everything.
    Simulation() {
        // The number is the player's place in `expected_`. Both of Ann's devices refer to the same
        // entry, which is how `devicesOf` finds them.
        for (const auto& [name, player] : {std::pair{"Ann", 0}, {"Ann", 0}, {"Bob", 1}, {"Cy", 2}})
            all_.push_back(std::make_unique<Device>(*this, name, expected_[size_t(player)]));
        for (const char* team : Teams) found(team);
        setDate(Date::of(2027, 1, 2));
        for (auto& device : all_) load(*device);
        wait(Settling);
    }
    void perform(const std::vector<Step>& steps) {
        for (const Step& step : steps) {
            perform(*all_[step.device], step);
            wait(step.pause);
        }
    }
    /// Returns what is wrong in the end, or an empty text.
    std::string run(const std::vector<Step>& steps) {
        perform(steps);
        check();
        return problem_;
    }

    int publishedStars(size_t device) { return publishedStars(*all_[device]); }

private:
    // GoogleTest declares it pure virtual. It has to exist so that the tests below can create
    // simulations by hand.
    void TestBody() override {}

    // All three players join the first team, which has 9 + 3 = 12 members; the second has 9. The
    // leader is the first of those who don't play, so no step can remove the leader.
    void found(const std::string& team) {
        Batch batch;
        TeamDetail made;
        std::vector<std::string> ids;
        for (int i = 0; i < Others; i++) {
            ids.push_back(team + std::to_string(i));
            batch.set(Paths::GetLBUserData(ids.back()), {{"DisplayName", ids.back()}, {"TeamID", team}});
        }
        // These are numbers of devices, one for each player. Device 0 is left out because it has
        // the same id as device 1, and Ann would be listed twice.
        for (const size_t player : {1, 2, 3})
            if (team == Teams[0]) {
                ids.push_back(all_[player]->id);
                batch.update(Paths::GetLBUserData(ids.back()), {{"TeamID", team}});
            }
        made.TeamID = made.TeamName = team;
        made.Leader = ids.front();
        made.Member = int(ids.size());
        made.TeamUserIDs = joinIds(ids);
        write(batch.set(Paths::GetLBTeamData(team), made.ToDictionary()));
    }

    // ---- time

    void wait(double seconds) {
        // Both clocks advance with the devices. `time_` grows here and nowhere else, while `now_`
        // is also set by `setDate`.
        steps(seconds);
        now_ = now_ + Span::seconds(seconds);
        time_ += seconds;
    }
    bool finish(const Answer<bool>& answer) {
        // Waits at most 600 × 0.1 = 60 simulated seconds. A request without an answer by then
        // counts as failed, and the time spent remains part of the run.
        for (int i = 0; i < 600 && !answer.given(); i++) wait(.1);
        return answer.given() && await(answer);
    }
    void setDate(Date date) {
        now_ = date;
        // A closed device is skipped. It gets the present date when it starts again.
        for (Device* device : openDevices()) {
            device->use();
            gameClock().utc = now_;
            state<GameCalendar>().update();
        }
    }
    void beginNextWindow() {
        for (Expected& each : expected_) {
            // This has to be read before the next line clears the visits. A player who has visited
            // the event keeps an old result, and new wins are uncertain until the next visit.
            each.keepsResult |= each.hasVisitedAny;
            each.hasVisited = each.hasVisitedAny = false;
            each.won = {{each.team, 0}};
            each.kept.clear();
        }
        for (auto& device : all_) device->stars = 0;
        // Goes to the second day first and then one month on, so 9 January becomes 2 February,
        // whatever the present day is.
        setDate(Date::of(now_.year(), now_.month(), 2).addMonths(1));
        // Each window may pay the coins of one box, so the limit in `check` grows with it.
        windows_++;
    }

    // ---- what the devices know

    std::vector<Device*> openDevices() const {
        std::vector<Device*> found;
        for (const auto& device : all_)
            if (device->isOpen) found.push_back(device.get());
        return found;
    }
    std::vector<Device*> devicesOf(const Device& one) const {
        std::vector<Device*> found;
        // Devices belong to the same player if they share the same `Expected` object. The device
        // itself is part of the result.
        for (const auto& device : all_)
            if (&device->expected == &one.expected) found.push_back(device.get());
        return found;
    }
    bool knowsAll(const Device* device) const {
        return device->isOpen && device->hasGoodLine && time_ >= device->knowsAllFrom;
    }
    /// The player's other devices need a while to learn what has happened here, and this one what others have done.
    void happened(Device& here, bool byOthers) {
        // What was done on a bad line stays unsent until `setLine` gives the device a good one.
        here.hasUnsent |= !here.hasGoodLine;
        // After an act at time 10 the other devices know it from 14 on. This device knows its own
        // acts at once, unless somebody else was involved.
        for (Device* device : devicesOf(here))
            if (device != &here || byOthers) device->knowsAllFrom = time_ + Settling;
    }
    void forgetStars(const Device& one) {
        for (Device* device : devicesOf(one)) device->stars = 0;
    }
    int sureStars(const Device& one) const {
        int stars = 0;
        // The devices show one common score, so the highest sure value holds for the player; a sum
        // would count the same stars twice.
        for (const Device* device : devicesOf(one)) stars = std::max(stars, device->stars);
        return stars;
    }

    // ---- the steps

    /// Stars are sure to count unless the player's other device wins some at the same moment.
    void win(Device& device, int stars) {
        device.use();
        if (!device.event->isRunning()) return;
        // The model's upper bound grows with each win in a running event, even if the lower bound
        // can't.
        TreasureStars.add(stars);
        UserManager::UpdatedUserIfRequire();
        Expected& expected = device.expected;
        // An offline device may still know another team.
        expected.won[SPrefs::GetString(AccountKeys::CurrentUser_TeamID, expected.team)] += stars;
        const auto devices = devicesOf(device);
        // When all devices are up to date, this one also has what the other has won. If the phone
        // is sure of 12 and the tablet wins 3, the tablet is then sure of 15, not of 3.
        if (std::ranges::all_of(devices, [&](Device* each) { return knowsAll(each); }))
            device.stars = sureStars(device);
        const bool isAlone =
            std::ranges::none_of(devices, [&](Device* each) { return each != &device && each->hasUnsent; });
        // Stars are surely counted if the player has a team, no old result is waiting and the
        // window isn't over. Even then this device must know all, and no other device may hold
        // something unsent.
        const bool counts = !expected.team.empty() && !expected.keepsResult && !device.event->isOver();
        if (counts && isAlone && knowsAll(&device)) device.stars += stars;
        // This comes after the checks above, because it marks the other devices as not up to date.
        happened(device, false);
    }
    /// Settles an earlier hunt, and returns whether the player then sees the board of the one that runs.
    bool open(Device& device) {
        // An old result may have to be shown and collected before the running hunt appears, so the
        // event is loaded up to three times. If no board has come by then, the visit has failed.
        for (int page = 0; page < 3; page++) {
            device.use();
            if (!finish(TeamEvent::loadTeam(false))) return false;
            // Waiting for the team has let the other devices run, so this one has to be made
            // current again.
            device.use();
            if (device.event->choosePage() != TeamPage::Board) continue;
            if (!device.event->isOver()) {
                device.event->OpenBox(0, nullptr);
                visited(device);
                return true;
            }
            device.event->collect();
        }
        return false;
    }
    /// The first visit begins from 0, or goes on with what the player has won for this team.
    void visited(Device& device) {
        Expected& expected = device.expected;
        // Later visits with the same team change nothing. An offline device may also open the
        // board of a team that the player has left, and that isn't a visit for the present one.
        if (expected.hasVisited || device.event->record()->TeamId != expected.team) return;
        // A first visit starts from 0, so nothing is sure any more, unless stars were kept from an
        // earlier stay in this team.
        if (!expected.kept.contains(expected.team)) forgetStars(device);
        expected.hasVisited = expected.hasVisitedAny = true;
        expected.keepsResult = false;
        happened(device, false);
    }
    void changeTeam(Device& device, const std::function<Answer<bool>()>& change) {
        device.use();
        // The answer is ignored on purpose, since `teamChanged` reads from the store whether the
        // change has taken place.
        finish(change());
        teamChanged(device);
    }
    /// The leader does it, while the player's game may be closed.
    void remove(Device& device) {
        const std::string team = device.expected.team;
        if (team.empty()) return;
        // An open device writes in the leader's place, as the player's own may be closed. The list
        // of members and the player's record change in one batch, so no device sees one without
        // the other.
        devices.front()->use();
        std::vector<std::string> ids = TeamDetail(stored(Paths::GetLBTeamData(team)), team).memberIds();
        std::erase(ids, device.id);
        Batch batch =
            Batch().update(Paths::GetLBTeamData(team), {{"TeamUserIDs", joinIds(ids)}, {"Member", int(ids.size())}});
        SocialTest::changeTeam(batch, device.id, {{"TeamID", ""}, {"IsUserRemovedBytheLeader", team + ":" + team}});
        write(batch);
        teamChanged(device);
    }
    /// The team is private for a while. Its leader writes the player's record.
    void beAccepted(Device& device, const std::string& team) {
        devices.front()->use();
        // The team has to be private before the player asks. The second batch makes it public
        // again even if the request has failed, or later steps couldn't join it.
        write(Batch().update(Paths::GetLBTeamData(team), {{"TeamType", "Private"}}));
        device.use();
        const bool hasAsked = finish(TeamMembership::ask(std::make_shared<TeamDetail>(Data::Map(), team)));
        devices.front()->use();
        Batch batch = Batch().update(Paths::GetLBTeamData(team), {{"TeamType", "Public"}});
        if (hasAsked) {
            // The members are read after the request, because others may have changed the team
            // while it was under way.
            std::vector<std::string> ids = TeamDetail(stored(Paths::GetLBTeamData(team)), team).memberIds();
            ids.push_back(device.id);
            batch.update(Paths::GetLBTeamData(team), {{"TeamUserIDs", joinIds(ids)}, {"Member", int(ids.size())}})
                .remove(Paths::GetChatUserDoc(team, device.id));
            SocialTest::changeTeam(batch, device.id, {{"TeamID", team}});
        }
        write(batch);
        teamChanged(device);
    }
    void teamChanged(Device& device) {
        // The stored record decides, not the step: a change that failed leaves the model as it
        // was. Any open device can read it.
        devices.front()->use();
        const Data record = stored(Paths::GetLBUserData(device.id));
        const std::string team = record["TeamID"].text();
        Expected& expected = device.expected;
        if (team == expected.team) return;
        const bool wasFree = expected.team.empty();
        // Outside a window, stars won without a team have ended. The next team may then see at
        // most what was won for it before, which is 0 for a new one.
        if (wasFree && !windowAround(device.event->row(), now_))
            expect(record["TeamTrmScore"].asInt() <= (expected.won.contains(team) ? expected.won[team] : 0),
                   "The next team gets stars after the window");
        // Another device may still go on with what it knows of a team to which the player returns.
        const bool returns = expected.won.contains(team) && devicesOf(device).size() > 1;
        // An old result survives while the player is without a team. Entering a team directly from
        // another one ends that doubt, except when another device may still go on with the team's
        // earlier score.
        expected.keepsResult = returns || (wasFree && expected.keepsResult);
        // The sure stars have to be saved before `forgetStars` clears them. A player who leaves
        // with 12 after a visit and comes back in the same window is sure of those 12 again.
        if (expected.hasVisited) expected.kept[expected.team] = sureStars(device);
        expected.hasVisited = false;
        expected.team = team;
        forgetStars(device);
        if (expected.kept.contains(team)) device.stars = expected.kept[team];
        happened(device, true);
    }

    static void load(Device& device) {
        device.use();
        state<APIHandler>().load();
    }
    /// The store notifies all devices in a frame of the one that has written, so that one must not stop before.
    static void endRequests(Device& device) {
        // Goes offline before the remaining frames run, so that requests still under way come to
        // an end there.
        device.connection->offline = true;
        for (int frame = 0; frame < 3; frame++) device.step();
    }
    void close(Device& device) {
        // One device has to stay open, because others' records are read and written through
        // `devices.front()`.
        if (devices.size() == 1) return;
        endRequests(device);
        std::erase(devices, &device);
        device.isOpen = false;
    }
    void start(Device& device) {
        // A running device first ends its requests, a closed one returns to the list. After that
        // both take the same way.
        if (device.isOpen)
            endRequests(device);
        else
            devices.push_back(&device);
        device.isOpen = true;
        device.restart();
        // The restart needs the present date before the event is set up, and the calendar is
        // updated once it has been loaded.
        gameClock().utc = now_;
        device.start();
        state<GameCalendar>().update();
        setLine(device, {});
        load(device);
    }

    struct Line {
        double delay = 0;
        int failures = 0;
        bool offline = false;
    };
    void setLine(Device& device, const Line& line) {
        device.use();
        device.connection->delay = line.delay;
        device.connection->failures = line.failures;
        device.connection->offline = line.offline;
        // A delay alone makes the line bad, since an answer may then come later than the model
        // allows for.
        device.hasGoodLine = line.delay == 0 && line.failures == 0 && !line.offline;
        if (device.hasGoodLine) {
            device.hasUnsent = false;
            // The device sends what it has held back and reads what it has missed, so all of the
            // player's devices need the settling time again.
            happened(device, true);
        }
        state<InternetConnection>().setOnline(!line.offline);
    }

    void perform(Device& device, const Step& step) {
        const auto team = std::make_shared<TeamDetail>(Data::Map(), Teams[size_t(step.value) % Teams.size()]);
        // These steps don't need the device to be open: a closed one can be started, its player
        // removed, and the date concerns everybody. The steps of the second switch do nothing on a
        // closed device.
        switch (step.act) {
            case Act::Start:
                return start(device);
            case Act::BeRemoved:
                return remove(device);
            case Act::EndTheWindow:
                // The ninth is after the event's week. `max` keeps the date from going back if it
                // is later already. Kept stars are no longer promised, since their window has
                // ended.
                for (Expected& each : expected_) each.kept.clear();
                return setDate(std::max(now_, Date::of(now_.year(), now_.month(), 9)));
            case Act::BeginTheNextWindow:
                return beginNextWindow();
            default:
                break;
        }
        if (!device.isOpen) return;
        switch (step.act) {
            case Act::Win:
                return win(device, step.value);
            case Act::Open:
                return void(open(device));
            case Act::Join:
                return changeTeam(device, [&] { return TeamMembership::join(team); });
            case Act::BeAccepted:
                return beAccepted(device, team->TeamID);
            case Act::ReadOfRemoval:
                device.use();
                return void(finish(TeamMembership::forgetRemoval()));
            case Act::Leave:
                return changeTeam(device, TeamMembership::leave);
            case Act::Close:
                return close(device);
            case Act::GoOffline:
                return setLine(device, {.offline = true});
            case Act::GetASlowLine:
                return setLine(device, {.delay = .7});
            case Act::LoseRequests:
                return setLine(device, {.failures = 3});
            case Act::GetAGoodLine:
                return setLine(device, {});
            default:
                break;
        }
    }

    // ---- the end

    void expect(bool isRight, const std::string& problem) {
        // Keeps the first problem, as later ones may merely follow from it.
        if (!isRight && problem_.empty()) problem_ = problem;
    }
    int publishedStars(Device& device) {
        device.use();
        // Reads the stored record and values it with `scoreOf`, as a team-mate's game does. The
        // date has to lie in a window, since the result of `windowAround` is dereferenced without
        // a check.
        const LBUserDetail published(stored(Paths::GetLBUserData(device.id)), device.id);
        return TreasureStars.scoreOf(published, *windowAround(device.event->row(), now_));
    }
    void checkStars(const std::string& when) {
        for (size_t i = 0; i < all_.size(); i++) {
            Device& device = *all_[i];
            // Stars won without a team count for the next one. With 5 won for the team and 9
            // without one, anything from the sure stars up to 14 is right.
            const int stars = publishedStars(device), least = sureStars(device),
                      most = device.expected.won[device.expected.team] + device.expected.won[""];
            expect(stars >= least && stars <= most, when + DeviceNames[i] + " has " + std::to_string(stars) +
                                                        " stars instead of " + std::to_string(least) + " to " +
                                                        std::to_string(most));
        }
    }
    void checkTotals() {
        std::map<std::string, int> totals;
        // One device for each player, or Ann's stars would be added twice. The members who don't
        // play have none.
        for (const size_t player : {1, 2, 3}) totals[all_[player]->expected.team] += publishedStars(*all_[player]);
        for (size_t i = 0; i < all_.size(); i++) {
            all_[i]->use();
            // Here the numbers must agree exactly, because all devices have had good lines and
            // time to settle.
            const int seen = all_[i]->event->GetTeamScore(), total = totals[all_[i]->expected.team];
            expect(seen == total, DeviceNames[i] + std::string(" sees ") + std::to_string(seen) +
                                      " stars of the team instead of " + std::to_string(total));
        }
    }
    void openAll() {
        for (size_t i = 0; i < all_.size(); i++)
            expect(open(*all_[i]), DeviceNames[i] + std::string(" can't open the event"));
        wait(Settling);
    }
    void check() {
        // Uncertainty has to end before anything is checked, so closed devices start and open ones
        // get a good line.
        for (auto& device : all_) device->isOpen ? setLine(*device, {}) : start(*device);
        // The checks need a running window. If the steps have ended it, they are made in the next
        // one.
        if (all_[0]->use(); !all_[0]->event->isRunning()) beginNextWindow();
        // In the first round each device publishes what it has; the second lets those that loaded
        // earlier read it.
        for (int round = 0; round < 2; round++) {
            wait(Settling);
            for (auto& device : all_) {
                load(*device);
                UserManager::UpdatedUserIfRequire();
            }
        }
        for (auto& device : all_)  // only a team's members see the stars
            if (device->expected.team.empty()) perform(*device, {Act::Join, 0, 1, 0});
        wait(Settling);
        checkStars("");
        openAll();
        checkStars("After a visit, ");
        for (auto& device : all_) {
            // The devices win one after another with time to settle between, so each star is
            // surely counted and raises the lower bound. Ann gets two, one on each device.
            win(*device, 1);
            wait(Settling);
        }
        checkStars("After another star, ");
        openAll();
        checkTotals();
        // One box in each window is allowed: after one window at most 500 coins, after two at most
        // 1000.
        for (size_t i = 0; i < all_.size(); i++)
            expect(all_[i]->coins() - all_[i]->coinsBefore <= windows_ * CoinsOfBox,
                   DeviceNames[i] + std::string(" has got a box twice"));
    }

    // Declared before `all_`, so that it outlives the devices, which hold references to its
    // entries.
    std::array<Expected, 3> expected_;
    std::vector<std::unique_ptr<Device>> all_;  // `devices` has those that are open
    Date now_;
    double time_ = 0;
    int windows_ = 1;
    std::string problem_;
};

// The same seed gives the same steps, which lets a failing run be repeated and shortened. The
// values in each step's braces are drawn from left to right, as the language requires.
std::vector<Step> randomSteps(int seed) {
    constexpr int Count = 14;
    Random random{Random(uint64_t(seed)).bits()};  // the numbers of neighbouring seeds are nearly the same
    std::vector<Act> acts;
    // Each act enters the list as often as its weight, so an even choice from the list follows the
    // weights.
    for (size_t act = 0; act < Weights.size(); act++) acts.insert(acts.end(), size_t(Weights[act]), Act(act));
    std::vector<Step> steps;
    // Most runs start with some visits. The loop stops at the first device that fails the chance,
    // so the first opens with 0.7 and all four with about 0.24. These steps are part of the 14.
    for (size_t device = 0; device < DeviceNames.size() && random.chance(.7f); device++)
        steps.push_back({Act::Open, device, 0, Settling});
    // A pause of 0.1 or 1 second lets the next step come before the devices have settled.
    // `Settling` is listed twice, so half of the pauses leave enough time.
    while (steps.size() < Count)
        steps.push_back({random.pick(acts), size_t(random.range(0, int(DeviceNames.size()))), random.range(1, 20),
                         random.pick(std::vector{.1, 1., Settling, Settling})});
    return steps;
}

// A new simulation for each attempt, so that nothing remains from the one before.
std::string problemAfter(const std::vector<Step>& steps) { return Simulation().run(steps); }

/// Leaves out each step without which something is still wrong.
std::string reportOf(std::vector<Step> steps) {
    // Goes from the last step to the first. After each step that can be left out it begins again
    // at the new end, since others may have become needless too. It stops when leaving out any
    // single step makes the run succeed. The remaining problem may differ from the first one,
    // which is why it is found anew for the report.
    for (size_t i = steps.size(); i-- > 0;) {
        std::vector<Step> fewer = steps;
        fewer.erase(fewer.begin() + std::ptrdiff_t(i));
        if (problemAfter(fewer).empty()) continue;
        steps = fewer;
        i = steps.size();
    }
    std::string report;
    for (const Step& step : steps)
        report += DeviceNames[step.device] + std::string(": ") + nameOf(step.act) + " " + std::to_string(step.value) +
                  ", then " + std::to_string(step.pause) + " s\n";
    return report + problemAfter(steps);
}

}  // namespace

TEST(TeamSimulation, EachStarCountsForItsTeamAndWindow) {
    for (int seed = 1; seed <= seedCount(); seed++) {
        const std::vector<Step> steps = randomSteps(seed);
        // `FAIL` ends the test at the first wrong seed, as shortening its steps takes many runs.
        if (!problemAfter(steps).empty()) FAIL() << reportOf(steps) << "\nThe seed is " << seed << ".";
    }
}

/// What the simulation has found. Everybody joins a team again at the end.
TEST(TeamSimulation, FormerErrorsStayAway) {
    using enum Act;
    // Positions in `DeviceNames`; the value for a team is its position in `Teams`.
    constexpr size_t Phone = 0, Tablet = 1, Bob = 2;
    constexpr int ToBakers = 1;
    // The device named with `BeginTheNextWindow` has no effect, as the date changes for all. In
    // the second case the phone still adds its 8 stars to the 9 for the cooks, so the bakers may
    // see none of them.
    const std::vector<std::pair<const char*, std::vector<Step>>> cases{
        {"wins with the next team, before the first visit in a window",
         {{Open, Bob, 0, 4}, {BeginTheNextWindow, Bob, 0, 4}, {Join, Bob, ToBakers, 4}, {Win, Bob, 5, 4}}},
        {"an offline device still plays for the last team",
         {{Win, Tablet, 9, 4}, {GoOffline, Phone, 0, 4}, {Join, Tablet, ToBakers, 4}, {Win, Phone, 8, 4}}},
        {"an offline device still plays in the last window",
         {{Open, Phone, 0, 4},
          {GoOffline, Phone, 0, 1},
          {Win, Phone, 18, 1},
          {BeginTheNextWindow, Phone, 0, 1},
          {Open, Tablet, 0, 4}}},
        {"a removal while the device is offline",
         {{Win, Bob, 14, 1}, {GoOffline, Bob, 0, 1}, {Win, Bob, 10, 1}, {BeRemoved, Bob, 0, 4}}},
        {"the game can't load the last team after a removal",
         {{Win, Bob, 16, 4}, {LoseRequests, Bob, 0, 1}, {BeRemoved, Bob, 0, 4}}},
        {"the game can't load the last team after a change on another device",
         {{LoseRequests, Phone, 0, 1}, {Join, Tablet, ToBakers, 1}, {Open, Tablet, 0, 4}}},
        {"a device starts just after a removal",
         {{Open, Tablet, 0, 4}, {Win, Tablet, 17, 4}, {Close, Phone, 0, .1}, {BeRemoved, Phone, 0, .1}}},
        {"a device starts again just after a removal",
         {{Win, Tablet, 12, 4}, {BeRemoved, Tablet, 0, .1}, {Start, Phone, 0, 4}}},
        {"a leader accepts whoever was removed while requests failed",
         {{Win, Bob, 16, 4},
          {LoseRequests, Bob, 0, 1},
          {BeRemoved, Bob, 0, 4},
          {GetAGoodLine, Bob, 0, 1},
          {BeAccepted, Bob, ToBakers, 4}}},
        {"the player joins a team after the window",
         {{Leave, Bob, 0, 4}, {Win, Bob, 9, 4}, {EndTheWindow, Bob, 0, 4}, {Join, Bob, ToBakers, 4}}},
        {"the device that has won the stars learns late of the return",
         {{Open, Tablet, 0, 4},
          {Win, Tablet, 12, 4},
          {BeRemoved, Phone, 0, 4},
          {Close, Tablet, 0, 4},
          {Join, Phone, 0, 4}}},
        {"the player reads of the removal while requests fail",
         {{Win, Bob, 16, 4}, {LoseRequests, Bob, 0, 1}, {BeRemoved, Bob, 0, 4}, {ReadOfRemoval, Bob, 0, 4}}},
    };
    for (const auto& [name, steps] : cases) EXPECT_EQ(problemAfter(steps), "") << name;
}

TEST(TeamSimulation, WhatWasWonWithoutATeamCountsForTheNextOne) {
    using enum Act;
    constexpr size_t Phone = 0, Tablet = 1, Bob = 2;
    constexpr int ToBakers = 1;
    // Each case ends with 9 published stars won without a team. In the fifth the 5 won for the
    // cooks stay behind, and in the seventh 7 from the phone and 2 from the tablet make the 9.
    const std::vector<std::vector<Step>> cases{
        {{Leave, Bob, 0, 4}, {Win, Bob, 9, 4}, {Join, Bob, ToBakers, 4}},
        {{Leave, Bob, 0, 4}, {Win, Bob, 9, 4}, {BeAccepted, Bob, ToBakers, 4}},
        {{Leave, Phone, 0, 4}, {Win, Phone, 9, 4}, {Join, Tablet, ToBakers, 4}},
        {{Leave, Phone, 0, 4}, {Win, Phone, 9, 4}, {Close, Phone, 0, 4}, {BeAccepted, Tablet, ToBakers, 4}},
        {{Open, Bob, 0, 4}, {Win, Bob, 5, 4}, {BeRemoved, Bob, 0, 4}, {Win, Bob, 9, 4}, {Join, Bob, ToBakers, 4}},
        {{Win, Bob, 5, 4}, {BeRemoved, Bob, 0, 4}, {Win, Bob, 9, 4}, {BeAccepted, Bob, ToBakers, 4}},
        {{Win, Phone, 5, 4}, {BeRemoved, Phone, 0, 4}, {Win, Phone, 7, 4}, {Win, Tablet, 2, 4}},
        {{Win, Phone, 5, 4},
         {BeRemoved, Phone, 0, 4},
         {Win, Phone, 9, 4},
         {Close, Phone, 0, 4},
         {ReadOfRemoval, Tablet, 0, 4},
         {BeAccepted, Tablet, ToBakers, 4}},
    };
    for (size_t i = 0; i < cases.size(); i++) {
        Simulation simulation;
        // Runs the steps without `check`, which would let players join, visit the event and win
        // further stars.
        simulation.perform(cases[i]);
        // The last step's device is asked, because its player is the one whose stars are followed.
        EXPECT_EQ(simulation.publishedStars(cases[i].back().device), 9) << "case " << i;
    }
}
