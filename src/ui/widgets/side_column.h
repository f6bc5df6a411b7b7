// The columns of round buttons beside the map. Any module adds its button through an additions file:
//
//     <add to="LevelScene/Hud/Right">
//         <object id="StarterPack" template="ui/side_button">
//             <SideButton order="20" colour="Gold"/>
//             <Button click="/Popups/StarterPack.OpenPanel"/>
//             <override id="Icon"><Image picture="icon_gift"/></override>
//             <override id="Slot/Label"><Text text="Free!"/><MultiLanguage_TextSet/></override>
//         </object>
//     </add>
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "engine/view/canvas.h"
#include "engine/view/layout.h"
#include "ui/colour_row.h"

namespace vantorel {

/// A button's place in its column, and its look. Switch off its object while there is nothing to show.
class SideButton : public Component {
    COMPONENT(SideButton, order, colour, disc, dot)

    int order = 0;  // the buttons stand in ascending order; events have their calendar row's number plus 100
    ColourRow colour = ColourRow::Violet;
    Ref<Image> disc;
    Ref<Object> dot;  // switch it on when there is something to collect

    void setColour(ColourRow);
    void onWake() override { setColour(colour); }
};

/// Goes on a column beside its ScrollView. The column scrolls when its buttons don't fit, and then shows an arrow.
class SideColumn : public Layout {
    COMPONENT_FROM(SideColumn, Layout, view, arrow, arrowDot)
    ACTIONS(scrollToOtherEnd)

    Ref<ScrollView> view;  // its content is an empty child, whose movement the buttons follow
    Ref<Object> arrow;     // points to the end that a tap leads to
    Ref<Object> arrowDot;  // shown while a button that is out of view has a dot

    void scrollToOtherEnd();
    /// Shows the top of the column and fades it in, once all its buttons are there.
    void fadeIn();

    void onLateUpdate(float) override;
    bool measure() override;

private:
    bool sortButtons();
    bool hiddenButtonHasDot() const;
    bool isAtEnd() const { return view->scrollPosition().y > .5f; }

    float scrolled_ = 0;  // how far the buttons are above their places at rest
    Tween fading_;
};

}  // namespace vantorel
