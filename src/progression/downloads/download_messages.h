// What the player is told when a truck's download can't start or has failed.
#pragma once
#include <string>

#include "engine/ui/text.h"
#include "leveldata/content/content_server.h"
#include "ui/language/localization.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

inline constexpr const char* DownloadAlreadyRunning = translatable("Download Already Runnning");

/// Returns false, and opens the "no internet" popup, when the content server is out of reach.
bool checkContentIsReachable();
/// Opens the "no internet" popup, or DownloadErrorPopup when the connection was not the cause.
void showDownloadError(TransferError);

class DownloadErrorPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(DownloadErrorPopup, PopOpenCloseAnim, words)

    Ref<Text> words;
};

/// A speech bubble that pops up and then destroys itself.
class DownloadAlreadyRunningPop : public Component {
    COMPONENT(DownloadAlreadyRunningPop, Message)

    Ref<Text> Message;

    /// Shows an English text, translated, over an object. It replaces the previous bubble.
    static void show(const Object& over, const std::string& message);
    void InitMessage(const std::string& msg) { Message->text = GetLocalizedString(msg); }

    void onEnable() override;
};

}  // namespace vantorel
