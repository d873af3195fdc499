#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/framework/TableViewBasic.h"
#include "game_logic/alliance/AllianceManager.h"

/// A list of clans below a heading.
class ClanItemContainer final : public TableViewContainerBasic
{
public:
    /// Null: only the heading is shown.
    void SetList(AllianceManager::Alliances clans) { m_clans = std::move(clans); }
    void SetHeader(const std::string& text) { m_header = text; }
    const std::string& GetHeader() const { return m_header; }
    /// What an empty list says.
    void SetNothing(const std::string& text) { m_nothing = text; }
    const std::string& GetNothing() const { return m_nothing; }
    /// Row 0 is the heading; null for it and for rows without a clan.
    const ClanInfo* GetClan(int64_t row) const;

    int64_t GetSize() const override;
    std::string GetCCBI() const override { return "clan_item.ccbi"; }

private:
    AllianceManager::Alliances m_clans;
    std::string m_header;
    std::string m_nothing;
};

/// A row in a list of clans. A tap on a clan opens its card.
class ClanItem final : public CCBLayer, public TableViewItemBasic<ClanItemContainer>
{
public:
    void SetData(std::shared_ptr<ClanItemContainer> container, int64_t index) override;
    void Touched() override;

private:
    void OnLoaded() override;
    void ShowHeader(const std::string& text);
    void ShowClan(const ClanInfo& clan);

    CCB_MEMBER(engine::Node, m_nodeClan);
    CCB_MEMBER(engine::Label, m_labelClan);
    CCB_MEMBER(engine::Label, m_labelTroopsText);
    CCB_MEMBER(engine::Label, m_labelTroopsCount);
    CCB_MEMBER(engine::Node, m_nodeNameSize);
    CCB_MEMBER(engine::Node, m_nodeClanSprite);
    CCB_MEMBER(engine::Sprite, m_spriteLock);
    CCB_MEMBER(engine::Label, m_labelMembers);
    CCB_MEMBER(engine::Label, m_labelStars);
    CCB_MEMBER(engine::Label, m_labelScore);
    CCB_MEMBER(engine::Node, m_nodeHeader);
    CCB_MEMBER(engine::Label, m_labelHeader);
    CCB_MEMBER(engine::Sprite, m_spriteLeft);
    CCB_MEMBER(engine::Sprite, m_spriteRight);
    CCB_MEMBER(engine::Label, m_labelNotFound);
    CCB_MEMBER(engine::Label, m_labelStarsWeekly);
    CCB_MEMBER(engine::Label, m_labelExp);

    int64_t m_clanId = -1; // -1: the row shows no clan
};
