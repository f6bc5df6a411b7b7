// Texts in the player's language.
#include <iterator>
#include <map>
#include <set>

#include "core/platform.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/reward.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "engine/draw/font_library.h"
#include "engine/draw/letters.h"
#include "engine/draw/markup.h"
#include "engine/ui/text.h"
#include "support/game_test.h"
#include "support/written_files.h"
#include "ui/language/formats.h"
#include "ui/language/label.h"
#include "ui/language/localization.h"
#include "ui/language/mirrored_row.h"
#include "ui/language/translation.h"
#include "ui/time/time_texts.h"

namespace vantorel {
namespace {

// Ids as ChangeLanguage takes them. They are also positions in StaticMethods::Languages, so they
// can't be renumbered here alone.
constexpr int english = 0, french = 1, german = 2, arabic = 8, japanese = 13, russian = 14, turkish = 17, tajik = 22,
              polish = 31;

/// A game with small tables of its own.
struct LanguageTest : GameTest {
    LanguageTest() : GameTest(withFiles(tables())) {}
    // Deletes the assets folder with all its contents. The options must therefore come from
    // withFiles, which writes a folder for the test, and not name the game's real assets.
    ~LanguageTest() override { std::filesystem::remove_all(game.options.assets); }

    // The gaps matter to the tests: French lacks "Someting wrong" and has an empty text for
    // "Empty", and Japanese isn't listed at all. The languages are out of order, so an id can't be
    // mistaken for a position in this list. German has the code "gr", which differs from the "de"
    // that a device reports.
    static std::map<std::string, std::string> tables() {
        const std::string folder = "data/MultiLanguage/";
        return {
            {folder + "Languages.json", R"([{"Id": 0, "Name": "English", "LanguageCode": "en"},
                                            {"Id": 2, "Name": "Deutsch", "LanguageCode": "gr"},
                                            {"Id": 8, "Name": "العربية", "LanguageCode": "ar"},
                                            {"Id": 1, "Name": "Français", "LanguageCode": "fr"}])"},
            {folder + "en.json", R"({"Play": "Play", "Someting wrong": "Something is wrong"})"},
            {folder + "ar.json", R"({"Play": "العب"})"},
            {folder + "gr.json", R"({"Play": "Spielen"})"},
            {folder + "fr.json",
             R"({"Play": "Jouer", "Truck": "Camion", "Empty": "", "Five": "Cinq", "min": "{0} minutes",
                                     "Salt": "Sel &amp; poivre\\n\n", "Level {0} of {1}": "{1} niveaux, ici le {0}",
                                     "You won [[count]] coins": "[[count]] pièces[[x]] !",
                    "{0} of {1} stars": {"{1} one": "{0} sur une étoile",
                                         "{1} other": {"one": "{0} seule sur {1}", "other": "{0} sur {1} étoiles"}}})"},
        };
    }
    static void speak(int id) { state<LocalizationManager>().ChangeLanguage(id); }

    /// Switched off, so that a test can say more about it.
    static MultiLanguage_TextSet& addLabel(const std::string& text) {
        // Switched off before the components are added, so the label doesn't translate until the
        // test activates it.
        Object& object = world().scene().add("Label");
        object.setActive(false);
        object.add<Text>().text = text;
        return object.add<MultiLanguage_TextSet>();
    }
    static const std::string& shown(const MultiLanguage_TextSet& label) { return label.object().need<Text>().text; }
};

// Runs on the game's own tables, where LanguageTest brings small ones.
struct Languages : GameTest {};

TEST_F(Languages, HaveAGlyphForEachLetter) {
    // A relative path: the test has to run from the folder that contains assets.
    FontLibrary fonts("assets/fonts");
    for (const Language& language : state<LocalizationManager>().LanguageCollection()) {
        // Ids index the list of codes; at() throws for an id beyond its end instead of reading
        // past it.
        const auto& [code, device] = StaticMethods::Languages.at(size_t(language.Id));
        EXPECT_EQ(code, language.LanguageCode) << "the save would choose another language than " << language.Name;
        fonts.language = device;
        std::set<char32_t> letters;
        for (const auto& [key, translation] :
             resource<std::map<std::string, Translation>>("MultiLanguage/" + language.LanguageCode))
            translation.hasText([&](const std::string& text) {
                Markup markup;
                // Reading the text as markup keeps the letters of tags out of the set. The
                // language's name is appended because its letters need glyphs too.
                markup.read(text + language.Name, true);
                letters.insert(markup.letters.begin(), markup.letters.end());
                // The lambda merely collects. Answering false means that no text counts as found,
                // so the walk goes on through the remaining plural forms.
                return false;
            });
        for (const char32_t letter : letters) {
            // Control characters, the space, and U+200B to U+200F (zero-width characters and
            // direction marks) draw nothing and need no glyph.
            const bool isInvisible = letter <= ' ' || (letter >= 0x200B && letter <= 0x200F);
            // Reports a failure and carries on, so one run lists the missing letters of all
            // languages.
            if (!isInvisible && !fonts.fontFor(letter, writingSystemOf(letter), nullptr)->has(letter))
                ADD_FAILURE() << language.Name << " uses " << toUtf8({&letter, 1}) << ", U+" << std::hex
                              << uint32_t(letter);
        }
    }
}

TEST_F(Languages, InflectWhatIsCounted) {
    // An entry holds until the next larger number. Russian 7 lies between 5 and 21 and takes the
    // form of 5; 21 returns to the form of 1, while Polish 21 still takes that of 5. Each map must
    // begin at 0, or std::prev would step before its first entry.
    const std::map<int, std::map<int, std::string>> dishes{
        // by language, and by the first number that takes the form
        {english, {{0, "dishes"}, {1, "dish"}, {2, "dishes"}}},
        {russian, {{0, "блюд"}, {1, "блюдо"}, {2, "блюда"}, {5, "блюд"}, {21, "блюдо"}, {22, "блюда"}, {25, "блюд"}}},
        {polish, {{0, "dań"}, {1, "danie"}, {2, "dania"}, {5, "dań"}, {22, "dania"}, {25, "dań"}}},
        {arabic, {{0, "طبق"}, {1, "طبقًا"}, {2, "طبقين"}, {3, "أطباق"}, {11, "طبقًا"}}}};
    for (const auto& [language, forms] : dishes) {
        state<LocalizationManager>().ChangeLanguage(language);
        for (int number = 0; number <= 25; number++) {
            // The space added at the end lets a form be searched with a space on either side even
            // when it is the last word. Without that, "dish" would also be found in "dishes".
            const std::string text = GetLocalizedString("Serve {0} dishes", number) + " ";
            EXPECT_NE(text.find(" " + std::prev(forms.upper_bound(number))->second + " "), text.npos) << text;
        }
    }
}

TEST_F(Languages, WriteNumbersDatesAndCountriesTheirWay) {
    struct Case {
        int language;
        const char *number, *percent, *date, *country;
    };
    // U+00A0 is a no-break space, which keeps a number and its percent sign on one line.
    const Case cases[] = {{english, "12,500.50", "12.5%", "12/26/2026", "Germany"},
                          {french, "12\u00A0500,50", "12,5\u00A0%", "26/12/2026", "Allemagne"},
                          {turkish, "12.500,50", "%12,5", "26.12.2026", "Almanya"},
                          {japanese, "12,500.50", "12.5%", "2026/12/26", "ドイツ"}};
    for (const auto& [language, number, percent, date, country] : cases) {
        state<LocalizationManager>().ChangeLanguage(language);
        EXPECT_EQ(shownNumber(12500.5, 2), number);
        // Takes a fraction: .125 is shown as 12.5 percent.
        EXPECT_EQ(shownPercent(.125), percent);
        // One minute before midnight, so that a shift by a time zone would show as the 27th.
        EXPECT_EQ(shownDate(Date::of(2026, 12, 26, 23, 59)), date);
        EXPECT_EQ(shownCountry("Germany"), country);
    }
    state<LocalizationManager>().ChangeLanguage(turkish);
    EXPECT_EQ(shownCountry("United States"), "ABD") << "the full name is too long for a profile";
    state<LocalizationManager>().ChangeLanguage(tajik);
    EXPECT_EQ(shownCountry("United States"), "ИМ") << "its 16 wide letters don't fit either";
    state<LocalizationManager>().ChangeLanguage(arabic);
    EXPECT_EQ(shownNumber(12500), "12,500") << "the game's Arabic has Latin digits";
    // Just the first letter is raised, not the one after the dash. It is Cyrillic and takes two
    // bytes in UTF-8, so changing a single byte as for ASCII would not do.
    EXPECT_EQ(withCapital("суббота — воскресенье"), "Суббота — воскресенье");
}

TEST_F(LanguageTest, ANewPlayerReadsTheDevicesLanguage) {
    struct Case {
        const char *device, *play;
    };
    // The region is ignored: "fr-CA" leads to French. Japanese has no table here and an empty
    // culture names no language, so both end in English.
    for (auto [device, play] : {Case{"fr-CA", "Jouer"}, {"de-AT", "Spielen"}, {"ja-JP", "Play"}, {"", "Play"}}) {
        platform().culture = device;
        // A new manager is made for each check, because the language is chosen when it starts.
        EXPECT_EQ(LocalizationManager().GetLocalizedString("Play"), play) << device;
    }
    SPrefs::SetInt(DBKeys::MultiLagSelect, german);
    platform().culture = "fr-CA";
    EXPECT_EQ(LocalizationManager().GetLocalizedString("Play"), "Spielen") << "a choice outweighs the device";

    SPrefs::SetString("Language", "ar");
    EXPECT_EQ(LocalizationManager().GetLocalizedString("Play"), "العب") << "a code in the save outweighs the choice";
    // The German choice is still saved, yet an unknown code leads to English and not back to that
    // choice.
    SPrefs::SetString("Language", "zz");
    EXPECT_EQ(LocalizationManager().GetLocalizedString("Play"), "Play");
}

TEST_F(LanguageTest, WhatATableLacksIsShownInEnglish) {
    // French has a table with gaps, Japanese has none; both must fall back alike.
    for (int id : {french, japanese}) {
        speak(id);
        EXPECT_EQ(GetLocalizedString("Someting wrong"), "Something is wrong");
        // The French text is empty and the English table has no such entry, so the key itself is
        // shown.
        EXPECT_EQ(GetLocalizedString("Empty"), "Empty");
        EXPECT_EQ(GetLocalizedString(""), "");
    }
}

TEST_F(LanguageTest, TagsInValuesHaveNoEffect) {
    // Untagged text gives at most one span, so a second one means that a tag took effect.
    auto hasTags = [](const std::string& text) {
        Markup markup;
        markup.read(text, true);
        return markup.spans.size() > 1;
    };
    EXPECT_FALSE(hasTags(GetLocalizedString("Hello {0}", "Anna<size=400>")));
    // MarkupValue is how a caller passes tags that are meant to work; a plain string with the same
    // content is shown as written.
    EXPECT_TRUE(hasTags(GetLocalizedString("Hello {0}", MarkupValue{"<size=40>Anna"})));
    // The second name is already escaped. Entities in a translation are decoded, as "Salt" shows,
    // but in a value that must not turn them into a tag.
    for (const char* name : {"<size=400>", "&lt;size=400&gt;"})
        EXPECT_FALSE(hasTags(state<LocalizationManager>().GetLocalizedString("Hello [[name]]", {"name", name})));
}

TEST_F(LanguageTest, ValuesAndSignsSurviveTranslation) {
    speak(french);
    // The translation puts {1} before {0}. The value "{1}" lands in the place of {0} and is not
    // filled in again with 40, so values are inserted in a single pass.
    EXPECT_EQ(GetLocalizedString("Level {0} of {1}", "{1}", 40), "40 niveaux, ici le {1}");
    EXPECT_EQ(GetLocalizedString("{0} {2} {"), "{0} {2} {");
    // One value fills {0}; {2} has none and stays, as does the brace that is never closed.
    EXPECT_EQ(GetLocalizedString("{0} {2} {", 5), "5 {2} {");
    // The entity is decoded, and both the spelled-out \n and the real line break at the end are
    // dropped.
    EXPECT_EQ(GetLocalizedString("Salt"), "Sel & poivre");
    provideTimeUnits();
    // The outer parentheses are needed: the preprocessor would take the comma inside the braces
    // for one between macro arguments.
    EXPECT_EQ((RewardDataType{RewardType::NoBurnInfinite, 30}.GetAmountString()), "30 minutes");

    const auto& manager = state<LocalizationManager>();
    // The value "Five" is itself looked up and becomes "Cinq", while [[x]], which has no value,
    // vanishes.
    EXPECT_EQ(manager.GetLocalizedString("You won [[count]] coins", {"count", "Five"}), "Cinq pièces !");
    EXPECT_EQ(manager.GetLocalizedString("Half [[open", {"open", "Five"}), "Half [[open");
}

// The table first chooses by {1}, then by {0} if that branch has forms of its own. For 5 and 1 the
// first choice already ends at a text; for "1" and 5 it goes to "other" and from there to "one".
TEST_F(LanguageTest, NumbersChooseThePluralForms) {
    speak(french);
    const std::string key = "{0} of {1} stars";
    EXPECT_EQ(GetLocalizedString(key, 5, 1), "5 sur une étoile");
    EXPECT_EQ(GetLocalizedString(key, "1", 5), "1 seule sur 5") << "a text may hold a number";
    // The shown text is tagged, so the number that picks the form is passed beside it.
    EXPECT_EQ(GetLocalizedString(key, MarkupValue{"<b>3</b>", 3}, 5), "<b>3</b> sur 5 étoiles");
    EXPECT_EQ(GetLocalizedString(key, "Anna", 1'000'000), "Anna sur 1000000 étoiles")
        << "the form of millions is left out";
    EXPECT_EQ(GetLocalizedString(key), "{0} sur {1} étoiles");
}

TEST_F(LanguageTest, LabelsFollowTheLanguage) {
    MultiLanguage_TextSet &play = addLabel("Play"), &truck = addLabel("Truck 3"), &hidden = addLabel("Play");
    // Only the key's part of the text is translated, which keeps the 3 of "Truck 3". It is set
    // while the label is still off, before its first translation.
    truck.localizationInputKey = "Truck";
    play.object().setActive(true);
    truck.object().setActive(true);

    speak(french);
    EXPECT_EQ(shown(play), "Jouer");
    EXPECT_EQ(shown(truck), "Camion 3");
    speak(german);
    EXPECT_EQ(shown(play), "Spielen");
    // It was off during both changes and has to catch up with the current language when it is
    // switched on.
    hidden.object().setActive(true);
    EXPECT_EQ(shown(hidden), "Spielen");
    EXPECT_EQ(shown(copy(play.object(), world().scene()).need<MultiLanguage_TextSet>()), "Spielen");
    // The label shows "Spielen" by now, so it must have kept its key to find the way back.
    speak(english);
    EXPECT_EQ(shown(play), "Play");
}

TEST_F(LanguageTest, RowsAreMirroredInArabic) {
    Object& row = world().scene().add("Row");
    row.size = {10, 1};
    Object& name = row.add("Name");
    // Fixed to the left edge of the row. The row spans -5 to 5, so with an offset of 1 the name
    // starts at -4; mirrored, it ends at 4 and, being 4 wide, starts at 0.
    name.anchorMin = name.anchorMax = name.pivot = {0, .5f};
    name.position = {1, 0};
    name.size = {4, 1};
    Text& text = name.add<Text>();
    text.wrap = false;
    text.align = 0;
    Object& arrow = row.add("Arrow");
    arrow.rotation = 30;
    row.add<MirroredRow>().arrows = {&arrow};
    // The left edge in the coordinates of the parent, which shows the mirrored place whichever
    // anchors produced it.
    auto leftOf = [](const Object& object) { return object.local()(object.box().min).x; };

    speak(arabic);
    EXPECT_EQ(leftOf(name), 0);
    EXPECT_EQ(text.align, 1);
    EXPECT_EQ(arrow.rotation, -30);
    EXPECT_EQ(arrow.scale.x, -1);
    // Mirroring the copied row a second time would put the name back at -4.
    EXPECT_EQ(leftOf(copy(row, world().scene()).need("Name")), 0) << "a copy stays mirrored";
    speak(english);
    EXPECT_EQ(leftOf(name), -4);
    EXPECT_EQ(text.align, 0);
    EXPECT_EQ(arrow.scale.x, 1);
}

}  // namespace
}  // namespace vantorel
