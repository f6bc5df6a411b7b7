#include "kitchens/kitchen_rows.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <tuple>
#include <utility>

namespace vantorel {
namespace {

// In world units.
constexpr float BackRowEnds = -4.3f;  // the stations of the designed back row end above this line
constexpr float WidestRow = 23.56f;
constexpr float DishGap = .36f;
constexpr float MachineHeight = 1.84f;                         // of most machines
constexpr float RowDistance = 2.14f, LeastRowDistance = 1.7f;  // times the scale
constexpr float FrontMargin = .15f;                            // below the front row, times the scale
constexpr float LargestScale = 1.45f;
constexpr float LargestScaleOfFew = 2;  // while dishes are closed; the first truck's stations are drawn this large
constexpr float MuchMore = 1.12f;
constexpr float LeastSpare = 4;  // for decorations at both sides, times the scale
constexpr float LeastCupboards = 1;
constexpr float OverCounter = .45f;  // times the scale

}  // namespace

bool KitchenRows::isInBackRow(const Box& designed) { return designed.min.y > BackRowEnds; }

KitchenRows::KitchenRows(std::vector<Station> stations, const Box& dustbin)
    : stations_(std::move(stations)), dustbin_(dustbin) {
    for (const Station& station : stations_) {
        float& foot = feet_[isInBackRow(station.box)];
        foot = std::min(foot, station.box.min.y);
    }
    arrange();
    if (!hasClosedDish()) return;
    const float whole = growth(rows_);
    showsAll_ = false;
    arrange();
    if (growth(rows_) > MuchMore * whole) return;
    showsAll_ = true;
    arrange();
}

bool KitchenRows::hasClosedDish() const {
    std::map<int, bool> isOpen;
    for (const Station& station : stations_) isOpen[station.dish] |= station.isOpen;
    return std::ranges::any_of(isOpen, [](const auto& dish) { return !dish.second; });
}

void KitchenRows::arrange() {
    groups_ = findGroups(true);
    std::ranges::move(findGroups(false), std::back_inserter(groups_));
    if (!showsAll_ && groups_.size() == 1) splitLoneDish();
    rows_ = choose(groups_);
}

/// Returns the groups of a designed row, from left to right. A station that stands among those of another dish belongs
/// to them, because two dishes may share a stove.
std::vector<KitchenRows::Group> KitchenRows::findGroups(bool back) const {
    std::vector<size_t> order;
    std::map<int, float> ends;  // of the dishes
    for (size_t i = 0; i < stations_.size(); i++) {
        const auto& [box, dish, isBack, isMachine, isOpen] = stations_[i];
        if (isBack != back || !(isOpen || showsAll_)) continue;
        order.push_back(i);
        const auto end = ends.try_emplace(dish, box.max.x).first;
        end->second = std::max(end->second, box.max.x);
    }
    std::ranges::sort(order, {}, [&](size_t i) { return stations_[i].box.min.x; });

    std::vector<Group> groups;
    for (size_t i : order) {
        const auto& [box, dish, isBack, isMachine, isOpen] = stations_[i];
        if (groups.empty() || box.centre().x > ends[groups.back().dish])
            groups.push_back({.dish = dish, .isBack = back});
        std::vector<Part>& parts = groups.back().parts;
        const float gap = parts.empty() ? 0 : box.min.x - parts.back().right;
        if (parts.empty() || gap > -box.size().x / 4)
            parts.push_back({.left = box.min.x,
                             .right = box.max.x,
                             .gap = std::min(gap, DishGap),
                             .stretch = parts.size() < 2 ? 0.f : 1.f});  // the first machines of the rows stay in line
        parts.back().stations.push_back(i);
        parts.back().right = std::max(parts.back().right, box.max.x);
    }
    std::ranges::for_each(groups, &Group::measure);
    return groups;
}

void KitchenRows::Group::measure() {
    parts.front().gap = 0;
    width = 0;
    for (const Part& part : parts) width += part.gap + part.right - part.left;
    middle = (parts.front().left + parts.back().right) / 2;
}

/// Moves the plates and toppings of the only dish to a row of their own, in front of its machines.
void KitchenRows::splitLoneDish() {
    Group machines = groups_.front(), plates = machines;
    const auto hasMachine = [&](const Part& part) {
        return std::ranges::any_of(part.stations, [&](size_t i) { return stations_[i].isMachine; });
    };
    std::vector<Part>& parts = machines.parts;
    const auto first = std::ranges::find_if(parts, hasMachine);
    const auto last = std::find_if(parts.rbegin(), parts.rend(), hasMachine).base();
    if (first == parts.end()) return;
    const bool isLeft = first->left - parts.front().left > parts.back().right - std::prev(last)->right;
    const auto begin = isLeft ? parts.begin() : last, end = isLeft ? first : parts.end();
    if (begin == end) return;
    plates.parts.assign(begin, end);
    parts.erase(begin, end);
    machines.isBack = true;
    plates.isBack = false;
    machines.measure();
    plates.measure();
    groups_ = {machines, plates};
}

float KitchenRows::width(const Row& row, bool isFront) const {
    float sum = isFront ? dustbin_.size().x : -DishGap;
    for (const Group* group : row) sum += group->width + DishGap;
    return sum;
}

float KitchenRows::heightOf(const Row& backRow) const {
    float height = MachineHeight;
    for (const Group* group : backRow)
        for (const Part& part : group->parts)
            for (size_t i : part.stations)
                if (stations_[i].isMachine) height = std::max(height, stations_[i].box.size().y);
    return height;
}

/// Returns how much the stations can grow in this height below the counter.
float KitchenRows::scale(const std::vector<Row>& rows, float height) const {
    float widest = 0;
    for (const Row& row : rows) widest = std::max(widest, width(row, &row == &rows.back()));
    float tallest = heightOf(rows.front());
    if (!showsAll_)
        for (const Row& row : rows) tallest = std::max(tallest, heightOf(row));
    const float needed = tallest + LeastRowDistance * float(rows.size() - 1);
    return std::min({showsAll_ ? LargestScale : LargestScaleOfFew, WidestRow / widest, height / needed});
}

/// Returns a measure of how much the stations can grow in windows of 16:9 and 16:10.
float KitchenRows::growth(const std::vector<Row>& rows) const { return scale(rows, 6.28f) + scale(rows, 7.63f); }

/// Returns how far the rows differ from the designed kitchen. A short row looks best at the back.
float KitchenRows::disorder(const std::vector<Row>& rows) const {
    float sum = 0;
    for (size_t i = 0; i < rows.size(); i++)
        for (size_t behind = 0; behind < i; behind++) {
            for (const Group* group : rows[i])
                for (const Group* other : rows[behind]) {
                    if (group->isBack && !other->isBack) sum += 1;
                    if (group->dish == other->dish) sum += 2;
                }
            const bool isLonger = width(rows[behind], false) > 1.2f * width(rows[i], i + 1 == rows.size());
            if (behind + 1 == i && isLonger) sum += 1.1f;
        }
    return sum;
}

/// Tries all ways to spread the groups over two or three rows. Among those that let the stations grow most, it takes
/// the one that is closest to the designed kitchen.
std::vector<KitchenRows::Row> KitchenRows::choose(const std::vector<Group>& groups) const {
    const float nearlyMost = showsAll_ ? .96f : .85f;
    struct Choice {
        std::vector<Row> rows;
        float growth;
    };
    std::vector<Choice> choices;
    for (size_t count : {2, 3}) {
        std::vector<size_t> rowOf(groups.size());
        const auto next = [&] {  // counts up, with a digit for each group
            for (size_t& row : rowOf) {
                if (++row < count) return true;
                row = 0;
            }
            return false;
        };
        do {
            std::vector<Row> rows(count);
            for (size_t i = 0; i < groups.size(); i++) rows[rowOf[i]].push_back(&groups[i]);
            if (std::ranges::none_of(rows, &Row::empty)) choices.push_back({rows, growth(rows)});
        } while (next());
    }
    if (choices.empty()) return {Row{&groups.front()}};
    const float most = std::ranges::max(choices, {}, &Choice::growth).growth;
    std::erase_if(choices, [&](const Choice& choice) { return choice.growth < most * nearlyMost; });
    auto rows = std::ranges::min(choices, {}, [&](const Choice& choice) { return disorder(choice.rows); }).rows;

    std::map<int, float> middles;  // of the dishes
    for (const Group& group : groups) middles.try_emplace(group.dish, group.middle);
    for (Row& row : rows)
        std::ranges::sort(row, {}, [&](const Group* group) {
            return std::tuple(middles[group->dish], !group->isBack, group->middle);  // machines come before plates
        });
    return rows;
}

KitchenRows::Layout KitchenRows::layOut(float counter, float floor) const {
    Layout layout{.scale = scale(rows_, counter - floor), .corners = {}, .showsAll = showsAll_, .spare = {}};
    layout.corners.resize(stations_.size() + 1);
    const float steps = std::max(1.f, float(rows_.size()) - 1);

    // The back row's machines reach up to the counter, and tall ones a little over its edge. In a very tall window
    // there is more height than the rows can use. Half of it goes to cupboards, and the rest around the rows.
    const float backRow = std::max(MachineHeight, heightOf(rows_.front()) - OverCounter);
    const float height = counter - floor - (FrontMargin + backRow) * layout.scale;
    float distance = std::min(height / steps, RowDistance * layout.scale);
    float spare = height - distance * steps;
    const float cupboards = spare / 2 > LeastCupboards ? spare / 2 : 0;
    spare -= cupboards;
    distance += .45f * spare / steps;
    layout.front = floor + cupboards;

    float whole = 0;
    for (const Row& row : rows_) whole = std::max(whole, width(row, &row == &rows_.back()) * layout.scale);
    float line = layout.front + FrontMargin * layout.scale + .2f * spare + distance * (float(rows_.size()) - 1);
    const float beside = (whole + WidestRow) / 4, backLine = line;
    for (const Row& row : rows_) {
        standInLine(row, &row == &rows_.back(), line, whole, layout);
        line -= distance;
    }
    if (!showsAll_ && WidestRow - whole > LeastSpare * layout.scale)
        layout.spare = {{-beside, line + distance}, {beside, backLine}};
    return layout;
}

/// Long rows share their left and right ends, and a short one stands in the middle. The dustbin ends the front row.
void KitchenRows::standInLine(const Row& row, bool isFront, float line, float whole, Layout& layout) const {
    constexpr float BetweenDishes = 3;  // times as much of the spare width as between the parts of a dish
    const float own = width(row, isFront) * layout.scale;
    const bool isLong = own > .8f * whole;
    float stretches = BetweenDishes * float(row.size() - (isFront ? 0 : 1));
    for (const Group* group : row)
        for (const Part& part : group->parts) stretches += part.stretch;
    const float spare = isLong && stretches > 0 ? (whole - own) / stretches : 0;

    const auto stand = [&](size_t station, const Box& box, float left) {
        layout.corners[station] = {left, line + (box.min.y - feet_[isInBackRow(box)]) * layout.scale};
    };
    float x = -(isLong ? whole : own) / 2;
    for (const Group* group : row) {
        if (group != row.front()) x += DishGap * layout.scale + BetweenDishes * spare;
        for (const Part& part : group->parts) {
            x += part.gap * layout.scale + part.stretch * spare;
            for (size_t i : part.stations)
                stand(i, stations_[i].box, x + (stations_[i].box.min.x - part.left) * layout.scale);
            x += (part.right - part.left) * layout.scale;
        }
    }
    if (isFront) stand(stations_.size(), dustbin_, whole / 2 - dustbin_.size().x * layout.scale);
}

}  // namespace vantorel
