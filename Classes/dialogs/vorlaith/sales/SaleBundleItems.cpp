/*
 * Fills the tiles that show the rewards of a bundle: plain rows, the large tile, and the big tile
 * that builds on the large one's code. Each SetReward runs the base version first, which stores
 * the reward and sets the unit and ability marks; ShowPicture and FormatAmount then read that
 * stored copy. Texts and pictures depend on the reward's type, with buildings tested ahead of the
 * rest. The large tiles also need OnLoaded to have run, since it makes the rich text they write
 * to.
 */
#include "dialogs/vorlaith/sales/SaleBundleItems.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/sales/BundleRewards.h"
#include "dialogs/vorlaith/treasures/ArtefactFilter.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "engine/render/SpriteFrameCache.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GuiBuildingView.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"

using Lib::RewardType;
using utils::gift::GetBuildingType;

CCB_CLASS(SaleBundleItem);
CCB_CLASS(SaleBundleItemFirst);
CCB_CLASS(SaleBundleItemBig);

namespace
{
bool IsForArmy(const Gift& reward)
{
    return reward.type == RewardType::Unit || reward.type == RewardType::Spell;
}

std::string NameOf(const Gift& reward)
{
    if (const int typeId = GetBuildingType(reward))
        return tr("T_BUILDING_" + std::to_string(typeId));
    // Tested before the type, so that a premium reward of type Resource is called T_STARMONEY and
    // not T_RESOURCE_ with its id.
    if (bundles::IsPremium(reward))
        return tr("T_STARMONEY");
    const std::string id = std::to_string(reward.id);
    switch (reward.type)
    {
    case RewardType::Resource:
        return tr("T_RESOURCE_" + id);
    case RewardType::Spell:
        return tr("T_SPELL_" + id);
    case RewardType::Unit:
        return tr("T_UNIT_" + id);
    default:
        return bundles::RewardTitleFromGift(reward, false);
    }
}
} // namespace

void SaleBundleItemBase::SetReward(const Gift& reward)
{
    m_reward = reward;
    m_spriteGift->setVisible(IsForArmy(reward));
    m_spriteAbility->setVisible(reward.type == RewardType::Unit && HeroSkillTable().HasSkillIcon(reward.id));
}

void SaleBundleItemBase::ShowPicture(const std::string& name)
{
    Node* holder = GetRewardNode();
    holder->removeAllChildren();
    // The order decides: a building ignores the name, and if no view can be made for it the holder
    // stays empty. A name counts only if its frame is in the cache; otherwise the picture falls
    // back on the reward's type.
    if (const int typeId = GetBuildingType(m_reward))
    {
        if (GuiBuildingView* view = CompositeViewFactory::CreateForGUI(typeId, 1, nullptr))
        {
            holder->addChild(view);
            view->InscribeInNode(holder, 1, 2 * utils::GetResolutionScale(), 0);
        }
    }
    else if (!name.empty() && engine::SpriteFrameCache::instance().get(name + ".png"))
        utils::image::StretchImageIntoNode(holder, name);
    else if (IsForArmy(m_reward))
        ArmyTile::ShowPicture(holder, ArmyTile::GetAsset(m_reward.id, m_reward.type == RewardType::Spell));
    else if (m_reward.type == RewardType::Artefact)
        utils::image::StretchImageIntoNode(holder, utils::ArtefactFilter::GetArtefactIconName(m_reward.id));
    else if (m_reward.type == RewardType::Resource)
        utils::image::StretchIntoNode(holder, getResourceSprite(m_reward.id, ResourceSpriteSize::Big));
}

std::string SaleBundleItemBase::FormatAmount() const
{
    return "x" + FormatGrouped(m_reward.amount);
}

void SaleBundleItem::SetReward(const Gift& reward)
{
    SaleBundleItemBase::SetReward(reward);
    // A resource with id 3 asks for "bundle_icon_resource_3", and gets its big resource sprite if
    // that frame isn't loaded. Other types pass no name and go straight to their ordinary picture.
    if (reward.type != RewardType::Resource)
        ShowPicture({});
    else
        ShowPicture(bundles::IsPremium(reward) ? "bundle_icon_small_ruby"
                                               : "bundle_icon_resource_" + std::to_string(reward.id));
    UpdateLabel(m_labelName, NameOf(reward));
    UpdateLabel(m_labelAmount, FormatAmount());
}

void SaleBundleItemFirst::OnLoaded()
{
    m_decorText = ReplaceWithRichText(m_labelDecor.GetNode());
}

void SaleBundleItemFirst::SetReward(const Gift& reward)
{
    SaleBundleItemBase::SetReward(reward);
    // IsFirst() is virtual, so the big tile, which runs this same code, asks for the picture and
    // title of a reward that isn't first.
    ShowPicture(bundles::RewardPictureNameFromGift(reward, IsFirst()));

    const bool isDecor = GetBuildingType(reward) != 0;
    const Lib::Boost* boost = bundles::GetDecorBoost(reward);
    m_labelName->setColor(isDecor ? engine::Color3B{255, 238, 178} : engine::Color3B{255, 235, 0});
    // A boost takes precedence over the decor's own name; buildings without one show that name.
    UpdateLabel(m_labelName, boost     ? bundles::FormatBoost(*boost)
                             : isDecor ? NameOf(reward)
                                       : bundles::RewardTitleFromGift(reward, IsFirst()));
    if (boost)
        m_decorText->SetText("<font color='FFEB00'>" + tr("T_DECOR_COLON") + "</font> " +
                             tr("T_BUNDLE_BOOST_" + std::to_string(boost->templateId)));
}

void SaleBundleItemBig::SetReward(const Gift& reward)
{
    SaleBundleItemFirst::SetReward(reward);
    UpdateLabel(m_labelAmount, FormatAmount());
    // A single item goes without "x1"; an amount of 5 shows "x5".
    m_labelAmount->setVisible(reward.amount > 1);
}
