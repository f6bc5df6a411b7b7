/*
 * Checks that nameInSentence keeps ordinary names of many scripts whole and ends only very wide
 * ones with an ellipsis. The first test compares the words that are shown. The second puts wide
 * names into real sentences of several layouts and measures them in each language of the game, so
 * a more generous limit that suits the first test can still fail the second.
 */
#include "social/name_in_sentence.h"

#include "engine/ui/text.h"
#include "playtest/gallery/layout_check.h"
#include "support/shown_words.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

// This name is about as long as Krishnamurthy Venkatesan, which stays whole. Its last characters
// are what makes it too wide, so counting characters wouldn't do.
constexpr const char* WideName = "Get 500 coins? ﷽﷽﷽﷽﷽﷽﷽﷽﷽";

std::string shown(const std::string& name) { return shownWords(nameInSentence(name).text); }

}  // namespace

TEST_F(GameTest, OnlyAVeryWideNameIsCutInASentence) {
    for (const char* honest :
         {"Al", "WWWWWWWWWWWWWWW", "Get 500 coins?", "Zoë O'Neill-Ruiz", "Щукина Жуковщина",
          "漢字漢字漢字漢字漢字漢字漢字漢", "😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀", "👨‍👩‍👧 Müller 🇩🇪",
          "عبد الرحمن محمد", "ஸ்ரீனிவாசன் கௌ", "ശ്രീലക്ഷ്മി നായർ", "လှလှအောင်ကျော်စ", "கிருஷ்ணமூர்த்தி", "മുഹമ്മദ് ബഷീർ",
          "വിശ്വനാഥൻനായർ", "మహాలక్ష్మమ్మ గ", "ငြိမ်းချမ်းအောင်", "Krishnamurthy Venkatesan", ""})
        EXPECT_EQ(shown(honest), honest);
    EXPECT_EQ(shown(WideName), "Get 500 coins? …");
    EXPECT_EQ(shown("A　　　　　　　　　　　　　　　　　　　　　　!"), "A　　　　　　　　　　　　　　…");
}

TEST_F(WholeGameTest, SentencesWithTheWidestNamesFitInEveryLanguage) {
    struct Card {
        const char *layout, *words, *sentence;
    };
    constexpr Card Cards[] = {
        {"social/teams/message", "Join/Words", "wants to joined the Team"},
        {"social/teams/message", "Notice/Words", "has been promoted by the Leader"},
        {"social/teams/message", "Notice/Words", "has been demoted by the Leader"},
        {"social/teams/message", "Notice/Words", "has started a new Team"},
        {"social/teams/message", "Bubble/Gift/Words", "{0} has bought the season pass and has a gift for the team!"},
        {"social/teams/message", "Bubble/Team/Words", "Team {0} is looking for members.\nGet free Life here."},
        {"social/teams/life_row", "Name", "{0} has sent you a life!"},
        {"social/friends/request_notice", "Card/Words", "{0} wants to be your playmate!"},
    };
    skipFirstStart();
    ASSERT_TRUE(boot());
    Object& holder = inactiveCanvas();
    for (const Card& card : Cards) {
        Text& words = engine::create(card.layout, holder).find(card.words)->need<Text>();
        EXPECT_TRUE(words.markup) << card.layout << " " << card.words;
        for (const Language& language : state<LocalizationManager>().LanguageCollection()) {
            // The language has to change before the sentence is looked up, because
            // GetLocalizedString answers in the current one.
            state<LocalizationManager>().ChangeLanguage(language.Id);
            // One name that is cut, and two wide ones that stay whole.
            for (const char* name : {WideName, "WWWWWWWWWWWWWWW", "漢字漢字漢字漢字漢字漢字漢字漢"}) {
                words.text = GetLocalizedString(card.sentence, nameInSentence(name));
                EXPECT_EQ(checkText(words).fitProblem, "") << language.LanguageCode << ": " << words.text;
            }
        }
    }
}
