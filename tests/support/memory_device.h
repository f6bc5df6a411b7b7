// A device for tests of the cloud save, with its save in memory and three small trucks.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "accounts/cloud_save/sync_device.h"

struct MemoryDevice : vantorel::SyncDevice {
    /// Truck 1 has the levels 1 to 4, truck 2 has 5 to 8, and truck 3 has 9 to 12.
    struct Trucks : vantorel::TruckTable {
        int count() const override { return 3; }
        Levels levels(int truck) const override { return {4 * truck - 3, 4 * truck}; }
    };
    static constexpr int KeySubLevel = 2;

    engine::Data::Map values;
    std::string id;
    std::unique_ptr<vantorel::Documents> store;
    bool online = true, levelRuns = false, signedIn = true;
    engine::Answer<bool> saved{true};  // replace it with an open answer to simulate a slow disk
    std::vector<std::string> problems;

    std::optional<int> number(const std::string& key) const override {
        const auto found = values.find(key);
        if (found == values.end() || !found->second.isInt()) return {};
        return int(found->second.asInt());
    }
    std::optional<std::string> text(const std::string& key) const override {
        const auto found = values.find(key);
        if (found == values.end() || !found->second.isText()) return {};
        return found->second.text();
    }
    void setNumber(const std::string& key, int value) override { values[key] = value; }
    void setText(const std::string& key, const std::string& value) override { values[key] = value; }

    std::string deviceId() const override { return id; }
    bool isOnline() const override { return online; }
    vantorel::Documents* db() override { return store.get(); }
    bool isLevelRunning() const override { return levelRuns; }
    bool isAccountsSave(const std::string&) const override { return signedIn; }
    engine::Answer<bool> untilSaved() override { return saved; }
    void reload() override {}
    void reportProblem(const std::string& problem) override { problems.push_back(problem); }
    const vantorel::TruckTable& trucks() const override { return trucks_; }
    int keySubLevel(int) const override { return KeySubLevel; }

private:
    Trucks trucks_;
};
