#include "kitchens/worktop.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "core/input_button.h"
#include "engine/scene/game.h"
#include "engine/view/camera.h"
#include "levelplay/stations/cook_timer_script.h"
#include "levelplay/stations/dustbin.h"
#include "levelplay/stations/item.h"

namespace vantorel {

DEFINE_COMPONENT(Worktop)

namespace {

// In world units, from the kitchen's upper edge. In a slightly taller window, what stands behind the first line stays,
// and what stands on the second follows the front edge.
constexpr float BackLine = 8.5f, FrontLine = 11.6f;
constexpr float CounterEdge = 7.06f;

/// A refused tap shakes a station, and a thrown dish flies. Both then put it back where it was before the window
/// changed, so it is corrected for as long.
constexpr double SettlingSeconds = .5;

/// Returns whether the running level has this dish or station.
bool isOpen(const Object& object) {
    const auto* item = object.get<UnlockerScript>();
    return !item || isUnlocked(item->FoodID);
}

}  // namespace

void Worktop::onStart() {
    surfaceTop_ = surface->position.y;
    collect(object());
    // rows_ then stays empty, and onLateUpdate spreads the things even in a tall window. So
    // wherever rows_ is set, there is a dustbin and at least one station.
    if (stations_.empty() || !dustbin_) return;
    std::vector<Station> stations;
    std::map<const Object*, int> dishes;
    // The order must stay that of stations_, because layOut() finds a station's corner by its
    // index.
    for (const Thing& thing : stations_) {
        const Object* dish = thing.parent == &object() ? thing.object.get() : thing.parent.get();
        const bool isInFront = std::ranges::find(front, thing.object) != front.end();
        stations.push_back({.box = thing.box,
                            .dish = dishes.try_emplace(dish, int(dishes.size())).first->second,
                            .isBack = front.empty() ? KitchenRows::isInBackRow(thing.box) : !isInFront,
                            .isMachine = thing.object->getInChildren<CookTimerScript>(true) != nullptr,
                            .isOpen = isOpen(*dish) && isOpen(*thing.object)});
    }
    rows_.emplace(std::move(stations), dustbin_->box);
}

void Worktop::collect(Object& dish) {
    const auto items = object().allInChildren<UnlockerScript>(true);
    for (Object* thing : dish.children()) {
        if (thing->box().size().x > object().box().size().x / 2) {
            collect(*thing);
            continue;
        }
        const auto inKitchen = [&](Vec2 point) { return object().world().inverse(thing->world()(point)); };
        const Box box{inKitchen(thing->box().min), inKitchen(thing->box().max)};
        // Measured from the kitchen's upper edge to the foot of the thing. With the edge at 5, a
        // foot at -3 is 8 deep and is skipped, while one at -4 is 9 deep and is kept.
        if (object().box().max.y - box.min.y < BackLine) continue;  // it isn't on the worktop
        const auto item = std::ranges::find(items, thing, [](const auto* script) { return script->StandIn.get(); });
        const bool isStandIn = item != items.end();
        const Thing found{.object = thing,
                          .parent = &dish,
                          .position = thing->position,
                          .scale = thing->scale,
                          .place = inKitchen({}),
                          .box = box,
                          .isShown = !isStandIn || !isUnlocked((*item)->FoodID)};
        // Only a direct child of the kitchen without any InputButton is decoration, so a dish's
        // children stay stations even if they can't be tapped.
        const bool isDecoration = &dish == &object() && !thing->getInChildren<InputButton>(true);
        if (thing->get<ThrowInDustbin>())
            dustbin_ = found;
        else if (isStandIn)
            standIns_.push_back(found);
        else
            (isDecoration ? decorations_ : stations_).push_back(found);
    }
}

void Worktop::onLateUpdate(float) {
    const LevelView view = levelView();
    // height_ starts at 0, so the first frame already counts as a change and the things get placed
    // at least once.
    if (std::abs(view.height - height_) > 1 / PixelsPerUnit) {
        height_ = view.height;
        settled_ = game().clock.realTime + SettlingSeconds;
    }
    if (game().clock.realTime > settled_) return;

    const float top = object().box().max.y, floor = top - view.height;
    surface->setActive(floor < object().box().min.y - 1 / PixelsPerUnit);
    sink(view.counterDrop);
    const bool isTall = view.isTall() && rows_;
    for (const Thing& thing : decorations_) thing.object->setActive(!isTall);
    for (const Thing& thing : standIns_) thing.object->setActive(thing.isShown);
    if (isTall)
        layOut(top - CounterEdge - view.counterDrop, floor);
    else
        spread(object().box().min.y - floor);
}

void Worktop::sink(float depth) {
    // The surface starts from its recorded height, while the counter, the posts and the street are
    // at 0 when nothing sinks.
    surface->position.y = surfaceTop_ - depth;
    counter->position.y = posts->position.y = -depth;
    street->position.y = -depth / 2;
}

void Worktop::spread(float extraDepth) {
    scale_ = 1;
    surface->size.y = surface->position.y - object().box().min.y + extraDepth;
    const auto spreadOut = [&](const Thing& thing) {
        const float foot = object().box().max.y - thing.box.min.y;
        // With a foot 10.05 deep, the share is (10.05 - 8.5) / 3.1 = 0.5, so 2 units of extra
        // depth move the thing down by 1. From 11.6 on it moves by the full depth. Without extra
        // depth everything returns to its designed place, which also undoes an earlier tall
        // layout.
        const float share = std::min((foot - BackLine) / (FrontLine - BackLine), 1.f);
        put(thing, thing.place - Vec2{0, extraDepth * share}, 1);
    };
    for (const auto* things : {&stations_, &standIns_, &decorations_}) std::ranges::for_each(*things, spreadOut);
    if (dustbin_) spreadOut(*dustbin_);
}

void Worktop::layOut(float counterEdge, float floor) {
    const KitchenRows::Layout layout = rows_->layOut(counterEdge, floor);
    surface->size.y = surface->position.y - layout.front;
    scale_ = layout.scale;
    const auto newPlace = [&](const Thing& thing, size_t station, const Box& box) {
        // Keeps the pivot's offset from the lower left corner of the box, scaled: a pivot 1 unit
        // right of the corner is 0.8 right of the new one at scale 0.8.
        return layout.corners[station] + (thing.place - box.min) * layout.scale;
    };
    for (size_t i = 0; i < stations_.size(); i++)
        put(stations_[i], newPlace(stations_[i], i, stations_[i].box), layout.scale);
    // The dustbin's corner comes after those of all the stations.
    put(*dustbin_, newPlace(*dustbin_, stations_.size(), dustbin_->box), layout.scale);
    if (!layout.showsAll) return decorate(layout);
    for (const Thing& standIn : standIns_) {
        const auto distance = [&](const Thing& station) {
            return (station.box.centre() - standIn.box.centre()).length();
        };
        const size_t nearest = size_t(std::ranges::min_element(stations_, {}, distance) - stations_.begin());
        put(standIn, newPlace(standIn, nearest, stations_[nearest].box), layout.scale);
    }
}

/// Puts the stand-ins of closed dishes beside the rows, because the dishes have no place yet.
void Worktop::decorate(const KitchenRows::Layout& layout) const {
    auto spare = layout.spare.begin();
    for (const Thing& standIn : standIns_) {
        if (!standIn.isShown) continue;
        standIn.object->setActive(spare != layout.spare.end());
        if (!standIn.object->active()) continue;
        const Vec2 foot{standIn.box.centre().x, standIn.box.min.y};
        // The spare place is for the middle of the foot. At scale 1.2, a pivot 0.5 above the foot
        // goes 0.6 above the spare place.
        put(standIn, *spare++ + (standIn.place - foot) * layout.scale, layout.scale);
    }
}

void Worktop::put(const Thing& thing, Vec2 place, float scale) const {
    // A thing that is gone or has moved to another parent is left alone, because its recorded
    // position no longer applies.
    if (!thing.object || thing.object->parent() != thing.parent) return;
    if (thing.parent == &object()) {
        thing.object->scale = thing.scale * scale;
        thing.object->position = thing.position + place - thing.place;
        return;
    }
    const Vec2 middle = thing.parent->localPosition();
    // The scale goes to the dish and so to all its stations, which is why one layout must use the
    // same scale for each of them.
    thing.parent->scale = {scale, scale};
    // Divides by the scale because the dish multiplies its children's positions. With the dish at
    // x 2, a station designed at 3 (local 1) and a new place of 6 at scale 2, the local x is 1 + 4
    // / 2 - 1 = 2, and 2 + 2 * 2 = 6.
    thing.object->position = thing.position + (place - middle) / scale - (thing.place - middle);
}

}  // namespace vantorel
