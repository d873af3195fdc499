#include "dialogs/vorlaith/perks/PerksCompare.h"

#include "common/ccb/CCBClass.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/perks/PerksManager.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

CCB_CLASS(PerksCompareSide);
CCB_CLASS(PerksCompare);

void PerksCompareSide::OnLoaded()
{
    m_progress[0].Init(m_spriteProgress0.GetNode(), m_labelProgress0.GetNode());
    m_progress[1].Init(m_spriteProgress1.GetNode(), m_labelProgress1.GetNode());
    m_progress[2].Init(m_spriteProgress2.GetNode(), m_labelProgress2.GetNode());
    m_progress[3].Init(m_spriteProgress3.GetNode(), m_labelProgress3.GetNode());
    m_spriteLoader->setVisible(false);
}

void PerksCompareSide::ShowLoading()
{
    m_nodeContent->setVisible(false);
    m_spriteLoader->setVisible(true);
    motion::Spin(m_spriteLoader, 1);
}

void PerksCompareSide::SetPerks(PerksInfo& perks, PerksTooltip& tooltip)
{
    m_nodeContent->setVisible(true);
    m_spriteLoader->setVisible(false);
    m_spriteLoader->stopAllActions();
    const Lib::PerksLib& lib = PerksTable();
    m_progress[0].SetProgress(perks.GetFarmedTaskCount(), lib.GetPerkTaskCount(), true);
    for (int tab = 1; tab <= 3; ++tab)
        m_progress[size_t(tab)].SetProgress(perks.GetFarmedTaskTabCount(tab), lib.GetPerkTaskCount(tab), true);
    ShowPerks(GetView(), perks, tooltip);
}

void PerksCompare::OnLoaded()
{
    m_compareSideSelf->SetTitle(tr("T_PERKS_COMPARE_MY"));
    m_compareSideSelf->SetPerks(Perks(), *m_tooltipSelf);
}

void PerksCompare::OnAdded()
{
    m_tooltipSelf->SetTouchBoundaries(&m_compareSideSelf->GetView());
    m_tooltipOther->SetTouchBoundaries(&m_compareSideOther->GetView());
}

void PerksCompare::SetUser(const std::string& name, const std::string& userId, const std::shared_ptr<PerksInfo>& perks)
{
    m_compareSideOther->SetTitle(tr("T_PERKS_COMPARE_OTHER", name));
    const auto show = [this](const std::shared_ptr<PerksInfo>& info) {
        m_compareSideOther->SetPerks(*info, *m_tooltipOther);
    };
    if (perks)
        return show(perks);
    m_compareSideOther->ShowLoading();
    PerksManager& manager = Perks();
    m_perksConnection = manager.GetPerksInfoSignal().Connect(show);
    manager.RequestCompareVillage(userId);
}
