// A recycling list for hundreds of rows: only the visible rows exist as objects.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/base/holds.h"
#include "engine/scene/routine.h"
#include "engine/ui/scroll_view.h"

namespace engine {

/// Add it to the object of a ScrollView. It fills the view's content:
///
///     list.show(friends.size(), [&](Object& row, int i) { row.need<FriendRow>().show(friends[i]); });
///
/// Rows are copies of `pattern` and are reused, so the callback must set everything that differs between rows.
class LongList : public Component, public MovingContent {
    COMPONENT(LongList, pattern, gap, before, after, columns, columnGap)

    using Fill = std::function<void(Object& row, int index)>;

    Ref<Object> pattern;          // an inactive object that is copied for each row
    float gap = 0;                // between two rows
    float before = 0, after = 0;  // padding at the ends of the content
    int columns = 1;              // more than 1 makes a grid, with this many cells side by side around the middle
    float columnGap = 0;

    /// For rows that differ: the pattern of each, and its length along the list. Set them before show().
    std::function<Object&(int index)> patternOf;
    std::function<float(int index)> lengthOf;

    void show(int count, Fill);
    /// For rows that other players can move: `ids` names whom each row shows. A row that comes to another one's place
    /// ignores taps until the player has had the time to see it, and a finger that is down then taps nobody.
    void show(std::vector<std::string> ids, Fill);
    /// For what others can change all the time: calls `show` at once, or as soon as the rows have stayed in place for
    /// two seconds and nobody is about to tap one. Otherwise others could keep the player from tapping any.
    void showNews(std::function<void()> show);
    Holds pointedAt;  // by a bubble, for example. News wait until it has closed.
    /// Returns whether a finger is down that may yet tap a row, or the player is about to repeat a tap that didn't
    /// count. It is lost if the row moves.
    static bool mayBeTapped();

    void refresh();                               // fills the visible rows again
    void scrollTo(int index, float seconds = 0);  // brings the row to the upper or left end
    Object* rowOf(int index) const;               // null while it is out of sight
    int count() const { return count_; }

    bool hasJustChanged(Vec2 position) const override;
    std::string entryOf(const Object& part) const override;  // its row's id
    void onDestroy() override;

private:
    struct Row {
        int index;
        Ref<Object> object, pattern;
    };
    struct FormerRow {
        std::string id;
        Box area;
        double time;  // until when it was there, in real time
    };
    ScrollView& view() const { return object().need<ScrollView>(); }
    Object& patternFor(int index) const;
    void update(bool isNew = false);  // what show() has changed
    bool movesRows(const std::vector<std::string>& ids) const;
    Routine showWhenStill();
    Object& take(int index);
    void place(Object& row, int index);
    Box areaOf(const Row&) const;  // in the list's coordinates

    Fill fill_;
    std::vector<float> starts_{0};  // the offset of each line of cells, then the end of the last one
    int count_ = 0;
    std::vector<Row> shown_, spare_;
    std::vector<std::string> ids_;
    std::vector<FormerRow> former_;
    std::function<void()> news_;
    double newsAt_ = -1e9;  // when news last moved a row, in real time
    bool hasMoved_ = false;
    Routine showing_;
    bool listening_ = false;
};

}  // namespace engine
