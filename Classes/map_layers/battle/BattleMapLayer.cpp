#include "map_layers/battle/BattleMapLayer.h"

#include "Crusade/CrusadeManager.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/battle/BattleGuiLayer.h"
#include "dialogs/vorlaith/system/Question.h"
#include "engine/input/Touch.h"
#include "engine/render/DrawNode.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "game_logic/village/map/MapEnviromentManager.h"
#include "game_views/OverlayView/SceneOverlays.h"
#include "haxe/BattleResult.h"
#include "haxe/IBattleWrapper.h"
#include "map_layers/GridNode.h"

using namespace engine;
using Battle::BattleType;

namespace
{
/// Whether the village fills the map, as those of players do.
bool IsWholeMap(BattleType type)
{
    return type == BattleType::Pvp || type == BattleType::Revenge || type == BattleType::Crusade;
}

/// Tells the player at home that the battle has failed.
struct FailureAction final : GuiAction
{
    void DoAction() override { Tell(tr("T_ERROR_BATTLE_FAILED")); }
};
} // namespace

BattleMapLayer* BattleMapLayer::createWithMap(BattleGuiLayer* gui, const std::shared_ptr<IBattleWrapper>& battle,
                                              GameProtocol* protocol, bool defence)
{
    return make<BattleMapLayer>(gui, battle, protocol, defence);
}

bool BattleMapLayer::init(BattleGuiLayer* gui, const std::shared_ptr<IBattleWrapper>& battle, GameProtocol* protocol,
                          bool defence)
{
    if (!InitWithBattle(gui, battle))
        return false;
    m_isDefence = defence;
    m_battleManager = std::make_shared<BattleManager>(battle, protocol);

    m_gridNode = GridNode::create();
    m_boundDrawNode = DrawNode::create();
    Node* ground = Node::create();
    ground->addChild(m_gridNode, 0);
    ground->addChild(m_boundDrawNode, 1);
    GetLayer(MapZOrder::Objects)->addChild(ground);

    if (m_gui)
    {
        gui->SetBattleManager(m_battleManager);
        gui->SetBattle(battle);
        gui->SetGameProtocol(protocol);
    }
    AttachBattle();
    return true;
}

void BattleMapLayer::OnBattleInfoReady()
{
    ListenToGui();
    const Battle::BattleData& data = m_battle->GetData();
    InitRubyFarmProcessor(data.initialResources.contains(c_resourceStarMoney) ? c_resourceStarMoney
                                                                              : Heroes().GetPseudoStarmoneyId());
    m_isCrusade = data.type == BattleType::Crusade;
    m_gridNode->SetMap(m_battleManager.get(), true);
    SetupGround();
    SetupCamera();
    DoInitialUpdateViews();
}

void BattleMapLayer::ListenToGui()
{
    if (!m_gui)
        return;
    if (auto* selected = m_gui->GetItemsSelectedSignal())
        m_connections.AddConnection(selected->Connect(std::bind_front(&BattleMapLayer::OnDeployModeChanged, this)));
    m_connections.AddConnection(m_gui->GetAimCancelledSignal().Connect([this] { CancelSpellAim(); }));
    OnDeployModeChanged(m_gui->GetDeployMode(), m_gui->GetDeployId(), m_gui->GetDeployArmy());
}

/// Background, decor, and the part of a smaller map in which units may enter.
void BattleMapLayer::SetupGround()
{
    const Battle::BattleData& data = m_battle->GetData();
    if (IsWholeMap(data.type))
    {
        m_isCrusade ? SetCrusadeBackground() : SetUserBackground();
        return AddDecor(data.regions, m_isCrusade);
    }

    SetFitBackground(&m_battle->GetObjectIterator());
    const std::optional<Rect> ground =
        AddDecorOfMap(data.type == BattleType::Bastion ? MapEnviromentManager::GetBastionMapId()
                                                       : MapEnviromentManager::GetMissionMapId(),
                      m_battle->GetInfo().targetId);
    if (!m_isDefence)
        m_deployArea = GetBackgroundIsoRect().unite(ground.value_or(GetBackgroundIsoRect()));
}

void BattleMapLayer::SetupCamera()
{
    if (m_isDefence)
        return SetDefenceMapPos(m_defencePosition, m_defenceScale);
    if (m_deployArea)
        LookAtIso(GetBackgroundIsoRect().center());
    else
        LookAtCastle(&m_battle->GetObjectIterator());
    ShowWholeVillage();
}

void BattleMapLayer::SetDefenceMapPos(const Vec2& position, float scale)
{
    m_defencePosition = position;
    m_defenceScale = scale;
    if (!m_isDefence)
        return;
    setScale(scale);
    setPosition(position);
}

/// Leaves a battle that has no window with its result. In all others that window leads out.
void BattleMapLayer::OnBattleResultReady()
{
    const bool isUnsent = m_battleManager->GetSendPolicy() == BattleManager::DataSendPolicy::SendNothing;
    if (m_gui && !isUnsent && !m_battle->GetResult().cancelled)
        return;
    ChangeSceneManager& scenes = Scenes();
    const CrusadeManager& crusade = Voyage();
    if (m_battle->GetResult().failed)
        scenes.TransitToHomeWithAction(std::make_shared<FailureAction>());
    else if (!m_isCrusade || isUnsent)
        scenes.TransitToHome(false, false, true);
    else if (crusade.IsActive())
        scenes.TransitFromCrusadeBattle(crusade.GetLastBattleMapId());
    else
        scenes.TransitToHomeWithAction(std::make_shared<CrusadeEndAction>());
}

void BattleMapLayer::update(float elapsed)
{
    FadeBound(elapsed);
    if (m_battle->IsCompleted())
    {
        ForgetTouch();
        HideBound(); // it would never fade
    }
    UpdateHold(elapsed);
    BattleMapLayerBase::update(elapsed);
}

void BattleMapLayer::draw(Renderer& renderer, const Mat4& transform, uint32_t flags)
{
    DrawBound(1);
    BattleMapLayerBase::draw(renderer, transform, flags);
}

void BattleMapLayer::ObjectAdded(const GameObject& object)
{
    BattleMapLayerBase::ObjectAdded(object);
    if (object.GetType() == GameObject::Type::Unit)
        SoundHelper::GetDension()->PlaySound("sound/UnitDeploy.mp3");
}

void BattleMapLayer::ShowReward(const GameObject& object, int resourceId, int amount)
{
    Node* reward = GetObjectOverlay(&object) ? BattleOverlayGameObjectView::CollectReward(resourceId, amount) : nullptr;
    if (!reward)
        return;
    reward->setPosition(Isometry::PositionForIsoAt(object.GetIsoPos()));
    GetLayer(MapZOrder::Effects)->addChild(reward);
}

const GameObject* BattleMapLayer::GetBuildingObject(int typeId, int level) const
{
    const GameObject* found = nullptr;
    ForEachBuilding(m_battle->GetObjectIterator(), [&](const GameBuilding& building) {
        if (!found && building.GetTypeId() == typeId && (level < 1 || building.GetLevel() == level))
            found = &building;
    });
    return found;
}

const std::set<int>& BattleMapLayer::GetOccupiedForUnitCells() const
{
    return m_battleManager->GetOccupiedForUnitsCells();
}
