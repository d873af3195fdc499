#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/treasures/RelicsItemRelic.h"

// The windows of one relic.

/// What a relic gives, and where its shards come from.
class RelicsInfoDialog final : public CCBDialog
{
public:
    /// Null when one is open.
    static RelicsInfoDialog* Show(const RelicsDataSource::Data& data);

private:
    enum class Source
    {
        None,
        TopEvent,
        MissionsAndChests,
        LegendaryChest
    };

    static Source FindSource(const RelicsDataSource::Data& data);
    void SetData(const RelicsDataSource::Data& data);
    void ShowBonus(const RelicsDataSource::Data& data, const RelicInfo& relic);
    void ShowSource(const RelicsDataSource::Data& data);

    CCB_BUTTON(OnQuest);
    CCB_BUTTON(OnChest);
    CCB_BUTTON(OnPromoEvent);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(RelicsIconRelic, m_relicIcon);
    CCB_MEMBER(engine::Node, m_nodeProgress);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress);
    CCB_MEMBER(engine::Label, m_labelShortDescription);
    CCB_MEMBER(engine::Label, m_labelBonusCurrent);
    CCB_MEMBER(engine::Label, m_labelLongDescription);
    CCB_MEMBER(engine::Label, m_labelLongDescriptionSingle);
    CCB_MEMBER(engine::Node, m_nodeWithButton);
    CCB_MEMBER(engine::Label, m_labelQuestion1);
    CCB_MEMBER(engine::Label, m_labelAnswer1);
    CCB_MEMBER(engine::Label, m_labelPromoEvent);
    CCB_MEMBER(engine::Node, m_nodeWithButtons);
    CCB_MEMBER(engine::Label, m_labelQuestion2);
    CCB_MEMBER(engine::Label, m_labelAnswer2);
    CCB_MEMBER(engine::Label, m_labelQuest);
    CCB_MEMBER(engine::Label, m_labelChest);
    CCB_MEMBER(engine::Node, m_nodeWithoutButtons);
    CCB_MEMBER(engine::Label, m_labelNoFragments);
    CCB_MEMBER(engine::Node, m_nodeCloseBlock);

    Source m_source = Source::None;
    ScopedConnection m_eventConnection; // an event that ends gives no more shards
};

/// Puts a relic together or raises it by a level, for gold.
class RelicsUpgradeDialog final : public CCBDialog
{
public:
    /// Opens the window for a relic that is ready for its next level. Null when one is open, and while an upgrade is
    /// under way.
    static RelicsUpgradeDialog* Show(const RelicsDataSource::Data& data);

private:
    void SetData(const RelicsDataSource::Data& data);
    void ShowPrice();
    void OnLoaded() override;

    CCB_BUTTON(OnMake);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(RelicsIconRelic, m_relicIcon);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress);
    CCB_MEMBER(engine::NineSlice, m_spriteGain);
    CCB_MEMBER(engine::Label, m_labelShortDescription);
    CCB_MEMBER(engine::Label, m_labelBonusCurrent);
    CCB_MEMBER(engine::Label, m_labelBonusGain);
    CCB_MEMBER(engine::Label, m_labelLongDescription);
    CCB_MEMBER(engine::Sprite, m_spriteCoin);
    CCB_MEMBER(engine::Label, m_labelPrice);
    CCB_MEMBER(engine::Node, m_nodeCloseBlock);

    RelicsDataSource::Data m_data;
    bool m_isMaking = false;
    ConnectionContainer m_connections;
};
