/*
 * Counts the units of a crusade's battle from its events and shows the living and the fallen. Both
 * events go through Count, which redraws the labels after each counted unit.
 */
#include "Crusade/raid/CrusadeGuiBottomRight.h"

#include "common/utils/scene/GuiOrientationAdapter.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/scene/Director.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "utils/Localization.h"

static const CCBClass<CrusadeGuiBottomRight> s_class("CrusadeGuiBotRight");

CrusadeGuiBottomRight* CrusadeGuiBottomRight::CreateFromRSA()
{
    return Dialogs().CreateFromModel<CrusadeGuiBottomRight>("Dialogs/Crusade/CrusadeBattleGui.rsa",
                                                            "CrusadeGuiBotRight");
}

void CrusadeGuiBottomRight::OnStarted()
{
    setPosition(engine::Director::instance().visibleSize().width, 0);
}

void CrusadeGuiBottomRight::InitWithBattle(const std::shared_ptr<IBattleWrapper>& battle)
{
    Battle::IEvents& events = battle->GetEvents();
    // Units that were added before this connection are not counted.
    AddConnection(events.OnObjectAdded().Connect([this](const GameObject& unit) { Count(unit, m_unitsAdded); }));
    AddConnection(events.OnObjectDied().Connect([this](const GameObject& unit) { Count(unit, m_unitsLost); }));
}

void CrusadeGuiBottomRight::Count(const GameObject& object, int& counter)
{
    // Arrivals and deaths need the same filter, or the difference between the counters would no
    // longer be the number of the living.
    if (!IsCountedUnit(object))
        return;
    ++counter;
    ShowCounts();
}

void CrusadeGuiBottomRight::ShowCounts()
{
    const auto show = [](const auto& label, const char* key, int count) {
        label->SetText(tr(key) + " " + std::to_string(count));
    };
    show(m_labelUnitsInBattle, "T_UNITS_ALIVE_IN_BATTLE_TITLE", m_unitsAdded - m_unitsLost);
    show(m_labelUnitsLost, "T_UNITS_KILLED_IN_BATTLE_TITLE", m_unitsLost);
}

void CrusadeGuiBottomRight::PrepareOrientationAdapter(GuiOrientationAdapter* adapter)
{
    const ScreenOffset& insets = utils::screen::GetOffset();
    if (!adapter || insets.state < 1)
        return;
    const float scale = 1 / scaleX();
    const float side = insets.minSideInset * scale / 2;
    // With a scaleX of 0.5, a side inset of 80 and a bottom inset of 30, scale is 2 and side is
    // 80; the larger of 60 and 80 wins, so it moves 80 left and 80 up. The shift adds to the
    // current position, so a second call would move it again.
    setPosition(position() + engine::Vec2(-side, std::max(insets.bottomInset * scale, side)));
    adapter->CheckAndAddElement(this, Orientation::Right, scale, side);
}
