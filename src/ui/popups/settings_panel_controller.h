// The settings popup of the title and the map. Its switches work by themselves, and later modules add their own rows.
#pragma once
#include "engine/ui/text.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class SettingsPanelController : public PopOpenCloseAnim {
    COMPONENT_FROM(SettingsPanelController, PopOpenCloseAnim, versionText)
    ACTIONS(OpenMultiLangPanelFromMainScene, OpenHelp, OpenRateUsCallFromMainScene, OpenFacebookLink, OpenInstagramLink,
            OpenYoutubeLink, OpenTwitterLink, OpenDiscordLink, OnComplainClick, MoreApps, PrivacyPolicy,
            TermsAndServices)

    Ref<Text> versionText;

    void OpenMultiLangPanelFromMainScene();
    void OpenHelp();
    void OpenRateUsCallFromMainScene();

    // ---- pages in the browser. Offline, these open the "no internet" popup instead.
    void OpenFacebookLink();
    void OpenInstagramLink();
    void OpenYoutubeLink();
    void OpenTwitterLink();
    void OpenDiscordLink();
    void OnComplainClick() { OpenDiscordLink(); }
    void MoreApps();
    void PrivacyPolicy();
    void TermsAndServices();

    void onCreated() override;
    void onShown() override;
    void onClosed() override;
};

}  // namespace vantorel
