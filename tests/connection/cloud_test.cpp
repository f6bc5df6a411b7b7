/*
 * Tests how the cloud starts, how changes of the network are signalled and how the panels for a
 * missing connection answer their callers. Fake views and a fake back end are put in place with
 * provideNew before the code that needs them runs, and the test then plays the part of the player,
 * the network or the server. Callbacks append words to a shared log, so one comparison checks what
 * ran, how often and in which order.
 */
#include "connection/cloud.h"

#include <unistd.h>

#include <filesystem>

#include "accounts/identity/identity.h"
#include "connection/document_store.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/service.h"
#include "support/game_test.h"
#include "support/unsteady_documents.h"
#include "ui/popups/no_internet_action.h"

using namespace vantorel;

namespace {

// Keeps the callback instead of answering, so that the test decides when the attempt to connect
// ends and with what result.
struct Unreachable : CloudBackEnd {
    Connected connected;
    void connect(Connected given) override { connected = std::move(given); }
};

struct RetryView : NoInternetActionView {
    bool shown = false, loading = false;
    bool open(bool) override { return shown = true; }
    void close() override { shown = false; }
    void setLoading(bool on) override { loading = on; }
};

// The reference is taken before the move, because made is empty afterwards. The object itself
// stays where it is, so the test can go on steering it.
template <class Service, class Fake>
Fake& provideNew() {
    auto made = std::make_unique<Fake>();
    Fake& fake = *made;
    provide<Service>(std::move(made));
    return fake;
}

struct CloudTest : GameTest {
    CloudTest() { state<Identity>().start("key"); }

    FirebaseCommonInitilizer& cloud = state<FirebaseCommonInitilizer>();
    InternetConnection& internet = state<InternetConnection>();
    std::string log;
    // The word is copied into the callback, which may run long after this call. The added space is
    // why the expected logs end with one.
    std::function<void()> say(std::string word) {
        return [this, word] { log += word + " "; };
    }
    std::function<void(bool)> answer() {
        return [this](bool ready) { log += ready ? "ready " : "no "; };
    }
};

}  // namespace

TEST_F(CloudTest, ReadyActionsRunOnceAndForThemselves) {
    Mortal clock, broken, save, late;
    auto gone = std::make_unique<Mortal>();
    // While the actions run, late is added by the action of clock and still comes before save: a
    // new action runs at once when the documents are there.
    FirebaseCommonInitilizer::AddFirebaseInitAction(clock, [&] {
        EXPECT_TRUE(documents());
        say("clock")();
        FirebaseCommonInitilizer::AddFirebaseInitAction(late, say("late"));
    });
    FirebaseCommonInitilizer::AddFirebaseInitAction(broken, [] { throw std::runtime_error("broken on purpose"); });
    FirebaseCommonInitilizer::AddFirebaseInitAction(*gone, say("gone"));
    FirebaseCommonInitilizer::AddFirebaseInitAction(save, say("save"));
    // An owner has one action. This second one for clock is dropped, so the log has no "again".
    FirebaseCommonInitilizer::AddFirebaseInitAction(clock, say("again"));
    // The owner dies before the cloud starts, so its action must not run.
    gone.reset();

    internet.setOnline(false);
    cloud.InitializeFirebaseAgain(answer());
    internet.setOnline(true);
    cloud.InitializeFirebaseAgain(answer());
    cloud.InitializeFirebaseAgain(answer());
    // The same holds after the start: save has had its turn, and a ready cloud doesn't run another
    // action for it.
    FirebaseCommonInitilizer::AddFirebaseInitAction(save, say("again"));
    EXPECT_EQ(log, "no clock late save ready ready ");
    expectedErrors = 1;
}

TEST_F(CloudTest, AFailedStartIsFinal) {
    const Unreachable& backEnd = provideNew<CloudBackEnd, Unreachable>();
    Mortal owner;
    FirebaseCommonInitilizer::AddFirebaseInitAction(owner, say("never"));
    cloud.InitializeFirebase(answer());
    // Asked while the first attempt is still open, this caller is told false at once, before the
    // first caller has any answer.
    cloud.InitializeFirebase([&](bool ready) { log += ready ? "?" : "running "; });
    backEnd.connected(nullptr, "no such server");
    // A new attempt would leave its callback in the fake without an answer, and the last "no"
    // would be missing from the log.
    cloud.InitializeFirebase(answer());
    EXPECT_EQ(log, "running no no ");
    EXPECT_EQ(documents(), nullptr);
}

TEST(Cloud, KeepsItsDocumentsFromRunToRun) {
    GameOptions options;
    // The process id keeps test runs that go on at the same time out of each other's folder.
    options.data = std::filesystem::temp_directory_path() / ("cloud-" + std::to_string(getpid()));
    int64_t stamp = 0;
    // The stamp is written in the first round alone. The first game is destroyed before the second
    // one is built on the same folder, so the second has to find what was kept there.
    for (bool first : {true, false}) {
        Game game(options);
        state<Identity>().start("key");
        state<FirebaseCommonInitilizer>().InitializeFirebaseAgain();
        ASSERT_TRUE(documents());
        if (first) documents()->set(serverTimeDocument(), {{ServerTimeField, serverTime()}});
        documents()->get(lastingHost(), serverTimeDocument(),
                         [&](const Reply&, const Document& found) { stamp = found[ServerTimeField].asInt(); });
        game.step(.1);
        EXPECT_EQ(Date{stamp}, options.date + Span::seconds(.1)) << (first ? "first" : "second");
        // Otherwise the value of the first round could pass for an answer in the second.
        stamp = 0;
    }
    std::filesystem::remove_all(options.data);
}

TEST_F(CloudTest, EachChangeOfTheNetworkIsSignalledOnce) {
    internet.onDisconnected.listen(say("off"));
    internet.onConnected.listen(say("on"));
    GameDelegates::onBannerAdViewRefresh().listen(say("banners"));
    // The settings hold two repeats, false after false and true after true. The log still has one
    // "off" and one "on".
    for (bool online : {true, false, false, true, true}) internet.setOnline(online);
    EXPECT_EQ(log, "banners off on ");
}

TEST_F(CloudTest, TheNoInternetPanelAnswersItsCaller) {
    // The caller gets its answer even though no panel opens for it.
    internet.OpenNoInternetConnectionPanel(say("nothing-to-show"));

    struct View : NoInternetView {
        std::function<void()> closed;
        bool closing = false;
        bool open(std::function<void()> onClosed) override { return closed = std::move(onClosed), true; }
        // Notes the wish and doesn't call closed, so the test can choose the moment at which the
        // panel is gone.
        void close() override { closing = true; }
    };
    View& view = provideNew<NoInternetView, View>();

    internet.setOnline(false);
    internet.OpenNoInternetConnectionPanel(say("replaced"));
    // Takes the place of the caller before it, whose "replaced" is missing from the log. Its own
    // callback opens the panel again.
    internet.OpenNoInternetConnectionPanel([&] { internet.OpenNoInternetConnectionPanel(say("second")); });
    internet.SetForceInit();
    internet.CloseNoInternetConnectionPanel();
    EXPECT_FALSE(view.closing) << "it stays until the cloud had its chance";
    internet.setOnline(true);
    internet.CloseNoInternetConnectionPanel();
    EXPECT_TRUE(documents());
    EXPECT_TRUE(view.closing);
    // The callback opens the panel again, which stores a new function in view.closed. The member
    // is emptied first, so that no function is overwritten while it runs.
    std::exchange(view.closed, nullptr)();
    EXPECT_TRUE(internet.isOpen()) << "what followed opened it again";
    view.closed();  // its scene ended
    EXPECT_FALSE(internet.isOpen());
    EXPECT_EQ(log, "nothing-to-show second ");
}

TEST_F(CloudTest, AnActionWaitsForTheCloud) {
    const RetryView& view = provideNew<NoInternetActionView, RetryView>();
    auto& popUp = state<NoInternetActionPopUp>();

    internet.setOnline(false);
    popUp.PerformActionIfInternet(say("bought"), true);
    popUp.OnButtonClick_TryAgain();
    // A second click during the loading changes nothing.
    popUp.OnButtonClick_TryAgain();
    EXPECT_TRUE(view.loading && !view.shown);
    steps(1);
    EXPECT_TRUE(!view.loading && view.shown);
    EXPECT_EQ(log, "");
    internet.setOnline(true);
    popUp.OnButtonClick_TryAgain();
    steps(1);
    EXPECT_TRUE(!view.loading && !view.shown);
    EXPECT_EQ(log, "bought ");

    // Enter runs an action that was given with false. The one given with true stays out of the
    // log, although the network is on.
    popUp.PerformActionIfInternet(say("needs-network"), true);
    popUp.OnButtonClick_Enter();
    popUp.PerformActionIfInternet(say("offline-too"), false);
    popUp.OnButtonClick_Enter();
    EXPECT_EQ(log, "bought offline-too ");
}

TEST_F(CloudTest, ARetrySucceedsOnlyWhenTheWriteCanBeReadBack) {
    const RetryView& view = provideNew<NoInternetActionView, RetryView>();
    const Unreachable& backEnd = provideNew<CloudBackEnd, Unreachable>();
    auto client = std::make_unique<UnsteadyDocuments>(clientOf(openDocumentStore()));
    // The client is moved away below, and this reference remains to make it fail later.
    UnsteadyDocuments& connection = *client;
    connection.delay = .5;
    cloud.InitializeFirebase();
    backEnd.connected(std::move(client), "");
    auto& popUp = state<NoInternetActionPopUp>();
    internet.setOnline(false);
    popUp.PerformActionIfInternet(say("bought"), true);
    internet.setOnline(true);

    // In the first round the failures begin when the write is already under way, so it is the
    // reading back that fails: the panel returns and nothing is bought. Failing from the start
    // would test the write instead.
    for (bool readFails : {true, false}) {
        popUp.OnButtonClick_TryAgain();
        steps(.75);  // the write, sent after half a second, is on its way
        connection.failures = readFails;
        steps(2);
        EXPECT_EQ(view.shown, readFails);
        EXPECT_EQ(log, readFails ? "" : "bought ");
    }
}
