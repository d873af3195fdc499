#include "map_layers/battle/ReplayLayer.h"

#include "common/utils/MasterSLocator.h"
#include "common/utils/Schedule.h"
#include "dialogs/vorlaith/battle/BattleGuiLayer.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/Question.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/battle/ReplaySettingsLib.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/village/map/MapEnviromentManager.h"
#include "haxe/BattleData.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "utils/Localization.h"

using Battle::BattleType;

ReplayLayer* ReplayLayer::createWithMap(BattleGuiLayer* gui, const std::shared_ptr<IBattleWrapper>& battle)
{
    return battle ? engine::make<ReplayLayer>(gui, battle) : nullptr;
}

bool ReplayLayer::init(BattleGuiLayer* gui, const std::shared_ptr<IBattleWrapper>& battle)
{
    if (!InitWithBattle(gui, battle))
        return false;
    if (Lib::Loc::Get<Lib::ReplaySettingsLib>()->DoScrollToInitialDeployedUnits())
        m_firstUnitConnection =
            battle->GetEvents().OnObjectAdded().Connect([this](const GameObject& object) { LookAtFirstUnit(object); });
    if (m_gui)
    {
        gui->SetBattle(battle);
        gui->SetStopNotConfirmed();
    }
    AttachBattle();
    return true;
}

void ReplayLayer::OnBattleInfoReady()
{
    DoInitialUpdateViews();
    const Battle::BattleData& data = m_battle->GetData();
    if (data.type == BattleType::Bastion)
    {
        SetFitBackground(&m_battle->GetObjectIterator());
        AddDecorOfMap(MapEnviromentManager::GetBastionMapId(), m_battle->GetInfo().targetId);
    }
    else
    {
        const bool isCrusade = data.type == BattleType::Crusade;
        isCrusade ? SetCrusadeBackground() : SetUserBackground();
        AddDecor(data.regions, isCrusade);
    }
    LookAtCastle(&m_battle->GetObjectIterator());
    ShowWholeVillage();
}

void ReplayLayer::LookAtFirstUnit(const GameObject& object)
{
    if (object.GetType() != GameObject::Type::Unit)
        return;
    LookAtIsoAction(object.GetIsoPos(), 0);
    m_firstUnitConnection.Disconnect();
}

void ReplayLayer::update(float elapsed)
{
    m_battle->Update(elapsed);
    BattleMapLayerBase::update(elapsed);
}

void ReplayLayer::OnBattleResultReady()
{
    if (!m_battle->HasFailed() || !Tell(tr("T_ISNT_BATTLE_REPLAY")))
        return Leave();
    ScheduleUntil(
        [this](float) {
            const bool hasRead = !Dialogs().GetCurrentDialog();
            if (hasRead)
                Leave();
            return hasRead;
        },
        static_cast<Node*>(this), 0, 0, "ReplayLayer::Leave");
}

void ReplayLayer::Leave()
{
    auto* scenes = Sl::Get<ChangeSceneManager>();
    if (!scenes->TryReturn())
        scenes->TransitToHome(false, false, true);
}

std::string ReplayLayer::GetClanFlagIcon() const
{
    return m_battle->GetInfo().attacker.alliance.icon;
}

const std::set<int>& ReplayLayer::GetOccupiedForUnitCells() const
{
    static const std::set<int> c_none;
    return c_none;
}
