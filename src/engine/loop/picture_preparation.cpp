#include "engine/loop/picture_preparation.h"

#include <chrono>

#include "engine/assets/picture_name.h"
#include "engine/loading/scenes.h"
#include "engine/scene/frame_rate.h"
#include "engine/scene/game.h"
#include "engine/ui/text.h"
#include "engine/view/canvas.h"

namespace engine {

namespace {

/// Unlike Object::activeInTree(), also works in a scene that is still loading.
bool isSwitchedOn(const Object& object) {
    for (const Object* above = &object; above; above = above->parent())
        if (!above->active()) return false;
    return true;
}

}  // namespace

PicturePreparation::PicturePreparation(Screen& screen) : screen_(screen) {
    screen.useSubstitutes();
    auto& scenes = state<Scenes>();
    scenes.prepare.listen(*this, [this](Object& object) { waiting_.push_back(&object); });
    scenes.preparing = [self = Ref(this)] { return self && (!self->waiting_.empty() || self->screen_.preparing()); };
    scenes.loaded.listen(*this, [this](const std::string&) { screen_.beginScene(); });
    game().frameEnded.listen(*this, [this] { prepareSome(); });
}

void PicturePreparation::prepareSome() {
    if (state<Scenes>().loading() || state<Scenes>().preparing()) keepFullFrameRate();  // each frame does a part of it
    // A loading screen may stutter a little, so that it is over sooner.
    const std::chrono::milliseconds mostTime(state<Scenes>().loading() ? 16 : 6);
    const auto start = std::chrono::steady_clock::now();
    while (!waiting_.empty() && std::chrono::steady_clock::now() - start < mostTime) {
        if (const auto object = waiting_.front()) prepare(*object);
        waiting_.pop_front();
    }
}

/// Starts to rasterise the object's pictures at the size at which they will be shown, and draws its text.
void PicturePreparation::prepare(Object& object) {
    auto* canvas = object.get<Canvas>();
    if (canvas) canvas->fit();  // its children's sizes depend on its own
    const bool isShown = isSwitchedOn(object);
    for (const auto& component : object.components()) {
        const Field* field = component->fields().find("picture");
        if (!field || field->codec != &anyCodec<PictureName>) continue;
        const Picture* picture = static_cast<const PictureName*>(field->in(component.get()))->get();
        if (!picture) continue;
        Vec2 size = object.box().size() * pixelsPerUnit(object);
        screen_.prepare(*picture, size == Vec2{} ? picture->size : size, isShown);
    }
    // In a scene that is still loading, the texts aren't final.
    if (auto* text = object.activeInTree() ? object.get<Text>() : nullptr; text && !text->text.empty())
        screen_.prepare(text->block());
}

}  // namespace engine
