// The questions and answers of the help popup.
#include "ui/faq/faq_reader.h"

#include "engine/loading/scenes.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "support/game_test.h"
#include "support/written_files.h"
#include "ui/faq/faq_panel.h"

namespace vantorel {
namespace {

/// Writes the topics as "heading: question=answer question=answer; ...".
std::string topicsOf(const FAQReader& reader) {
    // Key[i] belongs to Dict2[i], and within a topic Key[j] to String[j], so the reader must leave
    // no key without its partner.
    std::string text;
    for (size_t i = 0; i < reader.plist.Key.size(); i++) {
        const FAQReader::Dict& topic = reader.plist.Dict2[i];
        text += reader.plist.Key[i] + ":";
        for (size_t j = 0; j < topic.Key.size(); j++) text += " " + topic.Key[j] + "=" + topic.String[j];
        text += "; ";
    }
    return text;
}

TEST(FaqTest, KeysAndValuesArePairedByPosition) {
    struct Case {
        const char *list, *topics;
        bool isRead = true;
    };
    const std::string two = "<key>A</key><dict><key>a b</key><string>1</string><key>c</key><string>2</string></dict>";
    const std::string interleaved = "<plist version=\"1.0\"><dict>" + two + "<key>B</key><dict/></dict></plist>";
    // The first two files hold the same topics, once with each key beside its value and once with
    // the keys first; B stays as an empty topic. In the third, "b" and "B" have no value and are
    // dropped. The fourth has an element of another type, which is passed over. The last three are
    // cut off, lack the outer dict or are empty, and count as not read.
    for (auto [list, topics, isRead] : {
             Case{interleaved.c_str(), "A: a b=1 c=2; B:; "},
             {"<plist><dict><key>A</key><key>B</key><dict><key>a "
              "b</key><key>c</key><string>1</string><string>2</string>"
              "</dict><dict/></dict></plist>",
              "A: a b=1 c=2; B:; "},
             {"<plist><dict><key>A</key><dict><key>a</key><string>1</string><key>b</key></dict><key>B</key></dict></"
              "plist>",
              "A: a=1; "},
             {"<plist><dict><date>2026</date><key>A</key><dict><key>a</key><string>1</string></dict></dict></plist>",
              "A: a=1; "},
             {"<plist><dict><key>A</key>", "", false},
             {"<plist><key>A</key></plist>", "", false},
             {"", "", false},
         }) {
        const engine::GameOptions options = withFiles({{"data/faq.xml", list}});
        {
            // The game lives in its own block, so that it has ended before its folder is deleted.
            engine::Game game(options);
            const FAQReader reader("faq");
            EXPECT_EQ(topicsOf(reader), topics) << list;
            EXPECT_EQ(reader.Read, isRead) << list;
            // A file that can't be read gives one logged error and no exception, and the reader
            // stays usable with no topics.
            EXPECT_EQ(game.errors(), isRead ? 0 : 1) << list;
        }
        std::filesystem::remove_all(options.assets);
    }
}

struct FaqPanelTest : GameTest {
    Object& layer = create("ui/popup_layer", world().scene());
};

TEST_F(FaqPanelTest, ABrokenFileLeavesAnEmptyPopup) {
    Object& popup = create("ui/faq/panel", layer);
    auto& panel = popup.need<FAQPanelController>();
    // Set before OpenPanel(), so that the panel looks for a file that doesn't exist. It must still
    // open, with no entries and one error.
    panel.textAsset = "no_such_file";
    panel.OpenPanel();
    steps(1);
    EXPECT_TRUE(panel.isOpen());
    EXPECT_EQ(panel.SelectionContent->childCount(), 0);
    expectedErrors = 1;
}

}  // namespace
}  // namespace vantorel
