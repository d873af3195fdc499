#include "Crusade/windows/CrusadeStub.h"

#include "Crusade/CrusadeManager.h"
#include "common/utils/Assert.h"
#include "common/utils/StringUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/TimeFormat.h"

CCB_CLASS(CrusadeStub);

namespace
{
constexpr const char* c_countdown = "UT";

int GetMinLevel(int eventId)
{
    return Lib::Loc::Get<Lib::CrusadeLib>()->GetMinTHLevel(eventId);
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
    const CrusadeManager& crusade = *Sl::Get<CrusadeManager>();
    if (crusade.IsActive())
    {
        if (QX_ASSERT(!crusade.CheckTHLevel(), "Got to crusade. Dont open this"))
            return ShowMinLevel(crusade.GetCurrentEventId());
        return Close();
    }
    const EventScheduleInfo* next = IPromoEvents::Get().GetNearestEvent(PromoTypes::Crusade, true, false);
    if (next && next->eventId > 0 && Sl::Get<BuildingManager>()->GetCastleLevel() < GetMinLevel(next->eventId))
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
    m_labelStartIn->setString(
        utils::string::replace(tr("T_CRUSADE_MIN_TH_LEVEL"), "%param%", std::to_string(GetMinLevel(eventId))));
    m_labelTime->setVisible(false);
    m_spriteClock->setVisible(false);
    m_layout->UpdateLayout();
}

void CrusadeStub::CountDownTo(int64_t start)
{
    const auto update = [this, start](float) {
        const int64_t left = gc()->GetTimeLeft(start);
        m_labelTime->setString(left < 0 ? "00:00" : utils::timeFormat::formatTimeBasic(left));
        m_layout->UpdateLayout();
        if (left < 0)
            unschedule(c_countdown);
    };
    schedule(update, c_countdown, 1);
    update(0);
}
