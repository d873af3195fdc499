#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/ItemTable.h"
#include "game_logic/treasures/RelicsDataSource.h"

struct RelicInfo;

/// The percent that a level of a relic gives, without its sign; 0 when there is no such level.
int GetRelicBonus(const RelicInfo& relic, int level);

/// A relic's picture in the frame of its rarity.
class RelicsIconRelic final : public CCBNode
{
public:
    void SetData(const RelicsDataSource::Data& data);
    /// Celebrates a new level: the picture glows, and its bonus jumps to that of the level.
    void RunUpgradeAnimation();

private:
    void ShowLevel(int level);
    void CountBonusUp(int level);

    CCB_MEMBER(engine::Sprite, m_spriteGlow);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::NineSlice, m_spriteShade);
    CCB_MEMBER(engine::Sprite, m_spriteFrameBlack);
    CCB_MEMBER(engine::Sprite, m_spriteFrameGold);
    CCB_MEMBER(engine::Sprite, m_spriteFrameSilver);
    CCB_MEMBER(engine::Sprite, m_spriteFrameWood);
    CCB_MEMBER(engine::Label, m_labelLevel);
    CCB_MEMBER(engine::Label, m_labelBonus);

    int m_relicId = 0;
};

/// One relic of the list.
class RelicsItemRelic final : public CCBNode, public TableItem
{
public:
    using Data = RelicsDataSource::Data;

    void SetData(const Data& data);
    /// Shows nothing.
    void Reset();

    void OnTapped() override { ShowSomeDialog(m_data); }

    /// The window that raises the relic, when the player has the shards for it, or else the one that explains it.
    static void ShowSomeDialog(const Data& data);

private:
    void OnLoaded() override;
    void OnAdded() override;
    void OnRemoved() override { m_upgradeConnection.Disconnect(); }
    void OnRelicUpgraded(int relicId);

    CCB_BUTTON(OnInfo);

    CCB_MEMBER(engine::NineSlice, m_spriteBackLight);
    CCB_MEMBER(engine::NineSlice, m_spriteBackDark);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelRarityTitle);
    CCB_MEMBER(engine::Label, m_labelRarityValue);
    CCB_MEMBER(RelicsIconRelic, m_iconRelic);
    CCB_MEMBER(engine::Node, m_nodeProgress);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress);
    CCB_MEMBER(engine::Sprite, m_spriteCheck);
    CCB_MEMBER(engine::Label, m_labelHave);
    CCB_MEMBER(engine::Label, m_labelNeed);
    CCB_MEMBER(engine::Node, m_nodeButtons);
    CCB_MEMBER(engine::Label, m_labelAction);

    Data m_data;
    engine::Size m_fullBar;
    ScopedConnection m_upgradeConnection;
};
