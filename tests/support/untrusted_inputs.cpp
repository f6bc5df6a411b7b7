#include "support/untrusted_inputs.h"

#include <boost/crc.hpp>

#include "engine/assets/scene_file.h"
#include "engine/draw/bitmap.h"
#include "engine/draw/raster.h"
#include "engine/draw/text_store.h"
#include "engine/motion/animation.h"
#include "engine/platform/storage.h"
#include "engine/sound/sounds.h"
#include "leveldata/content/pack_archive.h"
#include "support/temp_folder.h"

using namespace engine;

namespace {

/// Returns one that many inputs share, because it is slow to create. Sometimes it is replaced, or it would grow for as
/// long as the fuzzer runs.
template <class T>
T& shared() {
    static std::unique_ptr<T> known;
    static int uses = 0;
    if (uses++ % 300 == 0) known = std::make_unique<T>();
    return *known;
}

void rasterise(const Picture& picture) {
    constexpr float Side = 300;
    const float scale = Side / std::max(picture.size.x, picture.size.y);
    Atlas& atlas = shared<Atlas>();
    picture.source->version({scale, scale}, atlas, 1)->raster(atlas);
}

/// The fuzzer can't guess the checksum after each chunk of a PNG file, and the library reads no further without it.
std::string withPngChecksums(std::string file) {
    const auto byte = [&](size_t at) { return size_t(uint8_t(file[at])); };
    for (size_t at = 8, end; at + 12 <= file.size(); at = end + 4) {  // after the signature
        end = at + 8 + (byte(at) << 24 | byte(at + 1) << 16 | byte(at + 2) << 8 | byte(at + 3));
        if (end + 4 > file.size()) break;
        boost::crc_32_type sum;
        sum.process_bytes(&file[at + 4], end - at - 4);
        for (size_t i = 0; i < 4; i++) file[end + i] = char(sum.checksum() >> (24 - 8 * i));
    }
    return file;
}

/// A photo or a downloaded icon.
void readPicture(const std::string& bytes) {
    const std::string file = bytes.starts_with("\x89PNG") ? withPngChecksums(bytes) : bytes;
    if (const auto bitmap = bitmapPicture("photo", file, 1024)) rasterise(*bitmap);
}

/// A picture in a pack.
void readDrawing(const std::string& bytes) {
    const TempFolder folder;
    writeFile(folder.path / "drawing.svg", bytes);
    Pictures pictures(folder.path);
    for (const char* name : {"drawing", "drawing#a+b", "drawing|FF0000>00FF00"})
        if (pictures.has(name)) rasterise(pictures.get(name));
}

/// A name or a message of another player.
void readText(const std::string& text) {
    struct Drawing {
        Fonts fonts;
        Atlas atlas;
    };
    auto& [fonts, atlas] = shared<Drawing>();
    fonts.language("ja");
    for (const bool wrap : {false, true}) {
        TextStyle style;
        style.smallest = 20;
        style.wrap = style.markup = wrap;
        prepareText(fonts, atlas, fonts.layout(text, style.outlined({}), {300, 100}), 1);
    }
}

/// A file of a pack.
void readXml(const std::string& text) {
    const TempFolder folder;
    GameOptions options;
    options.assets = folder.path;
    const Game game(options);
    writeFile(folder.path / "file.xml", text);
    const auto attempt = [](const auto& read) {
        try {
            read();
        } catch (const DataError&) {
        }
    };
    attempt([] { SceneFiles().get("file.xml", "object"); });
    attempt([&] {
        const Animation animation("file", readXmlRecord(folder.path, "file.xml"));
        for (const std::string& name : animation.names())
            for (const Track& track : animation.find(name)->tracks)
                for (const double seconds : {0., .3, 1e9})
                    track.texts.empty() ? void(track.value({.5f, seconds, true}))
                                        : void(track.text({1, seconds, false}));
    });
}

/// An effect or a tune of a pack. The device is SDL's dummy.
void readSound(const std::string& bytes) {
    const TempFolder folder;
    writeFile(folder.path / "sound.wav", bytes);
    writeFile(folder.path / "tune.ogg", bytes);
    Sounds sounds(folder.path, false);
    sounds.play("sound");
    sounds.music("tune");
    sounds.step(1);
}

void readPack(const std::string& archive) {
    const TempFolder folder;
    vantorel::unpack(archive, vantorel::packInfoOf(archive), folder.path / "pack");
    vantorel::isIntact(folder.path / "pack");
}

constexpr UntrustedInput Inputs[] = {{"pictures", readPicture}, {"drawings", readDrawing}, {"texts", readText},
                                     {"xml", readXml},          {"sounds", readSound},     {"packs", readPack}};

}  // namespace

std::span<const UntrustedInput> untrustedInputs() { return Inputs; }
