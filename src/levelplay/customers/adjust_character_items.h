// The bubble beside a customer: the dishes of the order above one another, and how much patience is left.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/component.h"
#include "engine/ui/image.h"
#include "levelplay/customers/total_coins_for_food.h"

namespace vantorel {

class Adjust_Character_Items : public Component {
    COMPONENT(Adjust_Character_Items, patience, BlinkerImg, like, CandyImage)

    Ref<Image> patience;     // the bar
    Ref<Image> BlinkerImg;   // glows when hardly any is left
    Ref<Image> like;         // what the customer would give now
    Ref<Object> CandyImage;  // rides on the bar while it refills

    void add(const std::string& code, const PictureName&, int price);
    std::vector<TotalCoinsForFood*> items() const;  // not yet served
    void clear();

    void open();
    void showPatience(float part, bool byCandy = false);
    /// Ticks a dish off, and then closes the gap that it leaves.
    void ResetMyPositionAndScale(TotalCoinsForFood& served);

private:
    void arrange(float seconds);
};

}  // namespace vantorel
