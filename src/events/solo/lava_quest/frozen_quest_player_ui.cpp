/*
 * Dresses one figure of the lava quest, either as a made-up player or as the real one. Both ways
 * set the portrait through OnSetProfile; a made-up player also gets recoloured parts, and the
 * player's own figure gets its two markers.
 */
#include "events/solo/lava_quest/frozen_quest_player_ui.h"

#include <cmath>
#include <vector>

#include "social/data/current_user.h"
#include "social/data/photo_links.h"
#include "social/data/team_module_scriptable.h"
#include "ui/colour_row.h"

namespace vantorel {

DEFINE_COMPONENT(FrozenQuestPlayerUI)

void FrozenQuestPlayerUI::onEnable() {
    if (isSelf) showSelf();
}

/// The first picture stands for a photo, and the last one is left out too.
void FrozenQuestPlayerUI::SetRandomProfilePic(Random& random) {
    const auto& avatars = socialScreens().AvtarSpritePicList;
    std::vector<int> usable;
    // Of 6 pictures, this looks at 1 to 4. If none of them has a name, the portrait stays as it
    // was.
    for (int i = 1; i + 1 < int(avatars.size()); i++)
        if (!avatars[size_t(i)].empty()) usable.push_back(i);
    if (!usable.empty()) OnSetProfile(random.pick(usable));

    const ColourRow colour = ColourRow(random.range(0, int(ColourRow::Paper)));
    for (Image* part : object().allInChildren<Image>()) {
        // Cuts the name at the first '|'. A name without one stays whole, because substr then
        // takes everything.
        const std::string drawn = part->picture.name().substr(0, part->picture.name().find('|'));
        if (drawn.starts_with("lava_figure")) part->picture = inColours(drawn, colour, ColourRow::Coral);
    }
}

void FrozenQuestPlayerUI::OnSetProfile(int avatarID) {
    const TeamModuleScriptable& pictures = socialScreens();
    playerProfile->picture = TeamModuleScriptable::wrap(pictures.AvtarSpritePicList, avatarID);
}

void FrozenQuestPlayerUI::showSelf() {
    rim->setActive(true);
    arrow->setActive(true);
    const Player me = CurrentUser::User();
    OnSetProfile(me->AvtarPic);
    // Avatar 0 means a photo, so the photo covers the portrait for that number alone.
    newProfile->object().setActive(me->AvtarPic == 0);
    if (me->AvtarPic == 0) newProfile->LoadImageUsingTask(ProfilePictureLinkProvider::GetProfilePictureLink(me->ID));
}

/// Only the limbs turn, because a mirrored portrait would be another face.
void FrozenQuestPlayerUI::SetScale(float direction) {
    // Replaces the sign and keeps the size, so that a repeated call doesn't turn the limbs back.
    limbs->scale.x = std::copysign(limbs->scale.x, direction < 1 ? -1.f : 1.f);
}

}  // namespace vantorel
