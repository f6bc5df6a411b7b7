// Measures the frames in which popups open, while a journey runs. tools/measure_speed plays the journeys.
#pragma once
#include <deque>
#include <filesystem>
#include <memory>
#include <set>
#include <string>

#include "engine/draw/screen.h"
#include "engine/loop/picture_preparation.h"
#include "playtest/gallery/popup_tracker.h"

namespace vantorel {

/// Appends a line to `report` for each popup that opens for the first time in this process: the longest frame, in ms of
/// the main thread's own time and in ms, the popup and the journey.
class FirstOpenings : public Mortal {
public:
    /// Create it after the Game and before the first scene.
    FirstOpenings(std::filesystem::path report, std::string journey, int width, int height);
    ~FirstOpenings() override;
    /// Call it when the game has started, so that a frame includes what other listeners do at its end.
    void start();

private:
    struct Time {
        double own = 0, wall = 0;
        static Time now();
        void extendTo(const Time&);
        Time operator-(const Time& other) const { return {own - other.own, wall - other.wall}; }
    };
    void endFrame();
    Time draw();
    void finishPopup();

    std::filesystem::path report_;
    std::string journey_;
    std::unique_ptr<Screen> screen_;
    std::unique_ptr<PicturePreparation> preparation_;
    PopupTracker popups_;
    std::set<std::string> seen_;
    std::string shownScene_;  // empty behind the loading screen
    std::string opening_;
    int framesLeft_ = 0, framesUntilSettled_ = 0;
    Time stepStart_, longest_;
    std::deque<Time> recent_;
};

}  // namespace vantorel
