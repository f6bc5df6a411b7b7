#include "progression/map/year_buttons_truck_selection.h"

#include <algorithm>
#include <utility>

namespace vantorel {

DEFINE_COMPONENT(YearButtonsTruckSelection)

void YearButtonsTruckSelection::jumpTo(int year) {
    constexpr float Seconds = .5f;
    TurnOnActiveYearButtonSprite(year);
    isJumping_ = true;
    list->scrollTo(firstTrucks.at(size_t(year)) - 1, Seconds);
}

void YearButtonsTruckSelection::onUpdate(float) {
    if (list->object().need<ScrollView>().moving() && isJumping_) return;
    isJumping_ = false;
    TurnOnActiveYearButtonSprite(yearInView());
}

/// Returns the year of the third truck in view, where the list shows the player's own truck. At the end of the list it
/// is the last year.
int YearButtonsTruckSelection::yearInView() const {
    constexpr int ThirdInView = 3;
    const ScrollView& view = list->object().need<ScrollView>();
    const float hidden = view.content->box().size().x - list->object().box().size().x;
    const float position = view.scrollPosition().x;
    if (position > .999f) return int(firstTrucks.size()) - 1;
    const float trucks = position * hidden / (list->pattern->size.x + list->gap);
    const int truck = int(trucks + .5f) + ThirdInView;
    return std::max(0, int(std::ranges::upper_bound(firstTrucks, truck) - firstTrucks.begin()) - 1);
}

void YearButtonsTruckSelection::TurnOnActiveYearButtonSprite(int year) {
    if (year == std::exchange(currentYearButton_, year)) return;
    for (size_t i = 0; i < YearButtonImage.size(); i++) YearButtonImage[i]->SetTheme(int(i) == year);
}

}  // namespace vantorel
