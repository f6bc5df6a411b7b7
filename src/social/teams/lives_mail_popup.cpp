/*
 * Shows the waiting lives of LifeDocListener as rows, the oldest first, and lets the player take
 * them. UpdateLives() draws them anew from lives() on opening, on the listener's signal, when
 * users change and after a row has faded. `fading_` holds the times of taken lives, and while it
 * isn't empty the list itself is left as it is.
 */
#include "social/teams/lives_mail_popup.h"

#include <utility>
#include <vector>

#include "core/game_delegates.h"
#include "engine/base/date.h"
#include "engine/motion/tween.h"
#include "engine/platform/computer.h"
#include "engine/view/canvas.h"
#include "progression/lives/heart_refill_timer.h"
#include "records/documents/document_paths.h"
#include "social/data/all_users.h"
#include "social/data/directory.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/sent_time.h"
#include "social/data/user_manager.h"
#include "social/name_in_sentence.h"
#include "ui/language/formats.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(LivesData)
DEFINE_COMPONENT(LifeSendGetManager)

namespace {

constexpr float FadeSeconds = .4f, SecondsUntilNext = .1f;

}  // namespace

void LivesData::SetMailNew(int64_t msgTime, const LifeDocListener::Life& life) {
    Player giver = AllUsers::GetUserDetail(life.userId);
    // A giver who isn't loaded yet gets a record made from the ID and name in the mail, until the
    // users are loaded and the row is drawn again.
    if (!giver)
        giver = UserManager::recordOf(
            {FirebaseDocumentPaths::GetLBUserData(life.userId), Data::Map{{"DisplayName", life.userName}}, 0});
    avatar->SetData(giver);
    userNameText->text = GetLocalizedString("{0} has sent you a life!", nameInSentence(giver->DisplayName));
    DateTimeText->text = shownDate(inLocalTime(Date::fromUnix(sentTime(life.userId, msgTime))));
    // accept() fades a row to 0, and the same row may be filled with another life afterwards.
    object().need<Group>().alpha = 1;
}

void LifeSendGetManager::onCreated() {
    const auto redraw = [this] {
        if (isOpen()) UpdateLives();
    };
    state<LifeDocListener>().changed.listen(*this, redraw);
    GameDelegates::onUpdateLeaderBoardUsers().listen(*this, redraw);
}

void LifeSendGetManager::onOpening() {
    // Fades left over from an earlier showing would keep UpdateLives() from filling the list.
    // Their `done` then finds nothing to erase and does nothing.
    fading_.clear();
    state<LifeDocListener>().ListenLivesMails();
    UpdateLives();
    list->scrollTo(list->count() - 1);  // the latest

    std::vector<std::string> givers;
    for (const auto& [time, life] : state<LifeDocListener>().lives()) givers.push_back(life.userId);
    run(*this, [this, givers]() -> Routine {
        co_await LoadTeamUsersFromFirebase::LoadUsersData(givers);
        UpdateLives();
    });
}

void LifeSendGetManager::onUpdate(float) {
    livesText->text =
        std::to_string(HeartRefillTimer::GetLife()) + "/" + std::to_string(HeartRefillTimer::maxLifeCanHold());
}

void LifeSendGetManager::UpdateLives() {
    const auto waiting = state<LifeDocListener>().lives();
    std::vector<std::pair<int64_t, LifeDocListener::Life>> lives(waiting.begin(), waiting.end());
    sortBestFirst(lives, [](const auto& each) { return -sentTime(each.second.userId, each.first); });
    TotalMailText->text = std::to_string(lives.size());
    TotalMailText->object().parent()->setActive(!lives.empty());
    picture->picture = lives.empty() ? "icon_letter#empty" : "icon_letter#lives";
    if (!fading_.empty()) return;
    list->show(int(lives.size()), [this, lives](Object& row, int index) {
        const auto& [time, life] = lives[size_t(index)];
        auto& cell = row.need<LivesData>();
        cell.SetMailNew(time, life);
        cell.accepted = [this, &row, sent = time] { accept(row, sent); };
    });
    EmptyMailText->showBelow(*list);
    EmptyMailText->say(lives.empty()
                           ? translatable("There is no life for you at the moment. Ask your playmates or your "
                                          "team for one!")
                           : translatable("Ask your playmates or your team for a life!"));
}

void LifeSendGetManager::accept(Object& row, int64_t time) {
    // The time is noted before the life is accepted, because accepting raises `changed`, and the
    // redraw would take the row away before it has faded. A second tap on the same row ends here.
    if (!fading_.insert(time).second) return;
    const auto done = [this, time] {
        // When two rows fade, the first to end finds the other still noted, so the list is rebuilt
        // only after the last.
        if (fading_.erase(time)) UpdateLives();
    };
    if (!state<LifeDocListener>().accept(time)) return done();
    Sequence(*this).append(fadeTo(row.need<Group>(), 0, FadeSeconds)).wait(SecondsUntilNext).call(done).realTime();
}

}  // namespace vantorel
