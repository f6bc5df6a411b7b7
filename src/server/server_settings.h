// The settings file of vantorel-server, in JSON. docs/server.md explains each setting.
#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "records/documents/stored_documents.h"
#include "server/account_check.h"

namespace vantorel {

/// What one client may use. A client that exceeds a limit is disconnected.
struct ClientLimits {
    int messageBytes = 4 << 20;
    int unsentBytes = 8 << 20;        // an answer, or what live queries have to send before they wait
    int waitingBytes = 256 << 20;     // requests and unread answers of all clients together
    int knownBytes = 512 << 20;       // what live queries remember, to send only the changed fields
    int clientBytes = 768 << 20;      // all connections and live queries, without what these remember
    float secondsToIdentify = 10;     // from the first packet
    float secondsWithoutAnswer = 60;  // to a ping
    int listeners = 200;
    int listenedDocuments = 5'000;  // that these find together
    float requestsPerSecond = 20;
    int requestBurst = 500;
    // For each address, except loopback.
    int connectionsPerAddress = 100;
    int connectionsPerMinute = 300;
    int newDevicesPerHour = 100;
    int saveIdsPerHour = 10;  // for each device
    // For each player and document. Further changes wait.
    float changesPerSecond = .5;
    int changeBurst = 60;
    int friendRequestsPerDay = 10;   // from each player to each other one, or to a team
    int strangersAskedPerDay = 200;  // by each player
    RECORD(ClientLimits, messageBytes, unsentBytes, waitingBytes, knownBytes, clientBytes, secondsToIdentify,
           secondsWithoutAnswer, listeners, listenedDocuments, requestsPerSecond, requestBurst, connectionsPerAddress,
           connectionsPerMinute, newDevicesPerHour, saveIdsPerHour, changesPerSecond, changeBurst, friendRequestsPerDay,
           strangersAskedPerDay)
};

struct ServerSettings {
    std::string address = "127.0.0.1";
    uint16_t port = 0;                        // 0 lets the system choose a port
    bool proxyProtocol = false;               // proxies begin each connection with a line that names the client
    std::vector<std::string> trustedProxies;  // their IP addresses; only they may name the client
    std::string certificate, key;             // PEM files. Without them, the server listens on loopback only.
    std::string database;                     // a libpq connection string
    int workers = 8;                          // threads, each with a database connection
    SignInProviders signIn;
    ClientLimits limits;
    StoreLimits documents;
    RECORD(ServerSettings, address, port, proxyProtocol, trustedProxies, certificate, key, database, workers, signIn,
           limits, documents)
};

/// Throws DataError, naming the file, when it can't be read or has an unknown or invalid setting.
ServerSettings readServerSettings(const std::filesystem::path&);

}  // namespace vantorel
