// Visits the map, levels and popups without waiting for the clock, and counts what then exists:
//
//     Tour tour(Screen::Kind::Offscreen, 606, 270);
//     tour.visitLevel(1);
//     tour.visitMap();
//     tour.visitPopups({"Settings"});
//     EXPECT_EQ(tour.count().objects, before.objects);
#pragma once
#include <algorithm>
#include <set>
#include <stdexcept>
#include <string>

#include "app/app.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "engine/assets/media.h"
#include "engine/draw/screen.h"
#include "engine/loading/scenes.h"
#include "engine/loop/picture_preparation.h"
#include "engine/scene/lazy_object.h"
#include "engine/scene/routine_scheduler.h"
#include "engine/script/script.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"
#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_purchase_ui_panel.h"
#include "events/solo/build_up/buildup_event_upgrade_popup.h"
#include "progression/start/level_start.h"
#include "social/data/current_user.h"
#include "social/friends/profile_popup.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/pop_open_close_anim.h"

// Drives the running app through its scenes and popups in fixed steps of game time, and draws each
// frame to a screen of its own. The visits get their frames from play(), which gives loading and
// animations the time they need, so that count() can then be compared with an earlier count. The
// app must be up before the first visit, since visitMap() uses the existing Sceneloader.
class Tour {
public:
    struct Count {
        int objects = 0, components = 0, routines = 0;
        size_t pictureBytes = 0;
    };

    Tour(engine::Screen::Kind kind, int width, int height)
        : screen_(kind, "tour", width, height, engine::pictures().builtIn(), engine::fonts()) {
        engine::resizeView(screen_.view());
    }

    void play(double seconds) {
        constexpr double Frame = 1. / 20;
        // Runs whole frames and so rounds up: .05 gives one frame, .06 gives two.
        for (double left = seconds; left > 0; left -= Frame) {
            engine::playFrame(Frame);
            const engine::Camera* camera = engine::mainCamera();
            // A frame may come when there is no main camera. It then gets the background of a
            // default Camera.
            screen_.draw(camera ? camera->background : engine::Camera().background, engine::drawView);
        }
    }

    void visitMap() {
        using vantorel::Sceneloader;
        Sceneloader& loader = *Sceneloader::instance;
        // Only the target changes; the current scene is passed back as it is.
        loader.SetCurrentAndTargetScenes(loader.CurrentScene, Sceneloader::LevelScene);
        loader.LoadLevelScene();
        finishLoading();
    }

    void visitLevel(int level) {
        // Stored anew for each level, so that earlier visits don't affect what PlayLevel() finds
        // there.
        vantorel::MyDB::SETDATA(vantorel::DBKeys::LifeStorage, 5);
        if (!vantorel::PlayLevel({.ThiscurrentLevel = level, .SubLevel = 1}))
            throw std::runtime_error("no level starts");
        finishLoading();
        play(1);
    }

    /// Opens the popups with these ids one after another, or all that the scene has.
    void visitPopups(const std::set<std::string>& ids = {}) {
        for (engine::LazyObject* lazy : engine::findAll<engine::LazyObject>(true)) {
            // TeamDetail is skipped even when ids names it. An id that matches no popup is ignored
            // without an error.
            if (!isPopup(*lazy) || lazy->object().id() == "TeamDetail" ||  // which needs a loaded team
                (!ids.empty() && !ids.contains(lazy->object().id())))
                continue;
            // The Ref turns empty if the LazyObject is destroyed while it builds, which the raw
            // pointer wouldn't show.
            const engine::Ref<engine::LazyObject> declared = lazy;
            lazy->build();
            if (!declared) continue;
            const engine::Ref<vantorel::PopOpenCloseAnim> popup = declared->object().get<vantorel::PopOpenCloseAnim>();
            open(*popup);
            play(.8);
            // The popup may have gone away by itself during the .8 seconds, so the Ref is checked
            // before it is used again.
            if (popup) popup->ClosePanel();
            play(.5);
        }
    }

    Count count() const {
        Count all{.routines = engine::state<engine::RoutineScheduler>().count(),
                  .pictureBytes = screen_.pictureBytes()};
        add(engine::world().scene(), all);
        // Kept objects are not reached from the scene, so they need a walk of their own.
        add(engine::world().kept(), all);
        return all;
    }

private:
    static bool isPopup(const engine::LazyObject& lazy) {
        // Looks at the declared types, so a popup is recognised before it is built. The loop
        // climbs from each type to its bases: a subclass stops at PopOpenCloseAnim, and other
        // types end at null, which counts as no.
        return std::ranges::any_of(lazy.types(), [](const engine::ComponentType* type) {
            while (type && type != &vantorel::PopOpenCloseAnim::componentType()) type = type->base;
            return type;
        });
    }
    static void open(vantorel::PopOpenCloseAnim& popup) {  // some show what their opener chooses
        using namespace vantorel;
        // A popup that needs an argument to open must have its branch before the last else, which
        // calls the plain OpenPanel().
        if (auto* profile = dynamic_cast<NewAboutProfilePopup*>(&popup))
            profile->OpenPopup(CurrentUser::User());
        else if (auto* sale = dynamic_cast<SeasonPassPurchaseUIPanel*>(&popup))
            sale->show(engine::state<SeasonPassControllerHandler>().GetDefaultController());
        else if (auto* area = dynamic_cast<BuildupEventUpgradePopup*>(&popup))
            area->OpenPanel(1);
        else
            popup.OpenPanel();
    }
    static void add(const engine::Object& top, Count& all) {
        // Counts the object itself and then all below it: one with two childless children adds 3.
        all.objects++;
        all.components += int(top.components().size());
        for (const engine::Object* inner : top.children()) add(*inner, all);
    }
    void finishLoading() {
        // Gives the loading screen time to appear. Without this, the loop could find no screen yet
        // and end before the loading has begun.
        play(1);
        while (vantorel::Sceneloader::isScreenShown()) play(.05);
        play(1);
    }

    engine::Screen screen_;
    // Built from screen_, so it must stay declared after it. It is then also destroyed first.
    engine::PicturePreparation preparation_{screen_};
};
