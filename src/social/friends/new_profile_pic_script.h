// Shows a player's photo from its address, which other players' documents supply.
#pragma once
#include <map>
#include <set>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"

namespace vantorel {

/// Only the photos of sign-in providers are loaded (photo_address.h), which have 5 to 30 KB. Without a photo, the
/// picture is hidden.
class NewProfilePicScript : public Component {
    COMPONENT(NewProfilePicScript, imageToUpdate, Loader)

    Ref<Image> imageToUpdate;
    Ref<Object> Loader;  // optional; shown while the photo loads

    void LoadImageUsingTask(const std::string& url, bool isOfStranger = false);

private:
    Routine download(std::string url);
    void show(const PictureName&, bool loading = false);

    std::string url_;
    Routine download_;
};

/// state<ProfilePhotos>(): the photos of this run. An address that has failed is not tried again.
struct ProfilePhotos {
    static constexpr int64_t LargestFile = 200'000, MostInHour = 10'000'000;  // bytes
    static constexpr double Timeout = 10;                                     // real seconds
    static constexpr int MostTogether = 3;

    /// Strangers who lead the leaderboards choose what everybody loads, so theirs aren't loaded beyond MostInHour.
    bool mayLoadOfStrangers();

    std::map<std::string, PictureName> loaded;
    std::set<std::string> failed;
    int running = 0;
    int64_t bytes = 0;     // in this hour
    double hourBegan = 0;  // in real time
};

}  // namespace vantorel
