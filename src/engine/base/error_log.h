// Collects the errors that reportError() receives. The Game owns one.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Counts every error, but stores and logs each text only once, so an error in every frame costs no memory.
/// The number of stored texts is limited too, for errors whose text changes each time. Main thread only.
class ErrorLog {
public:
    static constexpr size_t MaxTexts = 200;
    static constexpr int MaxTextsPerSource = 20;  // one noisy source must not crowd out all others

    ErrorLog();  // receives the reported errors until it is destroyed
    ~ErrorLog();
    ErrorLog(const ErrorLog&) = delete;

    void add(std::string_view where, std::string_view what);
    void clear();

    int count() const { return count_; }                              // including repeats
    const std::vector<std::string>& texts() const { return texts_; }  // without repeats, oldest first
    const std::string& last() const { return last_; }

private:
    ErrorLog* previous_;
    int count_ = 0, unstored_ = 0;
    std::string last_;
    std::vector<std::string> texts_;
    std::map<std::string, int> countByText_, textsBySource_;
};

}  // namespace engine
