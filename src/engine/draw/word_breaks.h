// Finds where a line may break in scripts that write no spaces between their words, such as Thai and Japanese.
#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct UBreakIterator;

namespace engine {

class WordBreaks {
public:
    /// The folder has lists of words that must stay whole, such as ja.txt.
    explicit WordBreaks(std::filesystem::path folder) : folder_(std::move(folder)) {}
    /// The language decides between the rules of Chinese and Japanese.
    void language(const std::string& code);
    /// Returns for each letter whether a line may break before it.
    std::vector<bool> find(std::u32string_view letters);

private:
    std::filesystem::path folder_;
    std::string language_;
    std::vector<std::u32string> wholeWords_;
    std::shared_ptr<UBreakIterator> lines_, words_;  // opened for the first text, as they load a dictionary
};

}  // namespace engine
