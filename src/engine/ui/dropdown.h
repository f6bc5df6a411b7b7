// A button that opens a list of options to choose from.
#pragma once
#include <string>
#include <vector>

#include "engine/scene/action.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace engine {

/// A tap opens the list, with a copy of `row` (a Text and a Button) for each option. Any further tap closes it.
class Dropdown : public Pressable {
    COMPONENT_FROM(Dropdown, Pressable, options, pictures, chosen, label, picture, list, row, changed)

    std::vector<std::string> options;
    std::vector<PictureName> pictures;  // optional: one for each option, for the first Image in its row
    int chosen = 0;                     // the initial option; change it with choose()
    Ref<Text> label;
    Ref<Image> picture;  // shows the chosen option's picture
    Ref<Object> list;    // holds the rows; it may have a Layout
    Ref<Object> row;     // an inactive child of the list, copied for each option
    Action changed;

    void choose(int index);  // notifies the listeners if the choice changes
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
