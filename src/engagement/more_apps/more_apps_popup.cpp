/*
 * Fills the popup of other games from the shared AppList. Opening it starts or joins the download,
 * waits under the loading sign, and then creates one object per section, which in turn creates one
 * per game. A game's icon comes from this game's own table first, and a downloaded picture
 * replaces it when it arrives. The created sections stay for later openings.
 */
#include "engagement/more_apps/more_apps_popup.h"

#include "core/online/internet.h"
#include "engine/loading/scenes.h"
#include "leveldata/cache/download_image_cacher.h"
#include "leveldata/content/asset_bundle_link.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/outside_pages.h"
#include "ui/popups/common_loading_object.h"

namespace vantorel {

DEFINE_COMPONENT(MoreItemView)
DEFINE_COMPONENT(MoreItemSection)
DEFINE_COMPONENT(MoreAppsPopup)

namespace {

/// Returns the icon of a game that is already in this game's own table.
PictureName knownIcon(const AppData& app) {
    for (const MoreAppsInfoSection& section : knownApps())
        for (const MoreAppsInfo& known : section.apps)
            if (known.package_name == app.package_name) return known.picture;
    // An empty name tells show() that there is no picture yet, so it shows `waiting` instead.
    return {};
}

}  // namespace

void MoreItemView::show(const AppData& app) {
    _appData = app;
    _nameText->text = app.app_name;
    const PictureName known = knownIcon(app);
    _iconImage->picture = known;
    _iconImage->object().setActive(!known.empty());
    waiting->setActive(known.empty());
    if (app.app_icon_url.empty() || !DownloadImageCacher::Instance) return showStandIn();
    // An address with "://" is used as it stands, while one such as "icons/a.png" is passed
    // through contentUrl().
    const bool isWholeAddress = app.app_icon_url.find("://") != std::string::npos;
    DownloadImageCacher::Instance->OnStartDownloadImage(
        isWholeAddress ? app.app_icon_url : contentUrl(app.app_icon_url),
        [self = Ref(this)](const ImageLoadProcessResult& result) {
            // The download can outlast the item, so the callback checks its reference before it
            // touches any member.
            if (!self) return;
            if (!result.isLoadSuccessfull) return self->showStandIn();
            self->_iconImage->picture = result.loadedImage;
            self->_iconImage->object().setActive(true);
            self->waiting->setActive(false);
        });
}

void MoreItemView::showStandIn() {
    // `waiting` is active only while there is no picture. A known icon therefore stays when the
    // download fails or there is no address.
    if (!waiting->active()) return;
    _iconImage->picture = "icon_shop";
    _iconImage->object().setActive(true);
    waiting->setActive(false);
}

void MoreItemView::openStorePage() {
    service<OutsidePages>().open(ExtentionMethods::getStorePageOf(_appData.package_name, _appData.ios_url));
}

void MoreItemSection::show(const AppSection& section) {
    _titleText->text = GetLocalizedString(section.title);
    for (const AppData& app : section.apps)
        create("engagement/more_apps/item", *_spawnParent).need<MoreItemView>().show(app);
}

void MoreAppsPopup::OpenMoreAppPanel() {
    // The loading screen is checked first, so that the offline prompt doesn't open behind it
    // either.
    if (!Sceneloader::isScreenShown() && !InternetConnection::promptIfOffline()) OpenPanel();
}

void MoreAppsPopup::onOpening() {
    // No children means that nothing has been shown yet, or that the last download brought
    // nothing, so this is also the retry.
    if (_spawnParent->childCount() == 0) showSections();
}

void MoreAppsPopup::onClosed() {
    if (state<AppList>().isLoading()) CommonLoadingObject::Instance->SetLoading(false);
}

Routine MoreAppsPopup::showSections() {
    AppList& list = state<AppList>();
    list.load();
    // load() runs up to its first wait before it returns, so this is true for a download begun
    // here as well as for one that the side panel began earlier.
    if (list.isLoading()) {
        CommonLoadingObject::Instance->SetLoading(true);
        co_await until([&list] { return !list.isLoading(); });
        CommonLoadingObject::Instance->SetLoading(false);
    }
    for (const AppSection& section : list.sections())
        create("engagement/more_apps/section", *_spawnParent).need<MoreItemSection>().show(section);
}

}  // namespace vantorel
