// The cursor in a text field.
#pragma once
#include "engine/draw/text.h"
#include "engine/scene/component.h"

namespace engine {

/// Draws the cursor over the Text on the same object. TextField adds it, and moves it.
class TextCursor : public Component {
    COMPONENT(TextCursor)

public:
    size_t letter = 0;        // it stands before this one
    bool selectsAll = false;  // marks the whole text instead

    void moved();  // shows it at once; it then blinks
    void draw(Drawing&) override;

private:
    double since_ = 0;  // real time
};

}  // namespace engine
