/*
 * Gathers facts about a Linux computer from a meminfo-style file, glibc's allocator, the file
 * system, the time service on D-Bus and the time zone data. When memory, disk or time service
 * can't be read, the result is zero or empty.
 */
#include "engine/platform/computer.h"

#include <malloc.h>
#include <systemd/sd-bus.h>

#include <cmath>
#include <ctime>
#include <fstream>
#include <memory>
#include <string>

namespace engine {
namespace {

constexpr uint64_t TimeServiceMicroseconds = 500'000;

/// Reads a property of the service that sets the system's clock.
std::optional<bool> timeProperty(sd_bus* bus, const char* name) {
    constexpr const char *Service = "org.freedesktop.timedate1", *Path = "/org/freedesktop/timedate1";
    // sd-bus stores a D-Bus boolean as an int, so a bool would be too small here.
    int value = 0;
    if (sd_bus_get_property_trivial(bus, Service, Path, Service, name, nullptr, 'b', &value) < 0) return {};
    return value != 0;
}

}  // namespace

Memory readMemory(const std::filesystem::path& source) {
    Memory memory;
    std::ifstream lines(source);
    std::string name, unit;
    // getline swallows the rest of the line, so entries with and without a unit both parse.
    // Reading stops at the first line that isn't a name and a number.
    for (int64_t kilobytes = 0; lines >> name >> kilobytes && std::getline(lines, unit);) {
        // Rounds up: 1025 kB gives 2048 / 1024 = 2.
        const int megabytes = int((kilobytes + 1023) / 1024);
        if (name == "MemTotal:") memory.total = megabytes;
        if (name == "MemAvailable:") memory.available = megabytes;
    }
    return memory;
}

HeapUse heapUse() {
    const struct mallinfo2 heap = mallinfo2();
    // Blocks that malloc maps on their own count only in hblkhd, so both sums add it.
    return {int64_t(heap.uordblks + heap.hblkhd), int64_t(heap.arena + heap.hblkhd)};
}

void returnFreedMemory() { malloc_trim(0); }

std::optional<double> freeMegabytes(const std::filesystem::path& folder) {
    std::error_code error;
    const auto space = std::filesystem::space(folder, error);
    if (error) return {};
    return std::floor(double(space.available) / 1'000'000);
}

std::optional<TimeSetting> readTimeSetting() {
    sd_bus* opened = nullptr;
    if (sd_bus_open_system(&opened) < 0) return {};
    const std::unique_ptr<sd_bus, sd_bus* (*)(sd_bus*)> bus(opened, sd_bus_flush_close_unref);
    sd_bus_set_method_call_timeout(bus.get(), TimeServiceMicroseconds);
    // A system without a time service of its own may still use another program for it.
    if (!timeProperty(bus.get(), "CanNTP").value_or(false)) return {};
    const auto isAutomatic = timeProperty(bus.get(), "NTP");
    if (!isAutomatic) return {};
    // By now the mode is known, so a failed read here just counts as not synchronised.
    return TimeSetting{*isAutomatic, timeProperty(bus.get(), "NTPSynchronized").value_or(false)};
}

Date inLocalTime(Date utc) {
    const std::time_t seconds = utc.unixSeconds();
    std::tm local{};
    localtime_r(&seconds, &local);
    // The offset is in seconds east of UTC and includes daylight saving at that date: two hours
    // ahead adds 7200. The result is for display, no longer the same instant.
    return utc + Span::seconds(double(local.tm_gmtoff));
}

}  // namespace engine
