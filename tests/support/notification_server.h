// A message bus of its own with a notification service that records what it is told to show.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

struct sd_bus;
struct sd_bus_message;

class NotificationServer {
public:
    explicit NotificationServer(const std::filesystem::path& folder);
    ~NotificationServer();
    NotificationServer(const NotificationServer&) = delete;

    std::string address;
    std::vector<std::string> titles;      // of everything shown so far
    std::vector<std::string> imagePaths;  // the same
    std::vector<uint32_t> closed;         // the numbers of those that their program has closed

    static constexpr const char* ActivationToken = "click-1";  // lets the clicked program come to the front
    void click(uint32_t number);                               // the first notification is number 1
    void dismiss(uint32_t number);
    /// Answers calls until `done`, for a minute at most. Returns whether it is done.
    bool waitUntil(const std::function<bool()>& done);

private:
    int handle(sd_bus_message*);
    int daemon_ = 0;
    sd_bus* bus_ = nullptr;
};
