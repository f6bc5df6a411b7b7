/*
 * Shows the board of the quest at rest and plays the steps between. ShowPanel sets up the resting
 * board through RefreshUI, then CheckForAnimation asks the quest whether a jump, the prize or a
 * fall is due. A jump runs as a routine that ends by refreshing and checking again, so the last
 * win leads on to the prize. The figures are created once and reused, so resetAt undoes what an
 * earlier animation left behind. The running routines are held in playing_ and moves_, and stop
 * ends both before a new animation begins.
 */
#include "events/solo/lava_quest/frozen_quest_main_popup_ui.h"

#include <algorithm>
#include <array>

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "events/solo/lava_quest/frozen_quest_event.h"
#include "events/solo/lava_quest/frozen_quest_reports.h"
#include "events/solo/lava_quest/lava_quest_sounds.h"
#include "ui/language/localization.h"
#include "ui/popups/my_input_controller.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(FrozenQuestMainPopupUI)

namespace {

/// Where the players stand, from the middle of a stone's top. The last ones fall at the next step.
constexpr std::array<Vec2, 12> Places{{{0, -40},
                                       {-84, -34},
                                       {84, -34},
                                       {-126, -4},
                                       {-44, 2},
                                       {44, 2},
                                       {126, -4},
                                       {-86, 32},
                                       {86, 32},
                                       {0, 38},
                                       {-44, 44},
                                       {44, 44}}};
constexpr int numberOfPlayersToThrowOut = 3;

// Seconds
constexpr float FirstDelay = .34f, NextDelay = .13f, TakeOff = .16f, JumpTime = .52f, ThrowOutDelay = .25f;
constexpr float SinkTime = 2, GrowTime = .25f, LevelsCountTime = .5f, PlayersCountTime = 1.2f;
constexpr float JumpHeight = 1.7f, SinkDepth = 80;

}  // namespace

// An index into players_ is also an index into Places. The player's own figure is number 0 and has
// the lowest place, in front of the others.
void FrozenQuestMainPopupUI::onWake() {
    for (size_t i = 0; i < Places.size(); i++) {
        auto& player = create("events/solo/lava_quest/figure", *figures).need<FrozenQuestPlayerUI>();
        player.isSelf = i == 0;
        players_.emplace_back(&player);
    }
    // A step that is being played isn't cut off when the time ends, because playStep refreshes the
    // board and looks for a result afterwards. A hidden board stays hidden, as ShowPanel would
    // open it.
    lavaQuest().onFrozenQuestTimerFinished.listen(*this, [this] {
        if (object().activeInTree() && !playing_.running()) ShowPanel();
    });
}

// ---- a step without an animation

void FrozenQuestMainPopupUI::ShowPanel() {
    object().setActive(true);
    RefreshUI();
    CheckForAnimation();
}

// Of the 12 figures, numbers 0 to 8 go on and 9 to 11 fall. The crowd has this size at every step;
// only the counter tells how many players are really left.
int FrozenQuestMainPopupUI::survivors() const { return int(players_.size()) - numberOfPlayersToThrowOut; }

Vec2 FrozenQuestMainPopupUI::placeOf(size_t player, int stone) const {
    return stones.at(size_t(stone))->position + Places.at(player);
}

/// The free lava lies below the upper stones and above the lower ones.
Vec2 FrozenQuestMainPopupUI::lavaBeside(int stone, int place) const {
    constexpr std::array<Vec2, numberOfPlayersToThrowOut> Falls{{{-52, 0}, {46, -26}, {-6, 34}}};
    // With a stone at (0, 100), place 0 is at (-52, -96); with one at (0, -100), it is at (-52,
    // 58).
    const Vec2 middle = stones.at(size_t(stone))->position;
    return middle + Vec2{0, middle.y > 0 ? -196.f : 158.f} + Falls.at(size_t(place));
}

void FrozenQuestMainPopupUI::resetAt(int stone) {
    // The survivors keep their faces in the whole match, and at each stone others fall.
    const auto seed = uint64_t(lavaQuest().randomSeed());
    // Both start from the stored seed, so the same faces return when the board is opened again.
    // The survivors draw in the same order from the same start at every stone. The start for the
    // others depends on the stone: with a seed of 7 it is 100007 at stone 0 and 300007 at stone 2.
    Random survivingFaces(seed + 1), fallingFaces(seed + 100'000 * uint64_t(stone + 1));
    for (size_t i = 0; i < players_.size(); i++) {
        FrozenQuestPlayerUI& player = *players_[i];
        // No routine waits for the downward move in throwOut, so it can outlive a stopped one and
        // would drag the figure from its place.
        killTweens(player.object());
        player.object().setActive(true);
        player.object().position = placeOf(i, stone);
        player.object().scale = {1, 1};
        player.SetScale(1);
        player.PlayAnimation("Default");
        if (player.isSelf)
            player.showSelf();
        else
            player.SetRandomProfilePic(int(i) < survivors() ? survivingFaces : fallingFaces);
    }
    // A fall removes its splash only at its end, so a stopped one leaves it here.
    for (Object* splash : splashes->children()) destroy(*splash);
    for (size_t i = 0; i < stones.size(); i++) {
        const bool isGoal = i + 1 == stones.size();
        stones[i]->need("Rock").need<Image>().picture = isGoal            ? "lava_stone#goal"
                                                        : int(i) <= stone ? "lava_stone#reached"
                                                                          : "lava_stone#stone";
    }
    // A count that was stopped halfway leaves its label enlarged.
    for (const auto& label : {currentLevelsText, currentPlayersText}) {
        killTweens(label->object());
        label->object().scale = {1, 1};
    }
    drawNearestLast();
}

void FrozenQuestMainPopupUI::drawNearestLast() {
    std::vector<Object*> order = figures->children();
    // A higher y comes first and is covered by what follows; at the same y, the left one comes
    // first. The list is a copy, so the loop below can reorder the children while it runs.
    std::ranges::sort(order, {},
                      [](const Object* player) { return std::pair(-player->position.y, player->position.x); });
    for (Object* player : order) player->setIndex(-1);
}

void FrozenQuestMainPopupUI::showLevels(int levels) {
    currentLevelsText->text =
        std::to_string(levels) + "/" + std::to_string(FrozenQuestData::get().totalLevelStreakToCompleteForWin);
}

void FrozenQuestMainPopupUI::showPlayers(int left) {
    currentPlayersText->text =
        std::to_string(left) + "/" + std::to_string(FrozenQuestData::get().totalNumberOfPlayersThatCanJoin);
}

void FrozenQuestMainPopupUI::RefreshUI() {
    const FrozenQuestEvent& quest = lavaQuest();
    const int streak = quest.streak();
    showLevels(streak);
    showPlayers(quest.GetTotalPlayersLeft(streak));
    resetAt(streak);
    // They show up again when moveOn calls resetAt, as those who fall at the next step.
    for (size_t i = size_t(survivors()); i < players_.size(); i++) players_[i]->object().setActive(false);

    // The result is asked for before the streak, because a lost match can have won levels too.
    if (quest.isWon())
        mainMessageText->text = GetLocalizedString("Congratulations! You completed the challenge!");
    else if (quest.isLost())
        mainMessageText->text = GetLocalizedString("You Lost! Better luck next time!");
    else if (streak > 0)
        mainMessageText->text = GetLocalizedString("Congratulations! You advanced to the next step!");
    else
        mainMessageText->text = GetLocalizedString("Beat {0} levels to complete the challenge!",
                                                   FrozenQuestData::get().totalLevelStreakToCompleteForWin);
}

// ---- animations

void FrozenQuestMainPopupUI::CheckForAnimation() {
    FrozenQuestEvent& quest = lavaQuest();
    const int streak = quest.streak();
    // The quest is asked first, so this call is made even at a streak of 0. Only the last step is
    // played: if the streak went from 1 to 3 at once, the jump goes from stone 2 to 3.
    if (quest.CanPlayLevelProgressAnimation(true) && streak > 0)
        OnPlayerPlayerTraslateToNextCheckpointAnimation(streak - 1, streak);
    else if (quest.isWon())
        won.raise();
    else if (quest.isLost())
        OnPlayPlayerLoseEventAnimation(streak);
}

void FrozenQuestMainPopupUI::stop() {
    // The jumps in moves_ are routines of their own, and would go on if only the one that waits
    // for them were stopped.
    playing_.stop();
    for (Routine& move : moves_) move.stop();
    moves_.clear();
}

void FrozenQuestMainPopupUI::OnPlayerPlayerTraslateToNextCheckpointAnimation(int from, int to) {
    stop();
    playing_ = playStep(from, to);
}

void FrozenQuestMainPopupUI::OnPlayPlayerLoseEventAnimation(int currentReachedLevel) {
    stop();
    playing_ = loseAt(currentReachedLevel);
}

Routine FrozenQuestMainPopupUI::playStep(int from, int to) {
    co_await moveOn(from, to);
    RefreshUI();
    CheckForAnimation();
}

Routine FrozenQuestMainPopupUI::moveOn(int from, int to) {
    const InputLock lock;
    FrozenQuestEvent& quest = lavaQuest();
    const int before = quest.GetTotalPlayersLeft(from), after = quest.GetTotalPlayersLeft(to);
    showLevels(from);
    showPlayers(before);
    resetAt(from);
    // This comes before the first wait, so a step that is stopped later has still been reported.
    FrozenQuestReports::CollectTargetEvent(to);
    co_await realSeconds(1);

    float delay = 0;
    for (int i = 0; i < survivors(); i++) {
        // The player jumps after .13 seconds, the second figure after .47, and the rest follow .13
        // apart, up to 1.38 for the ninth.
        delay += i == 1 ? FirstDelay : NextDelay;
        moves_.push_back(jump(*players_[size_t(i)], placeOf(size_t(i), to), delay, i == 0));
    }
    // The jumps are already running side by side, so this takes only as long as the last one to
    // land.
    for (size_t i = 0; i < moves_.size(); i++) co_await moves_[i];
    co_await realSeconds(ThrowOutDelay);

    moves_.clear();
    // The delays are 0, .13 and .39 seconds, so the gaps grow.
    for (int i = 0; i < numberOfPlayersToThrowOut; i++)
        moves_.push_back(
            throwOut(*players_[size_t(survivors() + i)], lavaBeside(to, i), NextDelay * float(i * (i + 1)) / 2, true));
    for (size_t i = 0; i < moves_.size(); i++) co_await moves_[i];
    co_await realSeconds(.2);

    // The number of levels changes once, halfway through, while the number of players runs down:
    // from 100 to 80, a quarter of the way shows 95.
    co_await count(*currentLevelsText, LevelsCountTime, *levelsSparks, [this, to](float part) {
        if (part >= .5f) showLevels(to);
    });
    co_await count(*currentPlayersText, PlayersCountTime, *playersSparks,
                   [this, before, after](float part) { showPlayers(int(lerp(float(before), float(after), part))); });
    co_await realSeconds(1);
}

Routine FrozenQuestMainPopupUI::loseAt(int stone) {
    const InputLock lock;
    co_await realSeconds(1);
    // On the last stone there is no next one, so the fall is then beside that stone itself.
    co_await throwOut(*players_.front(), lavaBeside(std::min(stone + 1, int(stones.size()) - 1), 0), 0, false);
    co_await realSeconds(.2);
}

/// Enlarges a counter while it changes. `show` gets a part from 0 to 1.
Routine FrozenQuestMainPopupUI::count(Text& text, float seconds, Particles& sparks, std::function<void(float)> show) {
    Object& label = text.object();
    co_await scaleTo(label, 1.4f, GrowTime).ease(Ease::OutBack).realTime();
    co_await change(*this, 0, 1, seconds, std::move(show)).ease(Ease::Linear).realTime();
    co_await scaleTo(label, 1.1f, GrowTime).realTime();
    sparks.emit(sparks.burst);
    co_await scaleTo(label, 1, GrowTime).realTime();
}

/// Lets a player jump to a place on the board. The figure in the air is drawn over all others.
Routine FrozenQuestMainPopupUI::jump(FrozenQuestPlayerUI& player, Vec2 to, float delay, bool isHeard) {
    Object& figure = player.object();
    co_await realSeconds(delay);
    player.SetScale(to.x < figure.position.x ? 1 : -1);
    player.PlayAnimation("Jump");
    co_await realSeconds(TakeOff);
    figure.setIndex(-1);
    if (isHeard) SoundManager::PlayGameplayAudios(LavaQuestSounds::lavaQuestWhoosh);
    // The places are relative to the parent of the figures, but the jump needs a world position.
    co_await jumpTo(figure, figures->world()(to), JumpHeight, JumpTime).ease(Ease::Linear).realTime();
    drawNearestLast();
    if (isHeard && player.isSelf) SoundManager::PlayGameplayAudios(LavaQuestSounds::lavaQuestMoveFrame);
}

Routine FrozenQuestMainPopupUI::throwOut(FrozenQuestPlayerUI& player, Vec2 to, float delay, bool isHeard) {
    co_await jump(player, to, delay, isHeard);
    Object& figure = player.object();
    player.PlayAnimation("Sink");
    Object& splash = create("events/solo/lava_quest/splash", *splashes);
    splash.position = to;
    if (isHeard) SoundManager::PlayGameplayAudios(LavaQuestSounds::lavaQuestFallInPit);
    // Moving down and flattening take the same time, so waiting for the second covers both.
    moveToY(figure, to.y - SinkDepth, SinkTime).ease(Ease::InQuad).realTime();
    co_await scaleTo(figure, {1, 0}, SinkTime).ease(Ease::InQuad).realTime();
    figure.setActive(false);
    destroy(splash);
}

}  // namespace vantorel
