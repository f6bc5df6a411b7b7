// A GameTest with a canvas, and helpers that build widgets and simulate touches.
#pragma once
#include "engine/input/input.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/view/canvas.h"
#include "support/game_test.h"

struct InterfaceTest : GameTest {
    // Made after the base class has built the game, whose scene it needs. Its order is 5, so
    // canvases that a test adds with the default 0 get a lower one.
    engine::Object& canvas = addCanvas("Canvas", 5);

    static engine::Object& addCanvas(const char* id, int order = 0) {
        engine::Object& made = engine::world().scene().add(id);
        made.add<engine::Canvas>().order = order;
        return made;
    }
    static engine::Object& add(engine::Object& parent, const char* id, engine::Vec2 position, engine::Vec2 size) {
        engine::Object& made = parent.add(id);
        made.position = position;
        made.size = size;
        return made;
    }
    static engine::Object& addVeil(engine::Object& parent, const char* id = "Veil") {
        engine::Object& veil = add(parent, id, {}, {2424, 1080});
        // It takes touches without reacting to them, so a test can see what happens to widgets
        // that it covers.
        veil.add<engine::Image>().touchable = true;
        return veil;
    }
    /// Adds a button that counts its clicks.
    static engine::Button& addButton(engine::Object& parent, const char* id, engine::Vec2 position, int& clicks) {
        auto& button = add(parent, id, position, {200, 124}).add<engine::Button>();
        // Holds a reference to `clicks`, so the counter must live as long as the button.
        button.click.add([&clicks] { clicks++; });
        return button;
    }

    // Positions are in reference pixels from the centre of the screen.
    void press(engine::Vec2 at) {
        // The input counts in units of 100 reference pixels: (250, -100) becomes (2.5, -1). The
        // frame that follows lets the game handle the touch before this returns.
        engine::state<engine::Input>().press(0, at / 100);
        game.step(1. / 60);
    }
    void move(engine::Vec2 at) {
        engine::state<engine::Input>().move(0, at / 100);
        game.step(1. / 60);
    }
    void release() {
        engine::state<engine::Input>().release(0);
        game.step(1. / 60);
    }
    // Takes two frames, so the game sees the finger down in one and up in the next.
    void tap(engine::Vec2 at) {
        press(at);
        release();
    }
};
