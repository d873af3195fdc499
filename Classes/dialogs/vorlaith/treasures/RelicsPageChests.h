#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/touch/TapArea.h"
#include "game_logic/economy/Gift.h"

/// A chest on sale, or the place of one that comes with an event.
class RelicsItemChest final : public CCBNode
{
public:
    void SetId(int chestId);

private:
    void ShowChest(int chestId);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Node, m_nodeForChest);
    CCB_MEMBER(engine::Node, m_nodePrice);
    CCB_MEMBER(engine::Sprite, m_spriteRuby);
    CCB_MEMBER(engine::Label, m_labelPrice);
    CCB_MEMBER(engine::Label, m_labelWait);

    TapArea m_tap;
};

/// The chests on sale, side by side.
class RelicsPageChests final : public CCBLayer
{
private:
    void OnLoaded() override;
    void OnChestOpened(const std::vector<Gift>& gifts);

    CCB_MEMBER(engine::Node, m_nodeForChests);

    ScopedConnection m_chestConnection;
};
