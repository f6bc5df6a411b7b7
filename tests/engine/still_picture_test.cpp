/*
 * Draws a few sprites offscreen, replaces them by one picture made from them, and compares the two
 * screenshots. Each shot goes through a PNG file and comes back as pixels in a fixed format. The
 * picture is made while the objects still exist, and the game steps once after their removal,
 * before the second shot.
 */
#include "engine/view/still_picture.h"

#include <SDL_image.h>

#include <memory>

#include "engine/assets/media.h"
#include "engine/draw/screen.h"
#include "engine/scene/world.h"
#include "engine/sprites/sprite.h"
#include "support/game_test.h"
#include "support/temp_folder.h"

using namespace engine;

namespace {

struct StillPictureTest : GameTest {
    static constexpr int Width = 606, Height = 270;
    TempFolder folder;
    Screen screen{Screen::Kind::Offscreen, "test", Width, Height, pictures().builtIn(), fonts()};

    using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
    Surface shot() {
        const std::string file = folder.path / "shot.png";
        screen.draw({}, [](Painter& painter) { drawTree(world().scene(), {.painter = painter}); });
        screen.save(file);
        const Surface read(IMG_Load(file.c_str()), SDL_FreeSurface);
        // RGBA32 fixes the order of the bytes in memory, whatever format the loader chose; the
        // comparison relies on four bytes per pixel with alpha last.
        return {SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface};
    }
    static Object& add(Object& parent, const char* picture, Vec2 position, int order) {
        Object& object = parent.add(picture);
        object.position = position;
        auto& sprite = object.add<Sprite>();
        sprite.picture = picture;
        sprite.order = order;
        return object;
    }
};

}  // namespace

TEST_F(StillPictureTest, LooksLikeTheObjectsThatItReplaces) {
    Object& street = world().scene().add("Street");
    street.position = {1, -.5f};
    add(street, "background_street", {-1, .5f}, -1);
    // Both pictures are over the street, whichever was added first, and they have gradients of the same name.
    add(street, "icon_heart", {2, 1}, 1).rotation = 30;
    add(street, "icon_coin", {2.4f, 1}, 0).scale = {2, 2};
    const Surface before = shot();

    // The box measures 24.24 by 10.8 units, which at 606 by 270 pixels is 25 pixels per unit both
    // ways.
    const Box view{{-12.12f, -5.4f}, {12.12f, 5.4f}};
    const PictureName still = stillPicture(street, view);
    destroy(street);
    game.step(1. / 60);
    // This object stays at the default position although the street stood at {1, -.5}, so the
    // picture itself must account for that offset.
    world().scene().add("Still").add<Sprite>().picture = still;
    const Surface after = shot();

    // Counts colour values, not pixels, that are more than 40 of 255 apart. The limit is 1636 of
    // 490860 values, about a third of a percent.
    int differing = 0;
    for (int y = 0; y < Height; y++)
        for (int x = 0; x < Width; x++)
            for (int part = 0; part < 3; part++) {
                const auto at = [&](const Surface& surface) {
                    return int(static_cast<const uint8_t*>(surface->pixels)[y * surface->pitch + x * 4 + part]);
                };
                differing += std::abs(at(before) - at(after)) > 40;
            }
    EXPECT_LT(differing, Width * Height / 100) << "only edges may be smoothed differently";
}
