/*
 * Covers the window of a scroll view with reused row objects. show() stores where each line of
 * cells starts, resizes the content and calls update(), which runs again whenever the view
 * scrolls: rows out of sight go to spare_, and take() reuses or copies one for each index that
 * comes into sight. The other half protects taps from moving rows: show() with ids remembers the
 * former places, hasJustChanged() compares them with the present ones, and showNews() holds back
 * changes while a tap is likely.
 */
#include "engine/ui/long_list.h"

#include <algorithm>
#include <utility>

#include "engine/base/guard.h"
#include "engine/input/recent_buttons.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace engine {

DEFINE_COMPONENT(LongList)

void LongList::show(int count, Fill fill) {
    fill_ = std::move(fill);
    bool upright = view().vertical;
    count_ = count;
    columns = std::max(columns, 1);
    // With `before` 10, a gap of 5 and three rows of 50, this becomes 10, 65, 120, 175. The last
    // entry is the end, including one gap too many, which the length below takes off again.
    starts_ = {before};
    for (int i = 0; i < count; i += columns) {
        // The first cell of a line sets the length of the whole line.
        Vec2 size = patternFor(i).box().size();
        starts_.push_back(starts_.back() + (lengthOf ? lengthOf(i) : upright ? size.y : size.x) + gap);
    }
    float length = starts_.back() + after - (count > 0 ? gap : 0);
    Object& content = *view().content;
    (upright ? content.size.y : content.size.x) += length - (upright ? content.box().size().y : content.box().size().x);

    if (!listening_) view().scrolled.listen(*this, [this] { update(); });
    listening_ = true;
    update(true);
    for (const Row& row : spare_)
        if (row.object) row.object->setActive(false);
}

void LongList::show(std::vector<std::string> ids, Fill fill) {
    const double now = gameClock().realTime;
    std::erase_if(former_, [&](const FormerRow& row) { return now - row.time >= ReactionTime; });
    // Has to run before ids_ and starts_ change, because the ids and areas of the old rows come
    // from them.
    for (const Row& row : shown_)
        if (row.object && size_t(row.index) < ids_.size())
            former_.push_back({ids_[size_t(row.index)], areaOf(row), now});
    hasMoved_ |= movesRows(ids);
    ids_ = std::move(ids);
    show(int(ids_.size()), std::move(fill));
}

bool LongList::movesRows(const std::vector<std::string>& ids) const {
    return std::ranges::any_of(shown_, [&](const Row& row) {
        const auto index = size_t(row.index);
        return row.object && index < ids_.size() && index < ids.size() && ids_[index] != ids[index];
    });
}

// News that arrives during the wait replaces what was waiting, so only the latest is shown, and
// one routine serves them all.
void LongList::showNews(std::function<void()> show) {
    news_ = std::move(show);
    if (!showing_.running()) showing_ = showWhenStill();
}

Routine LongList::showWhenStill() {
    constexpr double Shortest = 2;
    while (news_) {
        co_await until(
            [this] { return gameClock().realTime >= newsAt_ + Shortest && !pointedAt.held() && !mayBeTapped(); });
        hasMoved_ = false;
        // Empties news_ before the call, so that news set during the call stays for the next
        // round. Only news that has moved a row starts the two seconds again.
        std::exchange(news_, nullptr)();
        if (hasMoved_) newsAt_ = gameClock().realTime;
    }
}

bool LongList::hasJustChanged(Vec2 position) const {
    const Vec2 point = object().world().inverse(position);
    const auto row =
        std::ranges::find_if(shown_, [&](const Row& each) { return each.object && areaOf(each).contains(point); });
    if (row == shown_.end()) return false;
    // The row now under the point counts as changed if a row with another id lay there within the
    // reaction time.
    return std::ranges::any_of(former_, [&](const FormerRow& former) {
        return gameClock().realTime - former.time < ReactionTime && former.area.contains(point) &&
               former.id != ids_.at(size_t(row->index));
    });
}

bool LongList::mayBeTapped() {
    constexpr double UntilNextTap = 3;
    const auto& input = state<Input>();
    // A finger that isn't dragging may still tap. Without fingers all_of is true, and only a
    // recently refused tap counts.
    return !std::ranges::all_of(input.touches(), &Touch::dragging) ||
           gameClock().realTime < input.refusedAt() + UntilNextTap;
}

std::string LongList::entryOf(const Object& part) const {
    const auto row =
        std::ranges::find_if(shown_, [&](const Row& each) { return each.object && part.isInside(*each.object); });
    return row != shown_.end() && size_t(row->index) < ids_.size() ? ids_[size_t(row->index)] : "";
}

void LongList::refresh() {
    // Goes through a copy, since the callback may change shown_ by showing the list again.
    for (const Row& row : std::vector(shown_))
        if (row.object) fill_(*row.object, row.index);
}

void LongList::scrollTo(int index, float seconds) {
    ScrollView& scroll = view();
    bool upright = scroll.vertical;
    // With content of 1000 in a window of 400 the range is 600: a row that starts at 300 gives
    // position .5, and one at 800 is clamped to the end. Index 0 goes to 0, so the padding before
    // it shows too.
    Vec2 more = scroll.content->box().size() - object().box().size();
    float range = upright ? more.y : more.x,
          start = index > 0 ? starts_.at(size_t(std::min(index, count()) / columns)) : 0;
    float position = range > 0 ? clamp01(start / range) : 0;
    scroll.scrollTo(upright ? Vec2{0, position} : Vec2{position, 0}, seconds);
}

Object* LongList::rowOf(int index) const {
    auto found = std::ranges::find(shown_, index, &Row::index);
    return found == shown_.end() ? nullptr : found->object.get();
}

Object& LongList::patternFor(int index) const { return patternOf ? patternOf(index) : *pattern; }

/// A row that stays in sight keeps its object. Otherwise a bubble that points to it would close, and a tap would get
/// lost.
void LongList::update(bool isNew) {
    const Object& content = *view().content;
    bool upright = view().vertical;
    Box window = object().box(), inner = content.box();
    Vec2 at = content.localPosition();
    float from = upright ? at.y + inner.max.y - window.max.y : window.min.x - at.x - inner.min.x;
    float to = from + (upright ? window.size().y : window.size().x);

    // The first row that ends after the window's start, and the first that begins after its end.
    int first = int(std::upper_bound(starts_.begin() + 1, starts_.end(), from) - starts_.begin()) - 1;
    int last = int(std::lower_bound(starts_.begin(), starts_.end() - 1, to) - starts_.begin());
    first *= columns;
    last = std::min(last * columns, count_);
    // A row also goes to the spares when its index now wants another pattern, because its object
    // is a copy of the old one.
    std::erase_if(shown_, [&](const Row& row) {
        bool gone = row.index < first || row.index >= last || !row.object || row.pattern != &patternFor(row.index);
        if (gone) spare_.push_back(row);
        return gone;
    });
    size_t kept = spare_.size();
    for (int i = first; i < last; i++) {
        Object* const known = rowOf(i);
        // Scrolling leaves known rows as they are; after show() they are placed and filled again,
        // but keep their objects.
        if (known && !isNew) continue;
        Object& row = known ? *known : take(i);
        row.setActive(true);
        place(row, i);
        guard("a list's row", [&] { fill_(row, i); });
    }
    // Spares are hidden only now, so that a row reused in the loop isn't switched off and on
    // again.
    if (kept == 0) return;
    for (const Row& row : spare_)
        if (row.object) row.object->setActive(false);
}

Object& LongList::take(int index) {
    Object& wanted = patternFor(index);
    // Only a spare copied from the same pattern will do; spares whose object is gone are passed
    // over.
    auto found = std::ranges::find_if(spare_, [&](const Row& row) { return row.object && row.pattern == &wanted; });
    Row row{index, {}, &wanted};
    if (found != spare_.end()) {
        row.object = found->object;
        spare_.erase(found);
    } else {
        row.object = &copy(wanted, *view().content, "Row");
    }
    shown_.push_back(row);
    return *row.object;
}

void LongList::place(Object& row, int index) {
    Box inner = view().content->box(), box = row.box();
    Vec2 at = row.localPosition();
    float start = starts_[size_t(index / columns)];
    if (view().vertical)
        at.y = inner.max.y - start - box.max.y;
    else
        at.x = inner.min.x + start - box.min.x;
    if (columns > 1) {
        // Counts cells from the middle: three columns give -1, 0 and 1, two give -.5 and .5.
        const float steps = float(index % columns) - float(columns - 1) / 2;
        const Vec2 middle = inner.centre() - box.centre();
        if (view().vertical)
            at.x = middle.x + steps * (box.size().x + columnGap);
        else
            at.y = middle.y - steps * (box.size().y + columnGap);
    }
    row.setLocalPosition(at);
}

Box LongList::areaOf(const Row& row) const {
    const Object& object = *row.object;
    const Vec2 at = view().content->localPosition() + object.localPosition();
    Box area{object.box().min + at, object.box().max + at};
    const auto start = starts_.begin() + row.index / columns;
    // starts_ has one entry more than there are lines, so start[1] exists for the last line too.
    // In a line from 10 to 65 with a gap of 5, the row is 50 long.
    const float length = start[1] - start[0] - gap;  // the pattern may be shorter
    if (view().vertical)
        area.min.y = area.max.y - length;
    else
        area.max.x = area.min.x + length;
    return area;
}

// The rows were copied into the view's content, so the list removes both the shown and the spare
// ones itself.
void LongList::onDestroy() {
    for (const auto* rows : {&shown_, &spare_})
        for (const Row& row : *rows)
            if (row.object) destroy(*row.object);
}

}  // namespace engine
