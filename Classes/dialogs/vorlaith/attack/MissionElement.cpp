#include "dialogs/vorlaith/attack/MissionElement.h"

#include "common/ccb/CCBClass.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "utils/Localization.h"

using namespace engine;

CCB_CLASS(MissionElement);

namespace
{
enum Status
{
    Locked,
    Open,
    Won
};
} // namespace

void MissionElement::OnLoaded()
{
    motion::Spin(m_spriteBackShine, 10);
    motion::Spin(m_spriteRubyShine, 10);
    motion::Spin(m_spriteBackShine2, -10);
    motion::Spin(m_spriteRubyShine2, -10);
    m_refusal = gc()->GetCantStartBattle().Connect([this] { m_attackStarted = false; });
}

void MissionElement::SetInfo(const MissionInfo& record, bool active)
{
    m_missionInfo = record;
    Fill(record.GetId(), record.GetReward(), active);
}

void MissionElement::SetInfo(const Mission& mission)
{
    m_missionInfo.reset();
    Fill(mission.id, mission.reward, false);
}

void MissionElement::Fill(const std::string& id, const ResourceMap& reward, bool active)
{
    m_labelMission->setString(id.empty() ? "" : tr("T_MISSION_" + id));
    m_labelAttacked->setString(m_labelMission->string());
    m_reward = reward;
    m_active = active;
    Refresh();
}

bool MissionElement::SetActive(bool active)
{
    if (std::exchange(m_active, active) == active)
        return false;
    Refresh();
    return true;
}

void MissionElement::Refresh()
{
    const int stars = m_missionInfo ? m_missionInfo->GetStars() : 0;
    m_spriteStar1->setVisible(stars == 1 || stars == 2);
    m_spriteStar2->setVisible(stars == 2);
    m_spriteStarFull->setVisible(stars == c_maxStars);
    m_buttonClick->setZoomOnTouchDown(stars < c_maxStars); // there is nothing more to win

    const int status = m_missionInfo ? m_missionInfo->GetStatus() : Locked;
    const bool ruby = m_reward.contains(c_resourceStarMoney);
    const bool reached = !ruby && (status == Open || status == Won);
    m_spriteRuby->setVisible(ruby);
    m_spriteRubyLock->setVisible(ruby && status == Locked);
    m_spriteLock->setVisible(!ruby && status == Locked);
    m_spriteAvail->setVisible(reached && stars < c_maxStars && !m_active);
    m_spritePush->setVisible(reached && stars < c_maxStars && m_active);
    m_spriteComplete->setVisible(reached && stars == c_maxStars);
    m_nodeRubyShine->setVisible(m_active && ruby);
    m_nodeBackShine->setVisible(m_active && !ruby);

    const bool canAttack = m_active && m_missionInfo;
    m_nodeAttack->setVisible(canAttack);
    m_nodeName->setVisible(!canAttack);
    if (m_active)
        runAction(Sequence::create(ScaleTo::create(0.1f, 1.15f), ScaleTo::create(0.1f, 1)));
}

void MissionElement::OnClick()
{
    if (!m_missionInfo || m_missionInfo->GetStars() < c_maxStars)
        m_clickedSignal.Call();
}

void MissionElement::OnAttack()
{
    PvpPveDialog::Report("OnPve", {{"id", m_missionInfo ? m_missionInfo->GetId() : "null"}});
    if (m_attackStarted || !m_missionInfo || m_missionInfo->GetId().empty())
        return;
    if (!gc()->CanStartBattle())
        return gc()->AddNotification(tr("T_NO_UNITS_TO_BATTLE"));
    m_attackStarted = Scenes().StartMission(m_missionInfo->GetId(), tutor::Enabled());
}
