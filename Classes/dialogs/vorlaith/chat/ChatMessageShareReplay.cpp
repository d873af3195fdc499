#include "dialogs/vorlaith/chat/ChatMessageShareReplay.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/raid/CrusadeVisitScene.h"
#include "Crusade/scenes/CrusadeScene.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/scene/Director.h"
#include "game_logic/chat/ChatMessageShareReplayInfo.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

CCB_CLASS(ChatMessageShareReplay);

using std::to_string;

namespace
{
void ReturnHome()
{
    Scenes().CrusadeToHome(nullptr);
}

void ReturnToMap()
{
    gc()->GetStatManager()->Event("CrusadeUI", {{"action", "open"}, {"from", "CrusadeBattle"}});
    Scenes().OpenCrusadeMap(true, false);
}

void ReturnToIsland()
{
    const int island = Voyage().GetCrusadeMapState().selectedIslandId;
    if (island > 0)
        Scenes().OpenCrusadeVisitMap(island, true, false);
    else
        ReturnToMap();
}

/// Where a replay leads back to while the crusade runs; null for the usual way.
auto FindWayBack(bool isCrusade) -> void (*)()
{
    const engine::Scene* scene = engine::Director::instance().runningScene();
    if (dynamic_cast<const CrusadeScene*>(scene))
        return ReturnToMap;
    if (dynamic_cast<const CrusadeVisitScene*>(scene))
        return ReturnToIsland;
    return isCrusade ? ReturnHome : nullptr;
}
} // namespace

ChatMessageShareReplay* ChatMessageShareReplay::CreateMessage()
{
    return Dialogs().Create<ChatMessageShareReplay>("chat_message_share_replay.ccbi");
}

void ChatMessageShareReplay::SetInfo(const std::shared_ptr<ChatMessageInfo>& info)
{
    if (!QX_ASSERT(info, "never gonna happen"))
        return;
    const ChatMessageInfo::Kind kind = info->GetMessageType();
    m_isCrusade = kind == ChatMessageInfo::CrusadeReplay;
    if (const auto* pvp = dynamic_cast<const ChatMessageShareReplayInfoPvp*>(info.get()))
        SetPvpInfo(*pvp);
    else if (const auto* bastion = dynamic_cast<const ChatMessageShareReplayInfoBastion*>(info.get()))
        SetBattle(*bastion, BastionStars, tr("T_BASTION"), tr("T_BASTION_" + to_string(bastion->mapId)));
    else if (const auto* crusade = dynamic_cast<const ChatMessageShareReplayInfoCrusade*>(info.get()))
        SetBattle(*crusade, CrusadeStars, tr("T_CRUSADE"), crusade->mapName);
}

void ChatMessageShareReplay::SetBattle(const ChatMessageShareReplayInfoBase& battle, StarType type,
                                       const std::string& title, const std::string& enemy)
{
    m_battleId = battle.battleId;
    UpdateStars(battle.stars, type);
    m_nodeClan->setVisible(type == PvpStars);
    m_nodePvpScore->setVisible(type == PvpStars);
    m_nodeForClanIcon->removeAllChildren();
    m_labelTitle->setString(title);
    m_labelEnemyName->setString(enemy);
    m_labelProgress->setString(to_string(battle.progress) + "%");

    const float gap = 8 * utils::GetResolutionScale();
    const engine::Rect progress = m_labelProgress->boundingBox();
    m_nodeStars->setPositionX(progress.x + progress.width + gap);
    m_nodePvpScore->setPositionX(m_nodeStars->positionX() + m_nodeStars->boundingBox().width + gap);
}

void ChatMessageShareReplay::SetPvpInfo(const ChatMessageShareReplayInfoPvp& battle)
{
    SetBattle(battle, PvpStars, tr(battle.isAttack ? "T_ATTACK_AGAINST" : "T_DEFENCE_AGAINST"), battle.rivalName);
    utils::image::StretchImageIntoNode(m_nodeForClanIcon.GetNode(), battle.rivalAllianceIcon);
    EllipsizeLabel(m_labelClan, battle.rivalAllianceTitle,
                   m_nodeClan->contentSize().width - m_labelClan->boundingBox().x);
    m_labelScore->setString(to_string(battle.scoreChange));
}

void ChatMessageShareReplay::UpdateStars(int stars, StarType type)
{
    constexpr const char* c_names[] = {"m_spriteStar", "m_spriteBastionStar", "m_spriteCrusadeStar"};
    for (int place = 1; place <= 3; ++place)
    {
        SetElementVisible("m_spriteNoStar" + to_string(place), stars < place);
        for (const StarType kind : {PvpStars, BastionStars, CrusadeStars})
            SetElementVisible(c_names[kind] + to_string(place), kind == type && stars >= place);
    }
}

void ChatMessageShareReplay::OnReplay()
{
    if (Dialogs().GetCurrentDialog())
        return;
    if (m_isCrusade && !Voyage().IsActive())
        return gc()->AddNotification(tr("T_CRUSADE_IS_ENDED"));
    gc()->GetStatManager()->Event("replayView", {{"action", "replay"}, {"replayId", m_battleId}});
    const auto way = FindWayBack(m_isCrusade);
    if (!Scenes().StartReplay(m_battleId) || !way)
        return;
    Scenes().SetReturnCallback([way] {
        if (Voyage().IsActive())
            way();
        else
            Scenes().TransitToHomeWithAction(std::make_shared<CrusadeEndAction>());
    });
}
