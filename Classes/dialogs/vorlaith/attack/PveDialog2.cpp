#include "dialogs/vorlaith/attack/PveDialog2.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/Find.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "engine/action/Actions.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/controller/GameController.h"
#include "utils/Localization.h"

using namespace engine;

CCB_CLASS(PveDialog2);

void PveDialog2::OnLoaded()
{
    m_labelFightMoar->setString(tr("T_HEADER_PVE_LOCKED_CHAPTER"));
    m_missions = {m_ccbMission1.GetNode(), m_ccbMission2.GetNode(), m_ccbMission3.GetNode(), m_ccbMission4.GetNode(),
                  m_ccbMission5.GetNode()};
    for (MissionElement* tile : m_missions)
        m_connections.AddConnection(tile->GetClickedSignal().Connect([this, tile] { Select(*tile); }));
    Sl::Get<GuiAccessibilityManager>()->WindowShown(this);
}

void PveDialog2::SetPage(int page, const std::string& focusId)
{
    if (focusId == c_noFocus)
        m_labelFightMoar->setString(tr("T_GONGRATULATIONS_PVE"));
    const auto& campaign = gc()->GetGameLib()->GetMissions();
    if (size_t(page) > campaign.size() / m_missions.size())
        return;

    m_page = page;
    m_starsTotal = int(m_missions.size()) * MissionElement::c_maxStars;
    size_t number = size_t(page) * m_missions.size();
    for (MissionElement* tile : m_missions)
    {
        const std::string id = std::to_string(++number);
        const MissionInfo* record = utils::Find(gc()->GetMissions(), id);
        if (!record)
        {
            const Mission* mission = utils::Find(campaign, id);
            tile->SetInfo(mission ? *mission : Mission());
            continue;
        }
        m_starsEarned += record->GetStars();
        tile->SetInfo(*record, id == focusId);
        if (id == focusId)
            ShowReward(*tile);
    }
    if (m_starsEarned == m_starsTotal)
        m_labelFightMoar->setString(tr("T_GONGRATULATIONS_PVE"));
}

void PveDialog2::Select(MissionElement& tile)
{
    if (m_locked || !tile.SetActive(true))
        return;
    for (MissionElement* other : m_missions)
        if (other != &tile)
            other->SetActive(false);

    m_locked = true;
    m_nodeReward->runAction(Sequence::create(ScaleTo::create(0.15f, 1, 0),
                                             Call::create([this, &tile] { ShowReward(tile); }),
                                             ScaleTo::create(0.15f, 1), Call::create([this] { m_locked = false; })));
}

void PveDialog2::ShowReward(const MissionElement& tile)
{
    m_labelFightMoar->setString(tr("T_MISSION_REWARD_TAKEN"));
    m_labelFightMoar->setVisible(tile.GetReward().empty());
    m_labelReward->setVisible(!tile.GetReward().empty());
    CostGuiHelper{.m_node = m_nodeRewardCost.GetNode(),
                  .m_cost = &tile.GetReward(),
                  .m_spacing = int(20 * utils::GetResolutionScale())}
        .FitIntoNode();
}
