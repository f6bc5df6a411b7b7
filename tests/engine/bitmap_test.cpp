/*
 * Builds small PNG and JPEG files byte by byte and checks what becomes of them: how many pixels
 * are kept for a picture shown small, and that broken or bloated files neither crash nor delay the
 * game. The helpers assemble whole files, so a test can insert metadata, add scans or cut the end
 * off.
 */
#include "engine/draw/bitmap.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <ctime>
#include <string>

#include "engine/assets/bitmaps.h"
#include "engine/base/thread_pool.h"
#include "engine/draw/raster.h"
#include "support/game_test.h"

using namespace engine;

namespace {

using namespace std::string_literals;

// Writes the lowest bytes of the number, highest first: bigEndian(9, 4) gives 0, 0, 0, 9.
std::string bigEndian(size_t number, int bytes) {
    std::string text;
    while (bytes--) text += char(number >> (8 * bytes));
    return text;
}

// The length in front counts the data alone, while the checksum covers the type as well. With
// either one wrong, a reader would take the chunk for damaged.
std::string chunk(const std::string& type, const std::string& data) {
    const std::string checked = type + data;
    const auto checksum = crc32(0, reinterpret_cast<const Bytef*>(checked.data()), uInt(checked.size()));
    return bigEndian(data.size(), 4) + checked + bigEndian(checksum, 4);
}

std::string compressed(const std::string& data) {
    // compressBound gives the most that may be needed; compress then sets size to what it used,
    // and the rest is cut off.
    uLongf size = compressBound(data.size());
    std::string result(size, 0);
    compress(reinterpret_cast<Bytef*>(result.data()), &size, reinterpret_cast<const Bytef*>(data.data()), data.size());
    return result.substr(0, size);
}

/// A grey picture of 9 x 9 pixels.
std::string png(const std::string& metadata = "") {
    // The 90 bytes are 9 rows of 10: a filter byte and 9 grey pixels. The s suffix keeps the zero
    // bytes of the header, at which a plain literal would end.
    return "\x89PNG\r\n\x1a\n" + chunk("IHDR", bigEndian(9, 4) + bigEndian(9, 4) + "\x08\0\0\0\0"s) + metadata +
           chunk("IDAT", compressed(std::string(size_t(90), 0))) + chunk("IEND", "");
}

/// A grey progressive picture of 8 x 8 pixels.
std::string jpeg(int scans) {
    const auto segment = [](char type, const std::string& data) {
        // The length of a JPEG segment includes its own two bytes, hence the + 2.
        return "\xFF"s + type + bigEndian(data.size() + 2, 2) + data;
    };
    std::string file =
        "\xFF\xD8" + segment('\xDB', '\0' + std::string(64, 1)) + segment('\xC2', "\x08\0\x08\0\x08\x01\x01\x11\0"s);
    for (const char table : {0, 0x10}) file += segment('\xC4', table + "\x01"s + std::string(16, 0));
    file += segment('\xDA', "\x01\x01\0\0\0\0"s) + '\x3F';
    // The first scan is already written, so jpeg(10) adds nine more here.
    for (int i = 1; i < scans; i++) file += segment('\xDA', "\x01\x01\0\x01\x3F\0"s) + '\x3F';
    return file + "\xFF\xD9";
}

TEST(Bitmap, APictureThatIsShownSmallKeepsFewPixels) {
    const Picture small = bitmapPicture("photo", png(), 100, 4).value();
    EXPECT_EQ(small.source->bitmap.width, 4);
    // Only the stored pixels shrink. The size stays 9 x 9, so the picture takes up the same room
    // as before.
    EXPECT_EQ(small.size, Vec2(9, 9));
}

struct BitmapsTest : GameTest {};
TEST_F(BitmapsTest, APictureIsSharpAlsoWhereItWasShownSmallBefore) {
    auto& bitmaps = state<Bitmaps>();
    const auto widthOf = [&](int longestKept) {
        int width = 0;
        run(lastingHost(), [&]() -> Routine {
            const PictureName name = co_await bitmaps.add(png(), 100, longestKept);
            width = bitmaps.find(name.name())->source->bitmap.width;
        });
        // Decoding must be finished and the routine resumed before width is returned; it is a
        // local variable that the routine writes to, and it would still be 0.
        state<ThreadPool>().finish();
        steps(.1);
        return width;
    };
    EXPECT_EQ(widthOf(4), 4);
    // The order matters: the small version exists by now, and the larger request must not be
    // answered with its 4 pixels.
    EXPECT_EQ(widthOf(9), 9);
}

TEST(Bitmap, AHostileFileIsMissingInsteadOfStoppingTheGame) {
    struct Case {
        std::string what, file;
        bool isShown;
    };
    // Equal letters compress to a few thousand bytes, so a hundred such chunks make a small file
    // that would unpack to 790 million bytes.
    std::string text = chunk("zTXt", "k\0\0"s + compressed(std::string(7'900'000, 'a'))), texts;
    for (int i = 0; i < 100; i++) texts += text;
    // The clock starts after the texts are compressed, so that building them doesn't count.
    const std::clock_t start = std::clock();
    // Signature and header take 33 bytes. Position 41 thus falls right after the length and type
    // of the next chunk, and position 50 nine bytes into the pixel data. The PNG with much text
    // must still be shown, since its pixels are sound; the JPEG is refused for the number of its
    // scans alone.
    for (const auto& [what, file, isShown] :
         {Case{"a PNG", png(), true},
          {"a PNG that ends in its metadata", png(chunk("gAMA", "")).substr(0, 41), false},
          {"a PNG that ends in its pixels", png().substr(0, 50), false},
          {"a PNG with 800 MB of text", png(texts), true},
          {"a JPEG", jpeg(10), true},
          {"a JPEG with endless scans", jpeg(600), false},
          {"a JPEG that ends in its pixels", jpeg(10).substr(0, 200), false}})
        EXPECT_EQ(bitmapPicture("photo", file, 100).has_value(), isShown) << what;
    // All seven files together get one second, which leaves no time to unpack the text or work
    // through endless scans.
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
}

}  // namespace
