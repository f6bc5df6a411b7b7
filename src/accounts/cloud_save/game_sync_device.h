// Connects the cloud save to the running game: its save, its connection and its cached progress.
#pragma once
#include "accounts/cloud_save/sync_device.h"
#include "engine/base/signal.h"

namespace vantorel {

class GameSyncDevice : public SyncDevice, public Mortal {
public:
    GameSyncDevice();

    std::optional<int> number(const std::string& key) const override;
    std::optional<std::string> text(const std::string& key) const override;
    void setNumber(const std::string& key, int) override;
    void setText(const std::string& key, const std::string&) override;

    std::string deviceId() const override;
    bool isOnline() const override;
    Documents* db() override;
    bool isLevelRunning() const override;
    bool isAccountsSave(const std::string& saveId) const override;
    Answer<bool> untilSaved() override;
    void reload() override;
    void reportProblem(const std::string& text) override;
    const TruckTable& trucks() const override;
    int keySubLevel(int level) const override;

private:
    Answer<bool> nextFlush_;
};

/// Use state<CloudSaveMerged>(). It is raised in the frame of each merge, for whoever caches values that travel.
struct CloudSaveMerged : Signal<> {};

}  // namespace vantorel
