// One choice out of a few, shown when asked.
#pragma once
#include <string>
#include <vector>

#include "engine/scene/action.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"

namespace engine {

/// Tapped, it opens its list: a copy of `row` for each option, with a Text and a Button in it. Any tap closes the list.
class Dropdown : public Pressable {
    COMPONENT_FROM(Dropdown, Pressable, options, chosen, label, list, row, changed)

    std::vector<std::string> options;
    int chosen = 0;  // later use choose()
    Ref<Text> label;
    Ref<Object> list;  // holds the rows; it may have a Layout
    Ref<Object> row;   // the pattern, in the list and switched off
    Action changed;

    void choose(int index);  // tells the listeners when that is new
    void setOptions(std::vector<std::string>, int chosen = 0);
    void open();
    void close();
    bool isOpen() const { return list && list->active(); }

    void tapped() override { isOpen() ? close() : open(); }
    void onEnable() override;
    void onLateUpdate(float) override;

private:
    void show();
    std::vector<Ref<Object>> rows_;
};

}  // namespace engine
