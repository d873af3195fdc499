#include "top_event/gifts/TopEventChance.h"

#include "top_event/TopEventWindows.h"
#include "utils/Localization.h"

#include <algorithm>

CCB_CLASS(TopEventChanceInfoPopup);

engine::Color4B GetChanceColor(float chance)
{
    static constexpr engine::Color4B c_byTenth[] = {
        {219, 21, 23, 255},  {234, 52, 26, 255},  {244, 83, 30, 255},  {246, 115, 33, 255}, {245, 145, 37, 255},
        {239, 167, 40, 255}, {230, 185, 42, 255}, {221, 202, 44, 255}, {183, 209, 42, 255}, {134, 212, 41, 255}};
    return c_byTenth[int(std::clamp(chance * 10, 1.f, 10.f)) - 1];
}

TopEventChanceInfoPopup* TopEventChanceInfoPopup::create()
{
    auto* popup = CreateTopEventWindow<TopEventChanceInfoPopup>("TopEventChanceInfoPopup");
    return popup ? popup : engine::make<TopEventChanceInfoPopup>();
}

void TopEventChanceInfoPopup::OnLoaded()
{
    m_label1->setString("1");
    m_label2->setString("2");
    m_label3->setString("3");
    m_labelText1->SetText(tr("T_EVENT_ELIXIR_INFO_1"));
    m_labelText2->SetText(tr("T_EVENT_ELIXIR_INFO_2"));
    m_labelText3->SetText(tr("T_EVENT_ELIXIR_INFO_3"));
}
