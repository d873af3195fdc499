#include "haxe/HxWrapper.h"

#include "common/utils/Assert.h"
#include "game_logic/controller/Wiring.h"
#include "haxe/BattleWrapper.h"

#include <unordered_map>

namespace hx
{
/// Numbers what is asked of the simulation, and keeps its answers.
class HxWrapperQueue final : public IHaxeWrapperImpl
{
public:
    explicit HxWrapperQueue(ISimulation& link) : simulation(link) {}

    uint64_t NextId() { return ++m_lastId; }

    void GotHaxeData(const std::shared_ptr<HxData>& sent) override
    {
        data = *sent;
        awaitsData = false;
    }

    // TODO(BattleMessage): RequestBattleResult, and its answer.
    void GotBattleResult(uint64_t, const std::shared_ptr<BattleDefenseResult>&) override {}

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
} // namespace hx

GAME_MANAGER(hx::HxWrapper);
