/*
 * Fills one reusable place with a unit and its count, a clan flag, a hero or an empty look. Reset
 * hides the optional parts and each filling turns on those it needs, so a filling without a Reset
 * before it leaves parts of the last one in sight. An injured hero also gets a one-second timer,
 * which redraws the countdown, the price and the health bar until the recovery ends.
 */
#include "dialogs/vorlaith/attack/PvpDialogItem.h"

#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/heroes/TavernDialog.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "schemas/units_generated.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"
#include "utils/TimeFormat.h"

CCB_CLASS(PvpDialogItem);

void PvpDialogItem::OnLoaded()
{
    // Read before anything scales the bar: TimerUpdate multiplies this value, so a later reading
    // could take a shortened bar for a full one.
    m_fullHealthScale = m_healthSprite->scaleX();
    Reset();
}

void PvpDialogItem::Reset()
{
    // A timer left from an injured hero would bring the countdown and the health bar back over the
    // new content.
    unschedule("timer");
    m_iconNode->removeAllChildren();
    m_bgSprite->setVisible(true);
    m_healButton->setEnabled(true);
    for (Node* part : std::initializer_list<Node*>{m_emptySprite.GetNode(), m_iconRune.GetNode(), m_label.GetNode(),
                                                   m_levelNode.GetNode(), m_nodeHire.GetNode(), m_nodeInjured.GetNode(),
                                                   m_healthNode.GetNode()})
        part->setVisible(false);
}

void PvpDialogItem::ShowCount(int count)
{
    m_label->setVisible(true);
    m_label->setString(std::to_string(count));
}

void PvpDialogItem::SetData(int unitId, int count)
{
    ArmyTile::ShowPicture(m_iconNode.GetNode(), ArmyTile::GetAsset(unitId, false));
    m_iconRune->setVisible(true);
    ShowCount(count);
}

void PvpDialogItem::SetFlag()
{
    ShowCount(1);
    const GameInfo& player = gc()->GetGameInfo();
    if (!utils::image::StretchImageIntoNode(m_iconNode.GetNode(), "UnitClanIcon_128x128.png") || !player.IsInClan())
        return;
    // The first child is the flag just added, because Reset emptied the node.
    if (engine::Sprite* emblem = AddClanIcon(m_iconNode->children().front().get(), player.GetClanInfo()->icon, true))
        emblem->setScale(emblem->scaleX() * 0.6f); // the soldiers stay in sight
}

void PvpDialogItem::SetEmpty()
{
    m_bgSprite->setVisible(false);
    m_emptySprite->setVisible(true);
}

void PvpDialogItem::SetEmptyHero()
{
    m_bgSprite->setVisible(false);
    m_nodeHire->setVisible(true);
}

void PvpDialogItem::SetHeroData(const HeroInfo* hero)
{
    m_heroId = hero->id;
    m_recoveryEnd = hero->availableTimestamp;
    ArmyTile::ShowPicture(m_iconNode.GetNode(), ArmyTile::GetAsset(m_heroId, false));
    m_levelNode->setVisible(true);
    m_levelLabel->setString(std::to_string(hero->level));
    schedule([this](float) { TimerUpdate(); }, "timer", 1);
    // The timer first fires after a second, so this call fills the parts at once. It comes after
    // schedule because for a healthy hero it also stops the timer.
    TimerUpdate();
}

void PvpDialogItem::TimerUpdate()
{
    const int64_t left = gc()->GetTimeLeft(m_recoveryEnd);
    m_nodeInjured->setVisible(left > 0);
    m_healthNode->setVisible(left > 0);
    if (left <= 0)
        return unschedule("timer");

    m_labelCost->setString(FormatGrouped(ShopController::TimeToStarmoney(left)));
    m_labelTimer->setString(utils::timeFormat::formatTime(left));
    const auto* type = UnitTable().GetUnitType(m_heroId);
    // With a whole time of 3600 and 900 left, the bar gets 1 - 0.25 = 0.75 of its full scale. A
    // zero or unknown recovery time skips the division, and the lower limit of 0 keeps a longer
    // wait from mirroring the bar.
    if (const uint32_t whole = type && type->hero() ? type->hero()->recoverTime() : 0)
        m_healthSprite->setScaleX(m_fullHealthScale * std::max(0.0f, 1 - float(left) / float(whole)));
}

void PvpDialogItem::OnHeal()
{
    const engine::RefPtr<Node> self(this); // the list may be filled anew meanwhile
    const int heroId = m_heroId;
    // Reset enables the button for new content, so it is disabled only if this place still shows
    // the hero that was healed.
    if (Heroes().CheckAndAccelerateHero(heroId) && m_heroId == heroId)
        m_healButton->setEnabled(false);
}

void PvpDialogItem::OnHire()
{
    Dialogs().CloseAllDialogs();
    TavernDialog::Show(true);
}
