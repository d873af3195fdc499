#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "tests/support/driver/Driver.h"
#include "tests/support/driver/Screen.h"

using engine::Vec2;

TEST(ArmyTile, ShowsEveryUnitAndSpellAndTellsTapsFromDrags)
{
    Driver game("largest");
    std::vector<Item128x128*> tiles;
    const auto add = [&] {
        Item128x128* tile = tiles.emplace_back(Item128x128::CreateItem());
        tile->setPosition(130 * float(tiles.size()), 380);
        tile->SetLevelVisible(true);
        Dialogs().GetActiveGui()->addChild(tile, DialogManager::Low);
        return tile;
    };
    for (const int unitId : {1, 2, 3, 4, 11, 12})
        add()->SetUnit(unitId, 120, unitId == 12 ? 0 : 3, unitId % 2 == 0);
    for (const int spellId : {1, 2, 3})
        add()->SetSpell(spellId, 0, 2, spellId == 3);
    for (const Item128x128* tile : tiles)
        EXPECT_EQ(tile->GetElement("m_nodeForIcon")->childCount(), 1u);
    EXPECT_EQ(screen::TextOf(*tiles[5]), "120x");

    Item128x128& tile = *tiles[0];
    int taps = 0, infos = 0;
    tile.SetItemCallback([&] { ++taps; });
    tile.SetInfoCallback([&] { ++infos; });
    tile.SetInfoVisible(true);
    game.stage.shot("tiles");

    const Vec2 middle = tile.position();
    game.stage.tap(middle);
    game.stage.tap(*tile.GetElement("m_button_OnInfo"));
    EXPECT_EQ(std::pair(taps, infos), std::pair(1, 1));

    game.stage.down(middle);
    game.stage.move(middle + Vec2(25, 0));
    game.Step();
    game.stage.move(middle);
    game.Step();
    game.stage.up();
    game.stage.down(middle);
    game.Step();
    tile.Clear();
    game.stage.up();
    tile.setVisible(false);
    game.stage.tap(middle);
    EXPECT_EQ(taps, 1);
}
