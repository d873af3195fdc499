#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/PlayerLevelStar.h"

struct OnlineAssaultInfo;

/// Tells the player at home who is attacking his village right now, and for how long yet.
class OnlineAssaultInfoNode final : public CCBNode
{
public:
    /// Null when there is no layout for it.
    static OnlineAssaultInfoNode* Create();

    /// Null changes nothing.
    void SetInfo(const OnlineAssaultInfo* info);
    /// Folds it away, and takes it from its parent.
    void RemoveAnimated();

protected:
    void OnLoaded() override;
    void OnAdded() override;

private:
    void Update();
    void ShowTimeLeft();

    CCB_MEMBER(engine::Sprite, m_spriteBg);
    CCB_MEMBER(engine::Node, m_nodeHolderTime);
    CCB_MEMBER(engine::Label, m_labelBeingAttacked);
    CCB_MEMBER(engine::Sprite, m_spriteWatch);
    CCB_MEMBER(engine::Label, m_labelTimeLeft);
    CCB_MEMBER(engine::Node, m_nodeHolderInfo);
    CCB_MEMBER(engine::Label, m_labelAttacker);
    CCB_MEMBER(engine::Label, m_labelAttackerClan);
    CCB_MEMBER(PlayerLevelStar, m_playerLevelStar);
};
