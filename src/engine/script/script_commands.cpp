/*
 * Drives the game from text commands: it simulates input, waits, checks conditions, prints state
 * and sets up scenes, clock and settings. Commands read their operands from Arguments, starting at
 * index 1, and let the game advance by calling playFrame. Input commands play a frame after a
 * press, move or release, so that the game can react before the next change. Tapping and dragging
 * first wait until aimAt finds no problem with the object. Failures leave a command as a
 * ScriptError.
 */
#include "engine/script/script_commands.h"

#include <algorithm>
#include <cstdio>

#include "engine/assets/media.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/scene/setting.h"
#include "engine/script/condition.h"
#include "engine/script/script.h"
#include "engine/sprites/particles.h"
#include "engine/ui/scroll_view.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"

namespace engine {

namespace {

// Both limits add up ScriptFrame for each frame played. A script can replace the first with its
// own timeout, but not the second.
constexpr double UntilTimeout = 10, TapTimeout = 5;  // seconds

void wait(const Arguments& arguments) {
    const double length = arguments.number(1, "the seconds to wait");
    // Adding ScriptFrame many times gathers rounding errors. Without the small tolerance, a sum
    // that ends just below the length would cost one more frame. A length of zero or less plays
    // none.
    for (double t = 0; t < length - 1e-9; t += ScriptFrame) playFrame();
}

void until(const Arguments& arguments) {
    // `end` is the index of the first argument after the condition, which is where the optional
    // timeout stands.
    const auto [test, end] = parseCondition(arguments);
    const double timeout = arguments.number(end, "a timeout in seconds", UntilTimeout);
    arguments.allowAtMost(end + 1);
    for (double t = 0;; t += ScriptFrame) {
        // Testing before looking at the time means that a condition that already holds costs no
        // frame, a timeout of 0 still tests once, and the last frame played is tested too before
        // giving up.
        const ConditionResult result = test();
        if (result.met) return;
        if (t >= timeout) throw ScriptError("timed out after " + numberText(timeout) + " s: " + result.seen);
        playFrame();
    }
}

// Tests once and plays no frame, so it judges the state that the previous command left behind.
// Nothing may follow the condition, not even a timeout.
void expect(const Arguments& arguments) {
    const auto [test, end] = parseCondition(arguments);
    arguments.allowAtMost(end);
    if (const ConditionResult result = test(); !result.met) throw ScriptError(result.seen);
}

/// Scrolls to the object if it is out of its view, as a player would.
void bringIntoView(const Object& object) {
    auto* view = object.getInParents<ScrollView>();
    // waitUntilTappable calls this before each frame it waits, so a view that still moves is left
    // alone and its scroll can finish.
    if (view && view->interactable && !view->moving()) view->reveal(object);
}

/// Waits until a tap would reach the object, and returns where to tap.
Vec2 waitUntilTappable(const std::string& path) {
    // Both loops share this time: an object that takes 2 s to appear has 3 s left to become
    // tappable.
    double waited = 0;
    for (; !scriptObjectIfPresent(path) && waited < TapTimeout; waited += ScriptFrame) playFrame();  // not built yet
    // The frames played below may destroy the object, which the Ref reveals. The path is not
    // looked up again, so a new object under the same path doesn't take its place.
    const Ref<Object> target = &scriptObject(path);
    for (;; waited += ScriptFrame) {
        if (!target) throw ScriptError("'" + path + "' was destroyed before it could be tapped");
        const Aim aim = aimAt(*target);
        if (aim.problem.empty()) return aim.point;
        if (waited >= TapTimeout) throw ScriptError("'" + target->path() + "' can't be tapped: " + aim.problem);
        bringIntoView(*target);
        playFrame();
    }
}

void tapAt(Vec2 point) {
    // The game needs a frame with the finger down, or press and release would arrive together. The
    // second frame lets it handle the release before the next command runs.
    state<Input>().press(0, point);
    playFrame();
    state<Input>().release(0);
    playFrame();
}

void tap(const Arguments& arguments) {
    const std::string& path = arguments.at(1, "an object");
    Vec2 point = waitUntilTappable(path);
    tapAt(point);
    // A reward has begun to fly while the finger was down. A player taps again.
    if (std::ranges::any_of(state<Input>().touches(), &Touch::refused)) tapAt(point = waitUntilTappable(path));
    if (arguments.all.size() == 2) return;
    arguments.allowAtMost(3);
    if (arguments.all[2] != "twice") throw ScriptError("'" + arguments.all[2] + "' is not the word 'twice'");
    // Follows at once at the last point used, without waiting or aiming again, so it lands there
    // even if the first tap has moved the object.
    tapAt(point);
}

void tapAtRandom(const Arguments& arguments) {
    // A generator of its own leaves the game's random numbers as they would be without the taps.
    Random random(uint64_t(arguments.number(2, "a seed", 1)));
    for (int left = int(arguments.number(1, "the number of taps")); left > 0; left--) {
        // Points are measured from the middle of the view: a size of 10 by 6 gives x from -5 to 5
        // and y from -3 to 3. The braces fix the order of the draws, x before y, so a seed always
        // yields the same sequence.
        const Vec2 half = state<View>().size * .5f;
        tapAt(viewTransform()({random.range(-half.x, half.x), random.range(-half.y, half.y)}));
    }
}

// Holds the finger down while it moves in 12 equal steps, one per frame, so that the game sees a
// path and not a jump.
void drag(const Arguments& arguments) {
    constexpr int Frames = 12;
    const Vec2 from = waitUntilTappable(arguments.at(1, "an object"));
    // Only the start has to be tappable. A target object is aimed at whatever problem aimAt
    // reports, and its place is taken before the press, so the drag doesn't follow it if it moves.
    const Vec2 to = arguments.at(2, "a target") == "by"
                        ? from + Vec2{float(arguments.number(3, "x")), float(arguments.number(4, "y"))} / PixelsPerUnit
                        : aimAt(scriptObject(arguments.all[2])).point;
    auto& input = state<Input>();
    input.press(0, from);
    // Counting from 1 makes the last step 12 / 12, which is the target itself.
    for (int i = 1; i <= Frames; i++) {
        playFrame();
        input.move(0, lerp(from, to, float(i) / Frames));
    }
    // Shows the game the final position while the finger is still down. Without it, the last move
    // and the release would fall into the same frame.
    playFrame();
    input.release(0);
    playFrame();
}

// Unlike a tap, this neither waits for the object nor checks whether something covers it. The
// wheel turns at the centre of the object's box, converted to world coordinates.
void turnWheel(const Arguments& arguments) {
    const Object& object = scriptObject(arguments.at(1, "an object"));
    state<Input>().wheel(object.world()(object.box().centre()), {0, float(arguments.number(2, "the notches"))});
    playFrame();
}

// Goes depth first and indents by two spaces per level. The name appears in quotes only where it
// differs from the id.
void printTree(const Object& object, int depth = 0) {
    std::string line(size_t(depth) * 2, ' ');
    line += object.id() + (object.name == object.id() ? "" : " \"" + object.name + "\"") +
            (object.active() ? "" : " (off)");
    for (const auto& component : object.components())
        line += " " + component->type().name + (component->enabled() ? "" : "(off)");
    std::printf("%s\n", line.c_str());
    for (const Object* child : object.children()) printTree(*child, depth + 1);
}

void printParticles(const Arguments&) {
    auto found = world().scene().allInChildren<Particles>(true);
    for (Particles* kept : world().kept().allInChildren<Particles>(true)) found.push_back(kept);
    size_t endless = 0;
    for (const Particles* emitter : found) {
        // Matches Particles::onLateUpdate, which ends the emitting by itself only when the
        // duration is above 0. Emitters that are found but inactive count in the total, not as
        // endless.
        const bool isEndless = emitter->playing && emitter->rate > 0 && emitter->duration == 0;
        if (!isEndless || !emitter->object().activeInTree()) continue;
        std::printf("%s: %d particles\n", emitter->object().path().c_str(), emitter->flying());
        endless++;
    }
    std::printf("%zu emitters, %zu of them run endlessly\n", found.size(), endless);
}

void addInputCommands(ScriptCommands& commands) {
    commands.add("tap OBJECT [twice]", "Taps the object, after waiting up to 5 s until a tap would reach it.", tap);
    commands.add("taps COUNT [SEED]", "Taps at random points of the screen.", tapAtRandom);
    commands.add("drag OBJECT TARGET|by [X Y]", "Drags to another object, or by reference pixels.", drag);
    commands.add("wheel OBJECT NOTCHES", "Turns the mouse wheel over the object; negative is down.", turnWheel);
    commands.add("key NAME", "Presses a key, such as back.", [](const Arguments& arguments) {
        state<Input>().key(arguments.at(1, "a key"));
        playFrame();
    });
    commands.add("type TEXT", "Types a text.", [](const Arguments& arguments) {
        state<Input>().type(arguments.at(1, "a text"));
        playFrame();
    });
}

void addCheckCommands(ScriptCommands& commands) {
    commands.add("wait SECONDS", "Lets real time pass.", wait);
    // With a count of 2 and the lines a and b, this runs a, b, a, b. Lines go through
    // ScriptCommands::run, so one of them may itself be a repeat.
    commands.add("repeat COUNT LINE...", "Runs these lines, each of them in quotes, this many times.",
                 [](const Arguments& arguments) {
                     for (int left = int(arguments.number(1, "a count")); left > 0; left--)
                         for (size_t line = 2; line < arguments.all.size(); line++)
                             state<ScriptCommands>().run(arguments.all[line]);
                 });
    commands.add("until CONDITION... [SECONDS]", "Waits until the condition holds, at most 10 s by default.", until);
    commands.add("expect CONDITION...", "Fails unless the condition holds now.", expect);
    commands.add("get VALUE", "Prints a value.", [](const Arguments& arguments) {
        std::printf("%s\n", scriptText(scriptValue(arguments.at(1, "a value"))).c_str());
    });
    commands.add("tree [OBJECT]", "Prints objects and their components.", [](const Arguments& arguments) {
        if (arguments.all.size() > 1) return printTree(scriptObject(arguments.all[1]));
        printTree(world().scene());
        printTree(world().kept());
    });
    commands.add("particles", "Counts the scene's particle emitters, and prints those that run endlessly.",
                 printParticles);
    commands.add("help", "Prints this list.",
                 [](const Arguments&) { std::printf("%s", state<ScriptCommands>().help().c_str()); });
    // Counts by the requested name, not by the file: a click that played the take click_2 counts
    // as click. Sounds keeps the newest 1000 records, which also limits this count.
    commands.addValue("played:SOUND", "How often the sound has been played.", [](const std::string& sound) {
        return int(std::ranges::count(sounds().played(), sound, &Sounds::Played::name));
    });
}

void addSetupCommands(ScriptCommands& commands) {
    commands.add("scene NAME", "Opens a scene at once.",
                 [](const Arguments& arguments) { state<Scenes>().open(arguments.at(1, "a scene")); });
    // A text that doesn't parse throws before the clock is touched.
    commands.add("date DATE", "Sets the clock, as in 2026-12-26T10:00.", [](const Arguments& arguments) {
        const auto date = Date::parse(arguments.at(1, "a date"));
        if (!date) throw ScriptError("'" + arguments.all[1] + "' is not a date like 2026-12-26T10:00");
        game().clock.utc = *date;
    });
    // Replaces only the game's generator. The points of `taps` depend on that command's own seed.
    commands.add("random SEED", "Seeds the game's random numbers.",
                 [](const Arguments& arguments) { game().random = Random(uint64_t(arguments.number(1, "a seed"))); });
    commands.add("setting NAME VALUE", "Overrides a setting for the rest of the script.",
                 [](const Arguments& arguments) {
                     AnySetting::named(arguments.at(1, "a setting")).setText(arguments.at(2, "a value"));
                 });
    // Printing through %s keeps a percent sign in the text from being read as a format.
    commands.add("settings", "Prints all settings.",
                 [](const Arguments&) { std::printf("%s", describeSettings().c_str()); });
    commands.addValue("setting:NAME", "The value of a setting.",
                      [](const std::string& name) { return AnySetting::named(name).text(); });
}

}  // namespace

void addEngineCommands(ScriptCommands& commands) {
    addInputCommands(commands);
    addCheckCommands(commands);
    addSetupCommands(commands);
}

}  // namespace engine
