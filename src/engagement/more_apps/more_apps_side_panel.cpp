/*
 * Puts the side panel behind the MoreAppsPanel service, so that callers needn't know whether the
 * scene has one. The service creates the panel on demand, and the panel then fills itself from
 * knownApps() and slides by its pivot. isPanelOn records the wanted state and slide_ the motion
 * towards it, so opening and closing may interrupt each other.
 */
#include "engagement/more_apps/more_apps_side_panel.h"

#include "core/online/internet.h"
#include "engagement/more_apps/more_apps_popup.h"
#include "engine/loading/scenes.h"
#include "events/framework/timed_event.h"
#include "events/rivals/lightning_clash.h"
#include "ui/outside_pages.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(MoreApps)
DEFINE_COMPONENT(MoreAppsSidePanel)

namespace {

/// In a level, the strip of a duel needs the same edge of the screen.
bool isPlaceTaken() {
    if (state<Scenes>().name() != "gameplay") return false;
    const auto* clash = dynamic_cast<LightningClash*>(timedEvent("LightningClash"));
    // The casted pointer is null if there is no such event, which leaves the place free.
    return clash && clash->wasSeen && clash->duel() && clash->eventState() != OnlineEventState::NotActivate;
}

struct SidePanelOfScene : MoreAppsPanel {
    void OpenMoreAppsPanel() override {
        const auto& layer = OpenPopupContainer::instance;
        if (!layer || !layer->popupParent || isPlaceTaken()) return;
        // onWake() sets `instance` during create(), and the next line relies on that.
        if (!MoreAppsSidePanel::instance) create("engagement/more_apps/side_panel", *layer->popupParent);
        MoreAppsSidePanel::instance->OpenMoreAppsPanel();
    }
    void CloseMoreAppsPanel() override {
        if (MoreAppsSidePanel::instance) MoreAppsSidePanel::instance->CloseMoreAppsPanel();
    }
};

}  // namespace

void provideMoreAppsPanel() { provide<MoreAppsPanel>(std::make_unique<SidePanelOfScene>()); }

// ---- an entry

void MoreApps::show(const MoreAppsInfo& app) {
    app_ = app;
    img->picture = app.picture;
}

void MoreApps::OnClick() {
    service<OutsidePages>().open(ExtentionMethods::getStorePageOf(app_.package_name, app_.ios_url));
}

// ---- the panel

void MoreAppsSidePanel::onWake() {
    instance = this;
    for (const MoreAppsInfoSection& section : knownApps())
        for (const MoreAppsInfo& app : section.apps)
            create("engagement/more_apps/entry", *entries).need<MoreApps>().show(app);
}

void MoreAppsSidePanel::OpenMoreAppsPanel() {
    constexpr float Seconds = .25f;
    object().setActive(true);
    object().setIndex(-1);
    // An open panel has already come to the front above, and must not start its slide or the
    // download again.
    if (std::exchange(isPanelOn, true)) return;
    if (!InternetConnection::IsInternetOff()) state<AppList>().load();  // the popup then opens without a wait
    // Without this, a slide out that is still running would pull the pivot back and switch the
    // panel off at its end.
    slide_.kill();
    // The pivot runs from 0, out of view, to 1, fully in. Each step scrolls the list back to its
    // start, so the panel arrives showing the first entry.
    slide_ = change(*this, object().pivot.x, 1, Seconds).ease(Ease::Linear).realTime().onUpdate([this] {
        scrollRect->scrollTo({0, 0});
    });
    afterReal(*this, 0, [this] { object().setIndex(-1); });  // the popup that it accompanies may take the front first
}

void MoreAppsSidePanel::CloseMoreAppsPanel() {
    constexpr float Seconds = .3f;
    if (!std::exchange(isPanelOn, false)) return;
    slide_.kill();
    // The object stays active until the slide is over, or the panel would vanish at once instead
    // of moving out.
    slide_ = change(*this, object().pivot.x, 0, Seconds).ease(Ease::Linear).realTime().then([this] {
        object().setActive(false);
    });
}

void MoreAppsSidePanel::OpenNewMoreApp() {
    if (!slide_.running() && MoreAppsPopup::instance) MoreAppsPopup::instance->OpenMoreAppPanel();
}

}  // namespace vantorel
