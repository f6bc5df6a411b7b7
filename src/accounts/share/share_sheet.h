// The system's share sheet, and the popup that takes its place on the desktop.
#pragma once
#include <functional>
#include <string>

#include "engine/data/describe.h"
#include "engine/ui/text.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

ENUM(ShareResult, Unknown = 0, Shared = 1, NotShared = 2)

struct ShareRequest {
    std::string subject, text, link;
    std::string targetApp{};  // a package name; when it is empty, the player chooses
    /// Called once, with the app that the player chose.
    std::function<void(ShareResult, const std::string& app)> done{};
};

/// A service. The default is the desktop's, which opens ShareSheetPopup.
class ShareSheet {
public:
    virtual ~ShareSheet() = default;
    virtual bool isInstalled(const std::string& /*package*/) const { return false; }
    virtual void open(ShareRequest);
};

/// Shows the message, and copies it with its link to the clipboard.
class ShareSheetPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(ShareSheetPopup, PopOpenCloseAnim, subject, message, link, copied)
    ACTIONS(copy)

    Ref<Text> subject, message, link;
    std::string copied;  // what this opening has put on the clipboard

    void show(ShareRequest);
    void copy();

    void onClosed() override { finish(); }
    void onDestroyed() override { finish(); }

private:
    void finish();

    ShareRequest request_;
};

}  // namespace vantorel
