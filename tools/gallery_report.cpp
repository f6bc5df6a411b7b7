// gallery_report FOLDER [--partial]: the last step of tools/gallery. Makes the contact sheets, lists the texts by size
// in texts.txt, and prints the findings.
// --partial: only some journeys ran, so popups that none opened are not findings.
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string_view>

#include "engine/scene/game.h"
#include "playtest/gallery/contact_sheets.h"
#include "playtest/gallery/gallery_folder.h"
#include "playtest/gallery/popup_tracker.h"

using namespace vantorel;

int main(int count, char** arguments) try {
    const bool partial = count == 3 && std::string_view(arguments[2]) == "--partial";
    if (count != 2 && !partial) {
        std::fprintf(stderr, "Usage: gallery_report FOLDER [--partial]\n");
        return 2;
    }
    const Game game;  // reads the templates from ./assets
    const GalleryFolder folder(arguments[1]);
    std::vector<std::string> findings = folder.findings();
    const std::vector<std::string> popups = popupDefinitions();
    if (popups.empty()) throw std::runtime_error("There are no popup templates. Run this in the repository's root.");
    if (!partial)
        for (const std::string& finding : folder.unopened(popups)) findings.push_back(finding);
    for (const std::string& finding : findings) std::printf("%s\n", finding.c_str());

    std::ofstream texts(std::filesystem::path(arguments[1]) / "texts.txt");
    for (const std::string& text : folder.texts()) texts << text << '\n';

    const auto pictures = folder.pictures();
    const int sheets = writeContactSheets(pictures, arguments[1]);
    std::printf("%zu findings; %zu pictures on %d sheets in %s\n", findings.size(), pictures.size(), sheets,
                arguments[1]);
    return findings.empty() ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
