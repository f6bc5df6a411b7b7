/*
 * Walks the object tree and hands each level a copy of the drawing context, so that changes reach
 * descendants but not siblings. drawTree skips what can't show, adds the object's own transform
 * and calls drawObject, which runs the components and recurses into the children. The same walk
 * serves hit tests: when touches is set, addHitArea records areas there.
 */
#include "engine/view/draw_tree.h"

#include <algorithm>
#include <utility>

#include "engine/base/guard.h"
#include "engine/scene/game.h"
#include "engine/view/canvas.h"
#include "engine/view/touch_search.h"

namespace engine {

namespace {
struct LayerNames {
    std::vector<std::string> all{"World", "Default", "supreme"};  // sprites begin in the first, canvases in "Default"
};

void call(Component& component, void (Component::*method)(Drawing&), Drawing& drawing) {
    if (component.running() && component.type().draws)
        guard(component.type().name, [&] { (component.*method)(drawing); });
}

// All surround calls come before the first draw, so a group or canvas affects the whole object
// wherever it stands in the component list.
void drawObject(const Object& object, Drawing& drawing) {
    const auto& components = object.components();
    for (const auto& component : components) call(*component, &Component::surround, drawing);
    for (const auto& component : components) call(*component, &Component::draw, drawing);

    if (object.childCount() > 0) {
        Drawing forChildren = drawing;
        // The exchange applies the shift once and clears it; otherwise each deeper level would
        // move again.
        forChildren.transform.origin = drawing.transform(std::exchange(forChildren.childShift, {}));
        forChildren.tint.a *= std::exchange(forChildren.childAlpha, 1.f);
        forChildren.grey = std::max(forChildren.grey, std::exchange(forChildren.childGrey, 0.f));
        for (int i = 0; i < object.childCount(); i++) drawTree(object.child(i), forChildren);
    }

    // Runs in reverse, so that what surround opened last is closed first.
    for (size_t i = components.size(); i-- > 0;) call(*components[i], &Component::drawn, drawing);
}

bool hidden(const Object& object) {
    return std::ranges::any_of(object.components(), [](const auto& component) {
        return !component->enabled() && dynamic_cast<const Canvas*>(component.get());
    });
}
}  // namespace

SortingLayer::SortingLayer(const std::string& name) {
    const auto& all = names();
    auto found = std::ranges::find(all, name);
    if (found == all.end()) throw DataError("there is no sorting layer '" + name + "'" + suggestion(name, all));
    index_ = int(found - all.begin());
}
const std::string& SortingLayer::name() const { return names().at(size_t(index_)); }
std::vector<std::string>& SortingLayer::names() { return state<LayerNames>().all; }

void Drawing::addHitArea(Component& component, const Box& part) const {
    if (touches && touchable) touches->addHitArea(component, transform, part, pixels == 1);
}

void Drawing::sort(Sorting wanted) {
    sorting = wanted;
    painter.sort(sorting.layer, sorting.order);
}

void drawTree(Object& top, const Drawing& outer) {
    // Tests the opacity from above. A hit test goes on, so objects with opacity 0 can still take
    // touches.
    const bool isInvisible = outer.tint.a <= 0 && !outer.touches;
    if (!top.activeInTree() || isInvisible || hidden(top)) return;
    Drawing drawing = outer;
    drawing.transform = outer.transform * top.local();
    drawing.area = top.box();
    drawObject(top, drawing);
    // The painter keeps its own sorting, which dropping the copied context doesn't restore.
    if (drawing.sorting != outer.sorting) outer.painter.sort(outer.sorting.layer, outer.sorting.order);
}

}  // namespace engine
