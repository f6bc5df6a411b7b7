// The tabs above the list of trucks. Each leads to the first truck of a year.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/long_list.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

class YearButtonsTruckSelection : public Component {
    COMPONENT(YearButtonsTruckSelection, list, YearButtonImage, firstTrucks)
    ACTIONS(jumpTo)

    Ref<LongList> list;
    std::vector<Ref<ThemeChanger>> YearButtonImage;  // one for each year
    std::vector<int> firstTrucks;                    // of each year

    void jumpTo(int year);  // an index, from 0

    void onUpdate(float) override;

private:
    int yearInView() const;
    void TurnOnActiveYearButtonSprite(int year);
    int currentYearButton_ = -1;
    bool isJumping_ = false;  // the tab that was tapped stays lit until the list rests
};

}  // namespace vantorel
