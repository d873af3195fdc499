#include "engine/render/TextureCache.h"
#include "engine/scene/Director.h"
#include "tests/support/driver/Driver.h"

TEST(WarmUp, TheShopFindsItsPicturesDecoded)
{
    constexpr const char* c_sheet = "Shop_pkm.png";
    engine::TextureCache& textures = engine::TextureCache::instance();
    textures.remove(c_sheet); // an earlier game may have left it
    Driver game;
    engine::Director::instance().setDrawsFrames(true);
    game.Until([&] { return textures.get(c_sheet); }, 1s);
    engine::Director::instance().setDrawsFrames(false);

    game.Back(); // another window first: each sweeps the cache
    game.See("ConfirmDialog");
    EXPECT_TRUE(textures.get(c_sheet));
}
