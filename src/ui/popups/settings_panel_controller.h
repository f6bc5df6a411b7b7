// The settings popup of the title and the map. Its switches work by themselves, and later modules add their own rows.
#pragma once
#include "engine/ui/text.h"
#include "ui/language/label.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class SettingsPanelController : public PopOpenCloseAnim {
    COMPONENT_FROM(SettingsPanelController, PopOpenCloseAnim, versionText, options, more, turn)
    ACTIONS(turnPage, OpenMultiLangPanelFromMainScene, openHelp, OpenRateUsCallFromMainScene, OpenFacebookLink,
            OpenInstagramLink, OpenYoutubeLink, OpenTwitterLink, OpenDiscordLink, OnComplainClick, MoreApps,
            PrivacyPolicy, TermsAndServices)

    Ref<Text> versionText;
    Ref<Object> options, more;        // the two pages
    Ref<MultiLanguage_TextSet> turn;  // on the button that leads from one to the other

    void turnPage() { showPage(!more->active()); }

    void OpenMultiLangPanelFromMainScene();
    void openHelp();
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
    void onOpening() override { showPage(false); }
    void onShown() override;
    void onClosed() override;

private:
    void showPage(bool isMore);
};

}  // namespace vantorel
