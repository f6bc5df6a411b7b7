/*
 * Measures how long the slowest frame takes when a popup opens for the first time, while a journey
 * plays the game without a window. At the end of each frame it times the step, follows changes of
 * the scene and of the top popup, and draws offscreen when needed. One popup is measured at a
 * time, and finishPopup() appends its result to the report and makes room for the next.
 */
#include "playtest/gallery/first_openings.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <thread>
#include <utility>

#include "engine/assets/media.h"
#include "engine/base/thread_pool.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {
namespace {

constexpr int FramesAfterOpening = 60;
constexpr size_t FramesBeforeOpening = 2;  // it may have been built a little earlier
constexpr int FramesAfterJump = 120;       // a script can open a scene without the loading screen that prepares it
constexpr int FramesBetweenDraws = 20;     // while no popup opens; this keeps the caches as warm as in a window

}  // namespace

// Both times are in milliseconds: the processor time of this thread, and the time that passed.
// Only differences between two of them mean anything.
FirstOpenings::Time FirstOpenings::Time::now() {
    timespec own{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &own);
    const auto wall = std::chrono::steady_clock::now().time_since_epoch();
    return {double(own.tv_sec) * 1e3 + double(own.tv_nsec) * 1e-6,
            std::chrono::duration<double, std::milli>(wall).count()};
}

// The maxima are taken separately, so the two may come from different frames.
void FirstOpenings::Time::extendTo(const Time& other) {
    own = std::max(own, other.own);
    wall = std::max(wall, other.wall);
}

FirstOpenings::FirstOpenings(std::filesystem::path report, std::string journey, int width, int height)
    : report_(std::move(report)), journey_(std::move(journey)) {
    screen_ = std::make_unique<Screen>(Screen::Kind::Offscreen, "", width, height, pictures().builtIn(), fonts());
    // Uses the screen, which must therefore exist first.
    preparation_ = std::make_unique<PicturePreparation>(*screen_);
}

// Reports a popup whose frames were still being counted.
FirstOpenings::~FirstOpenings() { finishPopup(); }

void FirstOpenings::start() {
    resizeView(screen_->view());
    game().frameEnded.listen(*this, [this] { endFrame(); });
}

void FirstOpenings::endFrame() {
    // Until a start has been recorded there is nothing to subtract, so the frame counts as zero.
    Time frame = stepStart_.wall > 0 ? Time::now() - stepStart_ : Time{};
    const std::string screen = Sceneloader::isScreenShown() ? "" : state<Scenes>().name();
    if (const std::string before = std::exchange(shownScene_, screen); before != screen) {
        // An empty name stands for the loading screen. A scene that follows it can be measured at
        // once, but one that replaces another directly has to settle first.
        framesUntilSettled_ = before.empty() ? 0 : FramesAfterJump;
        finishPopup();
        recent_.clear();
        frame = {};
        if (!screen.empty()) draw();
    }
    const PopupTracker::Popup* top = screen.empty() ? nullptr : popups_.top();
    if (!top || top->name != opening_) finishPopup();  // the journey has closed it, and goes on
    // While the scene settles, a popup on top holds the counter at 1 or more. It isn't entered in
    // seen_ either, so a later opening can still be measured.
    if (framesUntilSettled_ > 0)
        framesUntilSettled_ =
            std::max(framesUntilSettled_ - 1, top ? 1 : 0);  // a popup that opened meanwhile never counts
    else if (top && top->name != opening_ && seen_.insert(top->name).second) {
        opening_ = top->name;
        framesLeft_ = FramesAfterOpening;
        longest_ = {};
        // Includes the frames just before the opening, in which the popup may already have cost
        // time.
        for (const Time& before : recent_) longest_.extendTo(before);
    }
    // A measured popup is drawn in every frame, otherwise only each twentieth frame is.
    if (framesLeft_ > 0 || gameClock().frame % FramesBetweenDraws == 0) {
        const Time drawing = draw();
        frame = {frame.own + drawing.own, frame.wall + drawing.wall};
    }
    if (framesLeft_ > 0) {
        longest_.extendTo(frame);
        // The frame in which the popup was noticed is already the first of the sixty.
        if (--framesLeft_ == 0) finishPopup();
    }
    recent_.push_back(frame);
    if (recent_.size() > FramesBeforeOpening) recent_.pop_front();
    // An opening popup waits until it is prepared. These frames don't count for the journey, or it would depend on the
    // machine.
    while (state<Scenes>().isPreparing()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        // Taken after the sleep, so that only the preparation and the drawing count for the popup.
        const Time start = Time::now();
        preparation_->prepareSome();
        draw();
        if (framesLeft_ > 0) longest_.extendTo(Time::now() - start);
    }
    // The start of the next step is taken when the posted task runs, not here. The reference skips
    // it if this object is gone by then.
    state<ThreadPool>().post([this, self = Ref(this)] {
        if (self) stepStart_ = Time::now();
    });
}

FirstOpenings::Time FirstOpenings::draw() {
    const Time start = Time::now();
    const Camera* camera = mainCamera();
    screen_->draw(camera ? camera->background : Camera().background, drawView);
    return Time::now() - start;
}

void FirstOpenings::finishPopup() {
    if (opening_.empty()) return;
    char line[400];
    std::snprintf(line, sizeof line, "%6.1f %6.1f  %-40s %s\n", longest_.own, longest_.wall, opening_.c_str(),
                  journey_.c_str());
    // Appended and flushed at once, so earlier results remain if the journey breaks off.
    std::ofstream(report_, std::ios::app) << line << std::flush;
    // An empty name marks that nothing is being measured, which makes repeated calls harmless.
    opening_.clear();
    framesLeft_ = 0;
}

}  // namespace vantorel
