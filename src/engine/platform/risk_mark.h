// A file that exists while the program does something that may crash or hang it. The next start finds it, and can leave
// that out:
//
//     if (const auto failure = RiskMark::read(file); failure && failure->isCertain) leaveOut(failure->what);
//     RiskMark mark(file);
//     mark.set("truck6");
//     ...             // call keepAlive() in each frame
//     mark.clear();
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <utility>

namespace engine {

/// Only one may be set at a time.
class RiskMark {
public:
    explicit RiskMark(std::filesystem::path file) : file_(std::move(file)) {}
    /// Removes the file, unless an exception ends the program.
    ~RiskMark();
    RiskMark(const RiskMark&) = delete;

    void set(const std::string& what);
    void keepAlive();
    void clear();
    bool isSet() const { return handle_ >= 0; }

    struct Failure {
        std::string what;
        /// True after a crash, an exception or a main thread that stood still for five seconds. False when the process
        /// was killed before that, or the power failed.
        bool isCertain;
    };
    /// Returns what an earlier process left.
    static std::optional<Failure> read(const std::filesystem::path& file);

private:
    std::filesystem::path file_;
    std::string what_;
    int handle_ = -1;
};

}  // namespace engine
