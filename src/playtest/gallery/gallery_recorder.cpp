#include "playtest/gallery/gallery_recorder.h"

#include <algorithm>
#include <bit>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <numeric>
#include <utility>

#include "engine/assets/media.h"
#include "engine/draw/screen.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"
#include "engine/ui/text.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"
#include "playtest/gallery/forked_copy.h"
#include "playtest/gallery/layout_check.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {
namespace {

constexpr int FramesPerSample = 15;
constexpr int SamplesAtRest = 6;    // a screen has settled when nothing has moved for this long
constexpr int MostSamples = 32;     // some screens never rest
constexpr float LargestWobble = 8;  // reference pixels between two samples; buttons pulse and badges hop

bool isDigit(char c) { return c >= '0' && c <= '9'; }

std::string withoutDigits(std::string text) {
    std::erase_if(text, isDigit);
    return text;
}

/// Lets a journey's check of a text pass although the game shows another language than the journey has chosen.
bool matchesInShownLanguage(const std::string& shown, const std::string& expected) {
    const auto& texts = state<LocalizationManager>();
    const bool hasWords = std::ranges::any_of(expected, [](unsigned char c) { return c > 127 || std::isalpha(c); });
    if (!hasWords || texts.ActiveLanguage().LanguageCode == state<LanguageOverride>().code) return false;
    if (texts.hasText(expected)) return shown.find(texts.GetLocalizedString(expected)) != std::string::npos;
    return !shown.empty();  // a part of a text, or one with values filled in, cannot be looked up
}

const CheckedWidget* findIn(const std::vector<CheckedWidget>& sample, const CheckedWidget& widget) {
    const auto found = std::ranges::find(sample, widget.component, &CheckedWidget::component);
    return found == sample.end() ? nullptr : &*found;
}

bool isAtRest(const CheckedWidget& widget, const std::vector<CheckedWidget>& before) {
    const CheckedWidget* earlier = findIn(before, widget);
    return earlier && (earlier->centre - widget.centre).length() <= LargestWobble;
}

}  // namespace

GalleryRecorder::GalleryRecorder(GalleryOptions options) : options_(std::move(options)), folder_(options_.folder) {
    if (!options_.language.empty()) {
        state<LanguageOverride>().code = options_.language;
        state<ScriptCommands>().textMatches = matchesInShownLanguage;
    }
    game().frameEnded.listen(*this, [this] {
        if (!isCopy_) watch();
    });
}

GalleryRecorder::Subject GalleryRecorder::currentSubject() {
    const PopupTracker::Popup* popup = popups_.top();
    if (Sceneloader::isScreenShown()) return {"loading", &Sceneloader::instance->LoadingCanvas->object(), {}};
    if (popup) return {popup->name, &popup->panel(), popup->definitions};
    return {"scene-" + state<Scenes>().name(), {}, {}};
}

std::string GalleryRecorder::Subject::key() const {
    return std::accumulate(definitions.begin(), definitions.end(), name);
}

void GalleryRecorder::watch() {
    const Subject before = std::exchange(subject_, currentSubject());
    const bool changed = subject_ != before;
    if (!changed && gameClock().frame % FramesPerSample != 0) return;
    const bool hasNewTexts = rememberTexts();
    const std::string key = subject_.key();
    // What goes away by itself, like the loading screen, hardly ever settles. It is checked less and less often.
    const bool isDue = changed && !folder_.isChecked(key) && std::has_single_bit(++arrivals_[key]);
    if (!hasNewTexts && !isDue) return;

    const std::optional<bool> settled = runInForkedCopy([this] {
        isCopy_ = true;
        return inspect();
    });
    if (!settled) folder_.addFinding(subject_.name + ": the game crashed while this was checked", options_.journey);
    if (settled.value_or(true)) folder_.addChecked(key);
}

/// Returns whether any text is new to all journeys. Numbers of equal length count as the same, or every tick of a timer
/// would be new.
bool GalleryRecorder::rememberTexts() {
    bool areNew = false;
    for (const Text* text : (subject_.popup ? subject_.popup->allInChildren<Text>() : findAll<Text>())) {
        std::string shape = text->text;
        std::ranges::replace_if(shape, isDigit, '0');
        const std::string key = subject_.name + withoutDigits(text->object().path()) + shape;
        if (seenTexts_.insert(key).second && folder_.addChecked(key)) areNew = true;
    }
    return areNew;
}

/// Runs in the forked copy. Returns false when the subject went away before it had settled.
bool GalleryRecorder::inspect() {
    std::set<std::string> reported;
    auto report = [&](const std::string& problem) {
        if (!problem.empty() && reported.insert(problem).second) folder_.addFinding(problem, options_.journey);
    };
    // The screen behind a popup moves its bars out of sight on purpose.
    auto belongsToSubject = [&](const CheckedWidget& widget) {
        return !subject_.popup || widget.component->object().isInside(*subject_.popup);
    };

    std::vector<CheckedWidget> before, now = checkLayout();
    for (int sample = 0, resting = 0; sample < MostSamples && resting < SamplesAtRest; sample++) {
        for (int frame = 0; frame < FramesPerSample; frame++) {
            playFrame();
            if (currentSubject() != subject_) return false;
        }
        before = std::exchange(now, checkLayout());
        resting++;
        for (const CheckedWidget& widget : now) {
            // Checked in every sample, because toasts and the like are gone before the screen has settled.
            const CheckedWidget* earlier = findIn(before, widget);
            if (earlier && !earlier->fitProblem.empty()) report(widget.fitProblem);
            if (belongsToSubject(widget) && !isAtRest(widget, before)) resting = 0;
        }
    }
    for (const CheckedWidget& widget : now) {
        if (!belongsToSubject(widget) || !isAtRest(widget, before)) continue;
        const CheckedWidget& earlier = *findIn(before, widget);
        if (!earlier.positionProblem.empty()) report(widget.positionProblem);
        const bool isScaling = std::abs(earlier.fontSize - widget.fontSize) > 1;
        if (widget.fontSize > 0 && !isScaling) folder_.addText(widget.fontSize, widget.name, options_.journey);
    }
    for (const std::string& definition : subject_.definitions) folder_.addOpened(definition);
    takePicture();
    return true;
}

void GalleryRecorder::takePicture() const {
    std::string contents;
    for (const Text* text : (subject_.popup ? subject_.popup->allInChildren<Text>() : findAll<Text>()))
        contents += withoutDigits(text->text);
    const auto file = folder_.reservePicture(subject_.name, contents);
    if (!file) return;
    Screen screen(Screen::Kind::Offscreen, "", options_.width, options_.height, pictures().builtIn(), fonts());
    const Camera* camera = mainCamera();
    screen.draw(camera ? camera->background : Camera().background, drawView);
    screen.save(*file);
}

}  // namespace vantorel
