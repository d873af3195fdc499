/*
 * Puts a picture and a shortened amount into the small tiles that RewardLine uses as slots. Units
 * and spells share one tile and differ just in where their asset name comes from and in the state
 * of their icons.
 */
#include "dialogs/vorlaith/rewards/RewardTiles.h"

#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

void RewardResourceItem::SetResource(int resourceId, int64_t amount)
{
    // Emptied first, so that a tile that is set again does not stack its pictures.
    m_resourceIconPlaceholder->removeAllChildren();
    InstallSprite(m_resourceIconPlaceholder.GetNode(), getResourceSprite(resourceId, ResourceSpriteSize::Medium));
    m_resorceAmount->setString(FormatShortK(amount));
}

void RewardUnitItem::SetUnit(int unitId, int64_t count)
{
    Show(Units().GetPrototypeAssetIfNeeded(unitId), HeroSkillTable().HasSkillIcon(unitId), count);
}

void RewardUnitItem::SetSpell(int spellId, int64_t count)
{
    Show(Spells().GetPrototypeAssetIfNeeded(spellId), false, count);
}

void RewardUnitItem::Show(const std::string& asset, bool hasAbility, int64_t count)
{
    // Units with a skill icon use state 0; spells and all other units use state 2.
    m_stateNodeIcons->SetState(hasAbility ? 0 : 2);
    m_unitIconPlaceholder->removeAllChildren();
    InstallSprite(m_unitIconPlaceholder.GetNode(), utils::image::CreateSpriteWithId(asset + "_128x128.png"));
    m_unitAmount->setString("x" + FormatShortK(count));
}
