#include "dialogs/vorlaith/mail/MessageItem.h"

#include "battle_logic/BattleResultWrapper.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/alliance/AddDescriptionDialog.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/mail/MessageDialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "game_logic/army/RevengeManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/chat/ChatMessageShareReplayInfo.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/player/BattleDialogShowModeManager.h"
#include "haxe/BattleResult.h"
#include "haxe/HxWrapper.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

using namespace engine;
using State = BattleMessage::RevengeState;

CCB_CLASS(BattleMailSpentItem);
CCB_CLASS(MessageItem);

namespace
{
constexpr size_t c_spentItems = 10;
constexpr Color3B c_winColor{120, 140, 0};
constexpr Color3B c_defeatColor{180, 40, 10};
const LabelConfig c_brown{{116, 71, 34, 255}};

/// Why the player can't take revenge; null when he can.
const char* RevengeObstacle(State state)
{
    switch (state)
    {
    case State::None:
        return "T_REVENGE_UNAVAILABLE";
    case State::Avenged:
        return "T_ERROR_BATTLE_REVENGE_NOT_AVAILABLE2";
    case State::WasRevenge:
        return "T_CANT_REVENGE2";
    case State::EnemyUnderProtection:
        return "T_REVENGE_ENEMY_UNDER_PROTECTION";
    case State::EnemyOnline:
        return "T_REVENGE_ENEMY_ONLINE";
    default:
        return nullptr;
    }
}
} // namespace

// Soldiers and spells

void BattleMailSpentItem::Show(const std::string& picture, const std::string& count)
{
    m_nodeForIcon->removeAllChildren();
    if (!picture.empty())
        utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), picture);
    m_spriteEmptyFrame->setVisible(picture.empty());
    m_spriteBg->setVisible(!picture.empty());
    UpdateLabel(m_labelSpent, count);
}

void BattleMailSpentItem::SetIcon(const std::string& picture, int count)
{
    if (count == 0)
        Show("", "");
    else
        Show(picture, std::to_string(count));
}

void BattleMailSpentItem::SetFlag()
{
    Show("UnitClanIcon_128x128.png", "");
}

// The report

void MessageItem::OnLoaded()
{
    m_labelReplayNotAvailable->setString(tr("T_ISNT_BATTLE_REPLAY2"));
    m_labelReplayShared->setString(tr("T_REPLAY_SHARED"));
    UpdateLabel(m_labelShare, tr("T_SHARE_REPLAY"));
    UpdateLabel(m_labelWatch, tr("T_REPLAY"));
    UpdateLabel(m_labelPunch, tr("T_REVENGE"));

    const float step = m_nodeUnits->contentSize().width / float(c_spentItems);
    for (size_t i = 0; i < c_spentItems; ++i)
    {
        auto* item = Dialogs().Create<BattleMailSpentItem>("battle_mail_spent_item.ccbi");
        if (!item)
            return;
        m_nodeUnits->addChild(item);
        item->setAnchor({0.5f, 0.5f});
        item->setPosition((float(i) + 0.5f) * step, m_nodeUnits->contentSize().height / 2);
        m_spentItems.push_back(item);
    }
}

void MessageItem::Release()
{
    m_resultConnection = {};
    m_data.reset();
}

void MessageItem::SetRecord(const std::shared_ptr<BattleMessage>& report, int)
{
    Release();
    m_data = report;
    const bool parsable = BattleSettingsTable().IsMailParsable();
    for (const auto* block : {&m_nodeRobbed, &m_nodeUnits, &m_nodeStat})
        (*block)->setVisible(parsable);
    ShowEnemy();
    ShowRevenge();

    BattleResultWrapper& result = m_data->GetResult();
    if (result.GetResult())
        return UpdateResult(*result.GetResult());
    m_resultConnection =
        result.GetResultSignal().Connect([this](const BattleDefenseResult& ready) { UpdateResult(ready); });
    m_nodeStat->setVisible(false);
    for (BattleMailSpentItem* item : m_spentItems)
        item->SetIcon("", 0);
}

void MessageItem::ShowEnemy()
{
    EllipsizeLabel(m_labelName, m_data->GetEnemyName(), m_nodeEnemyName->contentSize().width, true,
                   c_brown.outlineColor);
    m_spriteGlass->setVisible(m_data->IsEnemyPlayer());
    m_spriteGlass->setPositionX(m_labelName->positionX() + m_labelName->contentSize().width * m_labelName->scaleX() +
                                4);
    UpdateLabel(m_labelClanName, m_data->GetEnemyClanName(), c_brown);
    UpdateLabel(m_labelPvp, FormatGrouped(m_data->GetEnemyPvp()));
    m_nodeScaledForClanIcon->removeAllChildren();
    if (Sprite* icon = utils::image::CreateSpriteWithId(m_data->GetEnemyClanIcon()))
        m_nodeScaledForClanIcon->addChild(icon);
    UpdateLabel(m_labelWhen, tr("T_AGO", utils::timeFormat::formatTime(gc()->GetTime(0) - m_data->GetTime())), c_brown);
}

void MessageItem::ShowRevenge()
{
    const bool isAttack = m_data->IsAttackLogMessage();
    const char* obstacle = RevengeObstacle(m_data->GetRevengeState());
    m_buttonPunch->setEnabled(true);
    m_buttonPunch->setVisible(!isAttack && !obstacle);
    m_labelRevangeNotAvailable->setVisible(!isAttack && obstacle);
    if (obstacle)
        m_labelRevangeNotAvailable->setString(tr(obstacle));
    if (isAttack) // there is only one button, which takes the middle
    {
        m_buttonWatch->setPositionY(0);
        m_labelReplayNotAvailable->setPositionY(0);
    }
}

void MessageItem::UpdateResult(const BattleDefenseResult& result)
{
    m_nodeStat->setVisible(m_nodeUnits->isVisible());
    SetIsWinner(result.victory);
    m_labelPvp2->setString(FormatGrouped(result.myScore));
    m_labelPerc->setString(std::to_string(result.progress) + "%");
    m_nodeStar1->setVisible(result.stars > 0);
    m_nodeStar2->setVisible(result.stars > 1);
    m_nodeStar3->setVisible(result.stars > 2);
    ShowRobbed(result);
    CreateSpentItems(result);

    const bool canWatch = Sl::Get<hx::HxWrapper>()->GetData().CanReplay(result.majorVer, result.minorVer);
    m_buttonWatch->setVisible(canWatch);
    m_labelReplayNotAvailable->setVisible(!canWatch);
    const bool isShared = Mail().IsReplayShared(m_data->GetBattleId());
    m_nodeShare->setVisible(!isShared && gc()->GetGameInfo().IsInClan() && canWatch);
    m_labelReplayShared->setVisible(isShared);
}

void MessageItem::SetIsWinner(bool won)
{
    m_spriteGreen->setVisible(won);
    m_spriteRed->setVisible(!won);
    m_labelStat->setString(tr(won ? "T_FIGHT_RESULT_WIN" : "T_FIGHT_RESULT_FAIL"));
    for (const auto* label : {&m_labelStat, &m_labelPerc, &m_labelPvp2})
        (*label)->setColor(won ? c_winColor : c_defeatColor);
}

void MessageItem::ShowRobbed(const BattleDefenseResult& result)
{
    ResourceMap robbed;
    for (const int id : {c_resourceGold, c_resourceFood, c_resourceSand})
    {
        const auto found = result.attackerResources.find(id);
        if (found != result.attackerResources.end() && found->second >= 1)
            robbed[id] = found->second;
    }
    m_nodeCostHolder->removeAllChildren();
    m_labelNotRobbed->setVisible(robbed.empty());
    if (robbed.empty())
        return m_labelNotRobbed->setString(tr("T_NOT_ROBBED"));
    CostGuiHelper{.m_node = m_nodeCostHolder.GetNode(),
                  .m_cost = &robbed,
                  .m_textColor = c_inkColor,
                  .m_fontSize = 20,
                  .m_spacing = 14,
                  .m_labelConfig = plainLabelConfig}
        .FitIntoNode();
}

/// Shows what went into the battle, as far as there are places for it.
void MessageItem::CreateSpentItems(const BattleDefenseResult& result)
{
    size_t used = 0;
    const auto add = [&](const std::string& asset, int count) {
        if (used < m_spentItems.size() && count != 0)
            m_spentItems[used++]->SetIcon(asset + "_128x128", count);
    };
    const auto addUnits = [&](const BattleDefenseResult::Units& units) {
        for (const auto& [id, unit] : units)
            if (id >= 1)
                add(Units().GetPrototypeAssetIfNeeded(id), unit.amountSpawned);
    };
    const auto addSpells = [&](const Battle::Amounts& spells) {
        for (const auto& [id, amount] : spells)
            if (id >= 1)
                add(Spells().GetPrototypeAssetIfNeeded(id), int(amount));
    };
    addUnits(result.usedArmyUnits);
    addSpells(result.usedArmySpells);
    addUnits(result.usedUnits);
    addSpells(result.spells);
    for (const int id : result.usedHeroes)
        if (id >= 1)
            add(Units().GetPrototypeAssetIfNeeded(id), 1);
    if (result.clanFlagDeployed && used < m_spentItems.size())
        m_spentItems[used++]->SetFlag();
    for (; used < m_spentItems.size(); ++used)
        m_spentItems[used]->SetIcon("", 0);
}

// Its replay

/// Lets the player show the battle to his alliance. Once it is sent, the mail changes and the row with it.
void MessageItem::OnShare()
{
    if (m_data->IsAttackLogMessage() && !m_data->IsEnemyPlayer())
        AddDescriptionDialog::ShowShareReplayMessage(std::make_shared<ChatMessageShareReplayInfoBastion>(*m_data));
    else
        AddDescriptionDialog::ShowShareReplayMessage(std::make_shared<ChatMessageShareReplayInfoPvp>(*m_data));
}

void MessageItem::OnWatch()
{
    Scenes().StartReplay(m_data->GetBattleId());
}

// The enemy

void MessageItem::OnPunch()
{
    if (BattleDialogMode().IsPvpUnlocked())
    {
        // It rests until the report is drawn again, which a refusal brings about.
        if (Sl::Get<RevengeManager>()->StartRevenge(m_data->GetId()))
            m_buttonPunch->setEnabled(false);
        return;
    }
    Question{.title = tr("T_UNLOCK_REVENGE_TITLE"),
             .message = tr("T_UNLOCK_REVENGE_TEXT"),
             .yes = tr("T_TO_BATTLE_REVENGE_POPUP_BUTTON"),
             .onYes = [] { PvpPveDialog::ShowDialog("Try Revenge"); }}
        .Ask();
}

void MessageItem::OnTap(const Touch* touch)
{
    if (!m_data->IsEnemyPlayer() || !IsTouched(m_spriteGreen.GetNode(), touch))
        return;
    auto* window = FindAround<MessageDialog>(this);
    const auto visit = [window, id = m_data->GetEnemyId()] {
        window->VisitPlayer(id);
        ButtonPopup::Remove();
    };
    ButtonPopup* popup = ButtonPopup::Create({{ButtonPopup::GlamBrown, tr("M_VISIT"), visit}});
    if (!popup || !window)
        return;
    popup->setPosition(window->toNode(m_spriteGlass->toWorld(Vec2(m_spriteGlass->contentSize()) / 2)));
    window->addChild(popup);
}
