#pragma once

#include "Crusade/CrusadeLib.h"
#include "Crusade/raid/CrusadeDeployItemView.h"
#include "dialogs/vorlaith/battle/BattlePanes.h"

/// A slot with what is left to deploy from its pack.
class CrusadeDeployItem final : public CrusadeDeployItemView
{
public:
    using Callback = std::function<void(const DeployItemPtr&)>;

    void SetInfo(const DeployItemPtr& info);
    const DeployItemPtr& GetInfo() const { return m_info; }
    void SetCallback(Callback callback) { m_callback = std::move(callback); }

private:
    void OnItem() override;
    void Update();

    DeployItemPtr m_info;
    Callback m_callback;
    ScopedConnection m_infoConnection;
};

/// Where the player of a crusade's battle chooses what the next tap deploys: his army's slots, as he has filled them.
class CrusadeBattleDeployPane final : public DeployItemsPaneBase
{
public:
    /// Null when there is no model for it.
    static CrusadeBattleDeployPane* CreatePane();

    void SetItems(const DeployItems& items) override;
    void OnUnitDeployed(int army, int typeId) override;
    void PrepareOrientationAdapter(GuiOrientationAdapter* adapter, SpellAimGui* spellAim) override;
    /// When the choice has run out, another slot with the same pack takes its place.
    void SelectInfo(const DeployItemPtr& item) override;

private:
    void OnStarted() override;
    std::array<CrusadeDeployItem*, std::tuple_size_v<CrusadePack::Slots>> GetWidgets() const;
    CrusadeDeployItem* FindSlot(const DeployItemInfo& item) const;
    void HideUnusedSlots();

    CCB_MEMBER(CrusadeDeployItem, m_deployUnit1);
    CCB_MEMBER(CrusadeDeployItem, m_deployUnit2);
    CCB_MEMBER(CrusadeDeployItem, m_deployUnit3);
    CCB_MEMBER(CrusadeDeployItem, m_deployUnit4);
    CCB_MEMBER(CrusadeDeployItem, m_deployUnit5);
    CCB_MEMBER(CrusadeDeployItem, m_deployHero1);
    CCB_MEMBER(CrusadeDeployItem, m_deployHero2);
    CCB_MEMBER(CrusadeDeployItem, m_deployHero3);
    CCB_MEMBER(CrusadeDeployItem, m_deploySpell1);
    CCB_MEMBER(CrusadeDeployItem, m_deploySpell2);
    CCB_MEMBER(engine::NineSlice, m_spriteBg1); // behind the spells
    CCB_MEMBER(engine::NineSlice, m_spriteBg2); // behind units and heroes

    DeployItems m_items;
    NodeTouches m_touches;
};
