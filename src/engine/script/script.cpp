/*
 * Plays a script line by line and stops at the first failure. Script::run() and the runner's
 * commands share one Run: the commands change the size, the expected errors or the end in it, and
 * the loop reads them after each line. Game time moves when a command steps the game, which
 * playFrame() does after the thread pool has finished.
 */
#include "engine/script/script.h"

#include <cstdio>
#include <filesystem>
#include <optional>
#include <sstream>
#include <utility>

#include "engine/assets/media.h"
#include "engine/base/thread_pool.h"
#include "engine/draw/screen.h"
#include "engine/scene/game.h"
#include "engine/script/script_commands.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"

namespace engine {

namespace {

/// What the runner's commands share with Script::run(). Each run starts with a new one.
struct Run {
    int width = 0, height = 0;
    std::unique_ptr<Screen> screen;  // created by the first screenshot
    bool skipsScreenshots = false;
    int expectedErrors = 0;
    bool acceptsAnyErrors = false;
    // Empty while the script goes on. A command that sets it ends the loop after its own line.
    std::optional<Script::End> end;
};

void saveScreenshot(const Arguments& arguments) {
    // The file is read before the check for skipping, so a `shot` without one fails either way.
    const std::string& file = arguments.at(1, "a file");
    Run& run = state<Run>();
    if (run.skipsScreenshots) return;
    if (!run.screen)
        run.screen =
            std::make_unique<Screen>(Screen::Kind::Offscreen, "", run.width, run.height, pictures().builtIn(), fonts());
    // The game may have been laid out for another size. A step of 0 seconds lets it react to the
    // new one without moving the clock.
    if (resizeView(run.screen->view())) game().step(0);
    const Camera* camera = mainCamera();
    run.screen->draw(camera ? camera->background : Camera().background, drawView);
    // A plain file name has no parent path, and then there is no folder to create.
    if (auto folder = std::filesystem::path(file).parent_path(); !folder.empty())
        std::filesystem::create_directories(folder);
    run.screen->save(file);
}

}  // namespace

void addRunnerCommands(ScriptCommands& commands) {
    commands.add("shot FILE", "Saves a screenshot.", saveScreenshot);
    commands.add("size WIDTH HEIGHT", "Resizes the window, in pixels.", [](const Arguments& arguments) {
        Run& run = state<Run>();
        run.width = int(arguments.number(1, "a width"));
        run.height = int(arguments.number(2, "a height"));
        // The next screenshot creates a new screen, which takes the new size.
        run.screen.reset();
        if (resizeView(Screen::viewOf({float(run.width), float(run.height)}))) game().step(0);
    });
    commands.add("notch LEFT RIGHT", "Takes these fractions of the window's width out of the safe area.",
                 [](const Arguments& arguments) {
                     // `notch 0.1 0.05` leaves the safe area from 0.1 to 0.95 of the width, at
                     // full height.
                     state<View>().safe = {{float(arguments.number(1, "a fraction")), 0},
                                           {1 - float(arguments.number(2, "a fraction")), 1}};
                 });
    commands.add("errors COUNT|any", "Expects exactly this many errors before the game ends or restarts.",
                 [](const Arguments& arguments) {
                     Run& run = state<Run>();
                     run.acceptsAnyErrors = arguments.at(1, "the number of errors") == "any";
                     if (!run.acceptsAnyErrors) run.expectedErrors = int(arguments.number(1, "the number of errors"));
                 });
    commands.add("restart", "Quits the game and starts it again with the same save.",
                 [](const Arguments&) { state<Run>().end = Script::End::Restart; });
    commands.add("kill", "Like restart, but the game gets no chance to shut down.", [](const Arguments&) {
        playFrame();  // the end of a frame saves what the previous line changed
        state<Run>().end = Script::End::Kill;
    });
}

bool hasUnexpectedError() {
    const Run& run = state<Run>();
    // Only too many errors count here. Too few can be known only at the end, where Script::run()
    // checks for them.
    return !run.acceptsAnyErrors && game().errors() > run.expectedErrors;
}

void playFrame(double seconds) {
    state<ThreadPool>().finish();
    game().step(seconds);
}

Script::Script(std::string name, const std::string& text, int width, int height)
    : name_(std::move(name)), width_(width), height_(height) {
    std::istringstream in(text);
    for (std::string line; std::getline(in, line);) lines_.push_back(line);
}

void Script::applyLeadingSettings(int firstLine) const {
    for (auto line = size_t(firstLine) - 1; line < lines_.size(); line++) {
        if (Arguments(lines_[line]).text(0, "setting") != "setting") return;  // blank lines and comments pass
        try {
            state<ScriptCommands>().run(lines_[line]);
        } catch (const std::runtime_error&) {
            // Returning here also leaves the later settings unapplied, until run() reaches them.
            return;  // run() repeats the line and reports the error with its line number
        }
    }
}

Script::End Script::run(int firstLine) {
    Run& run = state<Run>();
    // Forgets the expected errors and the end of the run before, which would otherwise stop the
    // loop at once.
    run = {};
    run.width = width_, run.height = height_;
    run.skipsScreenshots = skipsScreenshots;
    // The screen uses the game's pictures and fonts, which may be destroyed before the Run is.
    const std::unique_ptr<Run, void (*)(Run*)> closeScreen(&run, [](Run* ended) { ended->screen.reset(); });

    for (line_ = firstLine; line_ <= int(lines_.size()) && !run.end; line_++) {
        try {
            // This must come before the line runs: an object that the line destroys is then known,
            // and a later `expect no` accepts its name.
            rememberObjects();
            state<ScriptCommands>().run(lines_[size_t(line_) - 1]);
        } catch (const std::exception& error) {
            return fail(error.what());
        }
        // Checked after every line, so that the message points to the line during which the error
        // appeared.
        if (hasUnexpectedError()) return fail("the game reported an error: " + game().lastError());
    }
    if (!run.acceptsAnyErrors && game().errors() < run.expectedErrors) {
        // The loop has already moved past the last line it ran; going back one makes the message
        // show that line.
        line_--;
        return fail("expected " + std::to_string(run.expectedErrors) + " errors, but the game reported " +
                    std::to_string(game().errors()));
    }
    return run.end.value_or(End::Done);
}

Script::End Script::fail(const std::string& reason) const {
    // Output printed so far is flushed first, so that it comes before the error when both streams
    // go to the same place.
    std::fflush(stdout);
    std::fprintf(stderr, "%s:%d: %s\n    %s\n", name_.c_str(), line_, line_ ? lines_[size_t(line_) - 1].c_str() : "",
                 reason.c_str());
    return End::Failed;
}

}  // namespace engine
