/*
 * Maps a box type to a template, clip names, an opening sound, a colour row and a badge, and
 * builds the box from that entry. The creation reads the same table as a caller who looks up the
 * clips, so the animator it returns and the clip names fit together as long as both use the same
 * type.
 */
#include "rewards/box/reward_box_look.h"

#include "engine/loading/scenes.h"
#include "engine/ui/image.h"
#include "rewards/box/reward_sounds.h"

namespace vantorel {

RewardBoxLook lookOf(RewardBoxType box) {
    constexpr const char* Delivery = "rewards/box/delivery";
    using enum ColourRow;
    switch (box) {
        case RewardBoxType::VaruDelivery_Box1:
            return {Delivery, "Fall", "Idle", "Turning Box Open", RewardSounds::VARU_DELIVERY_BOX_ROUND_MOVEMENT,
                    Teal,     "hat"};
        case RewardBoxType::VaruDelivery_Red:
            return {Delivery, "Fall", "Idle", "Bouncing Box Open", RewardSounds::REDCHEST_BOK_BOUNCE, Coral, "heart"};
        case RewardBoxType::VaruDelivery_Yellow:
            return {Delivery, "Fall", "Idle", "Box Open", RewardSounds::REDCHEST_BOK_BOUNCE, Gold, "star"};
        case RewardBoxType::VaruDelivery_Blue:
            return {Delivery, "Fall", "Idle", "Box Open", RewardSounds::REDCHEST_BOK_BOUNCE, Blue, "spoon"};
        // Common and None both end up here. The entry leaves out colour and badge, so it keeps the
        // struct's Coral and empty badge.
        default:
            return {"rewards/box/chest", "ChestAppear", "Chest_ClosedIdle", "Chest_Open",
                    RewardSounds::REDCHEST_BOK_BOUNCE};
    }
}

Animator& createRewardBox(RewardBoxType type, Object& parent) {
    const RewardBoxLook look = lookOf(type);
    Object& box = create(look.box, parent);
    if (Object* badge = box.find("Parcel/Badge"))
        badge->need<Image>().picture = std::string("icon_delivery_box#") + look.badge;
    // Runs after the badge has its picture, so that the new picture is recoloured too.
    for (Image* part : box.allInChildren<Image>(true))
        part->picture = inColours(part->picture.name(), look.colour, ColourRow::Coral);
    return box.need<Animator>();
}

}  // namespace vantorel
