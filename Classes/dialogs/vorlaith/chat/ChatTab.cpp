#include "dialogs/vorlaith/chat/ChatTab.h"

#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/chat/ChatDataSource.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "engine/input/Touch.h"
#include "game_logic/chat/ChatManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/ChatLib.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

#include <algorithm>
#include <cmath>

CCB_CLASS(ChatTab);
CCB_CLASS(ChatStub);

namespace
{
constexpr float c_firstGap = 8; // layout units, above the first line

bool IsAbout(float value, float other)
{
    return std::abs(value - other) < 0.5f;
}
} // namespace

ChatTab* ChatTab::CreateTab(bool isGlobal, engine::Node* popupNode)
{
    auto* tab = Dialogs().Create<ChatTab>("chat_tab.ccbi");
    if (!tab)
        return nullptr;
    if (isGlobal)
        tab->m_source = std::make_unique<GlobalChatDataSource>();
    else
        tab->m_source = std::make_unique<AllianceChatDataSource>();
    tab->m_source->SetPopupNode(popupNode);
    tab->m_source->SetFirstAdditional(c_firstGap * engine::Reader::resolutionScale);
    tab->m_upArrowOffset = tab->m_nodeButtonUp->positionY() - tab->m_messages->viewSize().height;
    tab->m_messages->setFillOrder(engine::TableView::FillOrder::TopDown);
    tab->m_messages->setSource(tab->m_source.get());
    tab->m_messages->setTableDelegate(tab);
    return tab;
}

/// The table outlives its source and its delegate.
ChatTab::~ChatTab()
{
    m_messages->setSource(nullptr);
    m_messages->setTableDelegate(nullptr);
}

void ChatTab::OnAdded()
{
    m_labelEmpty->setString(tr("T_CHAT_EMPTY")); // the language may have changed since it was last shown
    m_messages->setTouchEnabled(true);
    if (m_source) // else a layout has only named the class
        RebuildUnitedDataSource(true);
}

void ChatTab::OnRemoved()
{
    m_messages->setTouchEnabled(false);
}

void ChatTab::RebuildUnitedDataSource(bool toEnd)
{
    engine::TableView& table = *m_messages;
    const bool follows = toEnd || IsEndInView();
    const std::vector<ChatDataSource::Key> old = m_source->GetKeys();
    m_source->Start();
    m_labelEmpty->setVisible(m_source->numberOfCellsInTableView(&table) == 0);
    if (follows)
    {
        table.reload();
        ButtonPopup::Remove();
        return ShowEnd();
    }
    ReloadInPlace(table, [&old, now = m_source->GetKeys()](int index) {
        const auto found = std::ranges::find(now, old[size_t(index)]);
        return found != now.end() ? int(found - now.begin()) : -1;
    });
}

bool ChatTab::IsEndInView() const
{
    return IsAbout(m_messages->contentOffset().y, 0) ||
           m_messages->viewSize().height > m_messages->contentSize().height;
}

/// Few lines begin at the top.
void ChatTab::ShowEnd()
{
    const float room = m_messages->viewSize().height - m_messages->contentSize().height;
    m_messages->setContentOffset({m_messages->contentOffset().x, std::max(room, 0.0f)});
}

void ChatTab::SetScrollHeight(float height)
{
    engine::TableView& table = *m_messages;
    if (IsAbout(height, table.viewSize().height))
        return;
    ButtonPopup::Remove();
    const bool follows = IsEndInView();
    table.setViewSize({table.viewSize().width, height});
    if (follows)
        ShowEnd();
    m_nodeButtonUp->setPositionY(height + m_upArrowOffset);
}

void ChatTab::tableCellTouched(engine::TableView* table, engine::TableCell* cell, engine::Touch* touch)
{
    if (table->hasStopped())
        m_source->CellTouched(cell, touch->location());
}

void ChatTab::tableCellWillRecycle(engine::TableView*, engine::TableCell* cell)
{
    m_source->UnbindRequest(cell);
}

// The way to the requests

float ChatTab::HeightOfRow(int row) const
{
    const std::vector<float>& places = m_messages->cellPositions();
    return m_messages->contentOffset().y + m_messages->contentSize().height -
           (places[size_t(row)] + places[size_t(row) + 1]) / 2;
}

void ChatTab::UpdateNavigationButtons()
{
    const int rows = int(m_messages->cellPositions().size()) - 1;
    const int first = m_source->FindUnhelped(0, 1);
    const int last = m_source->FindUnhelped(rows - 1, -1);
    m_buttonUp->setVisible(first >= 0 && HeightOfRow(first) >= m_messages->viewSize().height);
    m_buttonDown->setVisible(last >= 0 && HeightOfRow(last) <= 0);
}

void ChatTab::ScrollTo(float offset, float duration)
{
    m_messages->stopScrolling();
    m_messages->setContentOffsetInDuration({m_messages->contentOffset().x, offset}, duration);
}

/// The last one above the view comes to its top.
void ChatTab::OnButtonUp()
{
    const std::vector<float>& places = m_messages->cellPositions();
    int row = 0;
    while (row + 2 < std::ssize(places) && HeightOfRow(row + 1) >= m_messages->viewSize().height)
        ++row;
    const int target = m_source->FindUnhelped(row, -1);
    if (target >= 0)
        ScrollTo(m_messages->viewSize().height + places[size_t(target)] - m_messages->contentSize().height, 0.15f);
}

/// The first one below the view comes to its bottom.
void ChatTab::OnButtonDown()
{
    const std::vector<float>& places = m_messages->cellPositions();
    int row = int(places.size()) - 2;
    while (row > 0 && HeightOfRow(row - 1) <= 0)
        --row;
    const int target = m_source->FindUnhelped(row, 1);
    if (target >= 0)
        ScrollTo(places[size_t(target) + 1] - m_messages->contentSize().height, 0.2f);
}

// A closed chat

ChatStub* ChatStub::CreateTab(bool isGlobal)
{
    auto* stub = Dialogs().Create<ChatStub>("chat_stub.ccbi");
    if (!stub)
        return nullptr;
    stub->m_isGlobal = isGlobal;
    stub->Fill();
    return stub;
}

void ChatStub::Fill()
{
    m_button->setVisible(!m_isGlobal);
    if (m_isGlobal)
        CompositeViewFactory::CreateForGUI(BuildingTypes::c_castle, ChatTable().GetGlobalChatTHLimit(),
                                           m_nodeForBuilding.GetNode());
    else
        CompositeViewFactory::CreateForGUI(BuildingTypes::c_clanHouse, 1, m_nodeForBuilding.GetNode());
}

/// The language may have changed since it was last shown.
void ChatStub::OnAdded()
{
    UpdateLabel(m_labelButton, tr("T_TO_JOIN"));
    m_labelContent->setString(m_isGlobal ? tr("T_CHAT_GLOBAL_LOCKED", ChatTable().GetGlobalChatTHLimit())
                                         : tr("T_CHAT_JOIN_CLAN"));
}

void ChatStub::OnButton()
{
    gc()->GetStatManager()->Event("Chat", {{"info_action", "get_clan"}});
    Sl::Get<ChatManager>()->HideChat();
    const auto action = std::make_shared<ClanAction>();
    if (HomeGuiInterface::GetInterface() || Buildings().GetBuildingMaxLevel(BuildingTypes::c_clanHouse) > 0)
        action->DoAction();
    else
        Scenes().CrusadeToHome(action);
}
