#pragma once

#include "common/utils/Signals.h"
#include "engine/base/Ref.h"
#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/village/GameObject.h"

#include <string>

namespace engine
{
class Node;
}

namespace RSX
{
class FlatPlayer;
}

namespace Lib
{
// schemas/objects_generated.h
struct ObjectAnimationData;
struct ObjectAnimationSet;
} // namespace Lib

/// Picks, starts and chains the clips that the design data names for an object's states.
class RSXViewBase
{
public:
    using Animations = Lib::FlatList<Lib::ObjectAnimationData>;

    // Choose the main animations, or those that lie under the object. False when the design data has none.
    bool InitWithGameObject(const GameObject& object, bool underlay);
    bool Init(GameObject::Type type, int typeId, bool underlay);
    bool InitWithAnimations(const Animations* animations, const Lib::ObjectAnimationSet* set);

    // False when no clip applies, or the design data is wrong.
    bool ChangeAnimation(uint8_t index);
    bool ChangeToDefaultAnimation();
    bool UpdateAnimationForState(Lib::ObjectState state, int stateId);
    bool UpdateAnimationForCurrentState() { return UpdateAnimationForState(m_state, m_stateId); }

    /// The animation's pattern with the direction and the numbers put in.
    static std::string GetClipName(const Lib::ObjectAnimationData& animation, const engine::Vec2& direction, int level,
                                   int viewLevel);

    /// Null only for a hero's rune after his death.
    RSX::FlatPlayer* GetPlayer() const { return m_player.get(); }

protected:
    /// The player becomes the node's child.
    explicit RSXViewBase(engine::Node& view);
    ~RSXViewBase();

    /// Notes state, state id, direction and level.
    void Follow(const GameObject& object);

    engine::RefPtr<RSX::FlatPlayer> m_player;
    Lib::ObjectState m_state{};
    int m_stateId = 0;
    engine::Vec2 m_direction;
    int m_level = 1;
    int m_viewLevel = 1;

private:
    void Play(const std::string& clip, uint8_t index, uint8_t next);
    void PlayNext();

    const Animations* m_animations = nullptr;
    const Lib::ObjectAnimationSet* m_set = nullptr;
    uint8_t m_nextAnimation = 255;
    bool m_chained = false; // the next animation follows when this one ends
    ScopedConnection m_finishConnection;
};
