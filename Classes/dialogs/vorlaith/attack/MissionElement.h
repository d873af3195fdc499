#pragma once

#include "common/ccb/CCBElement.h"
#include "game_logic/player/MissionInfo.h"

#include <optional>

struct Mission;

/// A mission on the campaign's map: its stars, its state, and while it is selected the button that starts it.
class MissionElement final : public CCBLayer
{
public:
    static constexpr int c_maxStars = 3;

    /// Shows a mission that the player has reached.
    void SetInfo(const MissionInfo& record, bool active);
    /// Shows a mission that lies ahead: it has a reward to look at, and can't be attacked.
    void SetInfo(const Mission& mission);
    /// Selects the mission, or takes the selection back. False when it is so already.
    bool SetActive(bool active);

    const ResourceMap& GetReward() const { return m_reward; }
    /// Fired when a tap asks for the mission to be selected.
    Connectable<>& GetClickedSignal() { return m_clickedSignal; }

private:
    void OnLoaded() override;
    void Fill(const std::string& id, const ResourceMap& reward, bool active);
    void Refresh();

    CCB_BUTTON(OnClick);
    CCB_BUTTON(OnAttack);
    CCB_MEMBER(engine::ControlButton, m_buttonClick);
    CCB_MEMBER(engine::ControlButton, m_buttonAttack);
    CCB_MEMBER(engine::Label, m_labelAttacked); // the name again, below the button that stands in its place
    CCB_MEMBER(engine::Label, m_labelMission);
    CCB_MEMBER(engine::Node, m_nodeAttack);
    CCB_MEMBER(engine::Node, m_nodeBackShine);
    CCB_MEMBER(engine::Node, m_nodeName);
    CCB_MEMBER(engine::Node, m_nodeRubyShine);
    CCB_MEMBER(engine::Sprite, m_spriteBackShine);
    CCB_MEMBER(engine::Sprite, m_spriteBackShine2);
    CCB_MEMBER(engine::Sprite, m_spriteRubyShine);
    CCB_MEMBER(engine::Sprite, m_spriteRubyShine2);
    CCB_MEMBER(engine::Sprite, m_spriteAvail);
    CCB_MEMBER(engine::Sprite, m_spriteComplete);
    CCB_MEMBER(engine::Sprite, m_spriteLock);
    CCB_MEMBER(engine::Sprite, m_spritePush); // available and selected
    CCB_MEMBER(engine::Sprite, m_spriteRuby);
    CCB_MEMBER(engine::Sprite, m_spriteRubyLock);
    CCB_MEMBER(engine::Sprite, m_spriteStar1);
    CCB_MEMBER(engine::Sprite, m_spriteStar2);
    CCB_MEMBER(engine::Sprite, m_spriteStarFull);

    std::optional<MissionInfo> m_missionInfo;
    ResourceMap m_reward;
    bool m_active = false;
    bool m_attackStarted = false;
    Signal<> m_clickedSignal;
    ScopedConnection m_refusal;
};
