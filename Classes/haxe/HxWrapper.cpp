/*
 * Joins the game to the installed battle simulation. The constructor gives the simulation a
 * HxWrapperQueue as its listener, and the destructor makes it let go again. Battles and result
 * requests draw their numbers from one counter in that queue, and a report waits there under its
 * number until the answer takes it out. Without an installed simulation there is no queue, so the
 * methods check for it before they use it.
 */
#include "haxe/HxWrapper.h"

#include "battle_logic/BattleResultWrapper.h"
#include "common/utils/Assert.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/mail/BattleMessage.h"
#include "haxe/BattleWrapper.h"

#include <unordered_map>

namespace hx
{
namespace
{
// The casts keep the bits: afBoostBuilding, which is INT32_MIN by default, becomes 0x80000000, the
// top bit of the flag word.
Lib::BoostKinds BoostKindsOf(const HxData& data)
{
    return {
        .building = uint32_t(data.afBoostBuilding),
        .health = uint32_t(data.afBoostHealth),
        .attack = uint32_t(data.afBoostAttack),
        .defender = uint32_t(data.afBoostDefensive),
        .custom = uint32_t(data.afBoostCustom),
        .buildingStorage = uint32_t(data.afbStorage),
        .buildingDefense = uint32_t(data.afbDefense),
        .buildingWall = uint32_t(data.afbWall),
        .bonusResources = uint32_t(data.cfBonusResources),
        .unitHero = uint32_t(data.afuHero),
        .unitMelee = uint32_t(data.afuMelee),
        .unitRanged = uint32_t(data.afuRanged),
        .unitGround = uint32_t(data.afuMovementGround),
        .unitAir = uint32_t(data.afuMovementAir),
        .factionSand = uint32_t(data.afuFactionSand),
        .factionChaos = uint32_t(data.afuFactionChaos),
        .factionLife = uint32_t(data.afuFactionLife),
        .spell = uint32_t(data.afSpell),
        .customValueMask = uint32_t(data.cfDataMask),
    };
}
} // namespace

/// Numbers what is asked of the simulation, and keeps its answers.
class HxWrapperQueue final : public IHaxeWrapperImpl
{
public:
    explicit HxWrapperQueue(ISimulation& link) : simulation(link) {}

    // Counts up before it returns, so the first number is 1.
    uint64_t NextId() { return ++m_lastId; }

    void CalculateBattleResult(const std::shared_ptr<BattleMessage>& report)
    {
        const std::shared_ptr<std::string> config = report->GetResult().GetConfig();
        if (!config || config->empty())
            return report->GetResult().SetResult(nullptr);
        const uint64_t request = NextId();
        // Stored before the call, so that an answer given from within it finds the report. When
        // the simulation refuses, GotBattleResult takes the entry out again and sets a null
        // result.
        m_pendingResults[request] = report;
        if (!simulation.GetResultFromString(request, *config))
            GotBattleResult(request, nullptr);
    }

    void GotHaxeData(const std::shared_ptr<HxData>& sent) override
    {
        data = *sent;
        awaitsData = false;
        // The boost kinds derive from the data, so they are set again whenever data arrive.
        Lib::SetBoostKinds(BoostKindsOf(data));
    }

    void GotBattleResult(uint64_t request, const std::shared_ptr<BattleDefenseResult>& result) override
    {
        // Taking the entry out means that a second answer, or one with an unknown number, does
        // nothing.
        if (const auto pending = m_pendingResults.extract(request))
            pending.mapped()->GetResult().SetResult(result);
    }

    ISimulation& simulation;
    HxData data;
    bool awaitsData = false;

private:
    uint64_t m_lastId = 0; // of battles and requests alike
    std::unordered_map<uint64_t, std::shared_ptr<BattleMessage>> m_pendingResults;
};

HxWrapper::HxWrapper()
{
    if (!ISimulation::s_installed)
        return;
    m_queue = std::make_shared<HxWrapperQueue>(*ISimulation::s_installed);
    // True means that data are still to come, and GetData reports until they have. False leaves
    // the defaults in use without a report.
    m_queue->awaitsData = m_queue->simulation.StartHaxe(m_queue);
}

HxWrapper::~HxWrapper()
{
    if (m_queue)
        m_queue->simulation.StopHaxe();
}

std::shared_ptr<IBattleWrapper> HxWrapper::CreateBattleWithConfig(BattleInfo&& info, bool autoPlay)
{
    if (!QX_ASSERT(m_queue, "no haxe implementation"))
        return nullptr;
    return BattleWrapper::Create(m_queue->simulation, m_queue->NextId(), std::move(info), autoPlay);
}

const HxData& HxWrapper::GetData() const
{
    static const HxData defaults;
    if (!m_queue)
        return defaults;
    QX_ASSERT(!m_queue->awaitsData, "race condition, haxe data not ready");
    return m_queue->data;
}

void HxWrapper::RequestBattleResult(const std::shared_ptr<BattleMessage>& report)
{
    if (!m_queue || !report || report->GetResult().GetStatus() != BattleResultWrapper::NotAsked)
        return;
    // Marked first, because CalculateBattleResult may set the result before it returns, as it does
    // for an empty configuration.
    report->GetResult().StartRequest();
    m_queue->CalculateBattleResult(report);
}
} // namespace hx

GAME_MANAGER(hx::HxWrapper);
