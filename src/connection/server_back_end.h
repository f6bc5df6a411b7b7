// Connects the game to a server instead of the store on this device.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <utility>

#include "connection/cloud.h"
#include "connection/server_address.h"

namespace vantorel {

class ServerBackEnd : public CloudBackEnd {
public:
    explicit ServerBackEnd(ServerAddress address) : address_(std::move(address)) {}

    /// Succeeds at once, because the documents connect in the background.
    void connect(Connected) override;
    std::string server() const override { return address_.text(); }

    bool slowsFrames = false;  // see ServerDocuments

private:
    const ServerAddress address_;
};

/// The argument of `--server` that stands for the store on this device.
inline constexpr const char* NoServer = "none";

/// Remembers the server for the next starts; nullopt stands for the store on this device. Returns false when the disk
/// refuses.
bool rememberServer(const std::filesystem::path& folder, const std::optional<ServerAddress>&);
std::optional<ServerAddress> rememberedServer(const std::filesystem::path& folder);

}  // namespace vantorel
