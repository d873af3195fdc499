#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/ProgressbarItem.h"
#include "engine/render/ClippingRectNode.h"

struct TopEventRewardsAssortmentInfo;

namespace label
{
class BLLabel;
}

/// A page of the gifts carousel: a reward's name, its picture, and what there is to know about its kind.
class TopEventGiftsCarouselItem final : public CCBNode
{
public:
    using Reward = TopEventRewardsAssortmentInfo;

    /// Leaves nothing of the reward before. Expressions in its texts find the level, "lvl", in the context of the
    /// window with that id.
    void SetData(const Reward& reward, bool showLevel, int64_t windowId);

private:
    enum class Frame
    {
        None,
        Gray,
        Gold,
        Fragment
    };

    /// What every kind of reward has.
    struct Face
    {
        std::string title;
        std::string picture;
    };

    CCB_BUTTON(OnButton);

    void OnLoaded() override;
    void Cleanup();
    void ShowBonus(int resourceId);
    void ShowFrame(Frame frame);
    void ShowSkill(const Reward& reward);
    void ShowInfo(const std::string& boost, const std::string& description, const std::string& button = {});
    void ShowUnitFigures(const Reward& reward);

    // Each fills in the details of its kind.
    Face ShowDetails(const Reward& reward);
    Face ShowUnit(const Reward& reward);
    Face ShowSpell(const Reward& reward);
    Face ShowArtefact(int id);
    Face ShowResource(const Reward& reward);
    Face ShowDecor(const Reward& reward, int typeId);
    Face ShowShard(int resourceId);
    Face ShowConsumable(int typeId);
    Face ShowRandom(const Reward& reward);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::ClippingRectNode, m_nodeForSprite);
    CCB_MEMBER(engine::Node, m_layerGray);
    CCB_MEMBER(engine::Sprite, m_spriteFrameGray);
    CCB_MEMBER(engine::Node, m_layerGold);
    CCB_MEMBER(engine::Sprite, m_spriteFrameGold);
    CCB_MEMBER(engine::Sprite, m_spriteFrameFragment);
    CCB_MEMBER(engine::Sprite, m_spriteAbility);
    CCB_MEMBER(engine::Sprite, m_spriteGift);

    CCB_MEMBER(engine::Node, m_nodeBonus);
    CCB_MEMBER(engine::Node, m_nodeForBonus);
    CCB_MEMBER(engine::Label, m_labelBonusAmount);
    CCB_MEMBER(engine::Label, m_labelBonusTitle);

    CCB_MEMBER(engine::Node, m_nodeUnitInfo);
    CCB_MEMBER(ProgressbarItem, m_ccbUnitHealth);
    CCB_MEMBER(ProgressbarItem, m_ccbUnitDamage);
    CCB_MEMBER(engine::Label, m_labelUnitDamage);
    CCB_MEMBER(engine::Label, m_labelUnitRange);
    CCB_MEMBER(engine::Label, m_labelUnitSpeed);
    CCB_MEMBER(engine::Label, m_labelUnitSize); // what it aims at
    CCB_MEMBER(engine::Label, m_labelUnitDescriptionOrig);
    CCB_MEMBER(engine::Label, m_labelUnitAbilityDescOrig);

    CCB_MEMBER(engine::Node, m_nodeSpellInfo);
    CCB_MEMBER(engine::Node, m_nodeSpellDamage); // the bar with its name
    CCB_MEMBER(ProgressbarItem, m_ccbSpellDamage);
    CCB_MEMBER(engine::Label, m_labelSpellDescriptionOrig);

    CCB_MEMBER(engine::Node, m_nodeArtifactInfo); // for all other kinds
    CCB_MEMBER(engine::Label, m_labelArtifactBoost);
    CCB_MEMBER(engine::Label, m_labelArtifactDescriptionOrig);
    CCB_MEMBER(engine::Node, m_nodeButton);
    CCB_MEMBER(engine::Label, m_labelButton);

    // Children, in place of the four originals.
    label::BLLabel* m_unitDescription = nullptr;
    label::BLLabel* m_skillDescription = nullptr;
    label::BLLabel* m_spellDescription = nullptr;
    label::BLLabel* m_artefactDescription = nullptr;

    std::function<void()> m_buttonCallback;
    float m_abilityX = 0; // beside the gift mark
};
