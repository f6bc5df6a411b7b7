#include "ui/language/language_panel.h"

#include <utility>

#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/ui/text.h"
#include "ui/language/localization.h"
#include "ui/preference_keys.h"

namespace vantorel {

DEFINE_COMPONENT(MultiLangPanelController)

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

void MultiLangPanelController::onOpened() { SPrefs::SetInt(PreferenceKeys::FirstMulti, 1); }

void MultiLangPanelController::onOpening() {
    bool isAsked = SPrefs::GetInt(PreferenceKeys::FirstMulti) != 1;  // nothing is preselected for a new player
    choose(isAsked ? none : state<LocalizationManager>().ActiveLanguage().Id);
    scrollRect->scrollTo({0, 0});
}

void MultiLangPanelController::choose(int id) {
    ID = id;
    for (Object* button : LangButtonsParentHolder->children())
        button->need("Mark").setActive(button->id() == std::to_string(id));
    OkButton->interactable = id != none;
}

void MultiLangPanelController::SaveLanguage() {
    if (ID != none) state<LocalizationManager>().ChangeLanguage(ID);
    ClosePanel();
}

}  // namespace vantorel
