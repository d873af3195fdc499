#pragma once

#include "dialogs/vorlaith/battle/DeployItemInfo.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"

/// The tile of something to deploy. It follows its record, and offers to buy one more of an army's spell.
class DeployItemRSX final : public CCBNode
{
public:
    using Callback = std::function<void(const DeployItemPtr&)>;

    /// Null when there is no model for it.
    static DeployItemRSX* CreateItem();

    /// Shows a record at once. In a bastion the units outside the armies have a mark of their own.
    void SetInfo(const DeployItemPtr& info, bool inBastion = false);
    /// Lets the tile glow, and shows a record when the glow is at its height.
    void SetInfoAnimated(const DeployItemPtr& info);
    void HideItem();
    void HideItemAnimated();
    /// The record that it shows, or is about to.
    const DeployItemPtr& GetInfo() const { return m_pendingInfo ? m_pendingInfo : m_info; }
    engine::Size GetSize() const { return m_nodeSize->contentSize(); }

    /// Sets whether a finger that moves chooses nothing, as in lists, where it scrolls.
    void SetDropTouch(bool drop) { m_tap.drop = drop ? TapArea::Drop::OnDrag : TapArea::Drop::Never; }
    void SetCallback(Callback callback) { m_callback = std::move(callback); }
    void SetBuyCallback(Callback callback) { m_buyCallback = std::move(callback); }
    /// Hides the offer to buy a spell while one is aimed.
    void SetSpellAimMode(bool aiming);

protected:
    void OnLoaded() override;
    void OnStarted() override;

private:
    void Update();
    void OnItem();
    void CloseBuyButton();
    void Glow();
    void OnGlowAnimEnded();

    CCB_BUTTON(OnBuySpell);
    CCB_MEMBER(RSX::StateNode, m_stateNodeBuyButton); // from closed to open
    CCB_MEMBER(RSX::StateNode, m_stateNodeIcons);
    CCB_MEMBER(RSX::StateNode, m_stateNodeGlow);
    CCB_MEMBER(engine::ControlButton, m_button_OnBuySpell);
    CCB_MEMBER(label::BLLabel, m_labelAmount);
    CCB_MEMBER(label::BLLabel, m_labelBuy);
    CCB_MEMBER(engine::Node, m_nodeItem);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeSize);
    CCB_MEMBER(engine::Sprite, m_spritePlus);
    CCB_MEMBER(engine::Sprite, m_spriteEmpty);
    CCB_MEMBER(engine::NineSlice, m_spriteSelect);

    DeployItemPtr m_info;
    DeployItemPtr m_pendingInfo; // until the glow is at its height
    bool m_spellAimMode = false;
    Callback m_callback;
    Callback m_buyCallback;
    TapArea m_tap;
    ScopedConnection m_infoConnection;
    ScopedConnection m_glowConnection;
};

/// The tile of something that was spent in a battle.
class DeployItemFlat final : public CCBNode
{
public:
    /// Makes a tile without marks. Null when there is no model for it.
    static DeployItemFlat* CreateItem();

    /// An amount below 1 isn't written.
    void SetBattleResult(const std::string& asset, int amount);
    void SetBattleResult(int typeId, int amount, bool isSpell);
    void SetBattleResultClanFlag() { SetBattleResult(c_clanUnitsIcon, 0); }
    void SetIcons(bool outsideArmies, bool hasSkill, bool inBastion);
    /// Makes the picture pale.
    void SetOpacity();

private:
    CCB_MEMBER(engine::Node, m_nodeItem);
    CCB_MEMBER(RSX::StateNode, m_stateNodeIcons);
    CCB_MEMBER(label::BLLabel, m_labelAmount);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
};
