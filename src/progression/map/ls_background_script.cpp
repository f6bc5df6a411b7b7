#include "progression/map/ls_background_script.h"

#include <algorithm>

#include "engine/assets/resource.h"
#include "engine/scene/world.h"
#include "progression/map/district_decoration.h"

namespace vantorel {

DEFINE_COMPONENT(LS_BackgroundScript)

namespace {

struct Districts {
    struct District {
        std::string picture;
        Colour meadow;
        std::string parkColours;
        DistrictAnimals animals;
        RECORD(District, picture, meadow, parkColours, animals)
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
    sky->picture = district.picture + "#sky";
    show(*towns, district.picture + "#town");
    show(*bushes, district.picture + "#front");
    show(*parks, "background_park" + (district.parkColours.empty() ? "" : "|" + district.parkColours));
    meadow->colour = district.meadow;
    for (Object* page : animals->children()) page->need<DistrictDecoration>().show(district.animals);
}

}  // namespace vantorel
