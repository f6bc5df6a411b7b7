// The popup that shows the download of one truck: the truck drives along a bar.
#pragma once
#include <string>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/loading/rising_bar.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Returns the first four characters of the percentage, such as "37.9%", for a part from 0 to 1.
std::string downloadPercentText(float part);
std::string truckNumberText(int truck);
/// Returns a truck's number and name, or truckNumberText for a truck without a name.
std::string truckCaption(int truck);

class DownloadingPanelHandler : public PopOpenCloseAnim {
    COMPONENT_FROM(DownloadingPanelHandler, PopOpenCloseAnim, PercentageText, Filler, truckPicture, truckName, arrived)

    Ref<Text> PercentageText, truckName;
    Ref<RisingBar> Filler;
    Ref<Image> truckPicture;
    Ref<Object> arrived;  // the check mark and its stars

    void show(int truck);
    void IncreaseGreenFiller(float Percentage) { Filler->riseTo(Percentage); }  // from 0 to 1
    /// Lets the bar reach its end, and then shows the check mark for a moment.
    Routine celebrate();

    void onLateUpdate(float) override { PercentageText->text = downloadPercentText(Filler->value()); }
};

}  // namespace vantorel
