/*
 * Measures a long team chat in two parts that share one game. In the window, ChatStopwatch signs
 * in, founds a team, writes the messages straight into the cloud store and pulls them into the
 * list, noting the thread's time for each frame. It then quits the window's loop, and timeLongChat
 * scrolls the list that is still open by playing frames itself. The second part therefore needs
 * the first to have run to its end.
 */
#include "long_chat.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <stdexcept>
#include <vector>

#include "accounts/sign_in/sign_in_flow.h"
#include "app/app.h"
#include "connection/cloud.h"
#include "core/service.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/loop/window.h"
#include "engine/scene/world.h"
#include "engine/script/script.h"
#include "records/documents/document_paths.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/teams/community_popup.h"
#include "social/teams/team_membership.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/get_popup.h"

using namespace vantorel;

namespace {

constexpr int Messages = 2000, Senders = 10;
constexpr double LongestOpening = 50, LongestScrolling = 4;  // ms

/// The main thread's own time, so that other programs don't matter.
double threadMs() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}

/// Texts of different lengths, and every tenth message is a sticker.
void fillChat(Documents& store, const std::string& team) {
    // The signed-in user is the first sender, so the loop adds only nine cooks, with the ids 80001
    // to 80009. The team's member list and its count have to agree.
    std::vector<std::string> members{CurrentUser::User()->ID};
    Batch batch;
    for (int i = 1; i < Senders; i++) {
        members.push_back("8000" + std::to_string(i));
        batch.set(
            FirebaseDocumentPaths::GetLBUserData(members.back()),
            {{"DisplayName", "Cook " + std::to_string(i)}, {"TeamID", team}, {"AvtarPic", i}, {"ReachLevel", 20}});
    }
    batch.update(FirebaseDocumentPaths::GetLBTeamData(team), {{"TeamUserIDs", joinIds(members)}, {"Member", Senders}});
    // One document for each sender, with a field for each message. Message 13 goes to sender 3
    // under a key 780 above the first; keys are 60 apart, so emplace never meets a duplicate.
    std::vector<FieldValues> documents(Senders);
    for (int i = 0; i < Messages; i++) {
        std::string text = "Message " + std::to_string(i);
        // Adds between 0 and 59 repeats: message 10 gets 70 % 60 = 10 of them.
        for (int word = 0; word < i * 7 % 60; word++) text += " and more";
        // Message 19 becomes sticker 19 / 10 % 20 = 1. With ten senders, the stickers all fall to
        // the last one.
        documents[size_t(i % Senders)].emplace(
            std::to_string(1'766'000'000 + i * 60),
            i % 10 == 9 ? "EmojiType:" + std::to_string(i / 10 % 20) : "ChatType:" + text);
    }
    for (int i = 0; i < Senders; i++)
        batch.merge(FirebaseDocumentPaths::GetChatUserDoc(team, members[size_t(i)]), documents[size_t(i)]);
    store.commit(batch);
}

LongList& list() { return getPopup<NewComunityPopup>().ChatPanel->find("List")->need<LongList>(); }
int rows() { return list().count(); }

class ChatStopwatch : public Component {
    COMPONENT(ChatStopwatch)
public:
    std::vector<double> frames;

    Routine open() {
        UseScriptedProvider.set(true);
        state<ScriptedProvider>().results = {{SignInStatus::SignedIn, {"ann@example.com", "Ann", "", "t0ken"}}};
        co_await state<SignInFlow>().signIn(SignInPlatform::Google);
        // fillChat uses this id for the first sender, so the routine can't go on without it.
        co_await until([] { return !CurrentUser::User()->ID.empty(); });
        co_await realSeconds(3);  // the sync after a sign-in may return to the title
        // The load is requested again until it is accepted; the next line then waits for it to
        // finish.
        co_await until([] { return state<Scenes>().load("LevelScene"); });
        co_await until([] { return !state<Scenes>().loading(); });
        Sceneloader::instance->showScreen(false);
        co_await state<APIHandler>().load();
        TeamForm form;
        form.name = "Cooks";
        form.description = "We cook";
        form.icon = 1;
        if (!co_await TeamMembership::create(form)) throw std::runtime_error("the team could not be founded");
        // The team's id is known only after the founding, and the messages have to be stored
        // before the popup opens to show them.
        fillChat(*service<CloudBackEnd>().operatorClient(), CurrentUser::User()->TeamID);
        NewComunityPopup::OpenPopup();
        co_await realSeconds(6);
        getPopup<NewComunityPopup>().UpdateSideButtons(CommunityTab::Chat);
        const double end = gameClock().realTime + 60;
        // The end of one frame is the start of the next: if last is 100 and the clock reads 112,
        // 12 is stored and last becomes 112. No time between frames is lost. The 60 seconds end
        // the loop if the rows never arrive.
        for (double last = threadMs(); rows() <= Messages && gameClock().realTime < end; last += frames.back()) {
            list().object().need<ScrollView>().scrollTo({0, 0});  // older messages follow when the reader scrolls up
            co_await nextFrame();
            frames.push_back(threadMs() - last);
        }
        game().quit();
    }
};
DEFINE_COMPONENT(ChatStopwatch)

}  // namespace

bool timeLongChat() {
    Game game(gameOptions());
    startGame();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 12);
    while (game.clock.realTime < 3) playFrame();  // the services start
    // The stopwatch hangs under kept() and not in the scene, because its routine runs on through
    // the change to LevelScene and its frames are read after the window has closed.
    auto& stopwatch = world().kept().add("Stopwatch").add<ChatStopwatch>();
    stopwatch.open();
    runInWindow({.title = "benchmark", .icon = "icon_coin", .size = WindowSize{2424, 1080}});
    // No frames means that the routine ended, or the window closed, before the chat was measured.
    if (game.errors() > 0 || stopwatch.frames.empty()) throw std::runtime_error("the game reported errors");

    const double opening = std::ranges::max(stopwatch.frames);
    auto& view = list().object().need<ScrollView>();
    double longest = 0;
    constexpr int Steps = 1200;
    for (int i = 0; i <= Steps; i++) {
        // Moves from 1 down to 0, the end where older messages load, in 1,201 frames. The
        // scrolling call itself comes before the clock is read.
        view.scrollTo({0, 1 - float(i) / Steps});
        const double start = threadMs();
        playFrame();
        longest = std::max(longest, threadMs() - start);
    }
    std::printf(
        "a chat of %d messages: longest frame while it opens %.1f ms, logic of a frame while it scrolls %.1f ms\n",
        rows(), opening, longest);
    // The row count makes a chat that loaded only in part fail, however fast its frames were.
    return rows() > Messages && opening <= LongestOpening && longest <= LongestScrolling;
}
