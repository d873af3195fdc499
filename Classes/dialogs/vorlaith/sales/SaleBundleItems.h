#pragma once

#include "common/ccb/CCBElement.h"
#include "game_logic/economy/Gift.h"

namespace label
{
class BLLabel;
}

/// One reward of a bundle.
class SaleBundleItemBase : public CCBNode
{
public:
    /// Fills the tile. To be called once.
    virtual void SetReward(const Gift& reward);
    virtual void SetItemColor(const engine::Color3B&) {}

    const Gift& GetReward() const { return m_reward; }
    /// The node that holds the reward's picture.
    engine::Node* GetRewardNode() const { return m_nodeForIcon.GetNode(); }

protected:
    /// The picture of that name; without one, the reward's ordinary one. Decor is shown as on the map.
    void ShowPicture(const std::string& name);
    std::string FormatAmount() const;

    CCB_MEMBER(engine::Label, m_labelName);

private:
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Sprite, m_spriteAbility);
    CCB_MEMBER(engine::Sprite, m_spriteGift); // marks units and spells: they are no part of an army

    Gift m_reward;
};

/// A row of the list.
class SaleBundleItem final : public SaleBundleItemBase
{
public:
    void SetReward(const Gift& reward) override;
    void SetItemColor(const engine::Color3B& color) override { m_spriteColorBg->setColor(color); }
    /// Sets whether the row has a coloured ground, as every other one does.
    void SetIsOdd(bool odd) { m_spriteColorBg->setVisible(odd); }

private:
    CCB_MEMBER(engine::Label, m_labelAmount);
    CCB_MEMBER(engine::NineSlice, m_spriteColorBg);
};

/// The large tile beside the list. Of decor it tells the boost.
class SaleBundleItemFirst : public SaleBundleItemBase
{
public:
    void SetReward(const Gift& reward) override;

protected:
    void OnLoaded() override;
    virtual bool IsFirst() const { return true; }

private:
    CCB_MEMBER(engine::Label, m_labelDecor); // shows where the rich text goes

    label::BLLabel* m_decorText = nullptr;
};

/// The second reward, which heads the list.
class SaleBundleItemBig final : public SaleBundleItemFirst
{
public:
    void SetReward(const Gift& reward) override;
    void SetItemColor(const engine::Color3B& color) override { m_spriteColorBg->setColor(color); }

private:
    bool IsFirst() const override { return false; }

    CCB_MEMBER(engine::Label, m_labelAmount);
    CCB_MEMBER(engine::NineSlice, m_spriteColorBg);
};
