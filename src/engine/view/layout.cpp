/*
 * Sizes objects from their contents and places children in rows, columns and grids. Enabled
 * components register in the shared Layouts; its step fits the canvases, then measures from the
 * deepest objects up, arranges from the top down, and repeats while something changes. Layout
 * tells FitSize the wanted size and sets positions, which it remembers so that an unchanged result
 * leaves a child where an animation has moved it.
 */
#include "engine/view/layout.h"

#include <algorithm>

#include "engine/base/guard.h"
#include "engine/scene/game.h"
#include "engine/view/canvas.h"

namespace engine {

DEFINE_COMPONENT(Arranged)
DEFINE_COMPONENT(Layout)
DEFINE_COMPONENT(LayoutItem)
DEFINE_COMPONENT(FitSize)

namespace {
const LayoutItem* itemOf(const Object& child) {
    for (const auto& component : child.components())
        if (&component->type() == &LayoutItem::componentType()) return static_cast<const LayoutItem*>(component.get());
    return nullptr;
}

// Ignores changes below .01, so rounding can't keep the layout rounds going. It adds the
// difference because size is relative to the anchors, while the box has the real size.
bool resize(Object& object, Vec2 wanted) {
    Vec2 change = wanted - object.box().size();
    if (std::abs(change.x) < .01f && std::abs(change.y) < .01f) return false;
    object.size += change;
    return true;
}

int depth(const Object* object) {
    int count = 0;
    for (; object; object = object->parent()) count++;
    return count;
}

void layout(const std::vector<Ref<Arranged>>& wanted) {
    std::vector<std::pair<int, Arranged*>> all;
    for (const auto& arranged : wanted)
        if (arranged && arranged->running()) all.emplace_back(depth(&arranged->object()), arranged.get());
    std::ranges::sort(all, {}, [](const auto& entry) { return entry.first; });

    // Wrapped text may grow higher once its column has given it a width: then everything is measured again.
    bool changed = true;
    // Four rounds at most, so sizes that keep changing each other can't loop forever.
    for (int round = 0; changed && round < 4; round++) {
        changed = false;
        for (size_t i = all.size(); i-- > 0;) guard("layout", [&] { changed |= all[i].second->measure(); });
        for (const auto& entry : all) guard("layout", [&] { changed |= entry.second->arrange(); });
    }
}
}  // namespace

void Arranged::onEnable() { state<Layouts>().arranged.push_back(this); }
void Arranged::onDisable() {
    std::erase_if(state<Layouts>().arranged, [&](const auto& arranged) { return !arranged || arranged == this; });
}

void Layouts::step() {
    // Loops over a copy, so the list may change meanwhile.
    for (const auto& canvas : std::vector(canvases))
        if (canvas) canvas->fit();
    layout(arranged);
}

void layoutNow(Object& top) {
    std::vector<Ref<Arranged>> all;
    for (Arranged* arranged : top.allInChildren<Arranged>()) {
        // Without the cached positions, children that were moved in between are placed again.
        arranged->forget();
        all.push_back(arranged);
    }
    layout(all);
}

std::vector<Object*> Layout::line() const {
    std::vector<Object*> all;
    for (int i = 0; i < object().childCount(); i++) {
        Object& child = object().child(i);
        const LayoutItem* item = itemOf(child);
        if (child.active() && !(item && item->ignored)) all.push_back(&child);
    }
    if (backwards && kind != Kind::Grid) std::ranges::reverse(all);
    return all;
}

int Layout::columnsIn(float width) const {
    // The last column needs no gap after it, so one gap is added to the width: 320 with cells of
    // 100 and gaps of 10 gives 330 / 110 = 3. The .01 absorbs rounding errors.
    return columns > 0 ? columns : std::max(1, int((width + gap.x + .01f) / std::max(cell.x + gap.x, 1.f)));
}

Vec2 Layout::wantedSize(float widthLimit) {
    std::vector<Object*> all = line();
    Vec2 around = padding.min + padding.max, size;
    if (kind == Kind::Grid && !all.empty()) {
        int count = int(all.size());
        // Without a limit or fixed columns, all cells go in one row. Seven children in 3 columns
        // need (7 + 2) / 3 = 3 rows.
        int across = std::min(count, widthLimit > 0 || columns > 0 ? columnsIn(widthLimit - around.x) : count);
        int down = (count + across - 1) / across;
        return around + cell * Vec2{float(across), float(down)} + gap * Vec2{float(across - 1), float(down - 1)};
    }
    for (Object* child : all) {
        Vec2 one = child->box().size();
        bool first = child == all.front();
        if (kind == Kind::Row)
            size = {size.x + one.x + (first ? 0 : gap.x), std::max(size.y, one.y)};
        else
            size = {std::max(size.x, one.x), size.y + one.y + (first ? 0 : gap.y)};
    }
    return around + size;
}

bool Layout::put(size_t index, Object& child, const Box& area, bool resized) {
    bool changed = resized && resize(child, area.size());
    // A child's position counts from its anchor point, found here as the local position less that
    // offset.
    Vec2 anchor = child.localPosition() - child.position;
    Vec2 position = area.at(child.pivot) - anchor;
    if (index < placed_.size() && placed_[index].child == &child && placed_[index].position == position) return changed;
    placed_.resize(std::max(placed_.size(), index + 1));
    placed_[index] = {&child, position};
    child.position = position;
    return true;
}

bool Layout::arrange() {
    std::vector<Object*> all = line();
    // Forgets surplus places, so a child that returns to one is placed afresh.
    placed_.resize(std::min(placed_.size(), all.size()));
    Box inner = object().box();
    inner = {inner.min + padding.min, inner.max - padding.max};
    bool changed = false;

    if (kind == Kind::Grid) {
        int across = columnsIn(inner.size().x), count = int(all.size());
        int down = (count + across - 1) / across;
        Vec2 step = cell + gap;
        float top = lerp(inner.min.y + float(down) * step.y - gap.y, inner.max.y, verticalAlign);
        for (int i = 0; i < count; i++) {
            int row = i / across, inRow = std::min(across, count - row * across);
            // An incomplete last row lines up with the columns above it, unless the grid is centred.
            int shown = align == .5f ? inRow : std::min(across, count);
            // Seven children in 3 columns leave one in the last row: a centred grid puts it in the
            // middle (shown = 1), others below a column (shown = 3).
            float left = lerp(inner.min.x, inner.max.x - float(shown) * step.x + gap.x, align);
            int column = backwards ? shown - 1 - i % across : i % across;
            Vec2 min{left + float(column) * step.x, top - float(row) * step.y - cell.y};
            changed |= put(size_t(i), *all[size_t(i)], {min, min + cell}, true);
        }
        return changed;
    }

    bool row = kind == Kind::Row;
    float Vec2::* along = row ? &Vec2::x : &Vec2::y;
    float Vec2::* across = row ? &Vec2::y : &Vec2::x;
    // The spare length. A row of 500 with gaps of 10, two children of 100 and a growing one leaves
    // 500 - 20 - 200 = 280 for the latter. The max keeps the unsigned count from wrapping when
    // there are no children.
    float left = inner.size().*along - gap.*along * float(std::max<size_t>(all.size(), 1) - 1), grow = 0;
    auto growOf = [](const Object& child) {
        const LayoutItem* item = itemOf(child);
        return item ? item->grow : 0;
    };
    for (Object* child : all) {
        grow += growOf(*child);
        // A growing child counts as length 0, or it would grow a little more in every frame.
        if (growOf(*child) == 0) left -= child->box().size().*along;
    }
    // Growing children use up the spare length, so nothing remains to align. A negative rest still
    // counts, and the alignment decides on which side the line overflows.
    float used = grow > 0 ? std::min(left, 0.f) : left;
    float at = row ? inner.min.x + used * align : inner.max.y - used * (1 - verticalAlign);
    for (size_t i = 0; i < all.size(); i++) {
        Vec2 size = all[i]->box().size();
        float part = growOf(*all[i]);
        if (part > 0) size.*along = std::max(0.f, left * part / grow);
        if (stretch) size.*across = inner.size().*across;
        Vec2 min;
        // In a column, the running position is the child's upper edge, since the line starts at
        // the top and runs down.
        min.*along = row ? at : at - size.y;
        min.*across = lerp(inner.min.*across, inner.max.*across - size.*across, row ? verticalAlign : align);
        at += (row ? 1.f : -1.f) * (size.*along + gap.*along);
        changed |= put(i, *all[i], {min, min + size}, part > 0 || stretch);
    }
    return changed;
}

bool FitSize::measure() {
    auto* measured = object().get<Measured>();
    if (!measured) return false;
    Vec2 now = object().box().size();
    // A fixed width limits the contents, so that wrapped text gets its height from it; a fitted
    // width is limited by most alone.
    float limit = width ? most.x : now.x;
    Vec2 wanted = measured->wantedSize(std::max(0.f, limit - padding.x)) + padding;
    if (most.x > 0) wanted.x = std::min(wanted.x, most.x);
    if (most.y > 0) wanted.y = std::min(wanted.y, most.y);
    // Applied last, so least wins where it exceeds most.
    wanted = {std::max(wanted.x, least.x), std::max(wanted.y, least.y)};
    return resize(object(), {width ? wanted.x : now.x, height ? wanted.y : now.y});
}

}  // namespace engine
