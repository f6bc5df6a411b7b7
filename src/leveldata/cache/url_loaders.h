// Components that show the picture at an address. If it can't be loaded, the old picture stays.
//
//     <Image picture="icon_coin"/><ImageURLLoader url="https://example.com/a.png" targetImage="."
//     isLoadOnStart="true"/>
#pragma once
#include <string>

#include "engine/sprites/sprite.h"
#include "engine/ui/image.h"
#include "leveldata/cache/download_image_cacher.h"

namespace vantorel {

class ImageURLLoader : public Component {
    COMPONENT(ImageURLLoader, url, targetImage, isLoadOnStart, loadingObject)

    std::string url;  // a blank one loads nothing
    Ref<Image> targetImage;
    bool isLoadOnStart = false;
    Ref<Object> loadingObject;  // optional; shown while the picture loads

    void OnStartLoadImage();
    /// Passes the picture to the callback instead of showing it. The callback is dropped if this loader is destroyed.
    void OnStartLoadImage(std::string newUrl, DownloadImageCacher::Callback, std::string folderName = "");
    bool IsLocalCacheAvailable(const std::string& address, const std::string& folderName = "") const;
    void SetLoadingObjet(bool shown);

    void onStart() override;
};

class SpriteURLLoader : public Component {
    COMPONENT(SpriteURLLoader, url, spriteRenderer, isLoadOnStart)

    std::string url;
    Ref<Sprite> spriteRenderer;
    bool isLoadOnStart = false;

    void OnStartLoadImage();

    void onStart() override;
};

}  // namespace vantorel
