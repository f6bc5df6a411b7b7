// The bubble beside a customer, which shows the ordered dishes and the remaining patience.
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
    Ref<Image> BlinkerImg;   // lights the whole track when patience is nearly gone
    Ref<Image> like;         // shows whether the customer would give a like now
    Ref<Object> CandyImage;  // moves with the bar while the candy booster refills it

    void add(const std::string& code, const PictureName&, int price);
    std::vector<TotalCoinsForFood*> items() const;  // the dishes that are not served yet
    void clear();

    void open();
    void close(float delay);
    Vec2 above() const;  // a world position over the bubble, between the customers' heads
    void showPatience(float fraction, bool byCandy = false);
    /// Puts a check mark on a served dish, then removes the dish and closes the gap.
    void ResetMyPositionAndScale(TotalCoinsForFood& served);

private:
    void arrange(float seconds);
};

}  // namespace vantorel
