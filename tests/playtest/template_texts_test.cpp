// Checks that the texts of all templates fit their boxes, in every language. The gallery also sees the texts that code
// fills in.
#include "engine/ui/text.h"
#include "playtest/gallery/layout_check.h"
#include "support/whole_game_test.h"
#include "ui/language/localization.h"

using namespace vantorel;
namespace fs = std::filesystem;

TEST_F(WholeGameTest, TheTextsOfTemplatesFitInEveryLanguage) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    Object& holder = inactiveCanvas();
    const fs::path folder = game.options.assets / "templates";
    for (const auto& file : fs::recursive_directory_iterator(folder))
        if (file.path().extension() == ".xml")
            engine::create(fs::relative(file.path(), folder).replace_extension().string(), holder);

    // Keeps each first text as the key. The loop below overwrites the shown text, and every
    // language has to start from the key again, not from the last translation.
    std::vector<std::pair<Text*, std::string>> english;
    for (Text* text : holder.allInChildren<Text>(true))
        if (!text->text.empty()) english.emplace_back(text, text->text);
    // With an empty folder or templates that lose their texts the loops below would check little
    // or nothing and still pass.
    EXPECT_GT(english.size(), 1000);
    auto& texts = state<LocalizationManager>();
    for (const Language& language : texts.LanguageCollection()) {
        // Must come before the texts are looked up, since GetLocalizedString takes no language.
        texts.ChangeLanguage(language.Id);
        for (const auto& [text, key] : english) {
            text->text = GetLocalizedString(key);
            EXPECT_EQ(checkText(*text).fitProblem, "") << language.LanguageCode;
        }
    }
}
