/*
 * Fills a dialog with the castle level still required and a row of gifts that can be won, and
 * leads on to the castle upgrade. Texts and gifts go in as the layout loads; once the dialog is
 * added, the row is laid out and flies in, and the time at which its last gift arrives decides
 * when the text and the buttons appear. The carousel holds the gift nodes between these steps, so
 * it has to be filled before the animation reads it.
 */
#include "dialogs/vorlaith/citadel/CitadelGatesNoLvl.h"

#include "common/ccb/StackLayout.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/citadel/CitadelEvent.h"
#include "dialogs/vorlaith/citadel/CitadelGatesGiftItem.h"
#include "dialogs/vorlaith/citadel/CitadelMotions.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/village/BuildingTypes.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

using namespace engine;

CCB_CLASS(CitadelGatesNoLvl);

namespace
{
constexpr size_t c_mostUnits = 4;
constexpr float c_gap = 30;
constexpr float c_giftsStart = 1.6f;
constexpr float c_betweenPairs = 0.2f;
constexpr float c_flightTime = 0.5f;
} // namespace

void CitadelGatesNoLvl::OnLoaded()
{
    m_labelTitle->setString(tr("T_CITADEL_OF_EVIL"));
    m_labelText->setString(tr("T_TOWNHALL_LEVEL_REQUIRED", Citadel().GetNeedCastleLevel()));
    UpdateLabel(m_labelButton, tr("T_UPGRADE"));
    m_labelPossibleGifts->setString(tr("T_NEW_YEAR_DIALOG_GIFTS"));
    Populate();
}

/// Some soldiers, and between them a relic if there is one.
void CitadelGatesNoLvl::Populate()
{
    const CitadelPromoEventData* event = citadel::GetEventData();
    // Without event data the carousel stays empty, and AnimateGifts then leaves out the row.
    if (!event)
        return;
    std::optional<Gift> relic;
    for (const auto& [gift, requirement, chest] : event->GetGateGifts())
    {
        // The limit counts the nodes already in the carousel, so a unit whose item can't be
        // created takes no place. Of the relics only the first is kept.
        if (gift.type == Lib::RewardType::Unit && m_carousel.GetNodes().size() < c_mostUnits)
        {
            if (Node* item = AddGift(gift))
                m_carousel.AddItem(gift, item);
        }
        else if (gift.subtype == Lib::RewardSubtype::Random_Artefact && !relic)
            relic = gift;
    }
    // Waits for the end of the loop because the middle depends on the number of units: four put
    // the relic at index 2, with two on each side, and none put it at index 0.
    if (Node* item = relic ? AddGift(*relic) : nullptr)
        m_carousel.InsertItem({relic->type, relic->subtype, relic->id}, item, int(m_carousel.GetNodes().size()) / 2);
    m_carousel.AddListeners(true);
    m_carousel.SetData();
}

Node* CitadelGatesNoLvl::AddGift(const Gift& gift)
{
    auto* item = CitadelGatesGiftItem::Create(gift, CitadelGatesGiftItem::GreenShade);
    if (item)
        m_nodeGiftsList->addChild(item);
    return item;
}

void CitadelGatesNoLvl::OnAdded()
{
    motion::FadeIn(m_layerBg, 0, 0.5f, m_layerBg->opacity());
    citadel::PopIn(m_labelTitle, 4, 0.5f);
    citadel::Unroll(m_spriteBg, m_spriteBg->contentSize().height, 0.5f, 0.5f);
    citadel::PopIn(m_labelPossibleGifts, 3, 1, 0.4f);
    // Has to lay out the row before the rest is timed: the text, the button and the close button
    // all wait for the returned moment.
    const float end = AnimateGifts();
    citadel::PopIn(m_labelText, 2, end);
    citadel::RiseFrom(m_nodeButton, -m_nodeButton->contentSize().height, end);
    citadel::ShowAfter(m_buttonClose, end);
}

/// In pairs, from both ends towards the middle. Tells when they are there.
float CitadelGatesNoLvl::AnimateGifts()
{
    const auto& gifts = m_carousel.GetNodes();
    // Also keeps gifts.size() - 1 below from wrapping round at zero.
    if (gifts.empty())
        return c_giftsStart;
    Layout::StackLayoutFree row;
    row.SetRegularOffset(c_gap * utils::GetResolutionScale(), 0);
    for (const auto& gift : gifts)
        row.AddItem(gift.get());
    // Gives the nodes their final positions, which the loop below reads as the ends of their
    // flights.
    row.DoLayout();
    m_nodeGiftsList->setContentSize(row.GetSize());

    const Vec2 start(row.GetSize().width / 2, -row.GetSize().height);
    float delay = 0;
    for (size_t i = 0; i < gifts.size(); ++i)
    {
        // The distance to the nearer end sets the delay: five gifts start at 1.6, 1.8, 2.0, 1.8
        // and 1.6 seconds.
        delay = c_giftsStart + c_betweenPairs * float(std::min(i, gifts.size() - 1 - i));
        citadel::FlyIn(gifts[i].get(), start, gifts[i]->position(), delay, c_flightTime);
    }
    // The loop ends on an outer gift, whose delay is the shortest, so the middle one is worked out
    // here: five gifts give 1.6 + 0.2 * 2 + 0.5 = 2.5 seconds.
    return c_giftsStart + c_betweenPairs * float((gifts.size() + 1) / 2 - 1) + c_flightTime;
}

void CitadelGatesNoLvl::OnButton()
{
    Dialogs().CloseAllDialogs();
    UpgradeBuildingAction upgrade;
    upgrade.buildingId = BuildingTypes::c_castle;
    upgrade.DoAction();
}

void CitadelGatesNoLvl::OnClose()
{
    citadel::Report("close");
    Close();
}

void CitadelGatesNoLvl::OnCloseInternal()
{
    m_carousel.CleanCarousel();
}
