// Publishes the progress of two devices, and merges each into the other. An earlier version of the game has written the
// expected documents of the first device. They never change, because players still have them.
#include "core/service.h"
#include "engine/platform/storage.h"
#include "events/framework/calendar.h"
#include "records/documents/document_paths.h"
#include "support/social_test.h"

using namespace vantorel;

namespace {

std::string fileText(const std::string& name) {
    std::string text;
    EXPECT_TRUE(readFile("tests/social/progress/" + name + ".json", text)) << name;
    return text;
}

struct Progress : SocialTest {
    /// Replaces the device's progress by that in the file.
    void fill(const std::string& file) {
        const Data all = Data::fromJson(fileText(file));
        for (const auto& [key, value] : all.map()) {
            SPrefs::DeleteKey(key);
            if (value.isText()) SPrefs::SetString(key, value.text());
            if (value.isInt()) SPrefs::SetInt(key, int(value.asInt()));
            if (value.isBool()) SPrefs::SetBool(key, value.asBool());
        }
    }
    /// Returns the values of the keys that the file lists.
    Data progress(const std::string& file) {
        Data all = Data::fromJson(fileText(file));
        for (auto& [key, value] : all.map()) {
            if (value.isText()) value = SPrefs::GetString(key);
            if (value.isInt()) value = SPrefs::GetInt(key);
            if (value.isBool()) value = SPrefs::GetBool(key);
        }
        return all;
    }
    Data document(const std::string& id) { return stored(FirebaseDocumentPaths::GetLBUserData(id)); }

    /// Compares what the first device publishes, and what the second one then has and publishes, with the file. Fields
    /// that were added since may differ.
    void expectMerged(const std::string& first, const std::string& second) {
        const std::string file = first + "_to_" + second, expected = fileText(file);
        Data::Map found;
        SocialDevice sender(*this, "Ann");
        state<GameCalendar>().load("calendar");
        fill(first);
        UserManager::UpdatedUserIfRequire();
        steps(.3);
        found["1 published"] = document(sender.id);

        SocialDevice receiver(*this, "Ann");
        state<GameCalendar>().load("calendar");
        SPrefs::DeleteKey("UserDocumentHistory_" + receiver.id);
        fill(second);
        EXPECT_TRUE(await(UserManager::CreateOrUpdateCurrentUserDetails(receiver.id)));
        steps(.3);
        found["2 taken over"] = progress(second);
        UserManager::UpdatedUserIfRequire();
        steps(.3);
        found["3 published"] = document(receiver.id);

        const Data known = Data::fromJson(expected);
        for (auto& [step, fields] : found)
            std::erase_if(fields.map(), [&](const auto& field) { return !known[step].has(field.first); });
        EXPECT_EQ(Data(found).toJson(4) + "\n", expected);
    }
};

TEST_F(Progress, IsPublishedAndMergedAsInEarlierVersions) { expectMerged("phone", "tablet"); }
TEST_F(Progress, IsMergedInTheOtherDirectionToo) { expectMerged("tablet", "phone"); }

}  // namespace
