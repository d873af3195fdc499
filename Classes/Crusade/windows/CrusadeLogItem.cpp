/*
 * Fills the rows of the battle journal and handles their buttons. The table hands each row the
 * shared log and an index; SetData looks up the report and, when it is readable, calls the Show
 * methods, which rely on that check and use the result without one of their own. The log keeps
 * what must outlast a row's content: the island in focus and the battles already shared. Rows are
 * reused, so each part is set both ways, shown or hidden.
 */
#include "Crusade/windows/CrusadeLogItem.h"

#include "Crusade/CrusadeManager.h"
#include "battle_logic/BattleResultWrapper.h"
#include "common/utils/StringUtils.h"
#include "dialogs/vorlaith/alliance/AddDescriptionDialog.h"
#include "dialogs/vorlaith/battle/FinishBattleDialog.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "game_logic/chat/ChatMessageShareReplayInfo.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "game_logic/mail/BattleMessage.h"
#include "haxe/HxWrapper.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

CCB_CLASS(CrusadeSlotItem);
CCB_CLASS(CrusadeLogItem);

namespace
{
/// Reports name the island as the enemy.
int IslandOf(const BattleMessage& report)
{
    return utils::string::toNumber<int>(report.GetEnemyId());
}

bool CanWatch(const BattleDefenseResult& result)
{
    return Sl::Get<hx::HxWrapper>()->GetData().CanReplay(result.majorVer, result.minorVer);
}

/// Where the player was when he opened the journal.
void ReturnFromReplay(int openedFor, bool isSameIsland)
{
    ChangeSceneManager& scenes = Scenes();
    if (openedFor > 0 && Voyage().IsActive())
    {
        scenes.OpenCrusadeVisitMap(openedFor, !isSameIsland, false);
        return;
    }
    gc()->GetStatManager()->Event("CrusadeUI", {{"action", "open"}, {"from", "CrusadeBattle"}});
    scenes.OpenCrusadeMap(true, false);
}
} // namespace

// What all rows share

CrusadeLog::CrusadeLog(std::string openedFor) : m_openedFor(std::move(openedFor)), m_focus(m_openedFor)
{
    const CrusadeMapState& map = Voyage().GetCrusadeMapState();
    // Only the focus takes the selected island. GetOpenedFor stays empty, so that a replay still
    // returns to the map.
    if (m_focus.empty() && map.IsInited() && map.selectedIslandType == Crusade::IslandType::Map)
        m_focus = std::to_string(map.selectedIslandId);
}

int64_t CrusadeLog::GetSize() const
{
    return int64_t(Voyage().GetMessages().size());
}

bool CrusadeLog::IsInFocus(const BattleMessage& report) const
{
    return report.GetEnemyId() == m_focus;
}

// A slot

void CrusadeSlotItem::SetIcon(const std::string& asset)
{
    m_spriteEmpty->setVisible(asset.empty());
    m_nodeBorder->setVisible(!asset.empty());
    // A reused slot would otherwise keep the picture of the former battle.
    m_nodeForIcon->removeAllChildren();
    if (!asset.empty())
        ArmyTile::ShowPicture(m_nodeForIcon.GetNode(), asset);
}

// A row

void CrusadeLogItem::SetData(std::shared_ptr<CrusadeLog> log, int64_t index)
{
    m_log = std::move(log);
    const auto& reports = Voyage().GetMessages();
    // The row holds the report itself, not its index, so the buttons keep to this battle even if
    // the list changes. An index past the end hides the row.
    m_report = index < int64_t(reports.size()) ? reports[size_t(index)] : nullptr;
    setVisible(m_report != nullptr);
    if (!m_report)
        return;
    const auto& island = CrusadeTable().GetMap(IslandOf(*m_report));
    EllipsizeLabel(m_labelVillageName, island.GetCaption(), m_labelVillageName->fitSize().width);
    m_labelLevel->setString(FormatLevel(island.townhallLevel));
    // The time left until a past moment is negative: -90 becomes 90.
    m_labelTime->setString(tr("T_AGO", utils::timeFormat::formatTime(-gc()->GetTimeLeft(m_report->GetTime()))));
    m_nodeFocus->setVisible(m_log->IsInFocus(*m_report));

    // The Show methods dereference the result, so they may run only behind this check. An
    // unreadable report still has its island, level and age.
    const bool isReadable = m_report->GetResult().GetResult() && BattleSettingsTable().IsMailParsable();
    m_nodeReport->setVisible(isReadable);
    if (!isReadable)
        return;
    ShowResult();
    ShowButtons();
    ShowLoot();
    ShowPacks();
}

void CrusadeLogItem::ShowResult()
{
    const BattleDefenseResult& result = *m_report->GetResult().GetResult();
    m_labelWin->setVisible(result.victory);
    m_labelLose->setVisible(!result.victory);
    m_labelPercent->setString(std::to_string(result.progress) + "%");
    m_spriteStar1->setVisible(result.stars > 0);
    m_spriteStar2->setVisible(result.stars > 1);
    m_spriteStar3->setVisible(result.stars > 2);
}

// Sets the buttons and the labels that stand in for them. OnShare calls it again once a battle is
// shared, so it depends on nothing but the report, the log and the player's current state.
void CrusadeLogItem::ShowButtons()
{
    const BattleDefenseResult& result = *m_report->GetResult().GetResult();
    const int island = IslandOf(*m_report);
    const bool isPortal = island == Voyage().GetNextPortalMap();
    const bool isOpen = Voyage().HasOpenStars(*m_report);
    // Stars can be accepted while the island belongs to a mission, or when it is the next portal
    // and the player is in an alliance.
    const bool mayCount = Voyage().IsMissionMap(island) || (isPortal && gc()->GetGameInfo().IsInClan());
    ShowButton(m_buttonResult, isOpen && mayCount);
    // A battle without stars gets neither the button for accepting nor this label, provided it has
    // no open stars.
    m_labelAccepted->setVisible(!isOpen && result.stars > 0);

    const bool canWatch = CanWatch(result);
    const bool isShared = m_log->sharedBattles.contains(m_report->GetBattleId());
    ShowButton(m_buttonReplay, canWatch);
    m_labelNoReplay->setVisible(!canWatch);
    ShowButton(m_buttonShare, canWatch && !isShared && gc()->GetGameInfo().IsInClan());
    m_labelNoShare->setVisible(isShared);
}

void CrusadeLogItem::ShowLoot()
{
    // Copied into the map type that the cost helper takes by pointer; the copy lives until the
    // helper is done.
    const Battle::Amounts& robbed = m_report->GetResult().GetResult()->attackerResources;
    const ResourceMap loot(robbed.begin(), robbed.end());
    m_labelNoLoot->setVisible(loot.empty());
    CostGuiHelper{.m_node = m_nodeForLoot.GetNode(),
                  .m_cost = &loot,
                  .m_textColor = c_inkColor,
                  .m_fontSize = 18,
                  .m_spacing = 10,
                  .m_labelConfig = plainLabelConfig}
        .FitIntoNode();
}

// Spells come first, then units, then heroes.
void CrusadeLogItem::ShowPacks()
{
    const BattleDefenseResult& result = *m_report->GetResult().GetResult();
    std::vector<std::string> icons;
    for (const int id : result.spellsPacks)
        icons.push_back(ArmyTile::GetAsset(id, true));
    for (const auto* packs : {&result.unitsPacks, &result.heroesPacks})
        for (const int id : *packs)
            icons.push_back(ArmyTile::GetAsset(id, false));
    const std::array slots{m_slot1.GetNode(), m_slot2.GetNode(), m_slot3.GetNode(), m_slot4.GetNode(),
                           m_slot5.GetNode(), m_slot6.GetNode(), m_slot7.GetNode(), m_slot8.GetNode(),
                           m_slot9.GetNode(), m_slot10.GetNode()};
    // Pads with empty names, which SetIcon shows as empty slots, or cuts the surplus. Six packs
    // leave four slots empty; of twelve the last two are not shown.
    icons.resize(slots.size());
    for (size_t i = 0; i < slots.size(); ++i)
        slots[i]->SetIcon(icons[i]);
}

void CrusadeLogItem::OnShare()
{
    auto* question =
        AddDescriptionDialog::ShowShareReplayMessage(std::make_shared<ChatMessageShareReplayInfoCrusade>(*m_report));
    if (!question)
        return;
    // The row may show another battle by then.
    m_shareConnection =
        question->GetActionConnection().Connect([this, log = m_log, id = m_report->GetBattleId()](bool sent) {
            // Noted in the log rather than in the row, so that whichever row shows this battle
            // later knows of it.
            if (sent)
                log->sharedBattles.insert(id);
            // By then the row may have no report or an unreadable one, and ShowButtons needs a
            // result.
            if (m_report && m_nodeReport->isVisible())
                ShowButtons();
        });
}

void CrusadeLogItem::OnReplay()
{
    const std::string& openedFor = m_log->GetOpenedFor();
    ChangeSceneManager& scenes = Scenes();
    if (!scenes.StartReplay(m_report->GetBattleId()))
        return;
    // Both values are worked out now and captured as copies, since the row and its log may be gone
    // when the replay ends. Nothing is set if the replay didn't start.
    scenes.SetReturnCallback([island = utils::string::toNumber<int>(openedFor),
                              isSame = openedFor == m_report->GetEnemyId()] { ReturnFromReplay(island, isSame); });
}

void CrusadeLogItem::OnResult()
{
    // The window gets the whole report, not just the result, and may fail to open.
    if (auto* result = FinishBattleDialog::Show())
        result->SetMessage(*m_report);
}
