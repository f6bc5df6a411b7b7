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
        std::string colours;  // colour swaps for the town's picture
        Colour meadow;
        std::string landmarks;
        std::vector<PictureName> signs;
        DistrictAnimals animals;
        RECORD(District, colours, meadow, landmarks, signs, animals)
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
    const bool isHome = district.landmarks.empty();
    show(*towns, (isHome ? "background_map#town" : "background_map#far+near") + colours);
    show(*bushes, "background_map#front" + colours);
    show(*parks, "background_park" + colours);
    meadow->colour = district.meadow;
    for (Object* page : animals->children()) page->need<DistrictDecoration>().show(district.animals);
    landmarks->setActive(!isHome);
    if (isHome) return;
    for (Object* page : landmarks->children()) {
        page->need<Image>().picture = "map_landmarks#" + district.landmarks;
        for (int i = 0; i < page->childCount(); i++)
            page->child(i).need<Image>().picture = district.signs.at(size_t(i));
    }
}

}  // namespace vantorel
