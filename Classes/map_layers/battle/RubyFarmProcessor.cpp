#include "map_layers/battle/RubyFarmProcessor.h"

#include "common/utils/Find.h"
#include "common/utils/Random.h"
#include "engine/action/Actions.h"
#include "flat/RSXFlatPlayer.h"
#include "map_layers/MapLayerBase.h"

using namespace engine;

void RubyFarmProcessor::AddBuilding(const GameObject& building)
{
    m_buildings[building.GetServerId()] = building.GetFootprint();
    if (const auto delayed = m_delayedFarms.extract(building.GetServerId()))
        OnFarm(delayed.key(), delayed.mapped());
}

void RubyFarmProcessor::OnFarm(int serverId, uint64_t amount)
{
    constexpr uint64_t c_mostAtOnce = 16;
    constexpr float c_interval = 0.07f; // seconds
    const Rect* footprint = utils::Find(m_buildings, serverId);
    if (!footprint)
    {
        m_delayedFarms[serverId] += amount;
        return;
    }
    for (uint64_t i = 0; i < std::min(amount, c_mostAtOnce); ++i)
        m_layer.runAction(Sequence::create(Delay::create(c_interval * float(i)),
                                           Call::create([this, cells = *footprint] { EmitRuby(cells); })));
}

void RubyFarmProcessor::EmitRuby(const Rect& footprint)
{
    auto* ruby = RSX::FlatPlayer::Create("rsx/anims/ruby_anim.rsaf", m_isSecond ? "GlowAnim" : "RotateAnim");
    if (!ruby)
        return;
    m_layer.GetLayer(MapZOrder::Objects)->addChild(ruby);
    MapLayerBase::PlaceObject_v2(ruby, footprint.origin(), footprint.size(), ViewNode::MapLayerOrder::Objects);

    const float x = (RandF() * 70 + 15) * (m_isSecond ? -1.0f : 1.0f);
    ruby->runAction(MoveBy::create(1, {x, 0}));
    ruby->runAction(Sequence::create(Delay::create(0.7f), FadeOut::create(0.3f)));
    ruby->runAction(Sequence::create(JumpBy::create(1, {x, 130}, 143, 1), RemoveSelf::create()));
    ruby->PlayCurrentAnimation(RSX::Player::Looped, 0);
    m_isSecond = !m_isSecond;
}
