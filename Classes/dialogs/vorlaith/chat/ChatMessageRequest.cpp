#include "dialogs/vorlaith/chat/ChatMessageRequest.h"

#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "engine/action/Actions.h"
#include "engine/input/Listener.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <algorithm>

CCB_CLASS(ChatMessageRequest);

using engine::Event;
using engine::Touch;
using std::to_string;

namespace
{
constexpr float c_armyGap = 20;       // layout units, between the two armies
constexpr float c_pad = 8;            // layout units, below the lowest part
constexpr float c_helmGap = 28;       // layout units, from the helmet's middle to the count
constexpr float c_flightTime = 0.15f; // seconds

float Scaled(float units)
{
    return units * utils::GetResolutionScale();
}

/// Where the text of a right-aligned label begins.
float TextLeft(const engine::Label& label)
{
    const engine::Rect box = label.boundingBox();
    return box.x + box.width - label.textSize().width * label.scaleX();
}

float WidthOf(const engine::Node& item)
{
    return item.contentSize().width * item.scaleX();
}

/// Adds an item to the row, from `x` on. Its anchor is its middle.
void Append(engine::ScrollView& strip, engine::Node& item, float x)
{
    item.setPosition(x + WidthOf(item) / 2, strip.viewSize().height / 2);
    strip.addChild(&item);
}

/// Down to the lower edge of a node that stands in the card.
float HeightTo(const engine::Node& card, const engine::Node& part)
{
    return card.contentSize().height - part.boundingBox().y + Scaled(c_pad);
}
} // namespace

ChatMessageRequest* ChatMessageRequest::Create()
{
    return Dialogs().Create<ChatMessageRequest>("chat_message_request.ccbi");
}

void ChatMessageRequest::OnLoaded()
{
    m_fullBar = m_spriteProgressBar->textureRect();
    m_helmX = m_spriteProgressHelm->positionX();
    m_labelToGive->setString("");
    m_guiUpdated = gc()->GetGuiUpdateSignal().Connect([this] { UpdateGui(); });
    UpdateGui();
}

void ChatMessageRequest::UpdateGui()
{
    m_labelGifted->setString(tr("T_ALLIANCE_TROOPSREQUEST_DONATED"));
    UpdateLabel(m_labelButtonHelp, tr("T_ALLIANCE_TROOPSREQUEST_HELP"));
}

/// The items hear of touches that the strip below them follows too.
void ChatMessageRequest::OnStarted()
{
    engine::OneByOneListener& listener = m_touches.Add(*m_nodeForTouchListener, false);
    const auto each = [this](void (ClanHelpToGive::*tell)(Touch*)) {
        return [this, tell](Touch* touch, Event*) {
            const std::vector<ClanHelpToGive*> items = m_toGive;
            const engine::RefPtr<engine::Node> kept(m_scrollUnitsToGive->container());
            for (ClanHelpToGive* item : items)
                (item->*tell)(touch);
        };
    };
    listener.began = [this](Touch* touch, Event*) {
        if (!m_nodeUnits->isVisibleOnStage() || !NodeTouches::IsInside(m_nodeForTouchListener.GetNode(), touch))
            return false;
        for (ClanHelpToGive* item : m_toGive)
            item->OnItemTouchStarted(touch);
        return true;
    };
    listener.moved = each(&ClanHelpToGive::OnItemTouchMoved);
    listener.ended = each(&ClanHelpToGive::OnItemTouchEnded);
    listener.cancelled = each(&ClanHelpToGive::OnItemTouchCancelled);
}

void ChatMessageRequest::SetInfo(const Request& request)
{
    if (!request)
        return;
    m_request = request;
    FillGifted();
    FillToGive();
    UpdateState();
    ClanHelpManager& help = ClanHelp();
    m_requestChanged = help.GetRequestChangedSignal().Connect([this](const Request& changed) {
        if (!m_request || m_request->userId != changed->userId)
            return;
        m_request = changed;
        FillGifted();
        UpdateState();
    });
    m_reverted =
        help.GetRevertToGiveSignal().Connect([this](const std::map<int, int>& amounts) { OnReverted(amounts); });
}

// States

void ChatMessageRequest::UpdateState()
{
    m_labelProgressCounter->setString(to_string(m_request->receivedSlots) + " / " + to_string(m_request->limitSlots));
    const float part =
        m_request->limitSlots > 0 ? std::min(float(m_request->receivedSlots) / float(m_request->limitSlots), 1.0f) : 0;
    m_spriteProgressBar->setTextureRect({m_fullBar.x, m_fullBar.y, m_fullBar.width * part, m_fullBar.height});
    const engine::Rect bar = m_spriteProgressBar->boundingBox();
    m_spriteProgressBarEnding->setPositionX(bar.x + bar.width);
    m_spriteProgressBarEnding->setVisible(part > 0);

    m_state = m_request->CalcState();
    UpdateState(m_state);
    const uint64_t wanted = m_request->limitSlots - std::min(m_request->limitSlots, m_request->receivedSlots);
    const uint64_t allowed = m_request->donateLimit - std::min(m_request->donateLimit, m_request->donated);
    m_labelToGive->setString(tr("T_ALLIANCE_TROOPSREQUEST_LEFT") + ": " + to_string(std::min(wanted, allowed)));
}

void ChatMessageRequest::UpdateState(ClanHelpRequest::RequestState state)
{
    if (m_animationLayer)
        m_animationLayer->removeAllChildren();
    const bool expanded = state == ClanHelpRequest::OpenExpanded;
    const bool collapsed = state == ClanHelpRequest::OpenCollapsed;
    const bool hasBar = state != ClanHelpRequest::ClosedRequest;
    m_nodeProgressBar->setVisible(hasBar);
    m_spriteProgressHelm->setPositionX(hasBar ? m_helmX : TextLeft(*m_labelProgressCounter) - Scaled(c_helmGap));
    m_nodeUnits->setVisible(expanded);
    m_nodeGiftedUnits->setVisible(expanded);
    m_nodeButtonHelp->setVisible(collapsed);
    m_height = HeightTo(*this, expanded ? *m_nodeGiftedUnits : collapsed ? *m_nodeButtonHelp : *m_nodeProgress);
}

void ChatMessageRequest::OnButtonHelp()
{
    const GameController& game = *gc();
    game.GetStatManager()->Event("ChatHelpClick", {{"donor", game.GetGameInfo().GetId()},
                                                   {"recipient", m_request ? m_request->userId : "unknown"},
                                                   {"time", to_string(game.GetTime(0))}});
    const ArmyManager& army = Armies();
    if (army.GetReadyCapacity(1, false) + army.GetReadyCapacity(2, false) <= 0)
        return gc()->AddNotification(tr("T_CHAT_NO_TROOPS"));
    if (!m_request)
        return;
    ClanHelp().ToggleRequest(m_request->userId, true);
    FillToGive();
    ClanHelp().UpdateRequests();
}

// What has been given

void ChatMessageRequest::FillGifted()
{
    m_gifted.clear();
    m_scrollGiftedUnits->removeAllChildren();
    const float height = m_scrollGiftedUnits->viewSize().height;
    const float room = m_scrollGiftedUnits->viewSize().width;
    for (float x = 0; x + height <= room + 1; x += height)
        if (engine::Sprite* place = utils::image::CreateSpriteWithId("unit_back_empty.png"))
        {
            place->setScale(utils::GetResolutionScale());
            place->setPosition(x + height / 2, height / 2);
            m_scrollGiftedUnits->addChild(place);
        }
    for (const ClanHelpUnit& unit : m_request->units)
        AddGiftedItem(int(unit.typeId), int(unit.level), int(unit.amount));
}

void ChatMessageRequest::AddGiftedItem(int unitType, int level, int amount)
{
    ClanHelpGifted* item = ClanHelpGifted::CreateItem();
    if (!item)
        return;
    item->SetClanHelpUnit(unitType, level, amount);
    const float cell = m_scrollGiftedUnits->viewSize().height;
    const float x = cell * float(m_gifted.size());
    Append(*m_scrollGiftedUnits, *item, x + (cell - WidthOf(*item)) / 2);
    m_gifted.push_back(item);
    m_scrollGiftedUnits->setContentSize(
        {std::max(x + cell, m_scrollGiftedUnits->viewSize().width), m_scrollGiftedUnits->viewSize().height});
}

/// Adds one of the player's soldiers to the row of those given. Gives the place in the row.
size_t ChatMessageRequest::AddGifted(int unitType, int level)
{
    m_request->AddUnits({.typeId = uint64_t(unitType), .level = uint64_t(level), .amount = 1});
    const auto held = std::ranges::find_if(m_gifted, [&](const ClanHelpGifted* item) {
        return item->GetUnitType() == unitType && item->GetLevel() == level;
    });
    if (held == m_gifted.end())
    {
        AddGiftedItem(unitType, level, 1);
        return m_gifted.size() - 1;
    }
    (*held)->SetUnitAmount((*held)->GetUnitAmount() + 1);
    return size_t(held - m_gifted.begin());
}

// What the player could give

void ChatMessageRequest::FillToGive()
{
    const engine::RefPtr<engine::Node> splitter(m_spriteArmySplitter.GetNode());
    m_toGive.clear();
    m_scrollUnitsToGive->removeAllChildren();
    AddToGiveItems(1, 0);

    const bool hasSecond = !Armies().GetUnits(2).empty();
    const float gap = hasSecond ? Scaled(c_armyGap) : 0;
    if (splitter)
    {
        const float end = m_toGive.empty() ? 0 : m_toGive.back()->boundingBox().x + WidthOf(*m_toGive.back());
        splitter->setPosition(end + gap / 2, m_scrollUnitsToGive->viewSize().height / 2);
        splitter->setVisible(hasSecond);
        m_scrollUnitsToGive->addChild(splitter.get());
    }
    AddToGiveItems(2, gap);
    const float width = m_toGive.empty() ? 0 : m_toGive.back()->boundingBox().x + WidthOf(*m_toGive.back());
    m_scrollUnitsToGive->setContentSize({width, m_scrollUnitsToGive->viewSize().height});
}

void ChatMessageRequest::AddToGiveItems(int armyId, float gap)
{
    const ArmyManager& army = Armies();
    for (const int unitType : army.GetUnits(armyId))
    {
        const int ready = army.GetUnitInfo(armyId, unitType).ready;
        ClanHelpToGive* item = ready > 0 ? ClanHelpToGive::CreateItem() : nullptr;
        if (!item)
            continue;
        item->SetClanHelpUnit(unitType, Units().GetLevel(unitType), ready, armyId);
        item->SetCallback([this, cell = m_toGive.size()](int type) { Give(cell, type); });
        Append(*m_scrollUnitsToGive, *item, gap + WidthOf(*item) * float(m_toGive.size()));
        m_toGive.push_back(item);
    }
}

void ChatMessageRequest::Give(size_t cell, int unitType)
{
    if (!m_request || cell >= m_toGive.size())
        return;
    ClanHelpToGive& source = *m_toGive[cell];
    ClanHelpRequest& request = *m_request;
    const auto slots = uint64_t(Units().GetSlots(unitType));
    if (request.receivedSlots + slots > request.limitSlots || request.donated + slots > request.donateLimit)
    {
        if (request.receivedSlots < request.limitSlots && request.donated < request.donateLimit)
            gc()->AddNotification(tr("T_CHAT_UNIT_TOO_BIG"));
        return;
    }
    if (source.GetUnitAmount() < 1 || !ClanHelp().GiveUnit(request.userId, unitType, 1, source.GetArmyId()))
        return;
    source.SetUnitAmount(source.GetUnitAmount() - 1);
    const size_t gifted = AddGifted(unitType, Units().GetLevel(unitType));
    request.receivedSlots += slots;
    request.donated += slots;
    if (request.CalcState() != m_state)
        return ClanHelp().UpdateRequests();
    UpdateState();
    if (gifted < m_gifted.size())
        RunDonateAnimation(source, *m_gifted[gifted], unitType);
}

void ChatMessageRequest::RunDonateAnimation(const engine::Node& from, const engine::Node& to, int unitType)
{
    engine::Sprite* soldier = utils::image::CreateSpriteWithId(ArmyTile::GetAsset(unitType, false) + "_128x128.png");
    if (!soldier)
        return;
    if (!m_animationLayer)
    {
        m_animationLayer = engine::Node::create();
        addChild(m_animationLayer);
    }
    soldier->setScale(from.boundingBox().width / soldier->contentSize().width);
    soldier->setPosition(toNode(from.parent()->toWorld(from.position())));
    soldier->runAction(
        engine::Sequence::create(engine::MoveTo::create(c_flightTime, toNode(to.parent()->toWorld(to.position()))),
                                 engine::RemoveSelf::create()));
    m_animationLayer->addChild(soldier);
}

void ChatMessageRequest::OnReverted(const std::map<int, int>& amounts)
{
    for (const auto& [unitType, amount] : amounts)
    {
        const auto item = std::ranges::find(m_toGive, unitType, &ClanHelpToGive::GetUnitType);
        if (item != m_toGive.end())
            (*item)->SetUnitAmount((*item)->GetUnitAmount() + amount);
    }
}
