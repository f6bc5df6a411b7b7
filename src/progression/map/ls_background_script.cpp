#include "progression/map/ls_background_script.h"

#include <algorithm>

#include "engine/resource.h"
#include "engine/world.h"

namespace vantorel {
namespace {

struct Districts {
    struct District {
        std::string colours;  // exchanged in the town's picture
        Colour meadow;
        std::vector<PictureName> landmarks;
        RECORD(District, colours, meadow, landmarks)
    };
    std::vector<District> districts;
    RECORD(Districts, districts)
};

void show(Object& pages, const PictureName& picture) {
    for (Image* page : pages.allInChildren<Image>(true)) page->picture = picture;
}

}  // namespace

void LS_BackgroundScript::onWake() { firstWins(instance, *this); }

void LS_BackgroundScript::UpdateBackGround(int TruckID) {
    const auto& all = resource<Districts>("districts").districts;
    const auto& district = all.at(size_t(std::clamp(TruckID, 1, int(all.size())) - 1));
    const std::string colours = district.colours.empty() ? "" : "|" + district.colours;
    sky->picture = "background_map#sky" + colours;
    show(*towns, "background_map#far+near" + colours);
    show(*bushes, "background_map#front" + colours);
    meadow->colour = district.meadow;
    const auto places = landmarks->allInChildren<Image>(true);
    for (size_t i = 0; i < places.size(); i++)
        places[i]->picture = district.landmarks.empty() ? "" : district.landmarks[i % district.landmarks.size()];
}

void LS_BackgroundScript::EnableBG(bool shown) { object().setActive(shown); }

}  // namespace vantorel
