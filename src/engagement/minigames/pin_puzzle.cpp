// The pin puzzle as a mini-game: it turns taps into moves on a PinBoard, and lets the figure react. Only its template
// names the class, so it needs no header.
#include <algorithm>
#include <deque>
#include <memory>

#include "engagement/minigames/game_play_event_handler.h"
#include "engagement/minigames/minigame_panel_controller.h"
#include "engagement/minigames/pin_board_view.h"
#include "engine/scene/routine.h"
#include "ui/effects/camera_bound_setter.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

// Runs one board from the first tap to its end. onWake builds the board and registers this object,
// HandleGameStart draws the board and starts play. play takes one tap at a time from the queue,
// pulls the pin and lets settle repeat the steps until all is at rest or the game is decided.
// react picks the figure's animation by comparing the board with a copy from before the step.
class PinPuzzle : public Component, public IGamePlayEvent {
    COMPONENT(PinPuzzle, view, figure, treasure, room, aside)

    Ref<PinBoardView> view;
    Ref<Animator> figure, treasure;
    Vec2 room{1, 1};  // the part of the screen that the board may fill, beside the panel and below the rules
    Vec2 aside;       // how far the middle of the screen is from that of the room, as a part of the screen

    void HandleGameStart() override;
    void HandleGameWin() override;
    void HandleGameLose() override;
    void MinigameStopSoundsTemp() override;
    const MinigameInfoScriptable& GetEventWinReward() const override { return scene().minigameInfo; }

    void onWake() override;

private:
    SOUND_CLIPS(PinPull, PinFlow, PinSteam, PinLanding, Burn, ChestOpens)
    SOUND_CLIP_NAMED(Music, "tune_event")
    static constexpr float PullSeconds = .3f, FlowStepSeconds = .05f, WalkStepSeconds = .11f;
    static constexpr float WinSeconds = 2.2f, LossSeconds = 1.2f;
    // This is the margin for isFireNear, so fire frightens the figure from up to 4 cells off its
    // middle.
    static constexpr int ScaryDistance = 3;  // in cells

    static GamePlayEventHandler& scene() { return *GamePlayEventHandler::instance; }
    Routine play();
    Routine settle();
    void react(const PinBoard& before);

    std::unique_ptr<PinBoard> board_;
    std::deque<size_t> tapped_;  // a pin waits until what the last one set free has come to rest
    bool wasFalling_ = false;
};

DEFINE_COMPONENT(PinPuzzle)

void PinPuzzle::onWake() {
    if (!GamePlayEventHandler::instance) return;
    // The constructor throws for a malformed board, and then this object is not registered.
    board_ = std::make_unique<PinBoard>(scene().miniGameData.board);
    GamePlayEventHandler::thisEvent = this;
}

void PinPuzzle::HandleGameStart() {
    // The view keeps the board's address, so board_ must not be replaced while the view is
    // updated.
    view->show(*board_, [this](size_t pin) { tapped_.push_back(pin); });
    if (const auto& camera = CameraBoundSetter::Instance) {
        constexpr float Handles = 1.4f;  // how far the pins reach beyond the board, on both sides together
        const Vec2 board = Vec2{float(board_->width()), float(board_->height())} * PinBoardView::CellSize;
        const Vec2 size = board / PixelsPerUnit + Vec2{Handles, 0};
        Object& bounds = *camera->minAllowBounds;
        // Dividing by room enlarges the bounds until the board fills just its share: a size of 10
        // in a room of .5 gives 20.
        bounds.scale = size / room;
        // Half the height leads from the board's lower edge to its middle, and aside, scaled to
        // the bounds, leads on to the middle of the screen.
        bounds.setWorldPosition(object().worldPosition() + Vec2{0, size.y / 2} + bounds.scale * aside);
    }
    SoundManager::PlayTruckMusic(Music);
    play();
}

Routine PinPuzzle::play() {
    // Compared with itself the board shows no movement, so this sets the first pose, Idle or
    // Scared.
    react(*board_);
    while (board_->outcome() == PinOutcome::Playing) {
        // No step runs before the first pull, so until then the board stands as it was written.
        co_await until([this] { return !tapped_.empty(); });
        const size_t pin = tapped_.front();
        tapped_.pop_front();
        // A pin that was tapped twice while things moved is in the queue twice, and its second
        // pull returns false.
        if (!board_->pull(pin)) continue;
        view->slideOut(pin);
        SoundManager::PlayGameplayAudios(PinPull);
        MinigamePanelController::instace->offerRetry();
        co_await seconds(PullSeconds);
        co_await settle();
    }
    if (board_->outcome() == PinOutcome::Won)
        scene().HandleGameWin(*view->treasure);
    else
        scene().HandleGameLose();
    // What still moves at the end comes to rest here, without sounds or new poses.
    while (board_->step()) {
        view->refresh();
        co_await seconds(FlowStepSeconds);
    }
}

Routine PinPuzzle::settle() {
    bool flows = false;
    for (bool moves = true; moves && board_->outcome() == PinOutcome::Playing;) {
        // step changes the board in place, so the old cells have to be copied first.
        const PinBoard before = *board_;
        moves = board_->step();
        if (view->refresh()) SoundManager::PlayGameplayAudios(PinSteam);
        using Drop = PinBoard::Drop;
        // Only the cells are compared, so a flame that turns into steam is no flow. The flag
        // limits the sound to once for each pull.
        if (!flows && !std::ranges::equal(before.drops(), board_->drops(), {}, &Drop::cell, &Drop::cell)) {
            flows = true;
            SoundManager::PlayGameplayAudios(PinFlow);
        }
        // The last step, which moves nothing, gets here too: it ends a walk and lets a landing be
        // heard. The wait below depends on the animation chosen here.
        react(before);
        co_await seconds(figure->is("Walk") ? WalkStepSeconds : FlowStepSeconds);
    }
}

void PinPuzzle::react(const PinBoard& before) {
    const PinBoard::Cell was = before.figure(), now = board_->figure();
    // The treasure moves only by falling, so any change of its cell counts.
    const bool isFalling = now.y != was.y || board_->treasure() != before.treasure();
    if (wasFalling_ && !isFalling) SoundManager::PlayGameplayAudios(PinLanding);
    wasFalling_ = isFalling;

    view->figure->scale.x = board_->treasure().x < now.x ? -1 : 1;
    if (now.y != was.y)
        figure->play("Fall");
    else if (now.x != was.x)
        figure->play("Walk");
    else
        figure->play(board_->isFireNear(now, ScaryDistance) ? "Scared" : "Idle");
}

void PinPuzzle::HandleGameWin() {
    figure->play("Cheer");
    treasure->play("Open");
    SoundManager::PlayGameplayAudios(ChestOpens);
    // The delay leaves time for the cheer and the opening chest before the panel comes.
    after(*this, WinSeconds, [] { scene().OpenCloseWinPanel(); });
}

void PinPuzzle::HandleGameLose() {
    const PinOutcome outcome = board_->outcome();
    figure->play(outcome == PinOutcome::FigureBurnt ? "Burnt" : "Sad");
    if (outcome == PinOutcome::TreasureBurnt) treasure->play("Charred");
    // NoPinLeft is the loss without a fire, so it has no burning sound.
    if (outcome != PinOutcome::NoPinLeft) SoundManager::PlayGameplayAudios(Burn);
    after(*this, LossSeconds, [] { scene().ShowFailLogoAnimation(); });
}

void PinPuzzle::MinigameStopSoundsTemp() {
    // The music is not in this list and is not stopped here.
    for (const SoundClip& clip : {PinFlow, PinSteam, ChestOpens}) SoundManager::StopGameplayAudio(clip);
}

}  // namespace vantorel
