/*
 * Hands the address of a component to the shared picture cache, and puts the result into an Image
 * or a Sprite through a callback. The loader for an Image also shows a loading object during the
 * request and can serve a caller's own callback. A DownloadImageCacher has to be awake before
 * either loader starts.
 */
#include "leveldata/cache/url_loaders.h"

#include <utility>

#include "engine/scene/object.h"

namespace vantorel {

DEFINE_COMPONENT(ImageURLLoader)
DEFINE_COMPONENT(SpriteURLLoader)

namespace {

/// Returns a callback that gives a loaded picture to an Image or a Sprite, if that still exists.
template <class View>
DownloadImageCacher::Callback showIn(Ref<View> view) {
    // The view is checked when the result arrives, because it may be destroyed during the
    // download.
    return [view](const ImageLoadProcessResult& result) {
        if (view && result.isLoadSuccessfull) view->picture = result.loadedImage;
    };
}

}  // namespace

void ImageURLLoader::onStart() {
    if (isLoadOnStart) OnStartLoadImage();
}

void ImageURLLoader::OnStartLoadImage() { OnStartLoadImage(url, showIn(targetImage)); }

void ImageURLLoader::OnStartLoadImage(std::string newUrl, DownloadImageCacher::Callback callback,
                                      std::string folderName) {
    url = std::move(newUrl);
    // A blank address ends here, before the loading object is shown, and the callback is not
    // called.
    if (trimmed(url).empty()) return;
    // Has to come before the request, which may call back at once. In the other order, the loading
    // object would stay visible after a picture that was cached.
    SetLoadingObjet(true);
    auto loaded = [self = Ref(this), callback = std::move(callback)](const ImageLoadProcessResult& result) {
        if (!self) return;
        self->SetLoadingObjet(false);
        callback(result);
    };
    DownloadImageCacher::Instance->OnStartDownloadImage(url, std::move(loaded), std::move(folderName));
}

bool ImageURLLoader::IsLocalCacheAvailable(const std::string& address, const std::string& folderName) const {
    return !trimmed(url).empty() && DownloadImageCacher::Instance->IsCacheAvailable(address, folderName);
}

void ImageURLLoader::SetLoadingObjet(bool shown) {
    if (loadingObject) loadingObject->setActive(shown);
}

void SpriteURLLoader::onStart() {
    if (isLoadOnStart) OnStartLoadImage();
}

void SpriteURLLoader::OnStartLoadImage() {
    if (!url.empty()) DownloadImageCacher::Instance->OnStartDownloadImage(url, showIn(spriteRenderer));
}

}  // namespace vantorel
