// Shows a player's photo from its address, which other players' documents supply.
#pragma once
#include <map>
#include <set>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"

namespace vantorel {

/// Only the photos of sign-in providers are loaded (photo_address.h), at most 1 MB in 10 seconds. Without a photo, the
/// picture is hidden.
class NewProfilePicScript : public Component {
    COMPONENT(NewProfilePicScript, imageToUpdate, Loader)

    Ref<Image> imageToUpdate;
    Ref<Object> Loader;  // optional; shown while the photo loads

    void LoadImageUsingTask(const std::string& url);

private:
    Routine download(std::string url);
    void show(const PictureName&, bool loading = false);

    std::string url_;
    Routine download_;
};

/// state<ProfilePhotos>(): the photos of this run. An address that has failed is not tried again.
struct ProfilePhotos {
    static constexpr int64_t LargestFile = 1'000'000;
    static constexpr double Timeout = 10;

    std::map<std::string, PictureName> loaded;
    std::set<std::string> failed;
};

}  // namespace vantorel
