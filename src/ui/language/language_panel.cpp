/*
 * Lets the player try languages before one is applied. ID holds the selection: onOpening() sets
 * it, a tap changes it through choose(), and showChoice() brings the buttons and the words in line
 * with it. Until saveLanguage() passes ID to LocalizationManager, speak() only previews the
 * language, by changing the popup's texts and the shared fonts. onClosed() then sets the fonts to
 * the language in force.
 */
#include "ui/language/language_panel.h"

#include <algorithm>
#include <map>
#include <utility>

#include "core/session/static_game_variables.h"
#include "core/store/sprefs.h"
#include "engine/assets/media.h"
#include "engine/assets/resource.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "ui/language/label.h"
#include "ui/language/localization.h"
#include "ui/language/translation.h"
#include "ui/preference_keys.h"

namespace vantorel {

DEFINE_COMPONENT(MultiLangPanelController)

/// Returns the id of the device's language, or of the language in use when the game has no table for it.
static int deviceLanguage() {
    const auto& languages = state<LocalizationManager>();
    const int id = StaticMethods::GetApplicationCurrentLanguage_ID();
    return std::ranges::count(languages.LanguageCollection(), id, &Language::Id) ? id : languages.ActiveLanguage().Id;
}

void MultiLangPanelController::onCreated() {
    for (const Language& language : state<LocalizationManager>().LanguageCollection()) {
        Object& button = create("ui/language_button", *LangButtonsParentHolder, std::to_string(language.Id));
        button.need("Name").need<Text>().text = language.Name;
        button.need<Button>().click.add(*this, [this, id = language.Id] { choose(id); });
    }
}

void MultiLangPanelController::OpenWithCloseCallback(std::function<void()> callback) {
    CloseAction = std::move(callback);
    OpenPanel();
}

void MultiLangPanelController::onOpened() {
    // Set only now, because onOpening() reads it to tell whether the player is new.
    SPrefs::SetInt(PreferenceKeys::FirstMulti, 1);
    const int likely = ID == none ? deviceLanguage() : ID;
    scrollRect->reveal(LangButtonsParentHolder->need(std::to_string(likely)), .3f);
}

void MultiLangPanelController::onOpening() {
    bool isAsked = SPrefs::GetInt(PreferenceKeys::FirstMulti) != 1;  // nothing is preselected for a new player
    // Starts afresh, so a selection that was never saved is dropped.
    ID = isAsked ? none : state<LocalizationManager>().ActiveLanguage().Id;
    invitation->object().setActive(isAsked);
    showChoice();
    scrollRect->scrollTo({0, 0});
}

void MultiLangPanelController::choose(int id) {
    // Only the first selection after none plays the punch and starts the endless pulse; a later
    // tap just moves the selection.
    if (std::exchange(ID, id) == none)
        punch(*OkButton, OkButton->object().scale, {.25f, .25f}, .5f, 3).realTime().then([this] {
            scaleTo(OkButton->object(), 1.06f, .55f).yoyo().endless().realTime();
        });
    showChoice();
}

void MultiLangPanelController::showChoice() {
    const bool isChosen = ID != none;
    // The likely language pulses only while nothing is selected. Afterwards this is -1, which is
    // no button's id.
    const int suggested = isChosen ? none : deviceLanguage();
    for (Object* button : LangButtonsParentHolder->children()) {
        button->need("Mark").setActive(button->id() == std::to_string(ID));
        button->need<Animator>().play(button->id() == std::to_string(suggested) ? "Pulse" : "Rest");
    }
    OkButton->interactable = isChosen;
    invitation->play(isChosen ? "Cheer" : "Ask");
    // The key must be set before speak() or RefreshLabel() runs below, since both read it.
    words->object().need<MultiLanguage_TextSet>().localizationKey =
        isChosen ? translatable("Great! Tap OK, and let's cook!") : translatable("Hello! Which language do you speak?");
    // The gallery shows all texts in one language.
    if (isChosen && state<LanguageOverride>().code.empty())
        speak(*std::ranges::find(state<LocalizationManager>().LanguageCollection(), ID, &Language::Id));
    else
        words->object().need<MultiLanguage_TextSet>().RefreshLabel();
}

/// Shows the popup in a language that is not applied yet.
void MultiLangPanelController::speak(const Language& language) {
    // The id serves as an index here, and at() throws when it is out of range.
    fonts().language(std::string(StaticMethods::Languages.at(size_t(language.Id)).device));
    const auto& table = resource<std::map<std::string, Translation>>("MultiLanguage/" + language.LanguageCode);
    for (const auto* label : object().allInChildren<MultiLanguage_TextSet>())
        if (const auto found = table.find(label->localizationKey); found != table.end())
            label->object().need<Text>().text = found->second.text;
}

void MultiLangPanelController::onClosed() { fonts().language(state<LocalizationManager>().locale()); }

void MultiLangPanelController::saveLanguage() {
    // Comes before ClosePanel(), so that onClosed() finds the new locale.
    if (ID != none) state<LocalizationManager>().ChangeLanguage(ID);
    ClosePanel();
}

}  // namespace vantorel
