// Measures the rendered sounds, and fails when one is out of bounds.
// Usage: check_sounds assets/sounds build/sounds [SHEET.png]
#include <cstdio>
#include <stdexcept>

#include "measurements.h"
#include "sheet.h"

namespace {

using namespace sounds;

bool checkSounds(const std::filesystem::path& descriptions, const std::filesystem::path& rendered,
                 const std::filesystem::path& picture) {
    const Family family(descriptions);
    // The map sorts by file name, which sets the order of the table and of the tiles. Its pointers
    // lead into `family`, which therefore must not change while they are in use.
    std::map<std::string, const Description*> files;
    for (const Description& description : family.descriptions)
        for (int take = 0; take < description.takes(); take++) files[description.fileName(take)] = &description;

    Sheet sheet(int(files.size()));
    std::printf("%-42s %6s %6s %6s %6s %6s %6s %6s %6s %6s\n", "", "ms", "onset", "peak", "LUFS", "DC", "clicks",
                "centre", "high", "phone");
    int tile = 0, bad = 0;
    for (const auto& [name, description] : files) {
        // Reads the finished file, so that the effects of its encoding are measured too. A missing
        // or broken file throws and ends the run, rather than counting as out of bounds.
        Audio audio = readSound(rendered / name);
        Measurements is = measure(audio, description->isLoop());
        std::string found = verdict(is, audio, family, *description);
        // An empty verdict means that the sound is within bounds, so this adds 0 or 1.
        bad += !found.empty();
        std::printf("%-42s %6.0f %6.0f %6.1f %6.1f %6.0f %6d %6.0f %6.0f %6.1f%s\n", name.c_str(),
                    audio.seconds() * 1000, is.onset, is.peak, is.loudness, is.offset, is.clicks, is.centre, is.high,
                    is.phoneLoss, found.c_str());
        if (!picture.empty()) sheet.draw(tile++, name, audio);
    }
    if (!picture.empty()) sheet.save(picture);
    std::printf("%zu sounds, %d out of bounds\n", files.size(), bad);
    return bad == 0;
}

}  // namespace

// Returns 0 when all sounds are within bounds, 1 when some are not, and 2 when the check itself
// failed.
int main(int count, char** arguments) try {
    if (count < 3) throw std::runtime_error("use: check_sounds DESCRIPTIONS RENDERED [SHEET.png]");
    return checkSounds(arguments[1], arguments[2], count > 3 ? arguments[3] : "") ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 2;
}
