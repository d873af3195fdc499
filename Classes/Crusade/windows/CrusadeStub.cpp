#include "Crusade/windows/CrusadeStub.h"

#include "Crusade/CrusadeManager.h"
#include "common/utils/Assert.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/TextValues.h"

CCB_CLASS(CrusadeStub);

namespace
{

int GetMinLevel(int eventId)
{
    return CrusadeTable().GetMinTHLevel(eventId);
}
} // namespace

CrusadeStub* CrusadeStub::Show()
{
    if (Dialogs().IsCurrent<CrusadeStub>())
        return nullptr;
    return Dialogs().PushDialog(
        Dialogs().CreateFromModel<CrusadeStub>("Dialogs/Crusade/CrusadeStub.rsa", "CrusadeStub"));
}

CrusadeStub::CrusadeStub()
{
    DialogAtlasLoader::LoadLists("CrusadeGui");
}

void CrusadeStub::OnStarted()
{
    m_labelTitle->SetText(tr("T_CRUSADE_STUB_TITLE"));
    const CrusadeManager& crusade = Voyage();
    if (crusade.IsActive())
    {
        if (QX_ASSERT(!crusade.CheckTHLevel(), "Got to crusade. Dont open this"))
            return ShowMinLevel(crusade.GetCurrentEventId());
        return Close();
    }
    const EventScheduleInfo* next = IPromoEvents::Get().GetNearestEvent(PromoTypes::Crusade, true, false);
    if (next && next->eventId > 0 && Buildings().GetCastleLevel() < GetMinLevel(next->eventId))
        return ShowMinLevel(next->eventId);
    const bool isKnown = next && next->eventId > 0;
    m_labelStartIn->setString(tr(isKnown ? "T_STARTS_IN" : "T_CRUSADE_COMING_SOON"));
    m_labelTime->setString("");
    m_spriteClock->setVisible(isKnown);
    if (isKnown)
        CountDownTo(next->start);
    m_layout->UpdateLayout();
}

void CrusadeStub::ShowMinLevel(int eventId)
{
    m_labelStartIn->setString(tr("T_CRUSADE_MIN_TH_LEVEL", GetMinLevel(eventId)));
    m_labelTime->setVisible(false);
    m_spriteClock->setVisible(false);
    m_layout->UpdateLayout();
}

void CrusadeStub::CountDownTo(int64_t start)
{
    Countdown{.end = start, .onEnd = [this] { Close(); }, .onShow = [this] { m_layout->UpdateLayout(); }}.Run(
        m_labelTime);
}
