/*
 * Paints the map's pages with the pictures, meadow colour and animals of one district.
 * Districts::of looks up the record, whose methods build the picture names. UpdateBackGround puts
 * them on the visible pages, while untilReadyFor puts the same names on hidden pages and waits for
 * them, so it is to be awaited first.
 */
#include "progression/map/ls_background_script.h"

#include <algorithm>

#include "core/waiting.h"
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

        PictureName sky() const { return picture + "#sky"; }
        PictureName town() const { return picture + "#town"; }
        PictureName bushes() const { return picture + "#front"; }
        // Without colours the base name stays plain; otherwise they follow it after a bar.
        PictureName park() const { return "background_park" + (parkColours.empty() ? "" : "|" + parkColours); }
    };
    std::vector<District> districts;
    RECORD(Districts, districts)

    static const District& of(int truck) {
        const auto& all = resource<Districts>("districts").districts;
        // Trucks count from 1 and the list from 0: with 8 districts, truck 3 uses entry 2 and
        // truck 12 uses entry 7.
        return all.at(size_t(std::clamp(truck, 1, int(all.size())) - 1));
    }
};

void show(Object& pages, const PictureName& picture) {
    for (Image* page : pages.allInChildren<Image>(true)) page->picture = picture;
}

}  // namespace

void LS_BackgroundScript::onWake() { firstWins(instance, *this); }

void LS_BackgroundScript::UpdateBackGround(int TruckID) {
    const auto& district = Districts::of(TruckID);
    sky->picture = district.sky();
    show(*towns, district.town());
    show(*bushes, district.bushes());
    show(*parks, district.park());
    meadow->colour = district.meadow;
    for (Object* page : animals->children()) page->need<DistrictDecoration>().show(district.animals);
}

Until LS_BackgroundScript::untilReadyFor(int TruckID) {
    const auto& district = Districts::of(TruckID);
    // The names must match those in UpdateBackGround, or the wait prepares the wrong pictures.
    show(coming->need("Town"), district.town());
    show(coming->need("Bushes"), district.bushes());
    show(coming->need("Park"), district.park());
    show(coming->need("Sky"), district.sky());
    return untilPrepared(*coming);
}

}  // namespace vantorel
