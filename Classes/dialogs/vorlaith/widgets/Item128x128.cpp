/*
 * Shows a unit or spell as a tile. SetUnit and SetSpell look up the picture and marks through the
 * ArmyTile helpers, and both pass them to Fill, which writes them into the layout. Taps go through
 * m_tap, while the info button has its own callback.
 */
#include "dialogs/vorlaith/widgets/Item128x128.h"

#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

CCB_CLASS(Item128x128);

// Level and info button start hidden; a caller that wants the level must show it before filling
// the item.
Item128x128* Item128x128::CreateItem()
{
    auto* item = Dialogs().CreatePart<Item128x128>("Dialogs/GUI/Item128x128.rsa", "Item128x128");
    if (!item)
        return nullptr;
    item->SetInfoVisible(false);
    item->SetLevelVisible(false);
    return item;
}

void Item128x128::OnStarted()
{
    m_tap.drop = TapArea::Drop::OnDrag;
    m_tap.onPress = [this](bool pressed) { m_nodeParent->setScale(pressed ? 1.07f : 1.0f); };
    m_tap.Listen(m_nodeParent.GetNode());
}

void Item128x128::SetUnit(int unitId, int amount, int level, bool extraMark)
{
    Fill(ArmyTile::GetAsset(unitId, false), amount, level, ArmyTile::HasSkillMark(unitId, level), extraMark);
}

void Item128x128::SetSpell(int spellId, int amount, int level, bool extraMark)
{
    Fill(ArmyTile::GetAsset(spellId, true), amount, level, false, extraMark);
}

void Item128x128::Fill(const std::string& asset, int amount, int level, bool skillMark, bool extraMark)
{
    ArmyTile::ShowPicture(m_nodeForIcon.GetNode(), asset);
    m_labelAmount->SetText(ArmyTile::FormatAmount(amount));
    // The two marks make one state number: 0 for none, 1 for the skill mark, 2 for the extra mark,
    // 3 for both.
    m_stateNodeIcons->SetState(2 * extraMark + skillMark);
    // A hidden level label isn't written, so showing it later reveals its former text. Level 0
    // leaves it blank.
    if (m_labelLevel->isVisible())
        m_labelLevel->setString(level == 0 ? "" : FormatLevel(level));
}

void Item128x128::Clear()
{
    m_tap.Release();
    m_nodeForIcon->removeAllChildren();
    m_labelAmount->SetText("");
    m_labelLevel->setString("");
}

void Item128x128::OnInfo()
{
    if (m_infoCallback && isVisible())
        m_infoCallback();
}

void ArmyTile::ShowPicture(engine::Node* holder, const std::string& asset)
{
    if (!holder)
        return;
    // Items are filled repeatedly; without this the pictures would pile up.
    holder->removeAllChildren();
    utils::image::StretchImageIntoNode(holder, asset + "_128x128");
}

// Units and spells are looked up in separate managers, so the flag must match the kind of id.
std::string ArmyTile::GetAsset(int typeId, bool isSpell)
{
    return isSpell ? Spells().GetPrototypeAssetIfNeeded(typeId) : Units().GetPrototypeAssetIfNeeded(typeId);
}

std::string ArmyTile::FormatAmount(int amount)
{
    return std::to_string(amount) + "x";
}

bool ArmyTile::HasSkillMark(int unitId, int level)
{
    return HeroSkillTable().HasSkillIcon(unitId, level);
}
