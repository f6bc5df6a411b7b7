// Makes the game connect to a client that the test has prepared.
#pragma once
#include <memory>
#include <utility>

#include "connection/cloud.h"
#include "core/service.h"

/// Call it before the back-end starts. Returns the client, which the game owns from now on.
template <class Client>
Client* connectThrough(std::unique_ptr<Client> client) {
    struct BackEnd : vantorel::CloudBackEnd {
        std::unique_ptr<vantorel::Documents> client;
        void connect(Connected connected) override { connected(std::move(client), ""); }
    };
    Client* const result = client.get();
    auto backEnd = std::make_unique<BackEnd>();
    backEnd->client = std::move(client);
    vantorel::provide<vantorel::CloudBackEnd>(std::move(backEnd));
    return result;
}
