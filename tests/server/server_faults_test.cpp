// Real games on real servers, which crash while the games write.
#include <algorithm>
#include <random>
#include <set>

#include "accounts/identity/identity.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "connection/cloud.h"
#include "connection/server_back_end.h"
#include "connection/server_documents.h"
#include "core/service.h"
#include "core/waiting.h"
#include "engine/scene/current_game.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "server/server_store.h"
#include "support/cutting_proxy.h"
#include "support/game_test.h"
#include "support/kill_count.h"
#include "support/postgres.h"
#include "support/server_process.h"

using namespace vantorel;
using Error = Reply::Error;
using Paths = FirebaseDocumentPaths;

namespace {

/// Writes without a pause, and counts what the server has confirmed.
class BusyPlayer : public Mortal {
public:
    // Starts three listeners and then two chains of requests, in which each reply sends the next
    // request. So at most one plain write and one transaction of a player are under way at a time.
    BusyPlayer(const ServerAddress& address, int number)
        : id_(std::to_string(number)), documents_(std::make_unique<ServerDocuments>(address)) {
        documents_->actAs({"key " + id_, {}, id_});
        follow(Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(100));
        follow(Query(saveDocuments(id_)));
        follow(Query(Paths::GetLBUserData("1")));
        write();
        draw();
    }

    // The test sets this to false to end both chains. Each looks at it before its next request, so
    // a request under way is still answered and counted before `isDone` holds.
    bool isPlaying = true;
    bool isDone() const { return !isWriting_ && !isDrawing_; }

    /// Compares what the server has confirmed with what is stored, and each listener's result with a new query's.
    Routine check(std::set<int64_t>& drawn, int& checked) {
        // Call this after `isDone`, as the counts must no longer change. The checks are EXPECT
        // because ASSERT contains a plain return, which a coroutine can't have.
        const auto [savesRead, saves] = co_await documents_->find(Query(saveDocuments(id_)));
        const auto [playerRead, player] = co_await documents_->get(Paths::GetLBUserData(id_));
        EXPECT_TRUE(savesRead && playerRead) << savesRead.text << playerRead.text;
        EXPECT_GT(written_, 0);
        // Each confirmed write added one, so a smaller number means a lost write and a larger one
        // a repeat that was stored twice.
        EXPECT_EQ(player["ReachLevel"].asInt(), written_) << "player " << id_;
        for (const Document& document : saves) {
            if (document.id() == "GlobalData") {
                EXPECT_EQ(document["N"].asInt(), written_) << "player " << id_;
                continue;
            }
            // Here each field is one draw. `drawn` is shared by all players, so an insertion that
            // fails means that two transactions got the same number. A draw that ended as Offline
            // may turn up too, and erasing its name then does nothing.
            for (const auto& [name, number] : document.fields.map()) {
                EXPECT_TRUE(drawn.insert(number.asInt()).second) << "one number for two players";
                confirmedDraws_.erase(name);
            }
        }
        // What is left was confirmed but isn't stored. The message is only built when the check
        // fails, so `begin` isn't read from an empty set.
        EXPECT_TRUE(confirmedDraws_.empty()) << "the first lost one: " << *confirmedDraws_.begin();
        for (const auto& followed : followed_) {
            const auto fresh = co_await documents_->find(followed->query);
            EXPECT_TRUE(fresh.reply) << fresh.reply.text;
            const auto isSame = [](const Document& a, const Document& b) {
                return a.path == b.path && a.version == b.version && a.fields == b.fields;
            };
            const auto isCurrent = [&] { return std::ranges::equal(followed->latest, fresh.value, isSame); };
            co_await untilOrAtMost(10, isCurrent);
            EXPECT_TRUE(isCurrent()) << "player " << id_ << ", " << followed->query.collection.text();
        }
        checked++;
    }

private:
    struct Followed {
        Query query;
        std::vector<Document> latest;
        Listening listening;
    };
    void follow(const Query& query) {
        // Each entry has its own allocation, because the listener keeps a reference to it while
        // the vector grows.
        Followed& followed = *followed_.emplace_back(std::make_unique<Followed>(query));
        followed.listening =
            documents_->listen(query, [&followed](const Snapshot& snapshot) { followed.latest = snapshot.documents; });
    }

    /// Plain writes are repeated until the server has confirmed them.
    void write() {
        isWriting_ = isPlaying;
        if (!isPlaying) return;
        documents_->commit(*this,
                           Batch()
                               .merge(saveDocuments(id_) / "GlobalData", {{"N", increment(1)}})
                               .merge(Paths::GetLBUserData(id_), {{"ReachLevel", increment(1)}}),
                           [this](const Reply& reply) {
                               EXPECT_TRUE(reply) << reply.text;
                               written_++;
                               write();
                           });
    }
    /// All players count up the same number. A transaction that fails as Offline may have been stored.
    void draw() {
        isDrawing_ = isPlaying;
        if (!isPlaying) return;
        const std::string name = "Draw " + std::to_string(++draws_);
        const DocumentPath shared = Paths::GetSpinJackpotUserRoot();
        documents_->transact(
            *this, {shared},
            [this, name, shared](const std::vector<Document>& read) {
                const int64_t next = (read[0]["Draws"].isInt() ? read[0]["Draws"].asInt() : 0) + 1;
                // The number and its record go into one batch, so neither can be stored without
                // the other. Draw 1 goes to TruckDoc_2, draw 199 to TruckDoc_200 and draw 200 to
                // TruckDoc_1. Draw 201 meets TruckDoc_2 again, so it has to be a merge, which
                // keeps the earlier fields.
                return Batch()
                    .set(shared, {{"UserId", id_}, {"Draws", next}})
                    .merge(saveDocuments(id_) / ("TruckDoc_" + std::to_string(draws_ % 200 + 1)), {{name, next}});
            },
            [this, name](const Reply& reply) {
                EXPECT_TRUE(reply || reply.error == Error::Offline || reply.error == Error::Conflict) << reply.text;
                if (reply) confirmedDraws_.insert(name);
                draw();
            });
    }

    const std::string id_;
    const std::unique_ptr<Documents> documents_;
    // Declared after `documents_`, so the listeners are destroyed before the connection they
    // belong to.
    std::vector<std::unique_ptr<Followed>> followed_;
    int written_ = 0, draws_ = 0;
    std::set<std::string> confirmedDraws_;
    bool isWriting_ = false, isDrawing_ = false;
};

struct ServerFaultsTest : GameTest {
    Postgres database;
    std::optional<ServerProcess> servers[2];
    CuttingProxy proxy;
    // The fixed seed repeats the choice of faults and pauses, but not the moment at which they hit
    // a request.
    std::mt19937 random{26};

    ServerFaultsTest() {
        for (auto& server : servers) start(server);
    }

    void start(std::optional<ServerProcess>& server) {
        // `emplace` destroys an earlier process before it starts the new one. The proxy then gets
        // the whole list anew. In the constructor's first call the second server doesn't exist
        // yet, hence the test of `each`.
        server.emplace(Data::Map{{"database", database.connection}});
        std::vector<std::string> addresses;
        for (const auto& each : servers)
            if (each) addresses.push_back(each->address);
        proxy.forwardTo(addresses);
    }
    int pick(int from, int to) { return std::uniform_int_distribution(from, to)(random); }
    /// Runs frames until the condition holds, or for so many real seconds.
    bool until(double seconds, const std::function<bool()>& condition) {
        // With a condition that is never true this is a pause during which the games go on. A
        // frame of 2 ms is followed by a sleep of 2 ms, so game time doesn't run ahead of real
        // time.
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) return false;
            game.step(.002);
            usleep(2'000);
        }
        return true;
    }

    void causeFault() {
        auto& server = servers[pick(0, 1)];
        // Both ends of `pick` are included, so 3 and 4 lead to the default: lost answers come up
        // in two of five cases, each other fault in one.
        switch (pick(0, 4)) {
            case 0:
                server->stop(SIGKILL);
                until(pick(0, 300) / 1000., [] { return false; });
                return start(server);
            case 1:
                database.crash();
                until(pick(0, 300) / 1000., [] { return false; });
                return database.start();
            case 2:
                return proxy.cut();
            default:
                return proxy.loseAnswers(pick(1, 5));
        }
    }
};

/// For a long run: KILLS=200 ./test Killed
TEST_F(ServerFaultsTest, KilledServersLoseAndRepeatNothing) {
    constexpr int Players = 6;
    {
        Batch saves;
        for (int i = 1; i <= Players; i++)
            saves.set(saveMappings() / std::to_string(i),
                      {{MappingDeviceField, deviceIdOf("key " + std::to_string(i))}});
        ASSERT_TRUE(openServerStore({.database = database.connection})->commit({"", {}, "", true}, saves, {}, nullptr));
    }
    std::vector<std::unique_ptr<BusyPlayer>> players;
    for (int i = 1; i <= Players; i++) players.push_back(std::make_unique<BusyPlayer>(proxy.address(), i));
    for (int faults = killCount(12); faults > 0; faults--) {
        until(pick(100, 1000) / 1000., [] { return false; });
        causeFault();
    }
    // Faults end before the players do. The requests still under way can then be answered, which
    // `isDone` waits for.
    proxy.loseAnswers(0);
    for (const auto& player : players) player->isPlaying = false;
    ASSERT_TRUE(until(90, [&] { return std::ranges::all_of(players, &BusyPlayer::isDone); }));
    EXPECT_GT(proxy.lostAnswers(), 0);

    std::set<int64_t> drawn;
    int checked = 0;
    std::vector<Routine> checks;
    for (const auto& player : players) checks.push_back(player->check(drawn, checked));
    ASSERT_TRUE(until(60, [&] { return checked == Players; }));
    ASSERT_FALSE(drawn.empty());
    // The numbers differ and start at 1, so the highest equals their count only when there is no
    // gap. With 1, 2 and 4 it would be 4 against 3: the shared document was raised without the
    // player's record.
    EXPECT_EQ(*drawn.rbegin(), int64_t(drawn.size())) << "the shared document and the others were written together";
}

TEST_F(ServerFaultsTest, SimultaneousFirstStartsGetDifferentSaveIds) {
    constexpr int Devices = 50;
    proxy.loseAnswers(Devices * 3 / 2);  // the first are those to the search for an earlier save
    std::vector<std::unique_ptr<Game>> games;
    std::vector<std::string> ids(Devices);
    for (int i = 0; i < Devices; i++) {
        makeCurrent(nullptr);
        GameOptions options;
        options.seed = uint64_t(i);
        games.push_back(std::make_unique<Game>(options));
        provide<CloudBackEnd>(std::make_unique<ServerBackEnd>(proxy.address()));
        state<Identity>().start("device " + std::to_string(i));
        state<FirebaseCommonInitilizer>().InitializeFirebase();
        state<SignInFlow>().fetchGuestId();
    }
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(90);
    while (std::ranges::count(ids, "") > 0 && std::chrono::steady_clock::now() < end) {
        for (size_t i = 0; i < Devices; i++) {
            // `saveId` has no game as an argument and answers for the current one, so each game
            // must be made current before its step and its question.
            makeCurrent(games[i].get());
            games[i]->step(.02);
            ids[i] = Identity::saveId();
        }
        usleep(10'000);
    }
    // Each game is destroyed while it is current. Afterwards the fixture's own game takes that
    // place again.
    for (auto& each : games) makeCurrent(each.get()), each.reset();
    makeCurrent(&game);
    EXPECT_EQ(std::ranges::count(ids, ""), 0);
    EXPECT_EQ(std::set(ids.begin(), ids.end()).size(), size_t(Devices));
    std::vector<StoredDocument> saves;
    ASSERT_TRUE(openServerStore({.database = database.connection})
                    ->read()
                    ->find({"", {}, "", true}, Query(saveMappings()), saves));
    EXPECT_EQ(saves.size(), size_t(Devices)) << "nobody has drawn a second one after a lost answer";
}

}  // namespace
