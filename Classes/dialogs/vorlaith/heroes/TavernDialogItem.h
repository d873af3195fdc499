#pragma once

#include "dialogs/vorlaith/heroes/TavernParts.h"
#include "game_logic/heroes/HeroInfoHelper.h"

/// A hero in the tavern's list: who he is, and what the player can do for him now.
class TavernDialogItem final : public CCBLayer
{
public:
    /// Null for an id that names no hero.
    static TavernDialogItem* CreateItem(int heroId);

    engine::Size GetCellSize() const { return m_markerCellSize->boundingBox().size(); }
    /// The button under the finger grows.
    void ZoomIn();
    void ZoomOut();

private:
    enum Look
    {
        CanRise,
        NothingNew,
        CanLearn,
        ForHire,
        Healing
    };

    void OnLoaded() override;
    void SetHeroTypeId(int heroId);
    void Update();
    Look ChooseLook();
    void UpdateStones();
    void UpdateHealing();
    engine::Node* GetZoomedPart() const;

    CCB_MEMBER(engine::Node, m_nodeHeroIcon);
    CCB_MEMBER(engine::Node, m_markerCellSize);
    CCB_MEMBER(engine::Node, m_nodeUpgradeArrow);
    CCB_MEMBER(engine::Node, m_nodeCrystalResource);
    CCB_MEMBER(engine::Node, m_nodeSaleSeal);
    CCB_MEMBER(engine::Label, m_labelSale);
    CCB_MEMBER(engine::Label, m_labelResourceAmount);
    CCB_MEMBER(engine::Label, m_labelLevelUp);
    CCB_MEMBER(engine::Label, m_labelUpgradeOrange);
    CCB_MEMBER(engine::Label, m_labelUpgradeGreen);
    CCB_MEMBER(engine::Label, m_labelHire);
    CCB_MEMBER(engine::Label, m_labelHealTitle);
    CCB_MEMBER(engine::Label, m_labelHealTime);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Node, m_nodeLvlUpZoom);
    CCB_MEMBER(engine::Node, m_nodeOrangeZoom);
    CCB_MEMBER(engine::Node, m_nodeUgradeZoom);
    CCB_MEMBER(engine::Node, m_nodeHealZoom);
    CCB_MEMBER(RSX::StateNode, m_stateNodeFrames);
    CCB_MEMBER(RSX::StateNode, m_stateNodeHealProgress);
    CCB_MEMBER(RSX::StateNode, m_stateNodeButton);
    CCB_MEMBER(RSX::StateNode, m_stateNodeHireButton);

    int m_heroId = 0;
    HeroInfoHelper m_heroes;
    engine::Node* m_zoomed = nullptr;
    engine::Vec2 m_zoomedScale{1, 1}; // before it grew
    ScopedConnection m_buildingConnection;
    ScopedConnection m_heroConnection;
    ScopedConnection m_resourceConnection;
};
