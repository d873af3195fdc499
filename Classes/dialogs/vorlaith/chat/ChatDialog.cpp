#include "dialogs/vorlaith/chat/ChatDialog.h"

#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/alliance/AddDescriptionDialog.h"
#include "dialogs/vorlaith/alliance/ClanDialog.h"
#include "dialogs/vorlaith/chat/ChatTab.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/widgets/InputDialog.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "engine/action/Actions.h"
#include "engine/render/ProgressNode.h"
#include "engine/scene/Director.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/alliance/ClanQuestManager.h"
#include "game_logic/chat/ChatManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/ChatLib.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"
#include "utils/StatManager.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using namespace engine;
using std::to_string;

CCB_CLASS(ChatDialog);

namespace
{
constexpr float c_slideTime = 0.2f; // seconds
constexpr float c_step = 0.1f;      // between the panel and what stands beside it
constexpr uint8_t c_darkness = 200;
constexpr const char* c_helpTimer = "UpdateHelpButton";
constexpr const char* c_openingTimer = "ChatDialog opening";

void Report(const std::string& event, StatManager::Parameters parameters)
{
    gc()->GetStatManager()->Event(event, parameters);
}

/// Side by side in the middle of their parent.
void CentreAll(const std::vector<Node*>& nodes, float gap)
{
    float width = -gap;
    for (const Node* node : nodes)
        width += node->boundingBox().width + gap;
    float x = (nodes.front()->parent()->contentSize().width - width) / 2;
    for (Node* node : nodes)
    {
        const Rect box = node->boundingBox();
        node->setPositionX(node->positionX() + x - box.x);
        x += box.width + gap;
    }
}
} // namespace

ChatDialog* ChatDialog::Create()
{
    return Dialogs().Create<ChatDialog>("chat_dialog.ccbi");
}

std::function<void()> ChatDialog::FindHandler(const std::string& selector)
{
    if (selector == "OnOpen")
        return [this] { OnOpen(); };
    if (selector == "OnHide")
        return [this] { OnHide(); };
    return CCBLayer::FindHandler(selector);
}

void ChatDialog::OnLoaded()
{
    m_pagesY = m_nodeForPages->positionY();
    m_pagesHeight = m_nodeForPages->contentSize().height;
    m_outsideY = m_nodeOutside->positionY();
    m_stripX = m_nodeWithButtons->positionX();
    m_writeSize = m_buttonSendMessage->preferredSize();
    ShowOpenButton(false);
    Subscribe();
    if (Sprite* filler = utils::image::CreateSpriteWithId("chat_btn_progress.png"))
    {
        m_chestProgress = ProgressNode::create(filler);
        m_chestProgress->setType(ProgressNode::Type::Bar);
        m_chestProgress->setMidpoint({0, 0.5f});
        m_chestProgress->setBarChangeRate({1, 0});
        m_chestProgress->setScale(m_spriteProgress->scale());
        m_chestProgress->setAnchor(m_spriteProgress->anchor());
        m_chestProgress->setPosition(m_spriteProgress->position());
        m_spriteProgress->parent()->addChild(m_chestProgress);
    }
    m_spriteProgress->setVisible(false);
    UpdateGui();
    Sl::Get<GuiAccessibilityManager>()->WindowShown(this);
}

void ChatDialog::Subscribe()
{
    const auto on = [this](auto& signal, auto slot) { m_connections.AddConnection(signal.Connect(std::move(slot))); };
    ChatManager& chat = *Sl::Get<ChatManager>();
    on(chat.GetChangedSignal(), [this] { UpdateMessages(Clan); });
    on(chat.GetChangedGlobalSignal(), [this] { UpdateMessages(Everybody); });
    on(ClanHelp().GetUpdateRequestsSignal(), [this] { UpdateMessages(Clan); });
    on(ClanHelp().GetUpdateUnitsSignal(), [this] { UpdateHelpButton(); });
    on(chat.GetShowChatConnection(), [this](bool show) { show ? OnOpen() : OnHide(); });
    on(gc()->GetGuiUpdateSignal(), [this] { UpdateGui(); });
    on(Alliance().GetClanChangedConnection(), [this] { OnClanChanged(); });
}

void ChatDialog::OnAdded()
{
    AddTargetedDelegate(this);
    UpdateUnreadMessages();
    ClanHelp().RpcGetHelpRequests();
    Sl::Get<GuiAccessibilityManager>()->WindowShown(this);
    m_buttonChest->setVisible(HomeGuiInterface::GetInterface() != nullptr);
    PrepareOrientationData();
    setZ(1);
}

// The panel

float ChatDialog::GetOpenX() const
{
    const ScreenOffset& offset = utils::screen::GetOffset();
    const float zone = utils::screen::GetOrientation() == Orientation::Right ? offset.zone0Depth : offset.zone1Depth;
    return Director::instance().winSize().width - boundingBox().width - std::max(offset.minSideInset, zone);
}

void ChatDialog::Slide(float x, float delay)
{
    stopAllActions();
    runAction(Sequence::create(Delay::create(delay), MoveTo::create(c_slideTime, Vec2(x, positionY()))));
}

void ChatDialog::ShowOpenButton(bool show)
{
    ShowButton(m_openButton, show);
    ShowButton(m_hideButton, !show);
    setZ(!show);
}

void ChatDialog::OnOpen()
{
    if (std::exchange(m_isOpening, true))
        return;
    scheduleOnce([this](float) { m_isOpening = false; }, 0, c_openingTimer);
    ClanHelp().RpcGetClanUnits();
    ClanHelp().RpcGetRequestCooldown();

    Slide(GetOpenX(), 0);
    m_layerBack->stopAllActions();
    m_layerBack->runAction(FadeTo::create(c_slideTime, c_darkness));
    m_nodeOutside->stopAllActions();
    m_nodeOutside->runAction(Sequence::create(
        Delay::create(c_step), MoveTo::create(c_slideTime, Vec2(m_nodeOutside->positionX(),
                                                                m_outsideY + utils::screen::GetOffset().bottomInset))));
    MoveStrip(0, 0, c_slideTime);
    ShowOpenButton(false);
    m_isOpen = true;
    UpdateClanButton();
    UpdateChest();
    UpdateHelpButton();
    schedule([this](float) { UpdateHelpButton(); }, c_helpTimer, 0.9f);
    Report("ChatWindow", {{"action", "open"}});
    ActivateTab(Clan);
}

bool ChatDialog::GoBack()
{
    if (!m_isOpen)
        return false;
    OnHide();
    return true;
}

void ChatDialog::OnHide()
{
    if (m_isOpening)
        return;
    m_layerBack->stopAllActions();
    m_layerBack->runAction(FadeTo::create(c_slideTime, 0));
    m_nodeOutside->stopAllActions();
    m_nodeOutside->runAction(
        MoveTo::create(c_step, Vec2(m_nodeOutside->positionX(), m_outsideY - m_nodeOutside->contentSize().height)));
    Slide(Director::instance().winSize().width, c_step);
    MoveStrip(GetInset(utils::screen::GetOrientation()), c_step, c_slideTime);
    ShowOpenButton(true);
    ClanHelp().ToggleRequest("", true);
    unschedule(c_helpTimer);
    if (std::exchange(m_isOpen, false))
        Report("ChatWindow", {{"action", "close"}});
    ActivateTab(None);
    gc()->UpdateGui();
}

void ChatDialog::HideFirst()
{
    m_nodeOutside->setPositionY(m_outsideY - 2 * m_nodeOutside->contentSize().height);
    setPositionX(Director::instance().winSize().width);
    scheduleOnce([this](float) { OnHide(); }, 0, "scheduleKeyChat");
}

void ChatDialog::setVisible(bool visible)
{
    CCBLayer::setVisible(visible);
    if (!visible && m_isOpen)
        CloseInstant();
}

void ChatDialog::CloseInstant()
{
    stopAllActions();
    setPositionX(Director::instance().winSize().width);
    m_layerBack->stopAllActions();
    m_layerBack->setOpacity(0);
    unschedule(c_helpTimer);
    ShowOpenButton(true);
    m_isOpen = false;
    ActivateTab(None);
}

bool ChatDialog::onTouchBegan(Touch* touch, Event*)
{
    if (!m_isOpen)
        return false;
    if (IsTouched(m_nodeActiveTab1.GetNode(), touch))
        ActivateTab(Everybody);
    else if (IsTouched(m_nodeActiveTab2.GetNode(), touch))
        ActivateTab(Clan);
    else if (IsTouched(m_layerBack.GetNode(), touch))
        OnHide();
    return true;
}

// Pages

void ChatDialog::ActivateTab(Tab tab)
{
    if (tab == m_tab)
        return;
    ButtonPopup::Remove();
    m_nodeForPages->removeAllChildren();
    m_tab = tab;
    m_unsentText.clear();
    m_nodeInactiveTab1->setVisible(tab != Everybody);
    m_nodeActiveTab1->setVisible(tab == Everybody);
    m_nodeInactiveTab2->setVisible(tab != Clan);
    m_nodeActiveTab2->setVisible(tab == Clan);
    m_nodeRequest->setVisible(tab == Clan);
    StretchWriteButton();

    Node* page = GetPage(tab);
    const bool isChat = dynamic_cast<ChatTab*>(page) != nullptr;
    if (tab != None)
        Report("Chat", {{"info_action", tab == Everybody ? "open_global" : "open_clan"},
                        {"enabled", isChat ? "true" : "false"}});
    m_waitsForInput = false;
    m_nodeBottom->setVisible(isChat);
    UpdateScrollPosition();
    if (page)
        m_nodeForPages->addChild(page);
    UpdateUnreadMessages();
}

Node* ChatDialog::GetPage(Tab tab)
{
    if (tab == None)
        return nullptr;
    const bool isGlobal = tab == Everybody;
    const bool isOpen =
        isGlobal ? Buildings().GetCastleLevel() >= ChatTable().GetGlobalChatTHLimit() : gc()->GetGameInfo().IsInClan();
    RefPtr<Node>& page = m_pages[(isGlobal ? 0u : 1u) + (isOpen ? 0u : 2u)];
    if (!page && isOpen)
        page = ChatTab::CreateTab(isGlobal, m_nodePopup.GetNode());
    else if (!page)
        page = ChatStub::CreateTab(isGlobal);
    return page.get();
}

/// Coming into a clan, or leaving it, opens or closes its chat.
void ChatDialog::OnClanChanged()
{
    if (m_isOpen && m_tab == Clan && m_nodeForPages->childCount() > 0 &&
        m_nodeForPages->children().front().get() != GetPage(Clan))
    {
        ActivateTab(None);
        ActivateTab(Clan);
    }
    UpdateClanButton();
    UpdateUnreadMessages();
}

void ChatDialog::UpdateMessages(Tab changed)
{
    if (m_isOpen && m_tab == changed)
        if (auto* page = dynamic_cast<ChatTab*>(GetPage(changed)))
            page->RebuildUnitedDataSource(false);
    UpdateClanButton();
    UpdateChest();
    UpdateUnreadMessages();
}

/// The row with the waiting time takes its room from the page.
void ChatDialog::UpdateScrollPosition()
{
    const bool show = m_showsCooldown && !m_waitsForInput && m_tab == Clan;
    const float height = show ? m_nodeTimer->contentSize().height : 0;
    m_nodeTimer->setVisible(show);
    for (Node* area : {m_nodeForPages.GetNode(), m_nodePopup.GetNode()})
        if (area)
        {
            area->setPositionY(m_pagesY + height);
            area->setContentSize({area->contentSize().width, m_pagesHeight - height});
        }
    if (auto* page = m_tab == Clan ? dynamic_cast<ChatTab*>(m_pages[1].get()) : nullptr)
        page->SetScrollHeight(m_pagesHeight - height);
}

void ChatDialog::UpdateUnreadMessages()
{
    ChatManager& chat = *Sl::Get<ChatManager>();
    if (m_pages[1] && m_pages[1]->isRunning())
    {
        chat.ReadAll();
        ClanHelp().MarkAllAsRead();
    }
    m_newItemsPopup->SetNumber(chat.GetUnreadMessages() + ClanHelp().GetUnreadMsgCount());
}

// Writing

/// Fits the button to write. Where nobody can be asked for soldiers, it takes that button's room too.
void ChatDialog::StretchWriteButton()
{
    const Rect room = m_nodeRequest->boundingBox();
    const float left = m_buttonSendMessage->boundingBox().x;
    const float wide = (room.x + room.width - left) / utils::GetResolutionScale();
    m_buttonSendMessage->setPreferredSize({m_tab == Clan ? m_writeSize.width : wide, m_writeSize.height});
    m_buttonSendMessage->setPositionX(left + m_buttonSendMessage->boundingBox().width / 2);
    m_nodeMessage->setPosition(Vec2(m_buttonSendMessage->contentSize()) / 2);
}

void ChatDialog::WaitForInput(bool waits)
{
    m_waitsForInput = waits;
    UpdateScrollPosition();
}

void ChatDialog::OnSendMessage()
{
    InputDialog* input = InputDialog::ShowDialog();
    if (!input)
        return;
    input->SetMaxLength(m_tab == Everybody ? ChatTable().GetGlobalMessageLenght()
                                           : Alliance().GetAllianceMessageLength());
    input->SetText(std::exchange(m_unsentText, {}));
    const RefPtr<ChatDialog> self(this);
    input->SetCallback([self](const std::string& text, bool confirmed) { return self->SendMessage(text, confirmed); });
    WaitForInput(true);
}

bool ChatDialog::SendMessage(const std::string& text, bool confirmed)
{
    m_unsentText.clear();
    if (!confirmed)
        m_unsentText = text;
    else if (m_tab == Clan)
        Sl::Get<ChatManager>()->AllianceSendMessage(text);
    else if (m_tab == Everybody && !text.empty())
    {
        const ChatManager::SendResult result = Sl::Get<ChatManager>()->SendGlobalMessage(text);
        if (result == ChatManager::SendResult::SameMessage || result == ChatManager::SendResult::TooFast)
        {
            gc()->AddNotification(
                tr(result == ChatManager::SendResult::TooFast ? "T_CHAT_TOO_FAST" : "T_CHAT_SAME_MESSAGE"));
            m_unsentText = text;
            return false;
        }
    }
    if (confirmed && !text.empty())
        ShowOwnLine();
    WaitForInput(false);
    return true;
}

/// It is the last one. A request comes with the server's answer, and the page follows once its end is in view.
void ChatDialog::ShowOwnLine()
{
    if (auto* page = dynamic_cast<ChatTab*>(GetPage(m_tab)))
        page->RebuildUnitedDataSource(true);
}

void ChatDialog::OnSendRequest()
{
    if (ClanHelp().IsRequestCdActive())
    {
        if (Shop().CheckStarmoney(ClanHelp().GetRequestCost(), {}, true))
            ClanHelp().SkipRequestCooldown();
        return;
    }
    const auto onAction = [self = RefPtr<ChatDialog>(this)](bool sends) {
        if (sends)
            self->ShowOwnLine();
    };
    if (AddDescriptionDialog* request = AddDescriptionDialog::ShowClanHelpRequest())
        request->GetActionConnection().Connect(onAction);
}

// What the buttons show

void ChatDialog::UpdateGui()
{
    const LabelConfig brown(c_labelOutlineColorBrown);
    UpdateLabel(m_labelMission, tr("T_MISSION"));
    UpdateLabel(m_labelBrotherhood, tr("T_BROTHERHOOD"));
    for (const auto* label : {&m_labelInactiveTab1, &m_labelActiveTab1})
        UpdateLabel(*label, tr("T_GLOBAL"), brown);
    for (const auto* label : {&m_labelInactiveTab2, &m_labelActiveTab2})
        UpdateLabel(*label, tr("T_BROTHERHOOD"), brown);
    m_labelTimeText->setString(tr("T_TIME_LEFT"));
    m_labelWrite->setString(tr("T_CHAT_WRITE"));
    UpdateLabel(m_labelBuyRequest, tr("T_ALLIANCE_TROOPSREQUEST_ASK_INSTANTLY"));
    UpdateHelpButton();
}

void ChatDialog::UpdateHelpButton()
{
    const bool hasRoom = ClanHelp().GetClanArmySlots() < ClanHelp().GetCapacity();
    m_showsCooldown = gc()->GetGameInfo().IsInClan() && ClanHelp().IsRequestCdActive() && hasRoom;
    m_buttonSendRequest->setEnabled(hasRoom);
    (hasRoom ? renderNormal : renderGrey)(m_buttonSendRequest.GetNode(), true);
    UpdateLabel(m_labelSendRequest, tr(hasRoom                        ? "T_ALLIANCE_TROOPSREQUEST_ASK"
                                       : ClanHelp().GetCapacity() > 0 ? "T_ALLIANCE_TROOPSREQUEST_ASK_UNAVAILABLE"
                                                                      : "T_ALLIANCE_TROOPSREQUEST_NO_HALL"));
    m_nodeBuyRequest->setVisible(m_showsCooldown);
    m_labelSendRequest->setVisible(!m_showsCooldown);
    UpdateScrollPosition();
    if (!m_showsCooldown)
        return;
    m_labelTime->setString(utils::timeFormat::formatTime(gc()->GetTimeLeft(ClanHelp().GetRequestCooldown())));
    UpdateLabel(m_labelRequestCost, to_string(ClanHelp().GetRequestCost()));
    const float gap = 6 * utils::GetResolutionScale();
    CentreAll({m_labelTimeText.GetNode(), m_spriteTime.GetNode(), m_labelTime.GetNode()}, gap);
    CentreAll({m_labelBuyRequest.GetNode(), m_spriteRequestCost.GetNode(), m_labelRequestCost.GetNode()}, gap);
}

void ChatDialog::UpdateClanButton()
{
    const GameInfo& player = gc()->GetGameInfo();
    m_nodeOutside->setVisible(player.IsInClan());
    if (player.IsInClan() && player.GetClanInfo()->icon != m_clanIcon)
    {
        m_clanIcon = player.GetClanInfo()->icon;
        AddClanIcon(m_nodeForClanIcon.GetNode(), m_clanIcon, false);
    }
}

/// The chest that the clan is about to win, and how much of the way to it is done.
void ChatDialog::UpdateChest()
{
    ClanQuestManager& quest = ClanQuest();
    const std::vector<Lib::ClanChestStars>& chests = quest.GetChestStars();
    int stars = quest.GetClanStars();
    size_t next = 0;
    for (; next + 1 < chests.size() && stars >= chests[next].stars; ++next)
        stars -= chests[next].stars;
    if (Sprite* chest = utils::image::CreateSpriteWithId("chat_btn_chest_" + to_string(next + 1) + ".png"))
        InstallSprite(m_nodeForChestIcon.GetNode(), chest);
    const int needed = chests.empty() ? 0 : chests[next].stars;
    if (m_chestProgress)
        m_chestProgress->setPercentage(needed > 0 ? float(stars) * 100 / float(needed) : 0);
}

void ChatDialog::OnClan()
{
    OnHide();
    ClanDialog::ShowDialog(ClanDialog::Own);
}

void ChatDialog::OnChest()
{
    OnHide();
    ClanDialog::ShowDialog(ClanDialog::Quests);
}

// Cut-outs of the screen

void ChatDialog::PrepareOrientationData()
{
    const ScreenOffset& offset = utils::screen::GetOffset();
    if (offset.state < 1)
        return;
    const Node& button = *m_openButton;
    const Vec2 corners[] = {button.toWorld({button.contentSize().width, 0}),
                            button.toWorld(Vec2(button.contentSize()))};
    for (const Orientation orientation : {Orientation::Left, Orientation::Right})
    {
        const bool hit = std::ranges::any_of(corners, [&](const Vec2& corner) {
            return GuiOrientationAdapter::CheckPos(corner, Orientation::Right, orientation);
        });
        const float depth = orientation == Orientation::Right ? offset.zone0Depth : offset.zone1Depth;
        m_insets[size_t(orientation)] = hit ? depth : 0;
    }
    m_turned = utils::screen::GetOrientationSignal().Connect(
        [this](OrientationEventOrder order, Orientation orientation, const ScreenOffset&) {
            if (order == OrientationEventOrder::Before)
                MoveStrip(0, 0, 0);
            else if (!m_isOpening && !m_isOpen)
                MoveStrip(GetInset(orientation), 0, 0.3f);
        });
}

void ChatDialog::MoveStrip(float inset, float delay, float duration)
{
    if (utils::screen::GetOffset().state < 1)
        return;
    m_nodeWithButtons->stopAllActions();
    m_nodeWithButtons->runAction(Sequence::create(
        Delay::create(delay), MoveTo::create(duration, Vec2(m_stripX - inset, m_nodeWithButtons->positionY()))));
}
