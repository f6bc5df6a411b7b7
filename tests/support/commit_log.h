// Notes what the clients of a test commit, so that another store can be asked about the same commits:
//
//     std::vector<LoggedCommit> log;
//     commitLog = &log;
#pragma once
#include <vector>

#include "engine/base/date.h"
#include "records/documents/documents.h"
#include "records/documents/messages.h"

struct LoggedCommit {
    vantorel::Caller caller;
    engine::Date time;
    std::vector<vantorel::DocumentPath> unchanged;  // what the client had read
    vantorel::Batch batch;

    engine::Data toData() const {
        using namespace engine;
        Data::Map accounts;
        for (const auto& [platform, id] : caller.accounts) accounts[platform] = id;
        Data::List read;
        for (const auto& path : unchanged) read.emplace_back(path.text());
        return Data::Map{{"device", caller.device}, {"accounts", accounts}, {"player", caller.claimedPlayer},
                         {"time", time.ticks},      {"read", read},         {"writes", vantorel::toMessage(batch)}};
    }
    static LoggedCommit from(const engine::Data& data) {
        LoggedCommit commit;
        commit.caller.device = data["device"].text();
        commit.caller.claimedPlayer = data["player"].text();
        commit.caller.isOperator = commit.caller.device.empty();
        for (const auto& [platform, id] : data["accounts"].map()) commit.caller.accounts[platform] = id.text();
        commit.time.ticks = data["time"].asInt();
        for (const engine::Data& path : data["read"].list())
            commit.unchanged.push_back(vantorel::documentPath(path.text()));
        commit.batch = vantorel::batchFrom(data["writes"]);
        return commit;
    }
};

/// Only successful commits are noted.
inline std::vector<LoggedCommit>* commitLog = nullptr;
