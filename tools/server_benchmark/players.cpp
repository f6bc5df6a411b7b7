/*
 * Simulates many game clients that talk to the servers over WebSockets, and measures what they
 * experience. The players are divided among at most two threads, each with its own io_context, on
 * which their handlers run one after another. The constructor connects them and returns once they
 * are ready. `play` then lets them act, either at a given rate or each as fast as its answers
 * come, and merges the results. It touches a thread's data by running work on that thread, so
 * apart from two atomics nothing needs a lock.
 */
#include "players.h"

#include <algorithm>
#include <atomic>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/websocket.hpp>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <deque>
#include <map>
#include <random>
#include <set>
#include <thread>
#include <unordered_map>
#include <utility>

#include "core/online/transport.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/documents/messages.h"
#include "records/players/friends_records.h"

using namespace vantorel;
namespace asio = boost::asio;
namespace beast = boost::beast;
using boost::system::error_code;
using std::chrono::steady_clock;
using Paths = FirebaseDocumentPaths;

namespace {

// One thread thus starts at most about 1000 players a second; 5000 of them take at least 5 s.
constexpr auto StartPause = std::chrono::milliseconds(1);  // between the connections of one thread
constexpr int MostStarting = 100;                          // at a time on each thread; a server drops slow starters

double secondsSince(steady_clock::time_point begin) {
    return std::chrono::duration<double>(steady_clock::now() - begin).count();
}
// The time stamp of commits, wins and chat messages. Sender and receiver are in one process and
// share this clock, so their stamps can be subtracted. In the fields of a player, 0 stands for no
// time.
int64_t microseconds() {
    return std::chrono::duration_cast<std::chrono::microseconds>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

/// The players of whole teams, who chat with each other.
struct Players::Thread {
    class Player;

    Thread(const Community& of, const PlayersOptions& with) : community(of), options(with) {
        tls.set_verify_mode(asio::ssl::verify_none);  // the certificate is the benchmark's own
    }
    // The work guard keeps run() going even when nothing is left to do, so only stop() ends it.
    // The thread must have ended before the members that its handlers use are destroyed.
    ~Thread() {
        io.stop();
        if (thread.joinable()) thread.join();
    }

    const Community community;
    // The callbacks in it are called on this thread. With two threads, they can run at the same
    // time.
    const PlayersOptions options;
    asio::io_context io{1};
    asio::ssl::context tls{asio::ssl::context::tls_client};
    asio::steady_timer nextStart{io}, nextCommit{io};
    std::deque<std::shared_ptr<Player>> players;
    // The fixed seed gives the same sequence of draws in each run, though timing decides which
    // player gets which.
    std::mt19937 random{26};

    // Other threads read these while this one runs.
    std::atomic<int> ready = 0;
    // Stays true once set. It ends the starting of players and makes the constructor of Players
    // throw; `play` does not look at it.
    std::atomic<bool> failed = false;

    // Only for use on this thread, which other threads reach through `call`. `play` resets it at
    // its beginning.
    LoadResult measured;
    std::unordered_map<int64_t, int> undelivered;  // by the time of a chat message: how many have yet to receive it
    double rate = 0;                               // commits a second
    bool isPlaying = false;
    steady_clock::time_point due;
    std::thread thread;

    void startNext(size_t index);
    void commitNext();
    // Prints the first three reasons of a measurement, so that a broken server does not flood the
    // output, and counts the others.
    void fail(const std::string& reason) {
        if (measured.failures++ < 3) std::fprintf(stderr, "A simulated player: %s\n", reason.c_str());
        failed = true;
    }
    // Runs the work on this thread and returns when it is done, so the work may refer to local
    // variables of the caller. Calling it from this thread itself would wait forever.
    void call(const std::function<void()>& work) {
        std::atomic<bool> done = false;
        asio::post(io, [&] {
            work();
            done = true;
            done.notify_one();
        });
        done.wait(false);
    }
};

// One client with one connection. `start` leads through encrypt, openWebSocket and begin to
// `identify`, after which the player is ready. It has at most one commit under way, shown by
// `committedAt_`, and so one `mayFail_` is enough.
class Players::Thread::Player : public std::enable_shared_from_this<Player> {
    /// Reports an error, and otherwise calls the function.
    auto then(void (Player::*next)()) {
        // The handler holds a shared pointer, so the player outlives its pending operations. An
        // aborted operation is no failure. After an error the next step is not called, which ends
        // this chain of operations.
        return [self = shared_from_this(), next](const error_code& error, auto...) {
            if (error == asio::error::operation_aborted) return;
            if (error) return self->thread_.fail(error.message());
            (*self.*next)();
        };
    }

public:
    Player(Thread& on, int number)
        : thread_(on),
          number_(number),
          id_(std::to_string(number)),
          team_(on.community.teamId(std::max(1, on.community.teamOf(number)))),
          stream_(on.io, on.options.isEncrypted ? &on.tls : nullptr) {}

    void start() {
        const auto& ports = thread_.options.ports;
        // Spreads the players by number: with two ports, odd numbers take the second and even ones
        // the first.
        const auto port = uint16_t(std::stoi(ports[size_t(number_) % ports.size()]));
        stream_.next_layer().tcp().async_connect(asio::ip::tcp::endpoint(asio::ip::address_v4::loopback(), port),
                                                 then(&Player::encrypt));
    }
    bool isCommitting() const { return committedAt_ != 0; }
    /// Reports who still waits for a leaderboard.
    void stopWaiting() {
        // Without this, the slowest leaderboards would be missing from the result. They are
        // reported with the time waited so far.
        if (leaderboard_ != 0) onLeaderboard();
    }

    // Draws the next action: of 8 equal chances, save, visit and writeToFriend have one each, chat
    // has two and win has three. Each action begins a commit, so call it only if none is under
    // way.
    void playOn() {
        switch (std::uniform_int_distribution(0, 7)(thread_.random)) {
            case 0:
                return save();
            case 1:
            case 2:
                return chat();
            case 3:
                return visit();
            case 4:
                return writeToFriend();
            default:
                return win();
        }
    }

private:
    void encrypt() {
        // Nagle's algorithm could hold back small messages until earlier ones are acknowledged,
        // which would add to the measured times.
        stream_.next_layer().tcp().socket().set_option(asio::ip::tcp::no_delay(true));
        if (const auto encrypted = stream_.next_layer().tls())
            encrypted->async_handshake(asio::ssl::stream_base::client, then(&Player::openWebSocket));
        else
            openWebSocket();
    }
    void openWebSocket() {
        stream_.read_message_max(64 << 20);
        stream_.async_handshake("127.0.0.1", "/", then(&Player::begin));
    }
    void begin() {
        read();
        identify();
    }

    // ---- requests

    using Answered = std::function<void(const Data&)>;
    // Gives the message the next id, under which `receive` finds the function for the answer.
    // Callers that need the id beforehand use `lastId_ + 1`. The function may be empty.
    void request(const char* type, Data::Map message, Answered answered) {
        message["type"] = type;
        message["id"] = ++lastId_;
        answered_[lastId_] = std::move(answered);
        send(Data(std::move(message)).toJson());
    }
    void identify() {
        Data::Map message = toMessage({Community::deviceKey(number_), {}, id_}).map();
        // The time makes the run differ from earlier ones of the same device, since each Player
        // numbers its commits from 1 again.
        message["run"] = "run " + id_ + " " + std::to_string(microseconds());
        message["protocol"] = ProtocolVersion;
        request("identify", std::move(message), [this](const Data&) {
            // Without listeners the player is ready now. Otherwise `receive` counts it as ready
            // when each listener has had its first snapshot.
            if (!thread_.options.listen) return void(thread_.ready++);
            for (const GameQuery& each : queriesOf(thread_.community, number_)) {
                if (!each.isLive) continue;
                if (each.query.collection == Paths::GetLBTeamChatHistory(team_)) chatListener_ = lastId_ + 1;
                if (!each.query.conditions.empty() && each.query.conditions.front().field == "TeamID")
                    membersListener_ = lastId_ + 1;
                waitsForSnapshots_.insert(lastId_ + 1);
                request("listen", {{"query", toMessage(each.query)}}, {});
            }
        });
    }

    // Sends the writes, with the versions of the documents on which they are based. Once answered,
    // the player is free again; after an unexpected error `receive` never calls this function, and
    // the player takes no further part.
    void commit(const Batch& batch, const std::vector<Document>& unchanged = {}) {
        Data::List versions;
        for (const Document& document : unchanged)
            versions.push_back(Data::Map{{"path", document.path.text()}, {"version", document.version}});
        committedAt_ = microseconds();
        request("commit", {{"writes", toMessage(batch)}, {"unchanged", std::move(versions)}, {"number", ++lastCommit_}},
                [this](const Data&) {
                    // The order matters: playOn begins the next commit, which sets both fields
                    // anew. An error that `mayFail_` allows also gets here and counts as a commit.
                    // A rate of 0 means that the player goes on at once.
                    mayFail_.clear();
                    thread_.measured.commits++;
                    committedAt_ = 0;
                    if (thread_.isPlaying && thread_.rate == 0) playOn();
                });
    }
    // Reads the document, lets `decide` make the writes from it, and commits them with the version
    // read. `commit` sets `committedAt_` again, so `receive` measures two answers, one for the
    // reading and one for the commit.
    void commitAfterReading(const DocumentPath& path, const std::function<Batch(const Document&)>& decide) {
        committedAt_ = microseconds();
        request("get", {{"paths", Data::List{path.text()}}}, [this, decide](const Data& answer) {
            const Document document = documentFrom(answer["documents"].list().at(0));
            commit(decide(document), {document});
        });
    }

    void win() {
        wins_++;
        // The best players keep their lead: the third win of player 5 gives 3 + 60 = 63 for the
        // day and 189 for the week, that of player 500 gives 3 and 9.
        const int score = wins_ + (number_ <= Community::Best ? 60 : 0);
        commit(Batch().merge(Paths::GetLBUserData(id_), {{"ReachLevel", Community::levelOf(number_) + wins_},
                                                         {"DailyLeaderBoardDate", thread_.community.today.ticks + 1},
                                                         {"DailyLeaderBoardScore", score},
                                                         {"WeeklyLeaderBoardDate", thread_.community.today.ticks + 1},
                                                         {"WeeklyLeaderBoardScore", score * 3},
                                                         {"LastUpdateTime", microseconds() / 1'000'000}}));
        // Keeps the time of the first win that the list of members has not shown yet; later wins
        // do not restart the measurement.
        if (wonAt_ == 0) wonAt_ = microseconds();
        if (thread_.options.onLeaderboard && leaderboard_ == 0) openLeaderboard();
    }
    // Listens to one of the live lists with a limited number of results, drawn at random. There
    // must be at least one. The time runs until its first snapshot, or until `stopWaiting`.
    void openLeaderboard() {
        std::vector<GameQuery> lists = queriesOf(thread_.community, number_);
        std::erase_if(lists, [](const GameQuery& each) { return !each.isLive || each.query.maxResults == 0; });
        openedAt_ = microseconds();
        leaderboard_ = lastId_ + 1;
        const size_t drawn = std::uniform_int_distribution<size_t>(0, lists.size() - 1)(thread_.random);
        request("listen", {{"query", toMessage(lists[drawn].query)}}, {});
    }
    void onLeaderboard() {
        thread_.options.onLeaderboard(double(microseconds() - openedAt_) / 1e6);
        // Setting the field to 0 keeps later snapshots of this listener from being reported again,
        // as ids begin at 1.
        send(Data(Data::Map{{"type", "stop"}, {"id", std::exchange(leaderboard_, 0)}}).toJson());
    }
    void chat() {
        if (!thread_.options.listen) {
            const std::string time = std::to_string(1'767'000'000 + ++chats_);
            return commit(Batch().merge(Paths::GetChatUserDoc(team_, id_), {{time, "ChatType:Hello everybody!"}}));
        }
        // The message holds the time, which tells the others how long it took.
        commitAfterReading(Paths::GetChatUserDoc(team_, id_), [this](const Document& document) {
            const int64_t time = microseconds();
            // The sender listens as well, so all 20 members count. The whole team is on this
            // thread, which is why the map needs no lock.
            thread_.undelivered[time] = Community::Members;
            // The keys are times in seconds. The new message gets the last key plus one, so it
            // never replaces an older one: after 1766200000 comes 1766200001.
            const int64_t last = document.exists() ? std::stoll(document.fields.map().rbegin()->first) : 1'766'200'000;
            return Batch().merge(document.path, {{std::to_string(last + 1), "ChatType:@" + std::to_string(time)}});
        });
    }
    void visit() {
        const int best = std::uniform_int_distribution(1, Community::Best)(thread_.random);
        mayFail_ = "Denied";  // only the first visit is accepted
        commit(Batch().merge(Paths::GetLBUserData(std::to_string(best)), {{"ViewedUsers", id_}}));
    }
    void writeToFriend() {
        if (!thread_.options.listen) return win();
        // The player must have friends, as the draw below needs a list that is not empty. This
        // holds for the devoted players of the community.
        const std::vector<int> friends = thread_.community.friendsOf(number_);
        const int to = friends[std::uniform_int_distribution<size_t>(0, friends.size() - 1)(thread_.random)];
        commitAfterReading(Community::privateChat(number_, to), [this](const Document& document) {
            GameFriendshipData chat = FriendDocuments::friendship(document).value();
            chat.add({id_, microseconds() / 1'000'000, int(MessageType::ChatType), "And you too!"});
            // Set after the reading, so only the commit may fail this way: if both friends read
            // the same version, the later commit no longer fits.
            mayFail_ = "Conflict";  // the friend writes too
            return Batch().merge(document.path, FriendDocuments::fields(chat));
        });
    }
    void save() {
        const DocumentPath path = saveDocuments(id_) / "GlobalData";
        // The coins grow by 10 each time, so no save equals the one before; the other 100 values
        // stay the same.
        FieldValues fields{{"GameTotalCoins", ++saves_ * 10}};
        for (int i = 0; i < 100; i++) fields.emplace("Value" + std::to_string(i), i * 1000);
        Batch batch = Batch().merge(path, std::move(fields));
        if (!thread_.options.listen) return commit(batch);
        commitAfterReading(path, [batch](const Document&) { return batch; });
    }

    // ---- messages

    void send(std::string text) {
        // A WebSocket stream allows one write at a time. Only the first text starts one, and
        // onWritten sends those that have queued up meanwhile. The text stays in the queue until
        // it is written, as the operation uses its memory.
        unsent_.push_back(std::move(text));
        if (unsent_.size() == 1) write();
    }
    void write() { stream_.async_write(asio::buffer(unsent_.front()), then(&Player::onWritten)); }
    void onWritten() {
        unsent_.pop_front();
        if (!unsent_.empty()) write();
    }
    void read() { stream_.async_read(buffer_, then(&Player::onRead)); }
    void onRead() {
        const auto bytes = buffer_.cdata();
        // The text is a view of the buffer, so it must be handled completely before the buffer is
        // cleared and the next read begins.
        receive({static_cast<const char*>(bytes.data()), bytes.size()});
        buffer_.clear();
        // A single long snapshot would otherwise leave each of the thousands of players with a
        // large buffer.
        if (buffer_.capacity() > 10'000) buffer_.shrink_to_fit();
        read();
    }
    void receive(std::string_view text) {
        thread_.measured.bytesReceived += double(text.size());
        // Snapshots are recognized by their first characters, as parsing them all would cost the
        // simulating threads much time. This relies on the server writing the type and then the
        // id, without spaces. From a text that goes on with "7," the id 7 is read.
        constexpr std::string_view Snapshot = "{\"type\":\"snapshot\",\"id\":";
        if (text.starts_with(Snapshot)) {
            int64_t id = 0;
            std::from_chars(text.data() + Snapshot.size(), text.data() + text.size(), id);
            if (id == leaderboard_) onLeaderboard();
            if (id == membersListener_ && wonAt_ != 0) receiveMembers(text);
            // Must come before the erase below, which forgets that this is the first snapshot of
            // the listener.
            if (id == chatListener_) receiveChat(text, waitsForSnapshots_.contains(id));
            if (waitsForSnapshots_.erase(id) && waitsForSnapshots_.empty()) thread_.ready++;
            return;
        }
        const Data message = Data::fromJson(text);
        if (message["type"] != "answer") return;
        if (const Data& error = message["error"]; !error.isNull() && error != "" && error != mayFail_)
            return thread_.fail(error.text() + ", " + message["text"].text());
        // Has to precede the function for the answer, which resets `committedAt_` or begins the
        // next commit. Answers that arrive after the end of `play` are not measured.
        if (isCommitting() && thread_.isPlaying) {
            thread_.measured.answers.push_back(double(microseconds() - committedAt_) / 1e6);
            if (thread_.options.onAnswer) thread_.options.onAnswer(thread_.measured.answers.back());
        }
        // Taken out of the map before it is called, because the function may itself add requests.
        const auto answered = answered_.extract(message["id"].asInt());
        if (!answered.empty() && answered.mapped()) answered.mapped()(message);
    }
    void receiveMembers(std::string_view text) {
        // The quotation marks belong to the search: without the closing one, player 12 would also
        // be found in the path of player 123.
        if (!thread_.options.onMembers || text.find('"' + Paths::GetLBUserData(id_).text() + '"') == text.npos) return;
        thread_.options.onMembers(double(microseconds() - std::exchange(wonAt_, 0)) / 1e6);
    }
    // Finds the times that `chat` put into the messages: "ChatType:@5000" gives 5000, and the
    // delay is the present time minus that.
    void receiveChat(std::string_view text, bool isFirst) {
        for (size_t at = text.find(":@"); at != text.npos; at = text.find(":@", at + 2)) {
            int64_t time = 0;
            std::from_chars(text.data() + at + 2, text.data() + text.size(), time);
            // Snapshots can repeat messages, so each counts once for a player. Those of the first
            // snapshot are older than the listener; they are remembered but not measured.
            if (!chatsSeen_.insert(time).second || isFirst) continue;
            thread_.measured.chats.push_back(double(microseconds() - time) / 1e6);
            if (thread_.options.onChat) thread_.options.onChat(thread_.measured.chats.back());
            if (const auto entry = thread_.undelivered.find(time);
                entry != thread_.undelivered.end() && --entry->second == 0)
                thread_.undelivered.erase(entry);
        }
    }

    Thread& thread_;
    const int number_;
    const std::string id_, team_;
    beast::websocket::stream<Transport, /*deflateSupported=*/false> stream_;
    beast::flat_buffer buffer_;
    std::deque<std::string> unsent_;
    int64_t lastId_ = 0, lastCommit_ = 0, chatListener_ = 0, committedAt_ = 0;
    int64_t leaderboard_ = 0, openedAt_ = 0;   // the listener, while the player waits for it
    int64_t membersListener_ = 0, wonAt_ = 0;  // until the list of members shows it
    std::string mayFail_;                      // an error that the running request may have
    int wins_ = 0, saves_ = 0, chats_ = 0;
    std::map<int64_t, Answered> answered_;
    std::set<int64_t> waitsForSnapshots_, chatsSeen_;
};

// Starts the player with this index, and calls itself again after the pause. With index 250 and
// 150 ready, 100 are still starting, so it tries the same index again. It ends after the last
// player or a failure.
void Players::Thread::startNext(size_t index) {
    if (index == players.size() || failed) return;
    const bool isBusy = int(index) - ready >= MostStarting;
    if (!isBusy) players[index]->start();
    nextStart.expires_after(StartPause);
    nextStart.async_wait([this, next = isBusy ? index : index + 1](const error_code& cancelled) {
        if (!cancelled) startNext(next);
    });
}

void Players::Thread::commitNext() {
    if (!isPlaying) return;
    // Random gaps with an average of 1 / rate, about 6.7 ms at 150 a second, imitate players who
    // act independently. Adding them to the last due time, and not to the present, lets the thread
    // catch up after a delay.
    due += std::chrono::duration_cast<steady_clock::duration>(
        std::chrono::duration<double>(std::exponential_distribution(rate)(random)));
    nextCommit.expires_at(due);
    nextCommit.async_wait([this](const error_code& cancelled) {
        if (cancelled || !isPlaying) return;
        const auto& player = players[std::uniform_int_distribution<size_t>(0, players.size() - 1)(random)];
        // A player who still waits for an answer is passed over, and this commit is left out. A
        // slow server therefore gets fewer than the rate asks for.
        if (!player->isCommitting()) player->playOn();
        commitNext();
    });
}

Players::Players(const Community& community, const PlayersOptions& options) {
    // Rounds down to whole teams, but takes at least one: a count of 30 gives 20 players, and so
    // does a count of 5.
    const int teams = std::max(1, options.count / Community::Members), threads = std::min(2, teams);
    for (int i = 0; i < threads; i++) {
        auto& thread = *threads_.emplace_back(std::make_unique<Thread>(community, options));
        // Divides the teams without gaps: of 3 teams, the first thread gets team 0 and the second
        // gets 1 and 2. No team is split, as `undelivered` belongs to one thread; for this,
        // `options.first` must be the first member of a team.
        for (int team = i * teams / threads; team < (i + 1) * teams / threads; team++)
            for (int member = 0; member < Community::Members; member++)
                thread.players.push_back(
                    std::make_shared<Thread::Player>(thread, options.first + team * Community::Members + member));
        asio::post(thread.io, [&thread] { thread.startNext(0); });
        thread.thread = std::thread([&thread] {
            const auto work = asio::make_work_guard(thread.io);
            thread.io.run();
        });
    }
    // The limit of 600 s is for all threads together. If this throws, the destructor of Thread
    // still stops those that run.
    const auto begin = steady_clock::now();
    for (const auto& thread : threads_)
        while (thread->ready < int(thread->players.size())) {
            if (thread->failed || secondsSince(begin) > 600)
                throw std::runtime_error("only " + std::to_string(thread->ready) + " players could begin");
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
}

// Defined here because Thread is complete only in this file, and destroying the threads needs
// that.
Players::~Players() = default;

// Plays for the given time, or until `isOver` returns true, which is asked about every 0.1 s. It
// returns about 3 s later than that. A rate of 0 lets each player commit without a pause.
LoadResult Players::play(double seconds, double commitsPerSecond, const std::function<bool()>& isOver) {
    const auto begin = steady_clock::now();
    for (const auto& thread : threads_)
        thread->call([&] {
            thread->measured = {};
            thread->isPlaying = true;
            thread->rate = commitsPerSecond / double(threads_.size());
            thread->due = steady_clock::now();
            if (thread->rate > 0) return thread->commitNext();
            for (const auto& player : thread->players) player->playOn();
        });
    while (secondsSince(begin) < seconds && !(isOver && isOver()))
        std::this_thread::sleep_for(std::chrono::duration<double>(std::min(.1, seconds)));

    // Each `call` waits for its end, so the threads write to this one after another. Commits and
    // bytes are taken at once, as they belong to the measured seconds; the delays and failures are
    // taken after the pause.
    LoadResult all;
    for (const auto& thread : threads_)
        thread->call([&] {
            thread->isPlaying = false;
            for (const auto& player : thread->players) player->stopWaiting();
            all.commits += thread->measured.commits;
            all.bytesReceived += thread->measured.bytesReceived;
        });
    all.seconds = secondsSince(begin);
    std::this_thread::sleep_for(std::chrono::seconds(3));  // for the last chat messages
    for (const auto& thread : threads_)
        thread->call([&] {
            const LoadResult& own = thread->measured;
            all.answers.insert(all.answers.end(), own.answers.begin(), own.answers.end());
            all.chats.insert(all.chats.end(), own.chats.begin(), own.chats.end());
            all.failures += own.failures;
            for (const auto& [time, missing] : thread->undelivered) all.missedChats += missing;
            // What is still missing has been counted, and must not count again in the next `play`.
            thread->undelivered.clear();
        });
    return all;
}

// Returns the value below which about this part of the values lies, or 0 if there are none. `part`
// is from 0 to 1, and the position is rounded down: the median of 20 values is at int(.5 * 19) =
// 9, the tenth smallest. It works on a copy, since nth_element reorders.
double quantile(std::vector<double> values, double part) {
    if (values.empty()) return 0;
    const auto at = values.begin() + int64_t(part * double(values.size() - 1));
    std::nth_element(values.begin(), at, values.end());
    return *at;
}
