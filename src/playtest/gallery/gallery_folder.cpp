/*
 * Keeps the results of many journeys in one folder that several processes can fill at once without
 * a lock. Findings, text sizes and opened popups are appended as plain lines, repeats included,
 * and are sorted and merged when they are read back. What may happen just once, such as a check or
 * the use of a picture name, is claimed by creating a folder, whose existence is the whole record.
 */
#include "playtest/gallery/gallery_folder.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <set>
#include <stdexcept>

namespace vantorel {
namespace fs = std::filesystem;
namespace {

constexpr int PicturesPerName = 3;

/// One short write in append mode, so that the lines of several processes do not mix.
void appendLine(const fs::path& file, const std::string& line) {
    // The newline is joined to the line first, so both go out together. The flush makes a failed
    // write show here, as the stream's destructor would swallow it.
    if (!(std::ofstream(file, std::ios::app) << line + "\n" << std::flush))
        throw std::runtime_error("cannot write " + file.string());
}

// Keys hold object paths and whole texts, whose slashes and length would not do for a folder name.
std::string hashOf(const std::string& text) { return std::to_string(std::hash<std::string>()(text)); }

std::set<std::string> linesOf(const fs::path& file) {
    std::set<std::string> lines;
    // A file that nobody has written yet reads as no lines.
    std::ifstream stream(file);
    for (std::string line; std::getline(stream, line);) lines.insert(line);
    return lines;
}

/// Each line of a file of findings once, sorted, with a journey that shows it.
std::vector<std::string> withOneJourney(const fs::path& file) {
    std::vector<std::string> findings;
    std::string last;
    // The set is sorted, so equal findings are neighbours and comparing with the last one is
    // enough.
    for (const std::string& line : linesOf(file)) {
        const size_t tab = line.rfind('\t');
        const std::string finding = line.substr(0, tab);
        if (finding != last) findings.push_back(finding + " (" + line.substr(tab + 1) + ")");
        last = finding;
    }
    return findings;
}

}  // namespace

GalleryFolder::GalleryFolder(const fs::path& folder)
    : pictures_(folder / "pictures"), records_(folder / "records"), checked_(records_ / "checked") {
    fs::create_directories(pictures_);
    // This makes records_ too, which the claims need because create_directory adds one level only.
    fs::create_directories(checked_);
}

void GalleryFolder::addFinding(const std::string& finding, const std::string& journey) const {
    appendLine(records_ / "findings", finding + "\t" + journey);
}

void GalleryFolder::addText(float size, const std::string& name, const std::string& journey) const {
    char digits[16];  // padded, so that the lines can be sorted
    // 18.4 becomes " 18 " and 9 becomes "  9 ", which sorts first because a space comes before the
    // digits.
    std::snprintf(digits, sizeof digits, "%3.0f ", double(size));
    appendLine(records_ / "texts", digits + name + "\t" + journey);
}

void GalleryFolder::addOpened(const std::string& definition) const { appendLine(records_ / "opened", definition); }

// Creating a folder is atomic: it returns true in exactly one process.
bool GalleryFolder::addChecked(const std::string& key) const { return fs::create_directory(checked_ / hashOf(key)); }

bool GalleryFolder::isChecked(const std::string& key) const { return fs::exists(checked_ / hashOf(key)); }

std::optional<fs::path> GalleryFolder::reservePicture(const std::string& name, const std::string& contents) const {
    auto claim = [&](const std::string& key) { return fs::create_directory(records_ / key); };
    // Claimed before any number, so repeated contents never use up a second picture.
    if (!claim(name + ".contents-" + hashOf(contents))) return {};
    for (int number = 1; number <= PicturesPerName; number++) {
        const std::string file = name + (number > 1 ? "~" + std::to_string(number) : "") + ".png";
        // The claim is a folder in records_, which leaves the path in pictures_ free for the
        // caller's file.
        if (claim(file)) return pictures_ / file;
    }
    return {};
}

std::vector<std::string> GalleryFolder::findings() const { return withOneJourney(records_ / "findings"); }

std::vector<std::string> GalleryFolder::texts() const {
    std::vector<std::string> smallest;
    std::set<std::string> labels;
    for (const std::string& text : withOneJourney(records_ / "texts")) {
        std::string label = text.substr(0, text.find(": "));  // the rows of a list are the same label
        // This drops the size as well: " 18 menu/Row3" and " 20 menu/Row12" share a label, and the
        // first one, the smallest, stays.
        std::erase_if(label, [](char c) { return c >= '0' && c <= '9'; });
        if (labels.insert(label).second) smallest.push_back(text);
    }
    return smallest;
}

std::vector<std::string> GalleryFolder::unopened(const std::vector<std::string>& definitions) const {
    const std::set<std::string> opened = linesOf(records_ / "opened");
    std::vector<std::string> findings;
    for (const std::string& definition : definitions)
        if (!opened.contains(definition)) findings.push_back(definition + ": no journey opens this popup");
    return findings;
}

std::vector<fs::path> GalleryFolder::pictures() const {
    std::vector<fs::path> files(fs::directory_iterator(pictures_), {});
    std::ranges::sort(files);
    return files;
}

}  // namespace vantorel
