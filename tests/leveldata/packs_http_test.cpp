// Downloads packs with libcurl from a real web server.
#include <curl/curl.h>

#include <random>

#include "engine/assets/asset_search.h"
#include "leveldata/content/curl_content_server.h"
#include "leveldata/packs_fixture.h"
#include "support/nginx.h"
#include "support/step_until.h"

namespace vantorel {
namespace {

/// Random bytes keep their size in an archive.
std::string packOfVersion(const std::string& version, const std::string& fillingName = "data/filling") {
    // The fixed seed gives the same filling in each run, so two versions differ only in their
    // small version file.
    std::mt19937 random(1);
    std::string filling(300'000, '\0');
    for (char& byte : filling) byte = char(random());
    return zip({{"data/" + version, version}, {fillingName, filling}});
}

// Serves packs from folders whose nginx settings decide how the answer goes wrong. A test picks a
// behaviour by the folder that it passes to serve().
struct PacksOverHttp : PacksTest {
    // A filter that could change the body makes nginx leave out the length.
    Nginx server{R"(location /slow/ { limit_rate 20k; }
                    location /crawling/ { limit_rate 200; }
                    location /moved/ { return 302 http://$http_host/good/pack; }
                    location /local/ { return 302 file:///etc/hostname; }
                    location /no_length/ { ssi on; ssi_types *; }
                    location /broken/ { return 500; })"};
    const std::string first = packOfVersion("first"), update = packOfVersion("update");

    // Puts the pack and its list side by side and makes that folder the content base. The list is
    // passed separately, so that it can contradict the bytes.
    void serve(const std::string& folder, const std::string& bytes, const PackInfo& listed) {
        server.put(folder + "/pack", bytes);
        server.put(folder + "/packs.json", listOf("pack", listed));
        ContentBase.set(server.url(folder));
    }
    TransferResult finish(const Transfer& transfer) {
        stepUntil([&] { return transfer.done(); });
        return transfer.result();
    }
    TransferError download() { return finish(state<PackCache>().download("pack")).error; }

    void installFirstVersion() {
        serve("good", first, packInfoOf(first));
        ASSERT_EQ(download(), TransferError::None);
        ASSERT_TRUE(has("first"));
    }
    /// Returns the download of an update when its first bytes have arrived.
    Transfer startSlowUpdate() {
        // At 20k a second the 300,000 random bytes need about 15 seconds, so the transfer is still
        // running when its first progress shows.
        serve("slow", update, packInfoOf(update));
        const Transfer transfer = state<PackCache>().download("pack");
        stepUntil([&] { return transfer.progress() > 0; });
        return transfer;
    }
    // Each version brings a file named after itself, which shows whose content is installed.
    static bool has(const std::string& version) { return state<AssetSearch>().has("data/" + version); }
};

TEST_F(PacksOverHttp, APackArrivesWithOrWithoutItsLength) {
    installFirstVersion();
    EXPECT_EQ(finish(contentServer().getSize(contentUrl("pack"))).size, std::ssize(first));
    // A missing file has size -1, whereas below an existing one without a stated length has 0.
    EXPECT_EQ(finish(contentServer().getSize(contentUrl("missing"))).size, -1);

    serve("no_length", update, packInfoOf(update));
    EXPECT_EQ(finish(contentServer().getSize(contentUrl("pack"))).size, 0);
    EXPECT_EQ(download(), TransferError::None);
    EXPECT_TRUE(has("update"));
    // The update must replace the old pack, not add to it.
    EXPECT_FALSE(has("first"));
}

TEST_F(PacksOverHttp, ABadAnswerLeavesTheOldPack) {
    installFirstVersion();
    using enum TransferError;
    const PackInfo info = packInfoOf(update);
    std::string flipped = update;
    flipped[10] ^= 1;  // in a file's time, so only the hash shows it
    const std::string truncated = update.substr(0, update.size() / 2);
    const std::string escaping = packOfVersion("update", "../../../../outside");
    std::vector<ZipEntry> files;
    // Counts from 0 to 1000, which makes 1001 empty files: few bytes but many entries.
    for (int i = 0; i <= 1000; i++) files.push_back({std::to_string(i), ""});
    const std::string many = zip(files);

    // In the first five cases the server, the list or a byte is wrong. In the last three the list
    // matches the bytes exactly, so size and hash pass and only the look into the archive can
    // tell.
    const struct {
        const char *name, *folder;
        std::string bytes;
        PackInfo listed;
        TransferError error;
    } cases[] = {
        {"server error", "broken", update, info, Server},
        {"smaller than listed", "bad", update, {info.size + 1, info.sha256}, Damaged},
        {"larger than listed", "bad", update, {info.size - 1, info.sha256}, TooLarge},
        {"larger than listed, without a length", "no_length", update, {info.size - 1, info.sha256}, TooLarge},
        {"flipped byte", "bad", flipped, info, Damaged},
        {"truncated archive", "bad", truncated, packInfoOf(truncated), Damaged},
        {"path leading outside", "bad", escaping, packInfoOf(escaping), Damaged},
        {"files that take minutes to write", "bad", many, packInfoOf(many), Damaged},
    };
    for (const auto& [name, folder, bytes, listed, error] : cases) {
        serve(folder, bytes, listed);
        EXPECT_EQ(download(), error) << name;
        // The old pack must survive each failure, which also gives the next case the same start.
        EXPECT_TRUE(has("first")) << name;
    }
    // The escaping entry climbs four folders up, so it is looked for at the root of the save.
    EXPECT_FALSE(std::filesystem::exists(save.path / "outside"));

    // Here the list is served but the pack it names is not.
    server.put("only_list/packs.json", listOf("pack", info));
    ContentBase.set(server.url("only_list"));
    EXPECT_EQ(download(), NotFound);
    EXPECT_TRUE(has("first"));
}

TEST_F(PacksOverHttp, AConnectionThatIsCutMidwayLeavesTheOldPack) {
    installFirstVersion();
    // Returns once bytes have arrived, so the server stops in the middle of the body and not
    // before the answer.
    const Transfer transfer = startSlowUpdate();
    server.stop();
    EXPECT_EQ(finish(transfer).error, TransferError::Connection);
    EXPECT_TRUE(has("first"));
}

TEST_F(PacksOverHttp, AServerWithAnUntrustedCertificateIsRefused) {
    const Nginx secure("", Nginx::Protocol::SelfSignedHttps);
    secure.put("pack", first);
    EXPECT_EQ(finish(contentServer().getSize(secure.url("pack"))).error, TransferError::Connection);

    // The same request succeeds for a client that trusts the certificate.
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> client(curl_easy_init(), curl_easy_cleanup);
    curl_easy_setopt(client.get(), CURLOPT_URL, secure.url("pack").c_str());
    curl_easy_setopt(client.get(), CURLOPT_CAINFO, secure.certificate().c_str());
    // Goes straight to the server even if the environment names a proxy.
    curl_easy_setopt(client.get(), CURLOPT_NOPROXY, "*");
    // Asks for the headers only, as the handshake is all that matters here.
    curl_easy_setopt(client.get(), CURLOPT_NOBODY, 1L);
    curl_easy_setopt(client.get(), CURLOPT_TIMEOUT, 60L);
    EXPECT_EQ(curl_easy_perform(client.get()), CURLE_OK);
}

TEST_F(PacksOverHttp, ADownloadThatStandsStillOrCrawlsTimesOut) {
    // Has to be set before the transfers start.
    TransferTimeout.set(1);
    // At 200 bytes a second the pack would need about 25 minutes. Bytes keep arriving, so a limit
    // on silence alone would not end this transfer.
    serve("crawling", first, packInfoOf(first));
    EXPECT_EQ(finish(contentServer().getText(contentUrl("pack"))).error, TransferError::Timeout);
    // Now the server sends nothing at all, which must end in the same error.
    server.freeze();
    EXPECT_EQ(finish(contentServer().getText(contentUrl("pack"))).error, TransferError::Timeout);
}

TEST_F(PacksOverHttp, ARedirectLeadsOnlyToHttps) {
    serve("good", first, packInfoOf(first));
    // The base is the server's root, so that one base covers the folders with and without a
    // redirect.
    ContentBase.set(server.url(""));
    // The target can be fetched directly, so the refusal of moved/pack below is due to the
    // redirect.
    EXPECT_TRUE(finish(contentServer().getText(contentUrl("good/pack"))));
    // One leads to plain http and the other to a local file.
    for (const char* redirected : {"moved/pack", "local/pack"})
        EXPECT_EQ(finish(contentServer().getText(contentUrl(redirected))).error, TransferError::Server) << redirected;
    std::string next;
    // The comma stores the address first and then returns false, which refuses the redirect. The
    // text is copied because the view need not outlive the call.
    const auto refuses = [&](std::string_view url) { return next = url, false; };
    EXPECT_FALSE(finish(contentServer().getText(contentUrl("moved/pack"), 1000, refuses)));
    // The callback was given the address that the redirect leads to, not the one requested.
    EXPECT_EQ(next, contentUrl("good/pack"));
}

}  // namespace
}  // namespace vantorel
