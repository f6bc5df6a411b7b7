/*
 * Runs the image and text cachers against a scripted content server and checks both what their
 * callbacks receive and what remains in the cache. A test first sets the server's files, delay or
 * offline flag, then requests an address. The fixture's load helpers step the game until a
 * callback has come and hand back its result. Because the server can be switched offline, a later
 * success shows that a saved copy was used.
 */
#include <SDL_image.h>

#include "core/store/sprefs.h"
#include "engine/base/thread_pool.h"
#include "engine/platform/storage.h"
#include "engine/scene/world.h"
#include "leveldata/cache/download_image_cacher.h"
#include "leveldata/cache/download_text_cacher.h"
#include "leveldata/content/scripted_content_server.h"
#include "support/whole_game_test.h"

using namespace vantorel;
namespace fs = std::filesystem;

namespace {

const std::string Url = "http://127.0.0.1/a";

/// Returns the file of a red picture.
std::string pictureFile(int width, int height, bool asJpeg = false) {
    const TempFolder folder;
    const std::string file = folder.path / "picture";
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_BGRA32);
    // SDL_FillRect takes the pixel value as it is. BGRA32 names the order of bytes in memory, so
    // on a little-endian machine this number reads as alpha, red, green, blue: opaque red.
    SDL_FillRect(surface, nullptr, 0xFFFF0000);
    asJpeg ? IMG_SaveJPG(surface, file.c_str(), 90) : IMG_SavePNG(surface, file.c_str());
    SDL_FreeSurface(surface);
    std::string bytes;
    EXPECT_TRUE(readFile(file, bytes));
    return bytes;
}

struct DownloadCache : WholeGameTest {
    DownloadImageCacher& images = world().kept().add("Images").add<DownloadImageCacher>();
    DownloadTextCacher& texts = world().kept().add("Texts").add<DownloadTextCacher>();

    void steps(double seconds) {
        // The tolerance absorbs rounding: ten additions of .1 give slightly less than 1, which
        // would otherwise start an eleventh step.
        for (double t = 0; t < seconds - 1e-9; t += .1) {
            state<ThreadPool>().finish();  // which decodes the pictures
            GameTest::steps(.1);
        }
    }
    // Steps at most ten times, one second of game time, and then insists on exactly one callback.
    // If none came, at(0) throws, so the test can't go on with a made-up result.
    ImageLoadProcessResult loadImage(const std::string& url) {
        std::vector<ImageLoadProcessResult> results;
        images.OnStartDownloadImage(url, [&](const auto& result) { results.push_back(result); });
        for (int i = 0; i < 10 && results.empty(); i++) steps(.1);
        EXPECT_EQ(results.size(), 1u);
        return results.at(0);
    }
    TextLoadProcessResult loadText(const std::string& url, const std::string& folder = "") {
        std::vector<TextLoadProcessResult> results;
        texts.OnStartDownloadText(url, [&](const auto& result) { results.push_back(result); }, folder);
        for (int i = 0; i < 10 && results.empty(); i++) steps(.1);
        EXPECT_EQ(results.size(), 1u);
        return results.at(0);
    }
};

}  // namespace

TEST_F(DownloadCache, TwoRequestsForOneAddressShareADownload) {
    ScriptedContentServer& server = scriptedContentServer();
    server.files[Url] = pictureFile(30, 20);
    // Both requests are made before any step, so the second finds the first still under way. The
    // .7 seconds below outlast this delay.
    server.duration = .5f;
    std::vector<ImageLoadProcessResult> results;
    for (int i = 0; i < 2; i++)
        images.OnStartDownloadImage(Url, [&](const auto& result) { results.push_back(result); });
    steps(.7);
    ASSERT_EQ(results.size(), 2u);
    EXPECT_EQ(results[0].loadedImage.get()->size, (Vec2{30, 20}));
    EXPECT_EQ(results[1].loadedImage, results[0].loadedImage);
    // Counted before the next line, which asks for another address.
    EXPECT_EQ(server.requested.size(), 1u);
    EXPECT_FALSE(loadImage(Url + "/missing").isLoadSuccessfull);
}

TEST_F(DownloadCache, ACorruptPictureIsDownloadedAgainAndThenWorksOffline) {
    ScriptedContentServer& server = scriptedContentServer();
    server.files[Url] = pictureFile(30, 20, true);
    const fs::path folder = game.options.data / "ImageCache/DownloadCache";
    fs::create_directories(folder);
    // Cached files are named by the MD5 of their address. Forty bytes hold the PNG signature (8)
    // and the header chunk (25), so this file still states its size but has lost its pixels.
    writeFile(folder / DownloadCacher::CreateMD5(Url), pictureFile(30, 20).substr(0, 40));
    EXPECT_TRUE(loadImage(Url).isLoadSuccessfull);
    // From here only the file that replaced the broken one can answer.
    server.offline = true;
    EXPECT_TRUE(loadImage(Url).isLoadSuccessfull);
    // Pins the hash and its upper case, since a change to either would orphan the files already
    // cached.
    EXPECT_EQ(DownloadCacher::CreateMD5("abc"), "900150983CD24FB0D6963F7D28E17F72");
}

TEST_F(DownloadCache, RefusesLocalFilesAndHugePictures) {
    const fs::path secret = game.options.data / "secret";
    // The file is a good small picture, so only its address can be the reason for a refusal.
    writeFile(secret, pictureFile(2, 2));
    for (const std::string& url : {"file://" + secret.string(), contentUrl("../../README.md")}) {
        EXPECT_FALSE(loadImage(url).isLoadSuccessfull) << url;
        EXPECT_FALSE(loadText(url).isLoadSuccessfull) << url;
    }

    // One pixel above 4096 is too much in either direction. The last picture is tiny, so it is the
    // five million bytes after it that make it too large.
    for (const std::string& refused : {pictureFile(4097, 1), pictureFile(1, 4097, true), std::string("<svg/>"),
                                       pictureFile(2, 2) + std::string(5'000'000, ' ')}) {
        scriptedContentServer().files[Url] = refused;
        EXPECT_FALSE(loadImage(Url).isLoadSuccessfull);
        // The rounds share one address, so a refused file that stayed in the cache could answer
        // for the next one.
        EXPECT_FALSE(images.isCacheAvailable(Url));
    }
    scriptedContentServer().files[Url] = pictureFile(4096, 1);
    EXPECT_TRUE(loadImage(Url).isLoadSuccessfull);
}

TEST_F(DownloadCache, ATextIsDeliveredEvenIfItCannotBeSaved) {
    ScriptedContentServer& server = scriptedContentServer();
    server.files[Url] = "news";
    EXPECT_EQ(loadText(Url, "../Outside").text, "news");
    EXPECT_FALSE(fs::exists(game.options.data / "Outside"));
    writeFile(texts.GetPath("Blocked"), "a file in the folder's place");
    EXPECT_EQ(loadText(Url, "Blocked").text, "news");

    server.offline = true;
    EXPECT_EQ(loadText(Url).text, "news");
    EXPECT_FALSE(loadText(Url, "Blocked").isLoadSuccessfull);
}

TEST_F(DownloadCache, IsEmptiedWhenThePeriodsNumberDiffers) {
    using enum ClearCacheTime;
    struct Case {
        ClearCacheTime period;
        const char* lastClear;
        bool isKept;
    };
    scriptedContentServer().files[Url] = "news";
    game.clock.utc = Date::of(2026, 3, 5);  // a Thursday
    // Only the number of the day, week or month is compared: 5 February counts as the same day as
    // 5 March, and March 2025 as the same month. Weeks begin on Sunday, so 1 March is in this week
    // and 28 February is not. A time that can't be read empties nothing.
    for (const auto& [period, lastClear, isKept] : {Case{DAILY, "2026-03-04", false},
                                                    {DAILY, "2026-02-05", true},
                                                    {DAILY, "never", true},
                                                    {WEEKLY, "2026-03-01", true},
                                                    {WEEKLY, "2026-02-28", false},
                                                    {MONTHLY, "2025-03-31", true},
                                                    {MONTHLY, "2026-02-28", false}}) {
        loadText(Url);
        SPrefs::plainPreferences().set("LastCacheClearTime", lastClear);
        texts.clearCacheTime = period;
        // The first check has to note the new time, or the second would empty the refilled cache
        // again.
        for (int check = 0; check < 2; check++) {
            texts.CheckForCacheClear();
            EXPECT_EQ(texts.isCacheAvailable(Url), isKept || check == 1) << lastClear;
            loadText(Url);
        }
    }
}
