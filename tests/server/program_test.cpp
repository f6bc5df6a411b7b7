// Starting and stopping the server, and what it logs.
#include <gtest/gtest.h>

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <deque>

#include "connection/web_socket.h"
#include "records/documents/document_paths.h"
#include "server/memory_store.h"
#include "server/player_client.h"
#include "server/running_server.h"
#include "support/postgres.h"
#include "support/server_process.h"

namespace vantorel {
namespace {

void makeCertificate(const std::string& certificate, const std::string& key) {
    const std::string command =
        "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -subj /CN=test"
        " -addext subjectAltName=IP:127.0.0.1 -keyout '" +
        key + "' -out '" + certificate + "' 2>/dev/null";
    if (std::system(command.c_str())) throw std::runtime_error("openssl made no certificate");
}

/// Returns what the server answers to a request whose every letter comes with new keys.
std::string answerToChangingKeys(
    const ServerAddress& server, int letters, const std::function<void(SSL_CTX*)>& prepare = [](SSL_CTX*) {}) {
    using boost::asio::ip::tcp;
    boost::asio::io_context context;
    boost::asio::ssl::context tls(boost::asio::ssl::context::tls_client);
    // Must come before the stream is made, because a TLS connection copies the settings of its
    // context when it is created.
    prepare(tls.native_handle());
    boost::asio::ssl::stream<tcp::socket> client(context, tls);
    client.next_layer().connect({boost::asio::ip::make_address("127.0.0.1"), server.port});
    // Throws when the server refuses the handshake. Later errors only land in the variable below,
    // so a connection that is cut afterwards shows as a short or empty answer.
    client.handshake(client.client);
    boost::system::error_code end;
    const auto send = [&](const std::string& text) { boost::asio::write(client, boost::asio::buffer(text), end); };
    send("GET / HTTP/1.1\r\nHost: ");
    for (int i = 0; i < letters; i++) {
        // The new key is announced with the next write, so each letter travels in a record of its
        // own. The server isn't asked to change its keys in return.
        SSL_key_update(client.native_handle(), SSL_KEY_UPDATE_NOT_REQUESTED);
        send("a");
    }
    send("\r\n\r\n");
    // Room for a status line as far as its code, such as "HTTP/1.1 400". The read ends there or
    // when the connection does, and the text shrinks to what has come.
    std::string answer(12, '\0');
    answer.resize(boost::asio::read(client, boost::asio::buffer(answer), end));
    return answer;
}

TEST(ServerProgram, ServesEncryptedConnectionsUntilItIsStopped) {
    const TempFolder folder;
    const std::string certificate = folder.path / "certificate.pem", key = folder.path / "key.pem";
    makeCertificate(certificate, key);
    // Both variables are set before the server starts and before this process first uses OpenSSL,
    // which loads its configuration just once.
    setenv("SSL_CERT_FILE", certificate.c_str(), 1);  // which the client trusts
    setenv("OPENSSL_CONF", "/dev/null", 1);           // the server doesn't rely on the computer's own rules

    const Postgres database;
    ServerProcess server({{"database", database.connection}, {"certificate", certificate}, {"key", key}});
    // Stops the test here, since the address is parsed below without a check.
    ASSERT_TRUE(server.address.starts_with("wss://127.0.0.1:")) << server.address;
    WebSocket client(*ServerAddress::parse(server.address));
    std::deque<WebSocket::Event> events;
    // Hands out one event at a time, as several can arrive together. If none comes in time, it
    // makes up a Closed event with the reason "no event", so a missing one can't leave the test
    // hanging.
    const auto nextEvent = [&]() -> WebSocket::Event {
        if (events.empty()) client.waitForEvent(20);
        for (WebSocket::Event& event : client.takeEvents()) events.push_back(std::move(event));
        if (events.empty()) return {WebSocket::Event::Kind::Closed, "no event"};
        WebSocket::Event event = std::move(events.front());
        return events.pop_front(), event;
    };
    client.connect();
    const WebSocket::Event opened = nextEvent();
    ASSERT_EQ(opened.kind, WebSocket::Event::Kind::Opened) << opened.reason;
    EXPECT_EQ(nextEvent().message["type"], "welcome");
    const auto address = *ServerAddress::parse(server.address);
    // A few changes of keys are allowed, so this request gets an answer; the next one, with 200,
    // is cut off without any.
    EXPECT_NE(answerToChangingKeys(address, 10), "");
    // These cost too much time.
    EXPECT_EQ(answerToChangingKeys(address, 200), "");
    // The client offers nothing but the largest of the standard finite-field groups, which is
    // costly to compute. The server must refuse during the handshake, so no letters are needed.
    const auto choosesSlowKeys = [](SSL_CTX* tls) { SSL_CTX_set1_groups_list(tls, "ffdhe8192"); };
    EXPECT_THROW(answerToChangingKeys(address, 0, choosesSlowKeys), boost::system::system_error);
    const auto namesManyAlgorithms = [](SSL_CTX* tls) {
        std::vector<int> algorithms;
        // An algorithm is a pair of a hash and a kind of key. 300 pairs make 600 numbers, and the
        // call below expects the count of numbers.
        for (int i = 0; i < 300; i++) algorithms.insert(algorithms.end(), {NID_sha256, EVP_PKEY_EC});
        SSL_CTX_set1_sigalgs(tls, algorithms.data(), long(algorithms.size()));
    };
    EXPECT_THROW(answerToChangingKeys(address, 0, namesManyAlgorithms), boost::system::system_error);
    const auto namesManyProtocols = [](SSL_CTX* tls) {
        // In this list a byte with the length comes before each name. Here both are the byte 1, so
        // 7000 bytes make 3500 valid names.
        const std::string protocols(7000, '\1');  // each has one letter
        SSL_CTX_set_alpn_protos(tls, reinterpret_cast<const unsigned char*>(protocols.data()), protocols.size());
    };
    EXPECT_THROW(answerToChangingKeys(address, 0, namesManyProtocols), boost::system::system_error);
    // The first client is still connected, so this also shows that an open connection doesn't keep
    // the server from ending well.
    EXPECT_EQ(server.stop(SIGTERM), 0);
    EXPECT_EQ(nextEvent().kind, WebSocket::Event::Kind::Closed);
}

TEST(ServerProgram, LogsThatNobodyCanSignIn) {
    const Postgres database;
    const Data provider =
        Data::Map{{"issuer", "http://127.0.0.1:1/nobody"}, {"clientId", "game"}, {"ports", Data::List{0}}};
    const ServerProcess server({{"database", database.connection}, {"signIn", Data::Map{{"Google", provider}}}});
    // Waits for the first output, at most 1000 times 10 ms, which is 10 seconds.
    for (int waited = 0; waited < 1000 && server.log().empty(); waited++) usleep(10'000);
    EXPECT_NE(server.log().find("can't sign in with Google: 'http://127.0.0.1:1/nobody'"), std::string::npos)
        << server.log();
}

TEST(ServerSettings, AreCheckedAtTheStart) {
    const TempFolder folder;
    // Returns the error, or nothing if the server has started. Reading the settings and starting
    // both happen inside the try, so it doesn't matter which of them finds the mistake.
    const auto errorWith = [&](const std::string& settings) -> std::string {
        writeFile(folder.path / "settings.json", settings);
        try {
            const RunningServer server(std::make_shared<MemoryStore>(),
                                       readServerSettings(folder.path / "settings.json"));
            return "";
        } catch (const std::runtime_error& error) {
            return error.what();
        }
    };
    // Port 0 lets the system choose a free one. This case must pass, or the errors below could
    // come from the helper itself.
    EXPECT_EQ(errorWith(R"({"port": 0, "limits": {"listeners": 5}})"), "");
    EXPECT_TRUE(errorWith(R"({"address": "0.0.0.0"})").starts_with("Without a certificate"));
    EXPECT_TRUE(errorWith(R"({"certificate": "missing.pem", "key": "key.pem"})").starts_with("missing.pem: "));
    EXPECT_TRUE(errorWith(R"({"address": "localhost"})").starts_with("'localhost' is no IP address"));
    // Each reason is looked for anywhere in the message. Zero new devices per hour is a valid
    // limit, unlike zero workers or bytes, so its text differs. The settings are the keys of a
    // map, so a case written twice would run once.
    for (const auto& [settings, reason] : std::map<std::string, std::string>{
             {R"({"workers": 0})", "'workers' must be more than 0"},
             {R"({"limits": {"requestsPerSecond": -5}})", "'requestsPerSecond' must be more than 0"},
             {R"({"limits": {"messageBytes": 0}})", "'messageBytes' must be more than 0"},
             {R"({"limits": {"newDevicesPerHour": -1}})", "'newDevicesPerHour' must be 0 or more"},
             {R"({"documents": {"found": 0}})", "'found' must be more than 0"},
             {R"({"certificate": "own.pem"})", "both a 'certificate' and its 'key'"},
             {R"({"key": "own.pem"})", "both a 'certificate' and its 'key'"},
             {R"({"trustedProxies": ["nginx"]})", "'nginx' in 'trustedProxies' is no IP address"}})
        EXPECT_NE(errorWith(settings).find(reason), std::string::npos) << errorWith(settings);
    // A misspelled name must not be ignored, or the operator would believe that the limit holds.
    // The message has to name both the file and the word.
    const std::string unknown = errorWith(R"({"limits": {"lisners": 5}})");
    EXPECT_TRUE(unknown.find("settings.json") != unknown.npos && unknown.find("'lisners'") != unknown.npos) << unknown;
}

TEST(ServerSettings, AreAllInTheDocument) {
    std::string page;
    ASSERT_TRUE(readFile("docs/server.md", page));
    // Goes down into nested maps, so the names inside groups are checked too. The backquotes keep
    // a name from being found as part of an ordinary word.
    const std::function<void(const Data&)> find = [&](const Data& settings) {
        for (const auto& [name, value] : settings.map()) {
            EXPECT_NE(page.find("`" + name + "`"), page.npos) << name;
            if (value.isMap()) find(value);
        }
    };
    ServerSettings settings;
    // Adds a provider with default values. Without one, the names of a provider's settings would
    // never be visited.
    settings.signIn["Google"];
    find(toData(settings));
}

TEST(ServerLog, HasNoSecrets) {
    const std::string secrets[] = {"SECRETKEY", "SECRETTOKEN", "secret@example.org"};
    // Starts before the server does, and the block below ends the server before the text is taken,
    // so its first and last lines are included.
    testing::internal::CaptureStderr();
    {
        const RunningServer server(std::make_shared<MemoryStore>());
        // Tries the device key as null, a number, a text and a list, as a message about a wrong
        // type could quote the value.
        for (const Data& key : {Data(), Data(1), Data(secrets[0]), Data(Data::List{secrets[0]})}) {
            PlayerClient client(server.address(), secrets[0], secrets[2]);
            const Data account = Data::Map{{"platform", "Google"}, {"id", secrets[2]}, {"token", secrets[1]}};
            client.identify({secrets[0], {{"Google", secrets[2], secrets[1]}}, secrets[2]});
            client.get(FirebaseDocumentPaths::GetLBLifeUserData("1"));
            client.post("identify", {{"protocol", ProtocolVersion}, {"deviceKey", key}, {"accounts", account}});
            // This is no valid JSON, so it tests what is logged about a message that can't be
            // parsed.
            client.send("{" + secrets[0] + secrets[1] + secrets[2]);
            // Reads until nothing more comes, so that the client doesn't leave before the server
            // has dealt with its messages.
            while (!client.read().empty()) {
            }
        }
    }
    const std::string log = testing::internal::GetCapturedStderr();
    // An empty log would pass the search below without proving anything.
    EXPECT_NE(log, "");
    for (const std::string& secret : secrets) EXPECT_EQ(log.find(secret), std::string::npos) << log;
}

}  // namespace
}  // namespace vantorel
