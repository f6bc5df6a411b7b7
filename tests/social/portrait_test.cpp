/*
 * Drives the avatar widget against a content server that records each request and leaves its
 * transfer open, so that a test decides when and how a download ends. The fixture gives the server
 * to the game and keeps a plain pointer to it, through which the tests read the asked addresses
 * and finish transfers. A player goes in through SetData, or an address through
 * LoadImageUsingTask; what comes out is read from the widget's images. Time passes with steps(),
 * in seconds, which the time limits and the hourly allowance need.
 */
#include "core/online/internet.h"
#include "engine/base/thread_pool.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "leveldata/content/content_server.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "social/data/team_module_scriptable.h"
#include "social/friends/profile_picture_controller.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

/// Notes the addresses that were asked for. The test answers them.
struct SilentServer : ContentServer {
    bool isReachable() const override { return true; }
    Transfer start(Request request) override {
        // The transfer that is returned and the one in the list stand for the same download: tests
        // finish the one in the list and expect the widget to react.
        asked.push_back(request.url);
        largest = request.maxBytes;
        return transfers.emplace_back();
    }
    std::vector<std::string> asked;
    std::vector<Transfer> transfers;
    int64_t largest = 0;
};

struct Portrait : GameTest {
    // The constructor passes ownership to the game, so this pointer must not be deleted. The
    // avatar below is created before the constructor's body installs the server.
    SilentServer* server = new SilentServer;
    Object& portrait = create("social/avatar", world().scene());
    Portrait() { setContentServer(std::unique_ptr<ContentServer>(server)); }

    PictureName shownFor(const LBUserDetail& player) {
        portrait.need<ProfilePictureController>().SetData(std::make_shared<LBUserDetail>(player));
        return portrait.find("Picture")->need<Image>().picture;
    }
};

TEST_F(Portrait, AnyIndexShowsAPicture) {
    const auto& avatars = socialScreens().AvtarSpritePicList;
    LBUserDetail player;
    // An index past the end wraps round: with 10 pictures, 12 shows picture 2. A negative one
    // shows picture 0. The list needs at least four pictures for these pairs.
    for (const auto& [index, shown] : {std::pair(3, 3), {int(avatars.size()) + 2, 2}, {-7, 0}, {0, 0}}) {
        player.AvtarPic = index;
        EXPECT_EQ(shownFor(player), avatars[size_t(shown)]) << index;
    }
    player.IsPurchasedCookPass = true;
    shownFor(player);
    EXPECT_EQ(portrait.find("Frame")->need<Image>().picture, socialScreens().GoldenFrame);
}

TEST_F(Portrait, PhotosAreLoadedOnlyFromSafeAddressesAndNotForEver) {
    auto& photo = portrait.find("Photo")->need<NewProfilePicScript>();
    photo.object().setActive(true);
    for (const char* url : {"https://example.com/a", "file:///etc/passwd", "", "https://lh3.googleusercontent.com/a"})
        photo.LoadImageUsingTask(url);
    EXPECT_EQ(server->asked, std::vector<std::string>{"https://lh3.googleusercontent.com/a"});
    EXPECT_EQ(server->largest, 200'000);
    EXPECT_TRUE(portrait.find("Photo/Loading")->active());
    // Nobody finishes the transfer, so the loading sign can only go because a time limit of less
    // than 11 seconds has passed. The address then counts as failed.
    steps(11);
    EXPECT_FALSE(portrait.find("Photo/Loading")->active());
    photo.LoadImageUsingTask("https://lh3.googleusercontent.com/a");
    EXPECT_EQ(server->asked.size(), 1u) << "a failed address was tried again";

    // A load that closing the popup interrupts doesn't count as failed: the same address is asked
    // for again. With the first one that makes a, b and b.
    photo.LoadImageUsingTask("https://lh3.googleusercontent.com/b");
    photo.object().setActive(false);  // its popup was closed
    photo.object().setActive(true);
    photo.LoadImageUsingTask("https://lh3.googleusercontent.com/b");
    EXPECT_EQ(server->asked.size(), 3u);
}

TEST_F(Portrait, APlayerWhoChangesThePhotoAllTheTimeCausesFewDownloads) {
    const auto bob = std::make_shared<LBUserDetail>();
    bob->ID = "bob";
    AllUsers::AddOrUpdateUserToAllUser(bob);
    for (int i = 0; i < 10; i++) {
        bob->GoogleProfileUrl = "https://lh3.googleusercontent.com/" + std::to_string(i);
        portrait.need<ProfilePictureController>().SetData(bob);
    }
    EXPECT_EQ(server->asked.size(), 3u);
}

TEST_F(Portrait, ManyLongPhotosOfStrangersAreNotLoadedInAnHour) {
    CurrentUser::User()->ID = "ann";
    CurrentUser::User()->TeamID = "cooks";
    const auto asksFor = [&](const std::string& id, const std::string& team) {
        const size_t before = server->asked.size();
        const auto player = std::make_shared<LBUserDetail>();
        player->ID = id;
        player->TeamID = team;
        player->GoogleProfileUrl = "https://lh3.googleusercontent.com/" + id;
        AllUsers::AddOrUpdateUserToAllUser(player);
        portrait.need<ProfilePictureController>().SetData(player);
        if (server->asked.size() == before) return false;
        // Ending each transfer frees its place. Otherwise the limit on simultaneous downloads
        // would stop the loop long before the hourly limit of 50.
        server->transfers.back().finish({TransferError::TooLarge});
        steps(.1);
        return true;
    };
    int loaded = 0;
    for (int i = 0; i < 100; i++) loaded += asksFor(std::to_string(i), "");
    EXPECT_EQ(loaded, 50);
    EXPECT_TRUE(asksFor("bob", "cooks")) << "a team-mate";
    steps(3600);
    EXPECT_TRUE(asksFor("cy", ""));
}

TEST_F(Portrait, AListLoadsOnlyAFewPhotosTogether) {
    for (int i = 0; i < 8; i++) {
        auto& photo = create("social/avatar", world().scene()).find("Photo")->need<NewProfilePicScript>();
        photo.object().setActive(true);
        photo.LoadImageUsingTask("https://lh3.googleusercontent.com/" + std::to_string(i));
    }
    steps(.1);
    EXPECT_EQ(server->asked.size(), 3u);
    // Each finished transfer lets a waiting one start, so the list grows from 3 to 8 during the
    // loop. The size is therefore read anew each time, and elements are reached by index.
    for (size_t i = 0; i < server->transfers.size(); i++) {
        server->transfers[i].finish({TransferError::NotFound});
        steps(.1);
    }
    EXPECT_EQ(server->asked.size(), 8u);
}

TEST_F(Portrait, APhotoThatArrivesLateDoesNotShowTheWrongPlayer) {
    static constexpr char Pixel[] =
        "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\1\0\0\0\1\x08\0\0\0\0\x3a\x7e\x9b\x55\0\0\0\nIDAT\x78\x9c\x63\xf8\x0f"
        "\0\1\1\1\0\xb1\x38\xf6\x14\0\0\0\0IEND\xae\x42\x60\x82";
    auto& photo = portrait.find("Photo")->need<NewProfilePicScript>();
    photo.object().setActive(true);
    photo.LoadImageUsingTask("https://lh3.googleusercontent.com/ann");
    photo.LoadImageUsingTask("");  // the widget shows another player now, who has no photo
    // The picture contains zero bytes, so its length comes from the array, less the final zero.
    server->transfers.front().finish({.text = std::string(Pixel, sizeof(Pixel) - 1)});
    steps(.1);
    state<ThreadPool>().finish();  // which decodes the photo
    steps(.1);
    EXPECT_FALSE(photo.imageToUpdate->object().active());
    // The late photo was kept although it wasn't shown. Online it appears at once, without a
    // second request; offline it stays hidden.
    for (const bool online : {false, true}) {
        state<InternetConnection>().setOnline(online);
        photo.LoadImageUsingTask("https://lh3.googleusercontent.com/ann");
        EXPECT_EQ(photo.imageToUpdate->object().active(), online);
    }
    EXPECT_EQ(server->asked.size(), 1u);
}

}  // namespace
