// The folder that the journeys of one gallery fill. Many processes may write to it at the same time.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace vantorel {

class GalleryFolder {
public:
    explicit GalleryFolder(const std::filesystem::path&);

    void addFinding(const std::string& finding, const std::string& journey) const;
    /// Records the size, in reference pixels, in which a text is drawn.
    void addText(float size, const std::string& name, const std::string& journey) const;
    /// Records that a journey has opened this entry of popupDefinitions().
    void addOpened(const std::string& definition) const;
    /// Other journeys skip what one has checked, such as a popup or a text in it. Returns false if it was known.
    bool addChecked(const std::string& key) const;
    bool isChecked(const std::string& key) const;
    /// Returns the file for a new picture of `name`; nothing when it has one with these contents, or enough others.
    std::optional<std::filesystem::path> reservePicture(const std::string& name, const std::string& contents) const;

    /// Each finding once, sorted, with a journey that shows it.
    std::vector<std::string> findings() const;
    /// The smallest text that each label has shown, with its size and a journey. Sorted by size.
    std::vector<std::string> texts() const;
    /// A finding for each of `definitions` that no journey has opened.
    std::vector<std::string> unopened(const std::vector<std::string>& definitions) const;
    std::vector<std::filesystem::path> pictures() const;  // sorted

private:
    std::filesystem::path pictures_, records_, checked_;
};

}  // namespace vantorel
