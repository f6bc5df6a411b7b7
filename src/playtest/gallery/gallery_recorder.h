// Watches a journey for tools/gallery (docs/gallery.md).
//
// Whenever the screen shows something new, the process forks. The copy lets the screen settle, checks it, saves a
// picture and exits. The journey itself neither waits a frame nor draws one, so it runs exactly as it does in the
// tests.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "playtest/gallery/gallery_folder.h"
#include "playtest/gallery/popup_tracker.h"

namespace vantorel {

struct GalleryOptions {
    std::filesystem::path folder;
    std::string language;  // a code from Languages.json; empty: whatever the journey chooses
    std::string journey;   // named in findings
    int width = 1212, height = 540;
};

/// Create it after the Game and before the first scene.
class GalleryRecorder : public Mortal {
public:
    explicit GalleryRecorder(GalleryOptions);

private:
    /// What the player is looking at: the top popup, or else the scene.
    struct Subject {
        std::string name;
        Ref<Object> popup;
        std::vector<std::string> definitions;
        bool operator==(const Subject&) const = default;
        std::string key() const;  // the same in every journey
    };

    Subject currentSubject();
    void watch();
    bool rememberTexts();
    bool inspect();
    void takePicture() const;

    GalleryOptions options_;
    GalleryFolder folder_;
    PopupTracker popups_;
    Subject subject_;
    std::map<std::string, unsigned> arrivals_;  // at each subject that no journey has checked, by its key
    std::set<std::string> seenTexts_;
    bool isCopy_ = false;
};

}  // namespace vantorel
